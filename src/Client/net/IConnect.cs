using Engine;

namespace Game;

/// <summary>
/// A named connection to a server, whatever carries it: its address, the handler families attached to it, and how a
/// received message passes through them.
/// </summary>
[NotReplaceable]
[ForScripts]
public abstract class IConnect : Dispatcher
{
    public const string EVENT_NET_CONNECT_CONNECTED = "event_net_connect_connected";
    public const string EVENT_NET_CONNECT_ERROR = "event_net_connect_error";
    public const string EVENT_NET_CONNECT_CLOSE = "event_net_connect_close";
    public const string EVENT_NET_CONNECT_RESET = "event_net_connect_reset";
    public const string EVENT_NET_CONNECT_RECEIVE_PONG = "EVENT_NET_CONNECT_RECEIVE_PONG";

    readonly OrderedDictionary<string, IProtocol> protocols = [];
    readonly ProtocolStruct frame = new();
    int disableDealNetMsgCount;
    string ip = "";

    /// <summary>Called with each received message and the connection's kind, before anybody else sees it.</summary>
    public Action<ProtocolStruct, int>? OnDealProtocolEvent { get; set; }

    /// <summary>While it is off, sends succeed without sending, and received messages are passed over.</summary>
    public bool isRunning { get; set; } = true;

    /// <summary>1 for the game server, 0 for the lobby.</summary>
    public int socketType { get; set; }

    /// <summary>The name in <see cref="GNetManager"/>, under which the cipher state is kept too.</summary>
    public string ConnectName { get; private set; } = "";

    public string HostName { get; set; } = "";

    /// <summary>Also becomes the host name while there is none.</summary>
    public string IP
    {
        get => ip;
        set
        {
            ip = value;
            if (string.IsNullOrEmpty(HostName))
                HostName = value;
        }
    }

    public int Port { get; set; }

    /// <summary>
    /// Received messages are dealt with. Pauses are counted: each false needs a true, and a true too many pauses as well.
    /// </summary>
    public bool CanBDealNetMsg
    {
        get => disableDealNetMsgCount == 0;
        set => disableDealNetMsgCount += value ? -1 : 1;
    }

    /// <summary>The handler families by their class names, in the order they were added.</summary>
    public IReadOnlyDictionary<string, IProtocol> ProtocolMap => protocols;

    /// <summary>Messages can be sent and received.</summary>
    public abstract bool Connected { get; }

    public abstract bool Connecting { get; }

    /// <summary>Starts to connect; how it ends comes as events.</summary>
    public abstract bool ConnectAsync();

    public abstract void Close(bool byReset);

    /// <summary>Sends one frame, whole or not at all.</summary>
    public abstract bool Send(ControlFlag control, ReadOnlySpan<byte> body);

    /// <summary>Gives up the connection as if it had broken.</summary>
    public abstract void Fail(string reason);

    public void SetConnectName(string name) => ConnectName = name;

    /// <summary>Does nothing when a family of the same class is attached already.</summary>
    public void AddProtocol(IProtocol protocol)
    {
        if (protocols.TryAdd(protocol.GetType().Name, protocol))
            protocol.Connect = this;
    }

    public IProtocol? GetProtocol(string className) => protocols.GetValueOrDefault(className);

    public IProtocol? GetProtocol(Type type) => GetProtocol(type.Name);

    /// <summary>The family keeps its connection.</summary>
    public IProtocol? RemoveProtocol(string className) => protocols.Remove(className, out var protocol) ? protocol : null;

    public IProtocol? RemoveProtocol(Type type) => RemoveProtocol(type.Name);

    public void DestroyProtocol(string className) => RemoveProtocol(className)?.Destroy();

    /// <returns>0 when no family knows the message.</returns>
    public uint GetCmdIDByType(Type type)
    {
        for (int i = 0; i < protocols.Count; i++)
        {
            uint id = protocols.GetAt(i).Value.GetCmdIDByType(type);
            if (id != 0)
                return id;
        }
        return 0;
    }

    public bool HasCmdID(uint id)
    {
        for (int i = 0; i < protocols.Count; i++)
        {
            if (protocols.GetAt(i).Value.HasCmdID(id))
                return true;
        }
        return false;
    }

    /// <summary>Once a frame, on the main thread.</summary>
    public virtual void Update()
    {
        if (!Connected || Connecting)
            return;
        for (int i = 0; i < protocols.Count; i++)
            protocols.GetAt(i).Value.Update();
    }

    /// <summary>Detaches the families for good.</summary>
    public virtual void Destroy()
    {
        for (int i = 0; i < protocols.Count; i++)
            protocols.GetAt(i).Value.Connect = null;
        ConnectName = "";
    }

    /// <summary>Hands a message to every family.</summary>
    /// <returns>False when none knows it.</returns>
    public bool Offer(ProtocolStruct message)
    {
        bool taken = false;
        for (int i = 0; i < protocols.Count; i++)
            taken |= Offer(protocols.GetAt(i).Value, message);
        return taken;
    }

    /// <summary>Takes one message through its checks and offers it to every family.</summary>
    /// <param name="envelope">Bytes that nobody else reads: the body is deciphered in place.</param>
    protected void DealProtocol(Memory<byte> envelope)
    {
        var node = NetCryptMgr.Instance.GetConnectMsg(ConnectName);
        if (!TryOpen(envelope, node))
            return;
        OnDealProtocolEvent?.Invoke(frame, socketType);
        if (!IsInSequence(node))
            return;
        if (!Offer(frame))
            Log.Error($"没有找到对应的协议ID:{frame.protoId}");
    }

    bool TryOpen(Memory<byte> bytes, RC4ConnectNode node)
    {
        if (!Envelope.TryRead(bytes.Span, out var envelope))
        {
            Log.Error($"{ConnectName} received {bytes.Length} bytes that are no message; they are dropped");
            return false;
        }
        var body = bytes[envelope.Data];
        if (node.NeedCrypt && envelope.Id != node.NoCryptServerMsgID)
        {
            if (node.Cipher == null)
            {
                Log.Error($"{ConnectName} received message {envelope.Id} before there is a key; it is dropped");
                return false;
            }
            node.Cipher.Transform(body.Span, body.Span);
        }
        frame.Set(envelope.Id, envelope.Seed, body, bytes.Length);
        return true;
    }

    /// <summary>After one message out of sequence all later ones are too: only a new key exchange helps.</summary>
    bool IsInSequence(RC4ConnectNode node)
    {
        if (frame.protoId == node.NoCryptServerMsgID)
            return true;
        int expected = node.NextRecvSeed();
        if (expected == frame.Seed)
            return true;
        Log.Error("Error Server Msg Seed.Client need to unlink."
            + $"MsgId:{frame.protoId},ServerSeed:{frame.Seed},ClientSeed:{expected}");
        GameEvents.InvalidServerMsgNeedBack2Login.Raise();
        return false;
    }

    static bool Offer(IProtocol protocol, ProtocolStruct message)
    {
        // An earlier family may have closed the connection.
        if (protocol.Connect == null)
            return false;
        try
        {
            return protocol.DealProtocol(message);
        }
        catch (Exception e)
        {
            // It was its message all the same.
            Log.Error($"DealProtocol {e}");
            return true;
        }
    }
}
