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
            element.Carry(this);
    }

    protected override void CarryBits(ref ulong value, int bytes)
    {
        for (int shift = (bytes - 1) * 8; shift >= 0; shift -= 8)
            written.WriteByte((byte)(value >> shift));
    }
}
