namespace Game;

/// <summary>Reads the fields of records. Fields that are missing at the end keep their values.</summary>
[NotReplaceable]
public sealed class KyrostBufferReader(byte[] bytes) : KyrostBuffer
{
    int position;

    /// <summary>Whether a value was requested after the last byte.</summary>
    public bool IsIncomplete { get; private set; }

    int RemainingBytes => bytes.Length - position;

    public override void Serialize(ref byte[]? value)
    {
        int count = 0;
        Serialize(ref count);
        if (count > 0)
            value = ReadBytes(count).ToArray();
    }

    public override void Serialize<T>(List<T> list)
    {
        int count = ReadCount();
        list.Clear();
        for (int i = 0; i < count; i++)
            list.Add(ReadValue<T>());
    }

    public override void Serialize<TKey, TValue>(Dictionary<TKey, TValue> map)
    {
        int count = ReadCount();
        map.Clear();
        for (int i = 0; i < count; i++)
        {
            if (!map.TryAdd(ReadValue<TKey>(), ReadValue<TValue>()))
                throw new InvalidDataException("A map contains a key twice");
        }
    }

    protected override void SerializeInteger(ref ulong value, int bytes)
    {
        if (RemainingBytes == 0)
        {
            IsIncomplete = true;
            return;
        }
        value = 0;
        foreach (byte next in ReadBytes(bytes))
            value = value << 8 | next;
    }

    int ReadCount()
    {
        int count = 0;
        Serialize(ref count);
        return count <= RemainingBytes ? count : throw new InvalidDataException($"{count} elements don't fit in {RemainingBytes} bytes");
    }

    T ReadValue<T>()
    {
        // Reading an empty text or array leaves the value unchanged, so it starts as empty instead of null.
        var value = typeof(T) == typeof(string) ? (T)(object)""
            : typeof(T) == typeof(byte[]) ? (T)(object)Array.Empty<byte>()
            : Activator.CreateInstance<T>();
        SerializeValue(ref value);
        return value;
    }

    ReadOnlySpan<byte> ReadBytes(int count)
    {
        if (count > RemainingBytes)
            throw new InvalidDataException($"{count} bytes are needed, but only {RemainingBytes} are left");
        position += count;
        return bytes.AsSpan(position - count, count);
    }
}
