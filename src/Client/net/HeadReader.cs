using System.Buffers.Binary;
using System.Numerics;

namespace Game;

/// <summary>The purpose of a frame. Only frames with <see cref="Data"/> contain a message.</summary>
public enum ControlFlag : byte
{
    Data,
    Ping,
    Pong,
    Close,
}

/// <summary>The header of a frame. Bits of its first word announce up to four further words.</summary>
[NotReplaceable]
public readonly struct HeadReader
{
    const uint MagicBit = 1u << 29;
    const uint AnnounceBits = MagicBit | 1u << 28 | 1u << 27 | 1u << 24;

    readonly uint word;

    /// <param name="word">The first four bytes, in little-endian order.</param>
    public HeadReader(uint word) => this.word = word;

    public ControlFlag Control => (ControlFlag)(word >> 30);

    public int BodyLength => (int)(word & 0xFFFFFF);

    public int HeaderLength => sizeof(uint) * (1 + BitOperations.PopCount(word & AnnounceBits));

    public int FrameLength => HeaderLength + BodyLength;

    /// <summary>Whether the next word is a magic number, which must be 0.</summary>
    public bool Magic => (word & MagicBit) != 0;

    /// <summary>Writes a header of one word. The client never sends longer ones.</summary>
    public static void Write(Span<byte> to, ControlFlag control, int bodyLength) =>
        BinaryPrimitives.WriteUInt32LittleEndian(to, (uint)control << 30 | (uint)bodyLength);
}
