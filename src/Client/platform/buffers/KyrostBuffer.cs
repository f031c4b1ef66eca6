using System.Runtime.CompilerServices;
using System.Text;

namespace Game;

/// <summary>
/// Carries the fields of records to bytes or from them, so that each record names its fields once. Whole numbers have their
/// highest byte first.
/// </summary>
[NotReplaceable]
public abstract class KyrostBuffer
{
    public void Carry(ref bool value)
    {
        ulong bits = value ? 1u : 0;
        CarryBits(ref bits, sizeof(bool));
        value = bits != 0;
    }

    public void Carry(ref int value)
    {
        ulong bits = (uint)value;
        CarryBits(ref bits, sizeof(int));
        value = (int)bits;
    }

    public void Carry(ref uint value)
    {
        ulong bits = value;
        CarryBits(ref bits, sizeof(uint));
        value = (uint)bits;
    }

    public void Carry(ref long value)
    {
        ulong bits = (ulong)value;
        CarryBits(ref bits, sizeof(long));
        value = (long)bits;
    }

    public void Carry(ref ulong value) => CarryBits(ref value, sizeof(ulong));

    public void CarryEnum<T>(ref T value) where T : struct, Enum => Carry(ref Unsafe.As<T, int>(ref value));

    /// <summary>None and an empty one are the same bytes, which change nothing when they are read.</summary>
    public void Carry(ref string? value)
    {
        byte[]? bytes = value == null ? null : Encoding.UTF8.GetBytes(value);
        Carry(ref bytes);
        value = bytes == null ? null : Encoding.UTF8.GetString(bytes);
    }

    public abstract void Carry(ref byte[]? value);

    public void Carry(KyrostBufferBase record) => record.Carry(this);

    /// <summary>A list that is read replaces what was in it.</summary>
    public abstract void Carry<T>(List<T> list) where T : KyrostBufferBase, new();

    protected abstract void CarryBits(ref ulong value, int bytes);
}
