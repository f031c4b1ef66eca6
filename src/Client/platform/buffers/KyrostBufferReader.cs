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
        int count = ReadCount();
        list.Clear();
        for (int i = 0; i < count; i++)
            list.Add(ReadValue<T>());
    }

    public override void Carry<TKey, TValue>(Dictionary<TKey, TValue> map)
    {
        int count = ReadCount();
        map.Clear();
        for (int i = 0; i < count; i++)
        {
            if (!map.TryAdd(ReadValue<TKey>(), ReadValue<TValue>()))
                throw new InvalidDataException("A map has a key twice");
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

    int ReadCount()
    {
        int count = 0;
        Carry(ref count);
        return count <= Left ? count : throw new InvalidDataException($"A list of {count} can't be in {Left} bytes");
    }

    T ReadValue<T>()
    {
        // An empty text is one here.
        var value = typeof(T) == typeof(string) ? (T)(object)""
            : typeof(T) == typeof(byte[]) ? (T)(object)Array.Empty<byte>()
            : Activator.CreateInstance<T>();
        CarryValue(ref value);
        return value;
    }

    ReadOnlySpan<byte> Take(int count)
    {
        if (count > Left)
            throw new InvalidDataException($"{count} bytes are wanted, but {Left} are left");
        position += count;
        return bytes.AsSpan(position - count, count);
    }
}
