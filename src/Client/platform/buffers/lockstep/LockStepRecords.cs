/*
 * Defines the settings, results and statistics of lockstep play as records that pass through a
 * KyrostBuffer. Each record lists its fields in Serialize, and the order of those calls is the
 * layout of the data. Fields that aren't set keep the defaults given here, which are sent like any
 * other value.
 */
namespace Game;

// Records for a relay server. In each frame, it sends the input of every player to all players.

public enum LockStepManualUpdateOption
{
    NotSet,
    UpdateCallback,
    UpdateLoop,
    /// <summary>
    /// Its number is 3, which is also UpdateCallback (1) combined with UpdateLoop (2); reordering
    /// the members would end that.
    /// </summary>
    UpdateAll,
}

[NotReplaceable]
public sealed class LockStepInitializeInfo : KyrostBufferBase
{
    /// <summary>
    /// Together with StartFrameId and the rest, this is sent even if the caller leaves it alone;
    /// the other fields begin at 0, false or NotSet.
    /// </summary>
    public int MaxBufferSize = 102400;
    public int StartFrameId;
    public LockStepManualUpdateOption ManualUpdateOption;
    public bool IsTcpCritical;
    public int MaxHistorySize;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref MaxBufferSize);
        buffer.Serialize(ref StartFrameId);
        buffer.SerializeEnum(ref ManualUpdateOption);
        buffer.Serialize(ref IsTcpCritical);
        buffer.Serialize(ref MaxHistorySize);
    }
}

[NotReplaceable]
public sealed class LockStepCreateRoomInitInfo : KyrostBufferBase
{
    public int UserCount;
    /// <summary>
    /// In milliseconds, so the default gives about 15 frames per second (1000 / 66).
    /// </summary>
    public int FrameIntervalTimeMs = 66;
    public int WaitTimeMs;
    public bool AutoStartFrame;
    public string? BusinessId;
    public string? BusinessKey;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref UserCount);
        buffer.Serialize(ref FrameIntervalTimeMs);
        buffer.Serialize(ref WaitTimeMs);
        buffer.Serialize(ref AutoStartFrame);
        buffer.Serialize(ref BusinessId);
        buffer.Serialize(ref BusinessKey);
    }
}

/// <summary>
/// The numbers follow from the order, so a new member belongs after AlreadyLogged (14), where 15 to
/// 99 are free. Inserted earlier, it would change the meaning of codes that are exchanged as
/// numbers.
/// </summary>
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
    /// <summary>
    /// A new object holds Success, the zero value, until something else is set or decoded.
    /// IsSuccess is therefore true for an untouched result.
    /// </summary>
    public LockStepErrorCode Error;
    public string? Reason;
    public int ExtCode;
    public int ExtCode2;

    public bool IsSuccess => Error == LockStepErrorCode.Success;

    /// <summary>
    /// Meant for reading, not parsing: Timeout with codes 3 and 0 and the reason "late" gives
    /// "Timeout, 3, 0, late". A null reason leaves the end empty.
    /// </summary>
    public override string ToString() => $"{Error}, {ExtCode}, {ExtCode2}, {Reason}";

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref Error);
        buffer.Serialize(ref Reason);
        buffer.Serialize(ref ExtCode);
        buffer.Serialize(ref ExtCode2);
    }
}

[NotReplaceable]
public sealed class LockStepRoomUserCollection : KyrostBufferBase
{
    /// <summary>The ids of the players.</summary>
    public List<string> RoomUserCollection { get; } = [];

    protected internal override void Serialize(KyrostBuffer buffer) => buffer.Serialize(RoomUserCollection);
}

/// <summary>Statistics about the transfer of a frame.</summary>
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
    /// <summary>
    /// The ushort fields hold at most 65535, which for a time in milliseconds is about 65 seconds.
    /// </summary>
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

    /// <summary>
    /// The type of each field selects the overload of Serialize, so changing a uint to a ushort,
    /// for example, alters the layout just as moving a line does. Field and call have to be changed
    /// together, along with whatever produces the data.
    /// </summary>
    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref frameID);
        buffer.Serialize(ref alreadyPeeked);
        buffer.Serialize(ref inputCount);
        buffer.Serialize(ref minInputSeqID);
        buffer.Serialize(ref maxInputSeqID);
        buffer.Serialize(ref lostInputCount);
        buffer.Serialize(ref lostFrameCount);
        buffer.Serialize(ref inputIntervalMS);
        buffer.Serialize(ref recvIntervalMS);
        buffer.Serialize(ref peekIntervalMS);
        buffer.Serialize(ref recvTimeMS);
        buffer.Serialize(ref peekTimeMS);
        buffer.Serialize(ref inputQueueLen);
        buffer.Serialize(ref inputQueueValidLen);
        buffer.Serialize(ref recvQueueLen);
        buffer.Serialize(ref recvQueueValidLen);
        buffer.Serialize(ref peekQueueLen);
        buffer.Serialize(ref peekQueueValidLen);
        buffer.Serialize(ref inputSpeedMS);
        buffer.Serialize(ref recvSpeedMS);
    }
}
