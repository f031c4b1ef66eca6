namespace Game;

/// <summary>At the end of the bytes it changes nothing; bytes that end within a value are damaged.</summary>
[NotReplaceable]
public sealed class KyrostBufferReader(byte[] bytes) : KyrostBuffer
{
    int position;

    /// <summary>A value was asked for after the end.</summary>
    public bool RanOut { get; private set; }

    int Left => bytes.Length - position;

    public override void Carry(ref byte[]? value)
    {
        int count = 0;
        Carry(ref count);
        if (count > 0)
            value = Take(count).ToArray();
    }

    public override void Carry<T>(List<T> list)
    {
        int count = 0;
        Carry(ref count);
        if (count > Left)
            throw new InvalidDataException($"A list of {count} can't be in {Left} bytes");
        list.Clear();
        for (int i = 0; i < count; i++)
        {
            list.Add(new T());
            list[i].Carry(this);
        }
    }

    protected override void CarryBits(ref ulong value, int bytes)
    {
        if (Left == 0)
        {
            RanOut = true;
            return;
        }
        value = 0;
        foreach (byte next in Take(bytes))
            value = value << 8 | next;
    }

    ReadOnlySpan<byte> Take(int count)
    {
        if (count > Left)
            throw new InvalidDataException($"{count} bytes are wanted, but {Left} are left");
        position += count;
        return bytes.AsSpan(position - count, count);
    }
}
