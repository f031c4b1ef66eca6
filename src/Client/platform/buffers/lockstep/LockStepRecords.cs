namespace Game;

// A relay that hands each frame's input of all players to all of them.

public enum LockStepManualUpdateOption
{
    NotSet,
    UpdateCallback,
    UpdateLoop,
    UpdateAll,
}

[NotReplaceable]
public sealed class LockStepInitializeInfo : KyrostBufferBase
{
    public int MaxBufferSize = 102400;
    public int StartFrameId;
    public LockStepManualUpdateOption ManualUpdateOption;
    public bool IsTcpCritical;
    public int MaxHistorySize;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref MaxBufferSize);
        buffer.Carry(ref StartFrameId);
        buffer.CarryEnum(ref ManualUpdateOption);
        buffer.Carry(ref IsTcpCritical);
        buffer.Carry(ref MaxHistorySize);
    }
}

[NotReplaceable]
public sealed class LockStepCreateRoomInitInfo : KyrostBufferBase
{
    public int UserCount;
    public int FrameIntervalTimeMs = 66;
    public int WaitTimeMs;
    public bool AutoStartFrame;
    public string? BusinessId;
    public string? BusinessKey;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref UserCount);
        buffer.Carry(ref FrameIntervalTimeMs);
        buffer.Carry(ref WaitTimeMs);
        buffer.Carry(ref AutoStartFrame);
        buffer.Carry(ref BusinessId);
        buffer.Carry(ref BusinessKey);
    }
}

public enum LockStepErrorCode
{
    Success,
    ConnectFailed,
    NetowrkException,
    Timeout,
    Unknown,
    SessionStop,
    ServerFull,
    StayInQueue,
    RoomNotFound,
    UserNotFound,
    AuthFailed,
    LogoutNotFinished,
    Uninitialized,
    LastLoginNotFinished,
    AlreadyLogged,
    BusinessError = 100,
}

[NotReplaceable]
public sealed class LockStepResult : KyrostBufferBase
{
    public LockStepErrorCode Error;
    public string? Reason;
    public int ExtCode;
    public int ExtCode2;

    public bool IsSuccess => Error == LockStepErrorCode.Success;

    public override string ToString() => $"{Error}, {ExtCode}, {ExtCode2}, {Reason}";

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref Error);
        buffer.Carry(ref Reason);
        buffer.Carry(ref ExtCode);
        buffer.Carry(ref ExtCode2);
    }
}

[NotReplaceable]
public sealed class LockStepRoomUserCollection : KyrostBufferBase
{
    /// <summary>By their ids.</summary>
    public List<string> RoomUserCollection { get; } = [];

    protected internal override void Carry(KyrostBuffer buffer) => buffer.Carry(RoomUserCollection);
}

/// <summary>How a frame came along.</summary>
[NotReplaceable]
public sealed class FrameProfile : KyrostBufferBase
{
    public uint frameID;
    public bool alreadyPeeked;
    public byte inputCount;
    public uint minInputSeqID;
    public uint maxInputSeqID;
    public uint lostInputCount;
    public uint lostFrameCount;
    public int inputIntervalMS;
    public int recvIntervalMS;
    public int peekIntervalMS;
    public ushort recvTimeMS;
    public ushort peekTimeMS;
    public ushort inputQueueLen;
    public ushort inputQueueValidLen;
    public ushort recvQueueLen;
    public ushort recvQueueValidLen;
    public ushort peekQueueLen;
    public ushort peekQueueValidLen;
    public ushort inputSpeedMS;
    public ushort recvSpeedMS;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref frameID);
        buffer.Carry(ref alreadyPeeked);
        buffer.Carry(ref inputCount);
        buffer.Carry(ref minInputSeqID);
        buffer.Carry(ref maxInputSeqID);
        buffer.Carry(ref lostInputCount);
        buffer.Carry(ref lostFrameCount);
        buffer.Carry(ref inputIntervalMS);
        buffer.Carry(ref recvIntervalMS);
        buffer.Carry(ref peekIntervalMS);
        buffer.Carry(ref recvTimeMS);
        buffer.Carry(ref peekTimeMS);
        buffer.Carry(ref inputQueueLen);
        buffer.Carry(ref inputQueueValidLen);
        buffer.Carry(ref recvQueueLen);
        buffer.Carry(ref recvQueueValidLen);
        buffer.Carry(ref peekQueueLen);
        buffer.Carry(ref peekQueueValidLen);
        buffer.Carry(ref inputSpeedMS);
        buffer.Carry(ref recvSpeedMS);
    }
}
