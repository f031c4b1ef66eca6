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

    public void Carry(ref byte value)
    {
        ulong bits = value;
        CarryBits(ref bits, sizeof(byte));
        value = (byte)bits;
    }

    public void Carry(ref short value)
    {
        ulong bits = (ushort)value;
        CarryBits(ref bits, sizeof(short));
        value = (short)bits;
    }

    public void Carry(ref ushort value)
    {
        ulong bits = value;
        CarryBits(ref bits, sizeof(ushort));
        value = (ushort)bits;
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

    /// <summary>A list that is read replaces what was in it; so does a map.</summary>
    public abstract void Carry<T>(List<T> list);

    public abstract void Carry<TKey, TValue>(Dictionary<TKey, TValue> map) where TKey : notnull;

    /// <summary>A single value of a list or map, as its type wants it.</summary>
    /// <exception cref="NotSupportedException">Values of that type can't cross.</exception>
    public void CarryValue<T>(ref T value)
    {
        if (value is KyrostBufferBase record)
            record.Carry(this);
        else if (typeof(T) == typeof(byte[]))
            Carry(ref Unsafe.As<T, byte[]?>(ref value));
        else
            CarryPlain(ref value);
    }

    void CarryPlain<T>(ref T value)
    {
        switch (Type.GetTypeCode(typeof(T)))
        {
            case TypeCode.Boolean:
                Carry(ref Unsafe.As<T, bool>(ref value));
                break;
            case TypeCode.Byte:
                Carry(ref Unsafe.As<T, byte>(ref value));
                break;
            case TypeCode.Int16 or TypeCode.UInt16:
                Carry(ref Unsafe.As<T, ushort>(ref value));
                break;
            case TypeCode.Int32 or TypeCode.UInt32:
                Carry(ref Unsafe.As<T, uint>(ref value));
                break;
            case TypeCode.Int64 or TypeCode.UInt64:
                Carry(ref Unsafe.As<T, ulong>(ref value));
                break;
            case TypeCode.String:
                Carry(ref Unsafe.As<T, string?>(ref value));
                break;
            default:
                throw new NotSupportedException($"write object error: unsupport type. {value}");
        }
    }

    protected abstract void CarryBits(ref ulong value, int bytes);
}
