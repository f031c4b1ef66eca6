using System.Text.Json;
using chat.base_define;
using chat.client;

namespace Servers;

/// <summary>The way of a line from who writes it to who hears it. In between it is written down.</summary>
public partial class ChatServer
{
    // The kinds of channels in which strangers hear each other: in a room, in a language, and where teams look for others.
    internal const uint Near = 1;
    internal const uint World = 65;
    internal const uint Recruitment = 66;

    // So many lines can somebody say to strangers at once, and how many milliseconds there are between them in the long run.
    const int MaxBurst = 20;
    const int LineInterval = 2000;

    const int MaxLineLength = 300;
    const int MaxSavedAnswers = 4096;

    /// <summary>Of what clients call their lines.</summary>
    const int MaxGuidLength = 64;

    /// <summary>Somebody of the land, whom everybody can ask.</summary>
    const string Npc = "#Npc";

    /// <summary>Lines that nobody hears yet: they aren't saved.</summary>
    readonly List<PendingLine> pendingLines = [];
    ulong lastLine;

    /// <summary>By account: of who speaks to strangers, as whichever of his roles.</summary>
    readonly Dictionary<string, RateLimiter> rateLimits = [];

    /// <summary>By user and what he calls his line: it may come again when he hasn't heard the answer.</summary>
    readonly Dictionary<(string User, string Line), MsgDataServerAck> answers = [];
    readonly Queue<(string User, string Line)> answered = [];

    /// <returns>None when the answer comes later: the line is still to be written down.</returns>
    MsgDataServerAck? HandleLine(string user, MsgInfo line)
    {
        if (line.Guid.Length > MaxGuidLength)
            return new MsgDataServerAck { Guid = line.Guid, Status = AckStatus.KParamError };
        if (answers.TryGetValue((user, line.Guid), out var response))
            return pendingLines.Exists(one => one.Answer == response) ? null : response;
        response = new MsgDataServerAck { Guid = line.Guid };
        string content = string.Concat((line.Data?.Content ?? "").Where(letter => !char.IsControl(letter))).Trim();
        if (FindSentLine(user, line) is { } known)
        {
            (response.Mid, response.Content) = (known.Mid, known.Content == content ? "" : known.Content);
            return response;
        }
        if (bans.SecondsLeft(user) > 0)
            response.Status = AckStatus.KForbidden;
        else if (content.Length == 0)
            response.Status = AckStatus.KParamError;
        else if (!NameRules.FitsLength(content, MaxLineLength))
            response.Status = AckStatus.KTooLong;
        else if ((ServerOf(line.ToId) ?? this).blocked.Contains((line.ToId, user)))
            response.Status = AckStatus.KBlacked;
        else if (FindConversations(user, line) is not [_, ..] places)
            response.Status = line.ToType == 0 ? AckStatus.KParamError : AckStatus.KNotInChannel;
        else if (places.Any(static place => place.Known.IsFull) || IsTooFast(user, line.ToType))
            response.Status = AckStatus.KTooQuick;
        else
        {
            string clean = WordFilter.Mask(content);
            if (clean != content)
            {
                response.Content = clean;
                if (bans.AddMasked(user))
                    Banned?.Invoke(RoleOf(user)!.Card.RoleId);
            }
            AddLine(user, response, places, line.Data!.MsgType, clean);
        }
        answers[(user, line.Guid)] = response;
        answered.Enqueue((user, line.Guid));
        if (answered.Count > MaxSavedAnswers)
            answers.Remove(answered.Dequeue());
        return response.Status == AckStatus.KOk ? null : response;
    }

    /// <returns>
    /// The line as it was said before the server began anew. Others have heard it, whether its writer belongs there still or is blocked by now.
    /// </returns>
    MsgData? FindSentLine(string user, MsgInfo line)
    {
        string name = line.ToType == 0 ? Conversation.NameOf([user, line.ToId]) : Conversation.NameOf(line.ToType, line.ToId);
        return (ServerOf(line.ToId) ?? this).Find(line.ToType, name)?.Find(user, line.Guid) == null
            ? null
            : Find(line.ToType, name)?.Find(user, line.Guid);
    }

