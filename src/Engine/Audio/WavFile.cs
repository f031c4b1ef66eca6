/*
 * Converts between a Clip and the bytes of a WAV file in memory. Read checks the opening bytes,
 * then lets FindBlock look up the format and the samples by name, so other blocks and the order
 * don't matter. Write produces one fixed layout: header, format block, sample block. No state is
 * kept between calls.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;

namespace Engine.Audio;

/// <summary>Reads and writes uncompressed 16-bit WAV files.</summary>
public static class WavFile
{
    const int HeaderLength = 12;
    const int BlockHeaderLength = 8;
    const int FormatLength = 16;
    const short UncompressedFormat = 1;

    /// <exception cref="InvalidDataException">The file is damaged or has another format.</exception>
    public static Clip Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || !file.StartsWith("RIFF"u8) || !file[8..].StartsWith("WAVE"u8))
            throw new InvalidDataException("it isn't a WAV file");
        var format = FindBlock(file, "fmt "u8);
        var data = FindBlock(file, "data"u8);
        // The fields below reach up to byte 16. A longer block is accepted, and its additional
        // bytes are ignored.
        if (format.Length < FormatLength)
            throw new InvalidDataException("its format is damaged");
        int encoding = BinaryPrimitives.ReadInt16LittleEndian(format);
        int channels = BinaryPrimitives.ReadInt16LittleEndian(format[2..]);
        int rate = BinaryPrimitives.ReadInt32LittleEndian(format[4..]);
        int bits = BinaryPrimitives.ReadInt16LittleEndian(format[14..]);
        if (encoding != UncompressedFormat || bits != 16 || channels is not (1 or 2) || rate is < 1000 or > 384000)
            throw new InvalidDataException("only 16-bit samples in one or two channels can be played");
        // Rounds down to whole frames: 7 bytes in stereo are 7 / 4 = 1 frame, and the last 3 bytes
        // are dropped. The check above rules out a division by zero.
        int frames = data.Length / (2 * channels);
        return new Clip(MemoryMarshal.Cast<byte, short>(data)[..(frames * channels)].ToArray(), channels, rate);
    }

    public static byte[] Write(Clip clip)
    {
        var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        int size = clip.Samples.Length * sizeof(short);
        int fileLength = HeaderLength + BlockHeaderLength + FormatLength + BlockHeaderLength + size;
        writer.Write("RIFF"u8);
        // The length in the header doesn't count the first 8 bytes. With 4 bytes of samples, the
        // file has 48 bytes, and 40 is written.
        writer.Write(fileLength - BlockHeaderLength);
        writer.Write("WAVEfmt "u8);
        writer.Write(FormatLength);
        writer.Write(UncompressedFormat);
        writer.Write((short)clip.Channels);
        writer.Write(clip.Rate);
        writer.Write(clip.Rate * clip.Channels * sizeof(short)); // Bytes per second
        writer.Write((short)(clip.Channels * sizeof(short))); // Bytes per frame
        writer.Write((short)16); // Bits per sample
        writer.Write("data"u8);
        // The size is even because samples have two bytes, so no padding byte has to follow.
        writer.Write(size);
        writer.Write(MemoryMarshal.AsBytes(clip.Samples.AsSpan()));
        return file.ToArray();
    }

    /// <summary>
    /// Returns a view of the first matching block's content, without copying it.
    /// </summary>
    static ReadOnlySpan<byte> FindBlock(ReadOnlySpan<byte> file, ReadOnlySpan<byte> name)
    {
        for (int at = HeaderLength; at + BlockHeaderLength <= file.Length;)
        {
            int length = BinaryPrimitives.ReadInt32LittleEndian(file[(at + 4)..]);
            int start = at + BlockHeaderLength;
            // Subtracting avoids the overflow that start + length could cause with a huge length.
            if (length < 0 || length > file.Length - start)
                throw new InvalidDataException("it ends too early");
            if (file[at..].StartsWith(name))
                return file.Slice(start, length);
            // Blocks with an odd length are followed by a padding byte.
            at = start + length + (length & 1);
        }
        throw new InvalidDataException($"it has no \"{Encoding.ASCII.GetString(name)}\" block");
    }
}
