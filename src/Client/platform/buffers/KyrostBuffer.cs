using System.Runtime.CompilerServices;
using System.Text;

namespace Game;

/// <summary>
/// Reads or writes the fields of records, so that each record lists its fields only once. Integers are big-endian.
/// </summary>
[NotReplaceable]
public abstract class KyrostBuffer
{
    public void Serialize(ref bool value)
    {
        ulong bits = value ? 1u : 0;
        SerializeInteger(ref bits, sizeof(bool));
        value = bits != 0;
    }

    public void Serialize(ref byte value)
    {
        ulong bits = value;
        SerializeInteger(ref bits, sizeof(byte));
        value = (byte)bits;
    }

    public void Serialize(ref short value)
    {
        ulong bits = (ushort)value;
        SerializeInteger(ref bits, sizeof(short));
        value = (short)bits;
    }

    public void Serialize(ref ushort value)
    {
        ulong bits = value;
        SerializeInteger(ref bits, sizeof(ushort));
        value = (ushort)bits;
    }

    public void Serialize(ref int value)
    {
        ulong bits = (uint)value;
        SerializeInteger(ref bits, sizeof(int));
        value = (int)bits;
    }

    public void Serialize(ref uint value)
    {
        ulong bits = value;
        SerializeInteger(ref bits, sizeof(uint));
        value = (uint)bits;
    }

    public void Serialize(ref long value)
    {
        ulong bits = (ulong)value;
        SerializeInteger(ref bits, sizeof(long));
        value = (long)bits;
    }

    public void Serialize(ref ulong value) => SerializeInteger(ref value, sizeof(ulong));

    public void SerializeEnum<T>(ref T value) where T : struct, Enum => Serialize(ref Unsafe.As<T, int>(ref value));

    /// <summary>Null is written like an empty text. When an empty text is read, the value doesn't change.</summary>
    public void Serialize(ref string? value)
    {
        byte[]? bytes = value == null ? null : Encoding.UTF8.GetBytes(value);
        Serialize(ref bytes);
        value = bytes == null ? null : Encoding.UTF8.GetString(bytes);
    }

    public abstract void Serialize(ref byte[]? value);

    public void Serialize(KyrostBufferBase record) => record.Serialize(this);

    /// <summary>Reading replaces the content of the list or map.</summary>
    public abstract void Serialize<T>(List<T> list);

    public abstract void Serialize<TKey, TValue>(Dictionary<TKey, TValue> map) where TKey : notnull;

    /// <summary>Reads or writes a single value of a list or map.</summary>
    /// <exception cref="NotSupportedException">The type isn't supported.</exception>
    public void SerializeValue<T>(ref T value)
    {
        if (value is KyrostBufferBase record)
            record.Serialize(this);
        else if (typeof(T) == typeof(byte[]))
            Serialize(ref Unsafe.As<T, byte[]?>(ref value));
        else
            SerializePrimitive(ref value);
    }

    void SerializePrimitive<T>(ref T value)
    {
        switch (Type.GetTypeCode(typeof(T)))
        {
            case TypeCode.Boolean:
                Serialize(ref Unsafe.As<T, bool>(ref value));
                break;
            case TypeCode.Byte:
                Serialize(ref Unsafe.As<T, byte>(ref value));
                break;
            case TypeCode.Int16 or TypeCode.UInt16:
                Serialize(ref Unsafe.As<T, ushort>(ref value));
                break;
            case TypeCode.Int32 or TypeCode.UInt32:
                Serialize(ref Unsafe.As<T, uint>(ref value));
                break;
            case TypeCode.Int64 or TypeCode.UInt64:
                Serialize(ref Unsafe.As<T, ulong>(ref value));
                break;
            case TypeCode.String:
                Serialize(ref Unsafe.As<T, string?>(ref value));
                break;
            default:
                throw new NotSupportedException($"write object error: unsupport type. {value}");
        }
    }

    protected abstract void SerializeInteger(ref ulong value, int bytes);
}
