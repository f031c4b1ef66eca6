namespace Game;

[NotReplaceable]
public sealed class ConnectorResult : ZephyxResult
{
    public long Extend3;

    public override string ToString() => $"{ErrorCode}, {Extend}, {Extend2}, {Extend3}{Reason}";

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.Carry(ref Extend3);
    }
}

public enum EncryptMethod
{
    None,
    Tea,
    XJ,
    Aes,
    Aes2,
}

public enum KeyMaking
{
    None,
    Auth,
    Server,
    RawDH,
    EncDH,
}

/// <summary>What a line is to be like.</summary>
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

    /// <summary>The kind of gate: 23 is the game's.</summary>
    public uint InfoType = 23;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref MaxBufferSize);
        buffer.Carry(ref MaxSendMessageSize);
        buffer.Carry(ref MaxRecvMessageSize);
        buffer.CarryEnum(ref EncMethod);
        buffer.CarryEnum(ref KeyMakingMethod);
        buffer.Carry(ref DH);
        buffer.Carry(ref Timeout);
        buffer.Carry(ref LoopInterval);
        buffer.Carry(ref ClearBufferWhenReconnect);
        buffer.Carry(ref InfoType);
    }
}

/// <summary>What a line to a service by its name is to be like.</summary>
[NotReplaceable]
public sealed class ServiceConnectorInitInfo : ConnectorInitInfo
{
    public ulong UnitID;
    public string? ServiceName;

    public ServiceConnectorInitInfo() => InfoType = 1;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        base.Carry(buffer);
        buffer.Carry(ref UnitID);
        buffer.Carry(ref ServiceName);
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

/// <summary>How long an answer took.</summary>
[NotReplaceable]
public sealed class PingResult : KyrostBufferBase
{
    public uint Sequence;
    public ulong RTT;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref Sequence);
        buffer.Carry(ref RTT);
    }
}

/// <summary>The server at the other end.</summary>
[NotReplaceable]
public sealed class ConnectedInfo : KyrostBufferBase
{
    public string? currentIP;
    public ulong currentServerID;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref currentIP);
        buffer.Carry(ref currentServerID);
    }
}

/// <summary>What the player plays on.</summary>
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
