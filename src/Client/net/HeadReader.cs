using System.Buffers.Binary;
using System.Numerics;

namespace Game;

/// <summary>What a frame is for.</summary>
public enum ControlFlag : byte
{
    Data,
    Ping,
    Pong,
    Close,
}

/// <summary>The header of a frame: one word, and up to four more that it announces.</summary>
[NotReplaceable]
public readonly struct HeadReader
{
    const uint MagicBit = 1u << 29;
    const uint AnnounceBits = MagicBit | 1u << 28 | 1u << 27 | 1u << 24;

    readonly uint word;

    /// <param name="word">The first four bytes, the lowest first.</param>
    public HeadReader(uint word) => this.word = word;

    public ControlFlag Control => (ControlFlag)(word >> 30);

    public int BodyLength => (int)(word & 0xFFFFFF);

    public int HeaderLength => sizeof(uint) * (1 + BitOperations.PopCount(word & AnnounceBits));

    public int FrameLength => HeaderLength + BodyLength;

    /// <summary>The first word after this one must be 0.</summary>
    public bool Magic => (word & MagicBit) != 0;

    /// <summary>Writes the header of a frame that announces nothing, as all are that the client sends.</summary>
    public static void Write(Span<byte> to, ControlFlag control, int bodyLength) =>
        BinaryPrimitives.WriteUInt32LittleEndian(to, (uint)control << 30 | (uint)bodyLength);
}
