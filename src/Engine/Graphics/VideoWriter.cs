using System.Text;
using SkiaSharp;

namespace Engine.Graphics;

/// <summary>Writes pictures into an animated WebP, each with the time that it stays.</summary>
sealed class VideoWriter : IDisposable
{
    /// <summary>From 0 to 100.</summary>
    const float Quality = 75;

    /// <summary>In the header, that there is more than one picture.</summary>
    const byte Animated = 2;

    /// <summary>In a picture's header, that nothing of the one before shines through.</summary>
    const byte Whole = 2;

    readonly BinaryWriter file;
    readonly int width;
    readonly int height;

    public VideoWriter(string path, int width, int height)
    {
        (this.width, this.height) = (width, height);
        file = new BinaryWriter(File.Create(path));
        WriteName("RIFF", 0); // its length comes last
        file.Write("WEBP"u8);
        WriteName("VP8X", 10);
        file.Write((int)Animated);
        Write24(width - 1);
        Write24(height - 1);
        WriteName("ANIM", 6);
        file.Write(0); // no colour behind it
        file.Write((short)0); // for ever, if whoever plays it doesn't say otherwise
    }

    /// <summary>Takes much longer than to add what comes of it, and can be done for several pictures at once.</summary>
    /// <returns>As a file of its own has it behind its header; always an even length.</returns>
    public static unsafe byte[] Encode(Picture picture)
    {
        const int Header = 12;
        var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        fixed (byte* start = picture.Pixels)
        {
            using var map = new SKPixmap(info, (nint)start);
            using var still = map.Encode(new SKWebpEncoderOptions(SKWebpEncoderCompression.Lossy, Quality));
            return still!.AsSpan()[Header..].ToArray();
        }
    }

    /// <param name="encoded">A picture as large as the first one.</param>
    public void Add(byte[] encoded, int milliseconds)
    {
        WriteName("ANMF", 16 + encoded.Length);
        Write24(0);
        Write24(0);
        Write24(width - 1);
        Write24(height - 1);
        Write24(milliseconds);
        file.Write(Whole);
        file.Write(encoded);
    }

    public void Dispose()
    {
        const int Header = 8;
        file.Seek(4, SeekOrigin.Begin);
        file.Write((uint)(file.BaseStream.Length - Header));
        file.Dispose();
    }

    void WriteName(string name, int length)
    {
        file.Write(Encoding.ASCII.GetBytes(name));
        file.Write(length);
    }

    void Write24(int value)
    {
        file.Write((short)value);
        file.Write((byte)(value >> 16));
    }
}