    /// <summary>Nobody alone fills what all hear, and drives out what others have said there.</summary>
    bool IsTooFast(string user, uint type)
    {
        if (type is not (Near or World or Recruitment))
            return false;
        string account = RoleOf(user)!.Account;
        if (!rateLimits.TryGetValue(account, out var limiter))
            rateLimits[account] = limiter = new RateLimiter(LineInterval, MaxBurst);
        return !limiter.TryAcquire();
    }

    /// <returns>Where the line is kept: in both realms when two of different ones talk. Nowhere if the user doesn't belong there.</returns>
    (ChatServer Server, Conversation Known)[] FindConversations(string user, MsgInfo line)
    {
        if (line.ToType != 0)
        {
            return Find(user, line.ToType, line.ToId) is { } channel && (line.ToType != Recruitment || IsOwnRecruitment(user, line.Data.Content))
                ? [(this, channel)] : [];
        }
        if (line.ToId == Npc)
            return [(this, Find(new Conversation { Heard = { [user] = 0, [Npc] = Conversation.Elsewhere } }))];
        if (line.ToId == user || ServerOf(line.ToId) is not { } home)
            return [];
        if (home == this)
            return [(this, Find(new Conversation { Heard = { [user] = 0, [line.ToId] = 0 } }))];
        return
        [
            (this, Find(new Conversation { Heard = { [user] = 0, [line.ToId] = Conversation.Elsewhere } })),
            (home, home.Find(new Conversation { Heard = { [user] = Conversation.Elsewhere, [line.ToId] = 0 } })),
        ];
    }

    /// <summary>Clients know a call by its team, and the last one counts: nobody else may change what the team has said.</summary>
    bool IsOwnRecruitment(string user, string content)
    {
        try
        {
            return JsonSerializer.Deserialize<RecruitmentPost>(content) is { TeamId: { } team } && Find(user, TeamStore.TextChannel, team) != null;
        }
        catch (JsonException)
        {
            return false;
        }
    }

    /// <summary>
    /// Who has written it is said here: clients could say anything. Where the line is already, since before the server began anew, it
    /// isn't said twice.
    /// </summary>
    void AddLine(string user, MsgDataServerAck response, (ChatServer Server, Conversation Known)[] places, MsgType type, string content)
    {
        var role = RoleOf(user)!;
        var line = new MsgData
        {
            MsgType = type,
            FromUid = user,
            CreateTime = (ulong)clock.GetUtcNow().ToUnixTimeMilliseconds(),
            Content = content,
            Extra = JsonSerializer.Serialize(new { FromUserName = role.Card.Name, HeadIcon = role.Card.IconMd5, role.HeadFrame }),
        };
        var added = new List<(ChatServer, Conversation, MsgData)>();
        foreach (var (server, known) in places)
        {
            if (known.Find(user, response.Guid) == null)
                added.Add((server, known, server.Add(known, line.Clone(), response.Guid)));
        }
        response.Mid = places[0].Known.Find(user, response.Guid)!.Mid;
        var one = new PendingLine(user, response, added);
        pendingLines.Add(one);
        database.WhenSaved(() =>
        {
            lock (gate)
                Send(one);
        });
    }

    MsgData Add(Conversation to, MsgData line, string called)
    {
        // Nobody has heard it yet, also when the clock was put back since somebody went away.
        line.Mid = lastLine = Math.Max(Math.Max(lastLine, to.LastLine) + 1, NumberAt(clock.GetUtcNow()));
        to.Add(line, called);
        Save(to);
        return line;
    }

    /// <summary>Whom it concerns hears it, and the user that it is kept.</summary>
    void Send(PendingLine one)
    {
        pendingLines.Remove(one);
        foreach (var (server, known, line) in one.Lines)
        {
            known.LastSaved = line.Mid;
            foreach (string member in known.Heard.Keys)
            {
                if (member != one.User && known.IsReceiving(member) && line.Mid > known.Came.GetValueOrDefault(member)
                    && server.peers.TryGetValue(member, out var peer))
                    Send(peer, known, line);
            }
        }
        peers.GetValueOrDefault(one.User)?.Send(CmdClientProtoId.KChatClientMsgDataServerAck, one.Answer);
    }

    /// <summary>As clients write it.</summary>
    sealed record RecruitmentPost(string? TeamId);

    /// <param name="Answer">For the user.</param>
    /// <param name="Lines">It may stand in two realms.</param>
    sealed record PendingLine(string User, MsgDataServerAck Answer, List<(ChatServer Server, Conversation Known, MsgData Line)> Lines);
}
