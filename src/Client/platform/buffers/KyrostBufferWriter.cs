namespace Game;

[NotReplaceable]
public sealed class KyrostBufferWriter : KyrostBuffer
{
    readonly MemoryStream stream = new();

    public byte[] GetBufferData() => stream.ToArray();

    public override void Serialize(ref byte[]? value)
    {
        int count = value?.Length ?? 0;
        Serialize(ref count);
        stream.Write(value);
    }

    public override void Serialize<T>(List<T> list)
    {
        int count = list.Count;
        Serialize(ref count);
        foreach (var element in list)
            Write(element);
    }

    public override void Serialize<TKey, TValue>(Dictionary<TKey, TValue> map)
    {
        int count = map.Count;
        Serialize(ref count);
        foreach (var (key, value) in map)
        {
            Write(key);
            Write(value);
        }
    }

    void Write<T>(T value) => SerializeValue(ref value);

    protected override void SerializeInteger(ref ulong value, int bytes)
    {
        for (int shift = (bytes - 1) * 8; shift >= 0; shift -= 8)
            stream.WriteByte((byte)(value >> shift));
    }
}
