using System.Buffers.Binary;
using System.Text;

namespace Game;

/// <summary>
/// A place in the bytes of a file that was read. They lie in a buffer that the next read overwrites, so a file is taken apart
/// before another one is read. Reading past the end is an <see cref="InvalidDataException"/>.
/// </summary>
[ForScripts]
public sealed class JAnimFileItem(string name, byte[] data, int len)
{
    public string Name => name;

    public int Position { get; private set; }

    public byte ReadByte() => data[Step(1)];

    /// <summary>A copy.</summary>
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

    /// <summary>How many of something follow. The file is long enough for them, so room for all may be made at once.</summary>
    /// <param name="size">The fewest bytes that one takes.</param>
    public int ReadCount(int size)
    {
        int count = ReadInt32();
        if (count < 0 || count > (len - Position) / size)
            throw new InvalidDataException($"{name} is damaged: {(uint)count} entries at {Position} don't fit");
        return count;
    }

    public void Skip(int count) => Step(count);

    /// <summary>Whether the file begins with these four letters; they are read.</summary>
    public bool Is(string mark) => len >= 4 && Encoding.ASCII.GetString(data, Step(4), 4) == mark;

    int Step(int count)
    {
        int start = Position;
        if (count < 0 || count > len - start)
            throw new InvalidDataException($"{name} is damaged: {count} bytes at {start} of {len} aren't there");
        Position = start + count;
        return start;
    }
}
