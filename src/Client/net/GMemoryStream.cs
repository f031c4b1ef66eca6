namespace Game;

/// <summary>A ring buffer that one thread writes and another reads without a lock.</summary>
/// <remarks>One byte always stays free. Otherwise, a full buffer would look like an empty one.</remarks>
[NotReplaceable]
public sealed partial class GMemoryStream
{
    readonly byte[] bytes;
    int header;
    int tail;
    int dealedHeader;

    public GMemoryStream(int length) => bytes = new byte[length];

    public int Length => bytes.Length;

    /// <summary>Where the next byte is read. Only the reader changes it.</summary>
    public int Header
    {
        get => Volatile.Read(ref header);
        set => Volatile.Write(ref header, Wrap(value));
    }

    /// <summary>Where the next byte is written. Only the writer changes it.</summary>
    public int Tail
    {
        get => Volatile.Read(ref tail);
        set => Volatile.Write(ref tail, Wrap(value));
    }

    /// <summary>Bytes from here to <see cref="Header"/> were read but are still needed, so they aren't overwritten.</summary>
    public int DealedHeader
    {
        get => Volatile.Read(ref dealedHeader);
        set => Volatile.Write(ref dealedHeader, Wrap(value));
    }

    /// <summary>The contiguous bytes to read next.</summary>
    public ReadOnlyMemory<byte> Content
    {
        get
        {
            int from = Header;
            int to = Tail;
            return bytes.AsMemory(from, (to < from ? Length : to) - from);
        }
    }

    /// <summary>The contiguous free bytes to write next.</summary>
    public Memory<byte> Room
    {
        get
        {
            int from = Tail;
            int needed = DealedHeader;
            int to = needed > from ? needed - 1 : needed == 0 ? Length - 1 : Length;
            return bytes.AsMemory(from, to - from);
        }
    }

    public void Clear()
    {
        Header = 0;
        Tail = 0;
        DealedHeader = 0;
    }

    /// <summary>The distance between two positions, wrapping around the end.</summary>
    public int GetLength(int from, int to) => to < from ? to - from + Length : to - from;

    /// <summary>Writes at a position without moving the tail.</summary>
    /// <param name="at">Advanced past the written bytes.</param>
    /// <returns>False, with nothing written, if there isn't enough room.</returns>
    public bool AddBuffer(ReadOnlySpan<byte> source, ref int at)
    {
        if (source.Length >= Length - GetLength(Header, at))
            return false;
        int first = Math.Min(source.Length, Length - at);
        source[..first].CopyTo(bytes.AsSpan(at));
        source[first..].CopyTo(bytes);
        at = Wrap(at + source.Length);
        return true;
    }

    /// <summary>Copies bytes without removing them.</summary>
    public void CopyBuffer(Span<byte> to, int from)
    {
        from = Wrap(from);
        int first = Math.Min(to.Length, Length - from);
        bytes.AsSpan(from, first).CopyTo(to);
        bytes.AsSpan(0, to.Length - first).CopyTo(to[first..]);
    }

    int Wrap(int position) => position >= Length ? position - Length : position;
}
