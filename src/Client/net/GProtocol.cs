using Engine;
using Google.Protobuf;
using Protocol;

namespace Game;

/// <summary>The base of all protocols: it registers, parses and dispatches their messages.</summary>
[NotReplaceable]
public class GProtocol : IProtocol
{
    /// <summary>Longer messages are logged, because players notice the delay.</summary>
    public const int LargeMessage = 5120;

    readonly Dictionary<Type, IMessage> instances = [];

    public GProtocol() => Initial();

    public GNetTypeCmdMapping RecvProtocol { get; } = new();

    /// <summary>The same mapping as <see cref="RecvProtocol"/>.</summary>
    public GNetTypeCmdMapping SendProtocol => RecvProtocol;

    public override void Initial() { }

    public override void Update() { }

    public override void Destroy() { }

    protected override void OnSetConnect() { }

    public override bool DealProtocol(ProtocolStruct frame) => false;

    public override uint GetCmdIDByType(Type type) => RecvProtocol.GetCmdIDByType(type);

    public override bool HasCmdID(uint id) => RecvProtocol.HasCmdID(id);

    public override bool HasCmdID(Type type) => RecvProtocol.HasCmdID(type);

    public override void DispatchNetMsg(uint id, object? data) => GNetManager.Instance.DispatchNetMsg(id, data);

    public override void DispatchNetMsg2<T>(uint id, T message)
    {
        GNetManager.Instance.DispatchNetMsg(id, message);
        (message as IPoolElement<T>)?.PushToPool();
    }

    public bool SendProtoBuf<T>(T message) where T : IMessage<T> =>
        GNetUtil.SendNetMessage(RecvProtocol.GetCmdIDByType(typeof(T)), message, Connect);

    /// <summary>Returns the same message object each time, to be filled and sent repeatedly.</summary>
    public T GetProtoBufInstance<T>() where T : class, IMessage<T>, new()
    {
        if (!instances.TryGetValue(typeof(T), out var instance))
            instances.Add(typeof(T), instance = new T());
        return (T)instance;
    }

    /// <summary>Parses a received message.</summary>
    /// <returns>Null if the protocol has no connection, or the message isn't registered.</returns>
    /// <exception cref="InvalidProtocolBufferException">The message is damaged.</exception>
    public T? ProtocolStructToProtoBuf<T>(ProtocolStruct frame) where T : class, IMessage<T>
    {
        if (frame.size > LargeMessage)
            Log.Error($"协议超出限定字节。协议号：{frame.protoId}，大小：{frame.size}，限定大小：{LargeMessage}"); // "This message is longer than usual"
        var parser = RecvProtocol.GetParseByType<T>();
        if (parser == null || Connect == null)
        {
            string reason = parser == null ? "it is not registered" : "it has no connection";
            Log.Error($"{GetType().Name} can't read {typeof(T).Name}: {reason}");
            return null;
        }
        Singleton<NetStreamLogger>.Instance.Log((int)frame.protoId, typeof(T).Name, frame.size, frame.Body);
        return parser.ParseFrom(frame.Body);
    }
}
