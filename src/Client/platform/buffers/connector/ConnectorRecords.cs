namespace Game;

[NotReplaceable]
public sealed class ConnectorResult : ZephyxResult
{
    public long Extend3;

    public override string ToString() => $"{ErrorCode}, {Extend}, {Extend2}, {Extend3}{Reason}";

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.Serialize(ref Extend3);
    }
}

/// <summary>How messages are encrypted.</summary>
public enum EncryptMethod
{
    None,
    Tea,
    XJ,
    Aes,
    Aes2,
}

/// <summary>Where the key for the encryption comes from.</summary>
public enum KeyMaking
{
    None,
    Auth,
    Server,
    RawDH,
    EncDH,
}

/// <summary>The settings of a connection.</summary>
[NotReplaceable]
public class ConnectorInitInfo : KyrostBufferBase
{
    public uint MaxBufferSize;
    public uint MaxSendMessageSize;
    public uint MaxRecvMessageSize;
    public EncryptMethod EncMethod;
    public KeyMaking KeyMakingMethod;
    public string? DH;
    public uint Timeout = 10;
    public uint LoopInterval;
    public bool ClearBufferWhenReconnect;

    /// <summary>The type of gateway. The game uses 23.</summary>
    public uint InfoType = 23;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref MaxBufferSize);
        buffer.Serialize(ref MaxSendMessageSize);
        buffer.Serialize(ref MaxRecvMessageSize);
        buffer.SerializeEnum(ref EncMethod);
        buffer.SerializeEnum(ref KeyMakingMethod);
        buffer.Serialize(ref DH);
        buffer.Serialize(ref Timeout);
        buffer.Serialize(ref LoopInterval);
        buffer.Serialize(ref ClearBufferWhenReconnect);
        buffer.Serialize(ref InfoType);
    }
}

/// <summary>The settings of a connection to a service with a given name.</summary>
[NotReplaceable]
public sealed class ServiceConnectorInitInfo : ConnectorInitInfo
{
    public ulong UnitID;
    public string? ServiceName;

    public ServiceConnectorInitInfo() => InfoType = 1;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        base.Serialize(buffer);
        buffer.Serialize(ref UnitID);
        buffer.Serialize(ref ServiceName);
    }
}

public enum ConnectorState
{
    Running,
    Reconnecting,
    Reconnected,
    StayInQueue,
    Error,
}

/// <summary>The response time of a ping.</summary>
[NotReplaceable]
public sealed class PingResult : KyrostBufferBase
{
    public uint Sequence;
    public ulong RTT;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref Sequence);
        buffer.Serialize(ref RTT);
    }
}

/// <summary>The server to which the game is connected.</summary>
[NotReplaceable]
public sealed class ConnectedInfo : KyrostBufferBase
{
    public string? currentIP;
    public ulong currentServerID;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref currentIP);
        buffer.Serialize(ref currentServerID);
    }
}

/// <summary>The player's platform.</summary>
public enum ConnectorClientType
{
    PC,
    Android = 101,
    IOS,
    Mac,
    Win,
    Switch = 110,
    PS = 120,
    Xbox = 130,
}
