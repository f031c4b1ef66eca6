using System.IO.Compression;
using Engine;

namespace Game;

/// <summary>Decompresses zlib data. The size is limited, because the data may be malicious.</summary>
public static class Decompression
{
    static readonly int maxSize = Preferences.GetInt("LargestInflated", 64 << 20);

    /// <summary>Throws if the end of the data is missing.</summary>
    /// <exception cref="InvalidDataException">The data is damaged.</exception>
    public static byte[] ReadWhole(byte[] packed)
    {
        byte[] content = Inflate(packed, maxSize, out bool complete);
        return complete ? content : throw new InvalidDataException("it is cut short");
    }

    /// <summary>Accepts data without an end, which some servers send.</summary>
    /// <param name="maxLength">A limit below the usual one.</param>
    /// <exception cref="InvalidDataException">The data is damaged.</exception>
    public static byte[] ReadAvailable(byte[] packed, int maxLength = int.MaxValue) => Inflate(packed, Math.Min(maxLength, maxSize), out _);

    static byte[] Inflate(byte[] packed, int maxLength, out bool complete)
    {
        var source = new Source(packed);
        using var inflating = new ZLibStream(source, CompressionMode.Decompress);
        byte[] content = ReadStream(inflating, maxLength) ?? throw new InvalidDataException($"it holds more than {maxLength} bytes");
        complete = !source.ReadPastEnd;
        return content;
    }

    /// <summary>Reads a stream. Returns null if it is longer than the limit.</summary>
    public static byte[]? ReadStream(Stream stream, int maxLength)
    {
        var content = new MemoryStream();
        byte[] piece = new byte[1 << 14];
        for (int count; (count = stream.Read(piece)) > 0;)
        {
            if (content.Length + count > maxLength)
                return null;
            content.Write(piece, 0, count);
        }
        return content.ToArray();
    }

    /// <summary>Records whether the reader tried to read past the end. If so, the data is incomplete.</summary>
    sealed class Source(byte[] bytes) : MemoryStream(bytes)
    {
        public bool ReadPastEnd { get; private set; }

        public override int Read(byte[] buffer, int offset, int count)
        {
            int read = base.Read(buffer, offset, count);
            ReadPastEnd |= read == 0;
            return read;
        }
    }
}
