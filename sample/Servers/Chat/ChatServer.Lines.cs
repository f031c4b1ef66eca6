using System.Text.Json;
using chat.base_define;
using chat.client;

namespace Servers;

/// <summary>How a line gets from its writer to its readers. It is saved before anybody receives it.</summary>
public partial class ChatServer
{
    // The types of public channels: one for each room, one for each language, and one for recruitment posts.
    internal const uint Near = 1;
    internal const uint World = 65;
    internal const uint Recruitment = 66;

    // A player can write at most this many lines in a public channel within this time. Otherwise, a single player could flood it.
    const int MaxRecentLines = 20;
    const ulong RecentMilliseconds = 40_000;

    const int MaxLineLength = 300;

    /// <summary>The user to whom clients send questions for the NPCs.</summary>
    const string Npc = "#Npc";

    ulong lastLine;

    /// <returns>Null if the response follows when the line is saved.</returns>
    MsgDataServerAck? HandleLine(string user, MsgInfo line)
    {
        var response = new MsgDataServerAck { Guid = line.Guid };
        string content = string.Concat((line.Data?.Content ?? "").Where(letter => !char.IsControl(letter))).Trim();

        // A client that got no response sends the line again.
        if (conversations.GetValueOrDefault(Conversation.NameOf(user, line.ToType, line.ToId)) is { } known
            && known.Find(user, line.Guid) is { } sent)
        {
            (response.Mid, response.Content) = (sent.Mid, sent.Content == content ? "" : sent.Content);
            return sent.Mid <= known.LastSaved ? response : null;
        }
        if (bans.SecondsLeft(user) > 0)
            response.Status = AckStatus.KForbidden;
        else if (content.Length == 0)
            response.Status = AckStatus.KParamError;
        else if (!NameRules.FitsLength(content, MaxLineLength))
            response.Status = AckStatus.KTooLong;
        else if (ServerOf(line.ToId) is { } server && server.HasBlocked(server.RoleOf(line.ToId)!.Card.RoleId, RoleOf(user)!.Card.RoleId))
            response.Status = AckStatus.KBlacked;
        else if (FindConversations(user, line) is not [_, ..] targets)
            response.Status = line.ToType == 0 ? AckStatus.KParamError : AckStatus.KNotInChannel;
        else if (IsTooFast(user, targets[0].Conversation))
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
            AddLine(user, response, targets, line.Data!.MsgType, clean);
            return null;
        }
        return response;
    }

    bool IsTooFast(string user, Conversation conversation) => conversation.Type is Near or World or Recruitment
        && conversation.Lines.Count(line => line.FromUid == user && Now - line.CreateTime < RecentMilliseconds) >= MaxRecentLines;

    /// <returns>
    /// Where the line is saved; a private one between two realms is saved in both. Empty if the user may not write there.
    /// </returns>
    (ChatServer Server, Conversation Conversation)[] FindConversations(string user, MsgInfo line)
    {
        if (line.ToType != 0)
            return Find(user, line.ToType, line.ToId) is { } channel ? [(this, channel)] : [];
        if (line.ToId == Npc)
            return [(this, FindOrAdd(new Conversation { Heard = { [user] = 0, [Npc] = Conversation.Elsewhere } }))];
        if (line.ToId == user || ServerOf(line.ToId) is not { } home)
            return [];
        if (home == this)
            return [(this, FindOrAdd(new Conversation { Heard = { [user] = 0, [line.ToId] = 0 } }))];
        return
        [
            (this, FindOrAdd(new Conversation { Heard = { [user] = 0, [line.ToId] = Conversation.Elsewhere } })),
            (home, home.FindOrAdd(new Conversation { Heard = { [user] = Conversation.Elsewhere, [line.ToId] = 0 } })),
        ];
    }

    /// <summary>Saves a line, and then sends it. The writer's name and picture come from the server's own records.</summary>
    void AddLine(
        string user, MsgDataServerAck response, (ChatServer Server, Conversation Conversation)[] targets, MsgType type, string content)
    {
        var role = RoleOf(user)!;
        var line = new MsgData
        {
            MsgType = type,
            FromUid = user,
            CreateTime = Now,
            Content = content,
            Extra = JsonSerializer.Serialize(new { FromUserName = role.Card.Name, HeadIcon = role.Card.IconMd5, role.HeadFrame }),
        };
        var copies = Array.ConvertAll(
            targets, target => (target.Server, target.Conversation, Line: target.Server.Add(target.Conversation, line.Clone(), response.Guid)));
        response.Mid = copies[0].Line.Mid;
        database.WhenSaved(() =>
        {
            foreach (var (server, conversation, copy) in copies)
                server.SendSaved(conversation, copy);
            peers.GetValueOrDefault(user)?.Send(CmdClientProtoId.KChatClientMsgDataServerAck, response);
        });
    }

    MsgData Add(Conversation to, MsgData line, string guid)
    {
        // Higher than all earlier ids, even if the clock was set back. Otherwise, clients would take the line for one that they know.
        line.Mid = lastLine = Math.Max(Math.Max(lastLine, to.LastLine) + 1, LineIdAt(Now));
        if (to.Lines.Count == 0)
            Save(to);
        if (to.Add(line, guid) is { } oldest)
            lines.DeleteForGood(KeyOf(to, oldest));
        Save(to, line);
        return line;
    }

    /// <summary>Sends a saved line to its readers.</summary>
    void SendSaved(Conversation conversation, MsgData line)
    {
        conversation.LastSaved = line.Mid;
        foreach (string member in conversation.Heard.Keys)
        {
            if (member != line.FromUid && conversation.IsReceiving(member) && line.Mid > conversation.Came.GetValueOrDefault(member)
                && peers.TryGetValue(member, out var peer))
                Send(peer, conversation, line);
        }
    }
}
