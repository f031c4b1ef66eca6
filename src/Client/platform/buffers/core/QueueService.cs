namespace Game;

/// <summary>The line in front of a full server, which moves on only while it is updated.</summary>
[NotReplaceable]
public sealed class QueueService(IZephyxLibrary library) : KyrostObject(library)
{
    public event Action<ZephyxResult, QueueStatusInfo>? QueueStatusEvent;

    public event Action<ZephyxResult, QueueFinishedInfo>? QueueFinishedEvent;

    public bool Initialize(QueueInitInfo info) => Library.QueueInitialize(ObjectId, info.Encode());

    public bool JoinQueue(string zoneId, string queflag) => Library.QueueJoin(ObjectId, zoneId, queflag);

    public bool ExitQueue() => Library.QueueExit(ObjectId);

    public void Update() => Library.QueueUpdate(ObjectId);

    public bool IsServiceEnabled() => Library.QueueIsServiceEnabled(ObjectId);

    protected internal override Action<int, byte[]>? FindOperation(string name) => name switch
    {
        "OnQueueStatusProc" => (code, bytes) => Tell(QueueStatusEvent, code, bytes),
        "OnQueueFinishedProc" => (code, bytes) => Tell(QueueFinishedEvent, code, bytes),
        _ => null,
    };

    static void Tell<T>(Action<ZephyxResult, T>? told, int code, byte[] bytes) where T : KyrostBufferBase, new()
    {
        var info = new T();
        info.Decode(bytes);
        told?.Invoke(new ZephyxResult { ErrorCode = (ZephyxErrorCode)code }, info);
    }
}

[NotReplaceable]
public sealed class QueueInitInfo : KyrostBufferBase
{
    public string? Url = "";
    public string? AppId = "";
    public string? OpenId = "";
    public string? Token = "";
    public int AuthType;
    public int Channel;
    public bool EnableManualUpdate;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref Url);
        buffer.Carry(ref AppId);
        buffer.Carry(ref OpenId);
        buffer.Carry(ref Token);
        buffer.Carry(ref AuthType);
        buffer.Carry(ref Channel);
        buffer.Carry(ref EnableManualUpdate);
    }
}

public enum QueueStatusType
{
    Invalid,
    JoinQueue,
    ExitQueue,
    Status,
}

[NotReplaceable]
public sealed class QueueStatusInfo : KyrostBufferBase
{
    public QueueStatusType Type;
    public ZephyxErrorCode ErrCode;
    public string? ErrMsg;
    public int CurPosition;
    public int TotalCount;
    public int EstimatedTime;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref Type);
        buffer.CarryEnum(ref ErrCode);
        buffer.Carry(ref ErrMsg);
        buffer.Carry(ref CurPosition);
        buffer.Carry(ref TotalCount);
        buffer.Carry(ref EstimatedTime);
    }
}

/// <summary>The player may go in.</summary>
[NotReplaceable]
public sealed class QueueFinishedInfo : KyrostBufferBase
{
    public ZephyxErrorCode ErrCode;
    public string? ErrMsg;
    public string? Token;
    public string? PassTime;
    public string? JoinTime;

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref ErrCode);
        buffer.Carry(ref ErrMsg);
        buffer.Carry(ref Token);
        buffer.Carry(ref PassTime);
        buffer.Carry(ref JoinTime);
    }
}
