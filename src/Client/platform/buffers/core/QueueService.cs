/*
 * Joins a player to the library's queue and turns the library's answers into events. Requests go
 * down with ObjectId, which tells the library which object they concern. Answers come back under
 * an operation name: FindOperation picks the matching delegate, and Raise decodes the bytes into a
 * record and hands it to the subscribers with the result code.
 */
namespace Game;

/// <summary>The queue for a full server. Its events are only raised while <see cref="Update"/> is called regularly.</summary>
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

    /// <summary>
    /// The names must match those of the library exactly; another name gives null. The event is
    /// read when the delegate runs, not when it is looked up, so handlers that subscribe in between
    /// are still called.
    /// </summary>
    protected internal override Action<int, byte[]>? FindOperation(string name) => name switch
    {
        "OnQueueStatusProc" => (code, bytes) => Raise(QueueStatusEvent, code, bytes),
        "OnQueueFinishedProc" => (code, bytes) => Raise(QueueFinishedEvent, code, bytes),
        _ => null,
    };

    /// <summary>
    /// Subscribers get a record even if the code stands for an error, so they have to look at the
    /// result first. Decoding happens whether or not anyone has subscribed.
    /// </summary>
    static void Raise<T>(Action<ZephyxResult, T>? handler, int code, byte[] bytes) where T : KyrostBufferBase, new()
    {
        var info = new T();
        info.Decode(bytes);
        handler?.Invoke(new ZephyxResult { ErrorCode = (ZephyxErrorCode)code }, info);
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

    /// <summary>
    /// The fields have no names in these calls, so their order is the layout: a field that is moved
    /// here must also move on the library's side.
    /// </summary>
    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref Url);
        buffer.Serialize(ref AppId);
        buffer.Serialize(ref OpenId);
        buffer.Serialize(ref Token);
        buffer.Serialize(ref AuthType);
        buffer.Serialize(ref Channel);
        buffer.Serialize(ref EnableManualUpdate);
    }
}

/// <summary>
/// Travels through SerializeEnum, so a member inserted in the middle would shift the numbers of
/// those after it.
/// </summary>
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
    /// <summary>
    /// Separate from the ErrorCode of the ZephyxResult, which comes from the operation's code and
    /// not from these bytes.
    /// </summary>
    public ZephyxErrorCode ErrCode;
    public string? ErrMsg;
    public int CurPosition;
    public int TotalCount;
    public int EstimatedTime;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref Type);
        buffer.SerializeEnum(ref ErrCode);
        buffer.Serialize(ref ErrMsg);
        buffer.Serialize(ref CurPosition);
        buffer.Serialize(ref TotalCount);
        buffer.Serialize(ref EstimatedTime);
    }
}

/// <summary>The player has reached the front of the queue.</summary>
[NotReplaceable]
public sealed class QueueFinishedInfo : KyrostBufferBase
{
    public ZephyxErrorCode ErrCode;
    public string? ErrMsg;
    public string? Token;
    public string? PassTime;
    public string? JoinTime;

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref ErrCode);
        buffer.Serialize(ref ErrMsg);
        buffer.Serialize(ref Token);
        buffer.Serialize(ref PassTime);
        buffer.Serialize(ref JoinTime);
    }
}
