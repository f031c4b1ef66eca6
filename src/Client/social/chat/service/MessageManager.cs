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
/// After a login, the service sends the authors of missed private lines, then a list of lines for each author and each channel.
/// New lines of a chat are held back until its list has arrived, so that everything stays in order.
/// </remarks>
[NotReplaceable]
public sealed class MessageManager(ChatClientManager client)
{
    /// <summary>The type of private chats. All other types are channels.</summary>
    const uint PrivateChat = 0;

    /// <summary>Lines without a response, in the order in which they were written.</summary>
    readonly List<(MsgInfo Line, Action<MsgDataServerAck>? Answered)> unconfirmed = [];

    readonly Dictionary<(uint Type, string Id), RecentIds> recentIds = [];
    readonly HashSet<(uint Type, string Id)> receivedLists = [];
    readonly List<MsgInfo> waitingLines = [];
    string[]? missedAuthors;
    string uid = "";

    /// <summary>How many of the unconfirmed lines were sent since the login.</summary>
    int sent;

    /// <summary>Whether the latest login was a reconnect.</summary>
    public bool IsReconnect { get; private set; }

    bool wasLoggedIn;

    /// <summary>The preference that stores the user's unconfirmed lines.</summary>
    string LinesKey => "unsent " + uid;

    /// <summary>Raised for a new line.</summary>
    public event Action<MsgInfo>? msgInfoDelegate;

    /// <summary>Raised for the lines of a chat that the user missed while there was no connection.</summary>
    public event Action<MsgInfoList>? msgInfoListDelegate;

    public event Action<MsgHistoryRsp>? msgHistoryRspDelegate;

    public event Action<ForbidTimeRsp>? forbidTimeRspDelegate;

    /// <summary>Raised for the response to a line, including lines of earlier sessions.</summary>
    public event Action<MsgInfo, MsgDataServerAck>? answered;

    /// <summary>Raised after each accepted login.</summary>
    public event Action? resumed;

    /// <param name="uid">The recipient's id at the service.</param>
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
        GetHistoryChannelMsgInfo(PrivateChat, uid, count, beforeMid);

    /// <summary>Requests lines of a channel.</summary>
    /// <inheritdoc cref="GetHistoryPersonalMsgInfo"/>
    public bool GetHistoryChannelMsgInfo(uint channelType, string channel, uint count, ulong beforeMid = 0) => client.Send(
        CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq
        {
            Appid = client.AppId, Uid = client.Uid, ToType = channelType, CidUid = channel, Num = count, BeforeMid = beforeMid,
        });

    public bool SendForbidTimeReq() => client.Send(CmdClientProtoId.KChatClientForbidTimeReq, new ForbidTimeReq());

    /// <summary>Called before a login. If the user has changed, this loads the unconfirmed lines of the new one.</summary>
    internal void Begin(string user)
    {
        wasLoggedIn = false;
        if (user == uid)
            return;
        uid = user;
        unconfirmed.Clear();
        recentIds.Clear();
        foreach (string saved in Preferences.GetText(LinesKey).Split(' ', StringSplitOptions.RemoveEmptyEntries))
            RunSafely(() => unconfirmed.Add((MsgInfo.Parser.ParseFrom(Convert.FromBase64String(saved)), null)));
    }

    /// <summary>Called when the connection is lost. The service will send all lists again.</summary>
    internal void Pause()
    {
        sent = 0;
        missedAuthors = null;
        receivedLists.Clear();
        waitingLines.Clear();
        SaveUnconfirmed();
    }

    /// <summary>Called when the login was accepted.</summary>
    internal void Resume()
    {
        (IsReconnect, wasLoggedIn) = (wasLoggedIn, true);
        SendUnconfirmed();
        resumed?.Invoke();
    }

