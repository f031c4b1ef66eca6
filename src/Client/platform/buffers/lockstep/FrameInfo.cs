namespace Game;

[Flags]
public enum RelayDataFlag
{
    None = 0,
    PlayerStatus = 1,
}

/// <summary>What one player did in a frame.</summary>
[NotReplaceable]
public sealed class RelayData : KyrostBufferBase
{
    public int PlayerId;
    public RelayDataFlag Flag;
    public int DelayMS;
    public byte[]? data;
    public int SequenceId;

    public bool IsPlayerOnline => Flag.HasFlag(RelayDataFlag.PlayerStatus);

    /// <summary>Copies what he did to the beginning of a buffer.</summary>
    /// <returns>How many bytes.</returns>
    public int PeekData(byte[] buffer)
    {
        data?.CopyTo(buffer, 0);
        return data?.Length ?? 0;
    }

    public RelayData Clone()
    {
        var copy = (RelayData)MemberwiseClone();
        copy.data = (byte[]?)data?.Clone();
        return copy;
    }

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref PlayerId);
        buffer.CarryEnum(ref Flag);
        buffer.Carry(ref DelayMS);
        buffer.Carry(ref data);
        buffer.Carry(ref SequenceId);
    }
}

/// <summary>What all players did in a frame.</summary>
[NotReplaceable]
public sealed class FrameInfo : KyrostBufferBase
{
    public int FrameId;
    public int RecvTickMS;

    public List<RelayData> DataCollection { get; private init; } = [];

    public FrameInfo Clone() => new()
    {
        FrameId = FrameId, RecvTickMS = RecvTickMS, DataCollection = DataCollection.ConvertAll(static done => done.Clone()),
    };

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.Carry(ref FrameId);
        buffer.Carry(ref RecvTickMS);
        buffer.Carry(DataCollection);
    }
}

[NotReplaceable]
public sealed class FrameCollection : KyrostBufferBase
{
    public List<FrameInfo> Frames { get; } = [];

    protected internal override void Carry(KyrostBuffer buffer) => buffer.Carry(Frames);
}
