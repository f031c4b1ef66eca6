using System.Buffers.Binary;
using System.Text;

namespace Game;

/// <summary>
/// Reads the bytes of a loaded file. The next file overwrites the same buffer, so parse this one completely before you load
/// another. Reading past the end throws an <see cref="InvalidDataException"/>.
/// </summary>
[ForScripts]
public sealed class JAnimFileItem(string name, byte[] data, int len)
{
    public string Name => name;

    public int Position { get; private set; }

    public byte ReadByte() => data[Step(1)];

    public byte[] ReadBytes(int count) => data.AsSpan(Step(count), count).ToArray();

    public ushort ReadUInt16() => BinaryPrimitives.ReadUInt16LittleEndian(data.AsSpan(Step(2)));

    public uint ReadUInt32() => BinaryPrimitives.ReadUInt32LittleEndian(data.AsSpan(Step(4)));

    public int ReadInt32() => (int)ReadUInt32();

    public float ReadSingle() => BitConverter.UInt32BitsToSingle(ReadUInt32());

    public string ReadString()
    {
        int count = ReadInt32();
        return Encoding.UTF8.GetString(data, Step(count), count);
    }

    /// <summary>Reads how many entries follow. Throws if the file is too short for them, so it is safe to allocate all.</summary>
    /// <param name="size">The minimum size of an entry in bytes.</param>
    public int ReadCount(int size)
    {
        int count = ReadInt32();
        if (count < 0 || count > (len - Position) / size)
            throw new InvalidDataException($"{name} is damaged: {(uint)count} entries at {Position} don't fit");
        return count;
    }

    public void Skip(int count) => Step(count);

    /// <summary>Reads the first four characters, which identify the type of the file.</summary>
    /// <returns>Whether they equal <paramref name="mark"/>.</returns>
    public bool TryReadMark(string mark) => len >= 4 && Encoding.ASCII.GetString(data, Step(4), 4) == mark;

    int Step(int count)
    {
        int start = Position;
        if (count < 0 || count > len - start)
            throw new InvalidDataException($"{name} is damaged: {count} bytes are expected at {start}, but the file has only {len}");
        Position = start + count;
        return start;
    }
}