    internal void Handle(IMessage message)
    {
        switch (message)
        {
            case MsgDataServerAck response:
                OnResponse(response);
                break;
            case MsgInfo { Data: not null } line:
                waitingLines.Add(line);
                DeliverWaiting();
                break;
            case MsgInfoListHead head:
                missedAuthors ??= [.. head.FromUid];
                DeliverWaiting();
                break;
            case MsgInfoList list:
                OnList(list);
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
        unconfirmed.Add((line, answered));
        SendUnconfirmed();
        SaveUnconfirmed(); // The connection may already be dead, and the game may end before this is noticed.
        return true;
    }

    /// <summary>
    /// Sends the lines that weren't sent since the login. If the connection is busy, the rest follows after the next response.
    /// </summary>
    void SendUnconfirmed()
    {
        while (sent < unconfirmed.Count && client.Send(CmdClientProtoId.KChatClientMsgInfo, unconfirmed[sent].Line))
            sent++;
    }

    /// <summary>Saves lines without a response for the user's next login.</summary>
    void SaveUnconfirmed()
    {
        if (unconfirmed.Count == 0)
            Preferences.Remove(LinesKey);
        else
            Preferences.Set(LinesKey, string.Join(' ', unconfirmed.Select(static item => Convert.ToBase64String(item.Line.ToByteArray()))));
    }

    void OnResponse(MsgDataServerAck response)
    {
        int index = unconfirmed.FindIndex(entry => entry.Line.Guid == response.Guid);
        if (index < 0)
            return;
        var (line, callback) = unconfirmed[index];
        unconfirmed.RemoveAt(index);
        sent = Math.Max(0, sent - 1);
        SendUnconfirmed();

        // Confirmed lines may stay saved for a while, because the service recognizes lines that are sent again.
        if (unconfirmed.Count == 0)
            SaveUnconfirmed();
        callback?.Invoke(response);
        answered?.Invoke(line, response);
    }

    void OnList(MsgInfoList list)
    {
        var conversation = (list.ToType, list.ToId);
        if (!receivedLists.Add(conversation))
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
                RunSafely(() => msgInfoListDelegate?.Invoke(list));
        }
        DeliverWaiting();
    }

    /// <summary>Delivers the waiting lines of all chats whose missed lines have arrived, or that had none.</summary>
    void DeliverWaiting()
    {
        for (int i = 0; i < waitingLines.Count;)
        {
            var line = waitingLines[i];
            var conversation = ConversationOf(line);
            if (!CanDeliver(conversation))
            {
                i++;
                continue;
            }
            waitingLines.RemoveAt(i);
            Acknowledge(conversation.Type, conversation.Id, line.Data.Mid);
            if (IsNew(conversation, line.Data.Mid))
                RunSafely(() => msgInfoDelegate?.Invoke(line));
        }
    }

    static (uint Type, string Id) ConversationOf(MsgInfo line) => (line.ToType, line.ToType == PrivateChat ? line.Data.FromUid : line.ToId);

    bool CanDeliver((uint Type, string Id) conversation) => receivedLists.Contains(conversation)
        || conversation.Type == PrivateChat && missedAuthors != null && !missedAuthors.Contains(conversation.Id);

    /// <summary>Lines have unique ids within their chat. Messages of the service itself have the id 0.</summary>
    bool IsNew((uint Type, string Id) conversation, ulong mid)
    {
        if (mid == 0)
            return true;
        if (!recentIds.TryGetValue(conversation, out var ids))
            recentIds[conversation] = ids = new RecentIds();
        return ids.Add(mid);
    }

    /// <summary>Confirms this line and all before it. Large channels need no confirmation.</summary>
    void Acknowledge(uint type, string id, ulong mid)
    {
        if (type is <= 16 or >= 49 and <= 64)
        {
            client.Send(CmdClientProtoId.KChatClientMsgDataClientAck,
                new MsgDataClientAck { Uid = client.Uid, ToType = type, ToId = id, Mid = mid });
        }
    }

    /// <summary>If handling a chat line causes an exception, the other lines are still handled.</summary>
    static void RunSafely(Action deliver)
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

    sealed class RecentIds
    {
        const int MaxCount = 4096;

        readonly HashSet<ulong> ids = [];
        readonly Queue<ulong> order = [];

        public bool Add(ulong mid)
        {
            if (!ids.Add(mid))
                return false;
            order.Enqueue(mid);
            if (order.Count > MaxCount)
                ids.Remove(order.Dequeue());
            return true;
        }
    }
}
