/*
 * Holds the players' inputs frame by frame: a collection has frames, a frame has one entry per
 * input, and an entry carries raw bytes. Clone on a frame copies all levels below it, so the copy
 * can outlive changes to the source.
 */
namespace Game;

[Flags]
public enum RelayDataFlag
{
    None = 0,
    PlayerStatus = 1,
}

/// <summary>The input of one player in a frame.</summary>
[NotReplaceable]
public sealed class RelayData : KyrostBufferBase
{
    public int PlayerId;
    public RelayDataFlag Flag;
    public int DelayMS;
    public byte[]? data;
    public int SequenceId;

    /// <summary>
    /// Tests a single bit: Flag 1 gives true, Flag 0 gives false.
    /// </summary>
    public bool IsPlayerOnline => Flag.HasFlag(RelayDataFlag.PlayerStatus);

    /// <summary>Copies the input to the start of a buffer.</summary>
    /// <returns>The number of copied bytes.</returns>
    public int PeekData(byte[] buffer)
    {
        // The buffer must be at least as long as the data, or CopyTo throws. Null data copies
        // nothing and returns 0.
        data?.CopyTo(buffer, 0);
        return data?.Length ?? 0;
    }

    public RelayData Clone()
    {
        var copy = (RelayData)MemberwiseClone();
        // MemberwiseClone copies only the reference to the array, so without this line both
        // objects would share their bytes.
        copy.data = (byte[]?)data?.Clone();
        return copy;
    }

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref PlayerId);
        buffer.SerializeEnum(ref Flag);
        buffer.Serialize(ref DelayMS);
        buffer.Serialize(ref data);
        buffer.Serialize(ref SequenceId);
    }
}

/// <summary>The input of all players in a frame.</summary>
[NotReplaceable]
public sealed class FrameInfo : KyrostBufferBase
{
    public int FrameId;
    public int RecvTickMS;

    /// <summary>
    /// The private init lets Clone supply a finished list, while other classes can only change the
    /// contents.
    /// </summary>
    public List<RelayData> DataCollection { get; private init; } = [];

    public FrameInfo Clone() => new()
    {
        FrameId = FrameId, RecvTickMS = RecvTickMS, DataCollection = DataCollection.ConvertAll(static input => input.Clone()),
    };

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.Serialize(ref FrameId);
        buffer.Serialize(ref RecvTickMS);
        buffer.Serialize(DataCollection);
    }
}

[NotReplaceable]
public sealed class FrameCollection : KyrostBufferBase
{
    public List<FrameInfo> Frames { get; } = [];

    protected internal override void Serialize(KyrostBuffer buffer) => buffer.Serialize(Frames);
}
