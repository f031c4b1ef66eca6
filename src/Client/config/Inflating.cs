using System.IO.Compression;
using Engine;

namespace Game;

/// <summary>Unpacks zlib data that came from outside, up to a size that no honest data has.</summary>
public static class Inflating
{
    static readonly int largest = Preferences.GetInt("LargestInflated", 64 << 20);

    /// <summary>All of it, or an error when the data is cut short.</summary>
    /// <exception cref="InvalidDataException">The data is damaged.</exception>
    public static byte[] Whole(byte[] packed)
    {
        byte[] content = Inflate(packed, largest, out bool complete);
        return complete ? content : throw new InvalidDataException("it is cut short");
    }

    /// <summary>As much as there is: a server may send a stream without its end.</summary>
    /// <param name="most">More bytes than these are refused, when they are fewer than the usual limit.</param>
    /// <exception cref="InvalidDataException">The data is damaged.</exception>
    public static byte[] Available(byte[] packed, int most = int.MaxValue) => Inflate(packed, Math.Min(most, largest), out _);

    static byte[] Inflate(byte[] packed, int most, out bool complete)
    {
        var source = new Source(packed);
        using var inflating = new ZLibStream(source, CompressionMode.Decompress);
        byte[] content = Read(inflating, most) ?? throw new InvalidDataException($"it holds more than {most} bytes");
        complete = !source.WasAskedForMore;
        return content;
    }

    /// <summary>What an unpacking stream gives, or null when that is more than it may be.</summary>
    public static byte[]? Read(Stream inflating, int most)
    {
        var content = new MemoryStream();
        byte[] piece = new byte[1 << 14];
        for (int count; (count = inflating.Read(piece)) > 0;)
        {
            if (content.Length + count > most)
                return null;
            content.Write(piece, 0, count);
        }
        return content.ToArray();
    }

    /// <summary>Notices a reader that hasn't found the end of the data in it.</summary>
    sealed class Source(byte[] bytes) : MemoryStream(bytes)
    {
        public bool WasAskedForMore { get; private set; }

        public override int Read(byte[] buffer, int offset, int count)
        {
            int read = base.Read(buffer, offset, count);
            WasAskedForMore |= read == 0;
            return read;
        }
    }
}
