using chat.base_define;
using chat.client;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>
/// Sends lines and hands over those of others, each exactly once however often the connection is cut. What the service hasn't
/// answered goes out again after the next login; what it sends twice is known by its number.
/// </summary>
/// <remarks>
/// After a login the service first names those who have written meanwhile, then sends a list of lines for each of them, and one
/// for each channel. What comes live before its list waits for it, so that everything stays in order.
/// </remarks>
[NotReplaceable]
public sealed class MessageManager(ChatClientManager client)
{
    /// <summary>Lines without an answer, in the order in which they were written.</summary>
    readonly List<(MsgInfo Line, Action<MsgDataServerAck>? Answered)> held = [];

    readonly Dictionary<(uint Type, string Id), RecentNumbers> heard = [];
    readonly HashSet<(uint Type, string Id)> listed = [];
    readonly List<MsgInfo> early = [];
    string[]? awaited;
    string uid = "";

    /// <summary>So many of the held ones went out since the login.</summary>
    int sent;

    /// <summary>The service has listened before, and the connection was lost.</summary>
    public bool IsBack { get; private set; }

    bool hasListened;

    /// <summary>Where those without an answer are kept.</summary>
    string Unsent => "unsent " + uid;

    /// <summary>A line that was written just now.</summary>
    public event Action<MsgInfo>? msgInfoDelegate;

    /// <summary>Lines that were written while there was no connection.</summary>
    public event Action<MsgInfoList>? msgInfoListDelegate;

    public event Action<MsgHistoryRsp>? msgHistoryRspDelegate;

    public event Action<ForbidTimeRsp>? forbidTimeRspDelegate;

    /// <summary>What has become of a line, also of one that was written before the game began.</summary>
    public event Action<MsgInfo, MsgDataServerAck>? answered;

    /// <summary>The service listens, for the first time or again.</summary>
    public event Action? resumed;

    /// <param name="uid">As the service names users.</param>
    /// <param name="answered">Called once, whatever becomes of the line.</param>
    /// <returns>False when it is too long to be sent at all.</returns>
    public bool SendPersonalMsgInfo(
        string uid, string content, uint areaId, Action<MsgDataServerAck>? answered, string extra, MsgType type) =>
        Send(new MsgInfo { ToId = uid, AreaId = areaId, Data = Write(content, extra, type) }, answered);

    /// <inheritdoc cref="SendPersonalMsgInfo"/>
    public bool SendChannelMsgInfo(
        uint channelType, string channel, string content, Action<MsgDataServerAck>? answered, string extra, MsgType type) =>
        Send(new MsgInfo { ToType = channelType, ToId = channel, Data = Write(content, extra, type) }, answered);

    /// <summary>Asks for lines of a private talk.</summary>
    /// <param name="beforeMid">The number of a line: the last ones before it. 0: the latest.</param>
    public bool GetHistoryPersonalMsgInfo(string uid, uint count, ulong beforeMid = 0) =>
        GetHistoryChannelMsgInfo(0, uid, count, beforeMid);

    /// <summary>Asks for lines of a channel.</summary>
    /// <inheritdoc cref="GetHistoryPersonalMsgInfo"/>
    public bool GetHistoryChannelMsgInfo(uint channelType, string channel, uint count, ulong beforeMid = 0) => client.Send(
        CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq
        {
            Appid = client.AppId, Uid = client.Uid, ToType = channelType, CidUid = channel, Num = count, BeforeMid = beforeMid,
        });

    public bool SendForbidTimeReq() => client.Send(CmdClientProtoId.KChatClientForbidTimeReq, new ForbidTimeReq());

    /// <summary>A login begins. What another user has written and heard is none of this one's business.</summary>
    internal void Begin(string user)
    {
        hasListened = false;
        if (user == uid)
            return;
        uid = user;
        held.Clear();
        heard.Clear();
        foreach (string line in Preferences.GetText(Unsent).Split(' ', StringSplitOptions.RemoveEmptyEntries))
            Guard(() => held.Add((MsgInfo.Parser.ParseFrom(Convert.FromBase64String(line)), null)));
    }

    /// <summary>There is no connection: the service will begin anew.</summary>
    internal void Pause()
    {
        sent = 0;
        awaited = null;
        listed.Clear();
        early.Clear();
        KeepHeld();
    }

    /// <summary>The service listens.</summary>
    internal void Resume()
    {
        (IsBack, hasListened) = (hasListened, true);
        SendHeld();
        resumed?.Invoke();
    }

    internal void Hear(IMessage message)
    {
        switch (message)
        {
            case MsgDataServerAck answer:
                TakeAnswer(answer);
                break;
            case MsgInfo { Data: not null } line:
                early.Add(line);
                HandOver();
                break;
            case MsgInfoListHead head:
                awaited ??= [.. head.FromUid];
                HandOver();
                break;
            case MsgInfoList list:
                TakeList(list);
                break;
            case MsgHistoryRsp history:
                msgHistoryRspDelegate?.Invoke(history);
                break;
            case ForbidTimeRsp time:
                forbidTimeRspDelegate?.Invoke(time);
                break;
        }
    }

