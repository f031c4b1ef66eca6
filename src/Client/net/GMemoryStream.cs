namespace Game;

/// <summary>A ring of bytes over one fixed array, which one thread fills and another empties without a lock.</summary>
/// <remarks>One byte always stays free, so that a full ring can be told from an empty one.</remarks>
[NotReplaceable]
public sealed partial class GMemoryStream
{
    readonly byte[] bytes;
    int header;
    int tail;
    int dealedHeader;

    public GMemoryStream(int length) => bytes = new byte[length];

    public int Length => bytes.Length;

    /// <summary>Where the next byte is read; moved by the reader alone.</summary>
    public int Header
    {
        get => Volatile.Read(ref header);
        set => Volatile.Write(ref header, Wrap(value));
    }

    /// <summary>Where the next byte is written; moved by the writer alone.</summary>
    public int Tail
    {
        get => Volatile.Read(ref tail);
        set => Volatile.Write(ref tail, Wrap(value));
    }

    /// <summary>For a reader in two steps: bytes from here up to <see cref="Header"/> are read but still needed.</summary>
    public int DealedHeader
    {
        get => Volatile.Read(ref dealedHeader);
        set => Volatile.Write(ref dealedHeader, Wrap(value));
    }

    /// <summary>The bytes waiting at the header, as far as they lie in one piece.</summary>
    public ReadOnlyMemory<byte> Content
    {
        get
        {
            int from = Header;
            int to = Tail;
            return bytes.AsMemory(from, (to < from ? Length : to) - from);
        }
    }

    /// <summary>The room at the tail, as far as it lies in one piece and nothing that is still needed stands there.</summary>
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

    /// <summary>How far it is from one place to another, around the end if need be.</summary>
    public int GetLength(int from, int to) => to < from ? to - from + Length : to - from;

    /// <summary>Writes at a place without moving the tail; all or nothing.</summary>
    /// <param name="at">Moves past what was written.</param>
    /// <returns>False when there is no room for it before the header.</returns>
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

    /// <summary>Copies bytes out without moving a header.</summary>
    public void CopyBuffer(Span<byte> to, int from)
    {
        from = Wrap(from);
        int first = Math.Min(to.Length, Length - from);
        bytes.AsSpan(from, first).CopyTo(to);
        bytes.AsSpan(0, to.Length - first).CopyTo(to[first..]);
    }

    int Wrap(int place) => place >= Length ? place - Length : place;
}
