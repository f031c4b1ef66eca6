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
    internal const uint Calls = 66;

    // So many lines can somebody say to strangers at once, and how many milliseconds there are between them in the long run.
    const int MostToStrangers = 20;
    const int BetweenLines = 2000;

    const int LongestLine = 300;
    const int MostAnswersKept = 4096;

    /// <summary>Of what clients call their lines.</summary>
    const int LongestGuid = 64;

    /// <summary>Somebody of the land, whom everybody can ask.</summary>
    const string Villager = "#Npc";

    /// <summary>Lines of which nobody hears before they are written down.</summary>
    readonly List<Said> said = [];
    bool isSaving;
    ulong lastLine;

    /// <summary>By account: of who speaks to strangers, as whichever of his roles.</summary>
    readonly Dictionary<string, Pace> paces = [];

    /// <summary>By user and what he calls his line: it may come again when he hasn't heard the answer.</summary>
    readonly Dictionary<(string User, string Line), MsgDataServerAck> answers = [];
    readonly Queue<(string User, string Line)> answered = [];

    /// <returns>None when the answer comes later: the line is still to be written down.</returns>
    MsgDataServerAck? Answer(string user, MsgInfo line)
    {
        if (line.Guid.Length > LongestGuid)
            return new MsgDataServerAck { Guid = line.Guid, Status = AckStatus.KParamError };
        if (answers.TryGetValue((user, line.Guid), out var answer))
            return said.Exists(one => one.Answer == answer) ? null : answer;
        answer = new MsgDataServerAck { Guid = line.Guid };
        string content = string.Concat((line.Data?.Content ?? "").Where(letter => !char.IsControl(letter))).Trim();
        if (FindSaid(user, line) is { } known)
        {
            (answer.Mid, answer.Content) = (known.Mid, known.Content == content ? "" : known.Content);
            return answer;
        }
        if (silences.SecondsLeft(user) > 0)
            answer.Status = AckStatus.KForbidden;
        else if (content.Length == 0)
            answer.Status = AckStatus.KParamError;
        else if (!Lettering.Fit(content, LongestLine))
            answer.Status = AckStatus.KTooLong;
        else if ((HomeOf(line.ToId) ?? this).blocked.Contains((line.ToId, user)))
            answer.Status = AckStatus.KBlacked;
        else if (Address(user, line) is not [_, ..] places)
            answer.Status = line.ToType == 0 ? AckStatus.KParamError : AckStatus.KNotInChannel;
        else if (places.Any(static place => place.Known.IsFull) || IsTooQuick(user, line.ToType))
            answer.Status = AckStatus.KTooQuick;
        else
        {
            string clean = WordFilter.Mask(content);
            if (clean != content)
            {
                answer.Content = clean;
                if (silences.Count(user))
                    Banned?.Invoke(RoleOf(user)!.Card.RoleId);
            }
            Spread(user, answer, places, line.Data!.MsgType, clean);
        }
        answers[(user, line.Guid)] = answer;
        answered.Enqueue((user, line.Guid));
        if (answered.Count > MostAnswersKept)
            answers.Remove(answered.Dequeue());
        return answer.Status == AckStatus.KOk ? null : answer;
    }

    /// <returns>
    /// The line as it was said before the server began anew. Others have heard it, whether its writer belongs there still or is blocked by now.
    /// </returns>
    MsgData? FindSaid(string user, MsgInfo line)
    {
        string name = line.ToType == 0 ? Conversation.NameOf([user, line.ToId]) : Conversation.NameOf(line.ToType, line.ToId);
        return (HomeOf(line.ToId) ?? this).Find(line.ToType, name)?.Find(user, line.Guid) == null
            ? null
            : Find(line.ToType, name)?.Find(user, line.Guid);
    }

    /// <summary>Nobody alone fills what all hear, and drives out what others have said there.</summary>
    bool IsTooQuick(string user, uint type)
    {
        if (type is not (Near or World or Calls))
            return false;
        string account = RoleOf(user)!.Account;
        if (!paces.TryGetValue(account, out var pace))
            paces[account] = pace = new Pace(BetweenLines, MostToStrangers);
        return !pace.Allows();
    }

    /// <returns>Where the line is kept: in both realms when two of different ones talk. Nowhere if the user doesn't belong there.</returns>
    (ChatServer Server, Conversation Known)[] Address(string user, MsgInfo line)
    {
        if (line.ToType != 0)
        {
            return Find(user, line.ToType, line.ToId) is { } channel && (line.ToType != Calls || IsOwnCall(user, line.Data.Content))
                ? [(this, channel)] : [];
        }
        if (line.ToId == Villager)
            return [(this, Find(new Conversation { Heard = { [user] = 0, [Villager] = Conversation.Elsewhere } }))];
        if (line.ToId == user || HomeOf(line.ToId) is not { } home)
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
    bool IsOwnCall(string user, string content)
    {
        try
        {
            return JsonSerializer.Deserialize<Call>(content) is { TeamId: { } team } && Find(user, TeamStore.TextChannel, team) != null;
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
    void Spread(string user, MsgDataServerAck answer, (ChatServer Server, Conversation Known)[] places, MsgType type, string content)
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
        var told = new List<(ChatServer, Conversation, MsgData)>();
        foreach (var (server, known) in places)
        {
            if (known.Find(user, answer.Guid) == null)
                told.Add((server, known, server.Add(known, line.Clone(), answer.Guid)));
        }
        answer.Mid = places[0].Known.Find(user, answer.Guid)!.Mid;
        said.Add(new Said(user, answer, told));
        SaveAtOnce();
    }

    MsgData Add(Conversation to, MsgData line, string called)
    {
        // Nobody has heard it yet, also when the clock was put back since somebody went away.
        line.Mid = lastLine = Math.Max(Math.Max(lastLine, to.Last) + 1, NumberAt(clock.GetUtcNow()));
        to.Add(line, called);
        unsaved.Add(to);
        return line;
    }

    /// <summary>Whom it concerns hears it, and the user that it is kept.</summary>
    void Tell(Said one)
    {
        foreach (var (server, known, line) in one.Lines)
        {
            foreach (string member in known.Heard.Keys)
            {
                if (member != one.User && known.Reaches(member) && line.Mid > known.Came.GetValueOrDefault(member)
                    && server.peers.TryGetValue(member, out var peer))
                    Tell(peer, known, line);
            }
        }
        peers.GetValueOrDefault(one.User)?.Send(CmdClientProtoId.KChatClientMsgDataServerAck, one.Answer);
    }

    /// <summary>As clients write it.</summary>
    sealed record Call(string? TeamId);

    /// <param name="Answer">For the user.</param>
    /// <param name="Lines">It may stand in two realms.</param>
    sealed record Said(string User, MsgDataServerAck Answer, List<(ChatServer Server, Conversation Known, MsgData Line)> Lines);
}