    MsgData Write(string content, string extra, MsgType type) =>
        new() { FromUid = client.Uid, MsgType = type, Content = content, Extra = extra };

    bool Send(MsgInfo line, Action<MsgDataServerAck>? answered)
    {
        line.Guid = Guid.NewGuid().ToString();
        if (NetStream.Write((int)CmdClientProtoId.KChatClientMsgInfo, line) == null)
        {
            Log.Warning($"A line of {line.Data.Content.Length} letters is too long for the chat service");
            return false;
        }
        held.Add((line, answered));
        SendHeld();
        KeepHeld(); // The connection may be dead already, and the game end before anybody notices.
        return true;
    }

    /// <summary>Those for which there is no room yet follow with the next answer.</summary>
    void SendHeld()
    {
        while (sent < held.Count && client.Send(CmdClientProtoId.KChatClientMsgInfo, held[sent].Line))
            sent++;
    }

    /// <summary>What has no answer when the game ends, or another user comes, is sent when this one is there again.</summary>
    void KeepHeld()
    {
        if (held.Count == 0)
            Preferences.Remove(Unsent);
        else
            Preferences.Set(Unsent, string.Join(' ', held.Select(static one => Convert.ToBase64String(one.Line.ToByteArray()))));
    }

    void TakeAnswer(MsgDataServerAck answer)
    {
        int place = held.FindIndex(line => line.Line.Guid == answer.Guid);
        if (place < 0)
            return;
        var (line, told) = held[place];
        held.RemoveAt(place);
        sent = Math.Max(0, sent - 1);
        SendHeld();
        if (held.Count == 0)
            KeepHeld();
        told?.Invoke(answer);
        answered?.Invoke(line, answer);
    }

    void TakeList(MsgInfoList list)
    {
        var conversation = (list.ToType, list.ToId);
        if (!listed.Add(conversation))
        {
            Log.Info("DUZ.ClientEngine.Plugins.ChatClient MessageManager Skip MsgInfoList");
            return;
        }
        if (list.DataList.Count > 0)
        {
            Acknowledge(list.ToType, list.ToId, list.DataList[^1].Mid);
            for (int i = 0; i < list.DataList.Count;)
            {
                if (IsNew(conversation, list.DataList[i].Mid))
                    i++;
                else
                    list.DataList.RemoveAt(i);
            }
            if (list.DataList.Count > 0)
                Guard(() => msgInfoListDelegate?.Invoke(list));
        }
        HandOver();
    }

    /// <summary>Whatever needn't wait any longer.</summary>
    void HandOver()
    {
        for (int i = 0; i < early.Count;)
        {
            var line = early[i];
            var conversation = ConversationOf(line);
            if (!IsOpen(conversation))
            {
                i++;
                continue;
            }
            early.RemoveAt(i);
            Acknowledge(conversation.Type, conversation.Id, line.Data.Mid);
            if (IsNew(conversation, line.Data.Mid))
                Guard(() => msgInfoDelegate?.Invoke(line));
        }
    }

    static (uint Type, string Id) ConversationOf(MsgInfo line) => (line.ToType, line.ToType == 0 ? line.Data.FromUid : line.ToId);

    bool IsOpen((uint Type, string Id) conversation) => listed.Contains(conversation)
        || conversation.Type == 0 && awaited != null && !awaited.Contains(conversation.Id);

    /// <summary>The service gives each line of a conversation a number of its own, and none to its own lines.</summary>
    bool IsNew((uint Type, string Id) conversation, ulong number)
    {
        if (number == 0)
            return true;
        if (!heard.TryGetValue(conversation, out var numbers))
            heard[conversation] = numbers = new RecentNumbers();
        return numbers.Add(number);
    }

    /// <summary>The service needn't send it again, nor any before it. Of large channels it doesn't want to know.</summary>
    void Acknowledge(uint type, string id, ulong number)
    {
        if (type is <= 16 or >= 49 and <= 64)
        {
            client.Send(CmdClientProtoId.KChatClientMsgDataClientAck,
                new MsgDataClientAck { Uid = client.Uid, ToType = type, ToId = id, Mid = number });
        }
    }

    /// <summary>One line that nobody can make use of doesn't keep the others.</summary>
    static void Guard(Action deliver)
    {
        try
        {
            deliver();
        }
        catch (Exception e)
        {
            Log.Error("A line of the chat is given up", e);
        }
    }

    sealed class RecentNumbers
    {
        const int Most = 4096;

        readonly HashSet<ulong> numbers = [];
        readonly Queue<ulong> order = [];

        public bool Add(ulong number)
        {
            if (!numbers.Add(number))
                return false;
            order.Enqueue(number);
            if (order.Count > Most)
                numbers.Remove(order.Dequeue());
            return true;
        }
    }
}
