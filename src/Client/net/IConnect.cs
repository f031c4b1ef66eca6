using Engine;

namespace Game;

/// <summary>
/// The base of connections to servers. It decrypts and checks received messages, and passes them to the connection's protocols.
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

    /// <summary>Called with each received message and the <see cref="socketType"/>, before the protocols.</summary>
    public Action<ProtocolStruct, int>? OnDealProtocolEvent { get; set; }

    /// <summary>If false, sent messages are dropped without an error, and received ones are ignored.</summary>
    public bool isRunning { get; set; } = true;

    /// <summary>1 for the game server, 0 for the lobby.</summary>
    public int socketType { get; set; }

    /// <summary>The connection's name in <see cref="GNetManager"/> and <see cref="NetCryptMgr"/>.</summary>
    public string ConnectName { get; private set; } = "";

    public string HostName { get; set; } = "";

    /// <summary>Also sets the host name if that is empty.</summary>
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
    /// Whether received messages are handled. Pauses are counted: set it to true exactly as often as to false.
    /// </summary>
    public bool CanBDealNetMsg
    {
        get => disableDealNetMsgCount == 0;
        set => disableDealNetMsgCount += value ? -1 : 1;
    }

    /// <summary>The protocols by class name, in the order in which they were added.</summary>
    public IReadOnlyDictionary<string, IProtocol> ProtocolMap => protocols;

    public abstract bool Connected { get; }

    public abstract bool Connecting { get; }

    /// <summary>Starts to connect. Events report the result.</summary>
    public abstract bool ConnectAsync();

    public abstract void Close(bool byReset);

    /// <summary>Sends a frame.</summary>
    public abstract bool Send(ControlFlag control, ReadOnlySpan<byte> body);

    /// <summary>Reports a failure, as if the connection had been lost.</summary>
    public abstract void Fail(string reason);

    public void SetConnectName(string name) => ConnectName = name;

    /// <summary>Does nothing if there is already a protocol of this class.</summary>
    public void AddProtocol(IProtocol protocol)
    {
        if (protocols.TryAdd(protocol.GetType().Name, protocol))
            protocol.Connect = this;
    }

    public IProtocol? GetProtocol(string className) => protocols.GetValueOrDefault(className);

    public IProtocol? GetProtocol(Type type) => GetProtocol(type.Name);

    public IProtocol? RemoveProtocol(string className) => protocols.Remove(className, out var protocol) ? protocol : null;

    public IProtocol? RemoveProtocol(Type type) => RemoveProtocol(type.Name);

    public void DestroyProtocol(string className) => RemoveProtocol(className)?.Destroy();

    /// <returns>0 if no protocol has the message.</returns>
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

    /// <summary>Call this each frame, on the main thread.</summary>
    public virtual void Update()
    {
        if (!Connected || Connecting)
            return;
        for (int i = 0; i < protocols.Count; i++)
            protocols.GetAt(i).Value.Update();
    }

    public virtual void Destroy()
    {
        for (int i = 0; i < protocols.Count; i++)
            protocols.GetAt(i).Value.Connect = null;
        ConnectName = "";
    }

    /// <summary>Passes a message to all protocols.</summary>
    /// <returns>False if none handles it.</returns>
    public bool Offer(ProtocolStruct message)
    {
        bool taken = false;
        for (int i = 0; i < protocols.Count; i++)
            taken |= Offer(protocols.GetAt(i).Value, message);
        return taken;
    }

    /// <summary>Decrypts and checks a message, and passes it to all protocols.</summary>
    /// <param name="envelope">The body is decrypted in place.</param>
    protected void DealProtocol(Memory<byte> envelope)
    {
        var node = NetCryptMgr.Instance.GetConnectMsg(ConnectName);
        if (!TryOpen(envelope, node))
            return;
        OnDealProtocolEvent?.Invoke(frame, socketType);
        if (!IsInSequence(node))
            return;
        if (!Offer(frame))
            Log.Error($"没有找到对应的协议ID:{frame.protoId}"); // "No protocol has this message"
    }

    bool TryOpen(Memory<byte> bytes, RC4ConnectNode node)
    {
        if (!Envelope.TryRead(bytes.Span, out var envelope))
        {
            Log.Error($"{ConnectName} received {bytes.Length} bytes that aren't a message; they are dropped");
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

    /// <summary>After a wrong sequence number, all later ones are wrong too, so the player must log in again.</summary>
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
        // Another protocol may have closed the connection.
        if (protocol.Connect == null)
            return false;
        try
        {
            return protocol.DealProtocol(message);
        }
        catch (Exception e)
        {
            Log.Error($"DealProtocol {e}");
            return true;
        }
    }
}
