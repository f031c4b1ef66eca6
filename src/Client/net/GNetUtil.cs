using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>Sends messages. All methods return false if the message can't be sent.</summary>
[ForScripts]
public static class GNetUtil
{
    static byte[] body = new byte[4096];
    static byte[] envelope = new byte[4096];

    /// <summary>Sends a message with the id that its class has on the connection.</summary>
    public static bool SendNetMessage<T>(T message, string connectName) where T : IMessage<T>
    {
        var connect = GNetManager.Instance.GetConnect(connectName);
        return connect != null && SendNetMessage(connect.GetCmdIDByType(typeof(T)), message, connect);
    }

    public static bool SendNetMessage<T>(uint id, T message, string connectName) where T : IMessage<T> =>
        SendNetMessage(id, message, GNetManager.Instance.GetConnect(connectName));

    public static bool SendNetMessage<T>(uint id, T message, IConnect? connect) where T : IMessage<T> =>
        Send(id, Serialize(message), connect, typeof(T).Name);

    public static bool SendNetMessage(uint id, IMessage message, string connectName) =>
        Send(id, Serialize(message), GNetManager.Instance.GetConnect(connectName), null);

    /// <summary>Sends a message that is already serialized.</summary>
    public static bool SendNetMessage(uint id, byte[] body, string connectName) =>
        Send(id, body, GNetManager.Instance.GetConnect(connectName), null);

    public static bool LuaSendNetMessage(uint id, IMessage message, string connectName) =>
        SendNetMessage(id, message, connectName);

    public static bool LuaSendSimpleNetMessage(IMessage message, string connectName)
    {
        var connect = GNetManager.Instance.GetConnect(connectName);
        return connect != null && Send(connect.GetCmdIDByType(message.GetType()), Serialize(message), connect, null);
    }

    /// <summary>Parses the envelope of a received message.</summary>
    /// <param name="parser">For <see cref="MsgHead"/>, not for the message inside.</param>
    public static IMessage RecvRawNetMessage(ProtocolStruct frame, MessageParser parser) =>
        parser.ParseFrom(frame.head.ToByteString());

    static ReadOnlySpan<byte> Serialize(IMessage message)
    {
        int size = message.CalculateSize();
        if (body.Length < size)
            body = new byte[size * 2];
        var serialized = body.AsSpan(0, size);
        message.WriteTo(serialized);
        return serialized;
    }

    /// <param name="name">For the statistics. If null, the id is used.</param>
    static bool Send(uint id, ReadOnlySpan<byte> body, IConnect? connect, string? name)
    {
        if (connect == null)
            return false;
        if (!connect.isRunning)
            return true; // A replayed session: the caller must continue as if the message were sent.
        if (id == 0)
        {
            Log.Error($"{connect.ConnectName} can't send {name ?? "a message"}: its class has no id on this connection");
            return false;
        }
        var node = NetCryptMgr.Instance.GetConnectMsg(connect.ConnectName);
        bool isKeyExchange = id == node.NoCryptClientMsgID;
        if (node.NeedCrypt && node.IsLocked || !node.IsReady && !isKeyExchange)
        {
            Log.Error("Error.You send net msg before RC4 sharedKey created.:"
                + $"MsgId:{id},ConnectName:{connect.ConnectName}");
            return false;
        }
        if (envelope.Length < body.Length + Envelope.MaxOverhead)
            envelope = new byte[body.Length * 2 + Envelope.MaxOverhead];
        int seed = isKeyExchange ? 0 : node.PeekSendSeed();
        int size = Envelope.Write(envelope, id, seed, body, node.NeedCrypt && !isKeyExchange ? node.Cipher : null);
        if (!connect.Send(ControlFlag.Data, envelope.AsSpan(0, size)))
            return false;

        // Use up a sequence number only if the message was sent. Otherwise, the server would reject the next one.
        if (!isKeyExchange)
            node.NextSendSeed();
        else if (node.NeedCrypt)
            node.LockRC4();
        Singleton<NetStreamLogger>.Instance.Log((int)id, name ?? id.ToString(), size, body);
        return true;
    }
}
