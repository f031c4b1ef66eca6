namespace Game;

[NotReplaceable]
public sealed class KyrostBufferWriter : KyrostBuffer
{
    readonly MemoryStream written = new();

    public byte[] GetBufferData() => written.ToArray();

    public override void Carry(ref byte[]? value)
    {
        int count = value?.Length ?? 0;
        Carry(ref count);
        written.Write(value);
    }

    public override void Carry<T>(List<T> list)
    {
        int count = list.Count;
        Carry(ref count);
        foreach (var element in list)
            Write(element);
    }

    public override void Carry<TKey, TValue>(Dictionary<TKey, TValue> map)
    {
        int count = map.Count;
        Carry(ref count);
        foreach (var (key, value) in map)
        {
            Write(key);
            Write(value);
        }
    }

    void Write<T>(T value) => CarryValue(ref value);

    protected override void CarryBits(ref ulong value, int bytes)
    {
        for (int shift = (bytes - 1) * 8; shift >= 0; shift -= 8)
            written.WriteByte((byte)(value >> shift));
    }
}
