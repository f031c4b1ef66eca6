using chat.base_define;
using chat.client;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>
/// Sends and receives each line exactly once, however often the connection is lost. Lines without a response are sent again after
/// the next login. Lines that arrive twice are recognized by their ids.
/// </summary>
/// <remarks>
/// After a login, the service sends the authors of missed private lines, then a list of lines for each of them and for each channel.
/// New lines that arrive before the list of their chat wait for it, so that everything stays in order.
/// </remarks>
[NotReplaceable]
public sealed class MessageManager(ChatClientManager client)
{
    /// <summary>Lines without a response, in the order in which they were written.</summary>
    readonly List<(MsgInfo Line, Action<MsgDataServerAck>? Answered)> held = [];

    readonly Dictionary<(uint Type, string Id), RecentNumbers> heard = [];
    readonly HashSet<(uint Type, string Id)> listed = [];
    readonly List<MsgInfo> early = [];
    string[]? awaited;
    string uid = "";

    /// <summary>How many of the held lines were sent since the login.</summary>
    int sent;

    /// <summary>Whether this is a reconnect.</summary>
    public bool IsBack { get; private set; }

    bool hasListened;

    /// <summary>The preference that stores lines without a response.</summary>
    string Unsent => "unsent " + uid;

    /// <summary>Raised for a new line.</summary>
    public event Action<MsgInfo>? msgInfoDelegate;

    /// <summary>Raised for lines that were written while there was no connection.</summary>
    public event Action<MsgInfoList>? msgInfoListDelegate;

    public event Action<MsgHistoryRsp>? msgHistoryRspDelegate;

    public event Action<ForbidTimeRsp>? forbidTimeRspDelegate;

    /// <summary>Raised for the response to a line, including lines of earlier sessions.</summary>
    public event Action<MsgInfo, MsgDataServerAck>? answered;

    /// <summary>Raised after each accepted login.</summary>
    public event Action? resumed;

    /// <param name="uid">The user's id at the service.</param>
    /// <param name="answered">Called with the response.</param>
    /// <returns>False if the line is too long.</returns>
    public bool SendPersonalMsgInfo(
        string uid, string content, uint areaId, Action<MsgDataServerAck>? answered, string extra, MsgType type) =>
        Send(new MsgInfo { ToId = uid, AreaId = areaId, Data = Write(content, extra, type) }, answered);

    /// <inheritdoc cref="SendPersonalMsgInfo"/>
    public bool SendChannelMsgInfo(
        uint channelType, string channel, string content, Action<MsgDataServerAck>? answered, string extra, MsgType type) =>
        Send(new MsgInfo { ToType = channelType, ToId = channel, Data = Write(content, extra, type) }, answered);

    /// <summary>Requests lines of a private chat.</summary>
    /// <param name="beforeMid">Requests the lines before this one; 0 for the latest.</param>
    public bool GetHistoryPersonalMsgInfo(string uid, uint count, ulong beforeMid = 0) =>
        GetHistoryChannelMsgInfo(0, uid, count, beforeMid);

    /// <summary>Requests lines of a channel.</summary>
    /// <inheritdoc cref="GetHistoryPersonalMsgInfo"/>
    public bool GetHistoryChannelMsgInfo(uint channelType, string channel, uint count, ulong beforeMid = 0) => client.Send(
        CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq
        {
            Appid = client.AppId, Uid = client.Uid, ToType = channelType, CidUid = channel, Num = count, BeforeMid = beforeMid,
        });

    public bool SendForbidTimeReq() => client.Send(CmdClientProtoId.KChatClientForbidTimeReq, new ForbidTimeReq());

    /// <summary>Called before a login. Another user starts with the lines that they haven't sent.</summary>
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

    /// <summary>Called when the connection is lost. The service will send all lists again.</summary>
    internal void Pause()
    {
        sent = 0;
        awaited = null;
        listed.Clear();
        early.Clear();
        KeepHeld();
    }

    /// <summary>Called when the login was accepted.</summary>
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
        KeepHeld(); // The connection may already be dead, and the game may end before this is noticed.
        return true;
    }

    /// <summary>If the connection is busy, the rest follows after the next response.</summary>
    void SendHeld()
    {
        while (sent < held.Count && client.Send(CmdClientProtoId.KChatClientMsgInfo, held[sent].Line))
            sent++;
    }

    /// <summary>Saves lines without a response for the user's next login.</summary>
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

    /// <summary>Delivers the lines that needn't wait any longer.</summary>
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

    /// <summary>Lines have unique ids within their chat. Messages of the service itself have the id 0.</summary>
    bool IsNew((uint Type, string Id) conversation, ulong number)
    {
        if (number == 0)
            return true;
        if (!heard.TryGetValue(conversation, out var numbers))
            heard[conversation] = numbers = new RecentNumbers();
        return numbers.Add(number);
    }

    /// <summary>Confirms this line and all before it. Large channels need no confirmation.</summary>
    void Acknowledge(uint type, string id, ulong number)
    {
        if (type is <= 16 or >= 49 and <= 64)
        {
            client.Send(CmdClientProtoId.KChatClientMsgDataClientAck,
                new MsgDataClientAck { Uid = client.Uid, ToType = type, ToId = id, Mid = number });
        }
    }

    /// <summary>An exception in one line mustn't stop the others.</summary>
    static void Guard(Action deliver)
    {
        try
        {
            deliver();
        }
        catch (Exception e)
        {
            Log.Error("A chat line couldn't be handled", e);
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
