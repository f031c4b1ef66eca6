using System.Text;
using SkiaSharp;

namespace Engine.Graphics;

/// <summary>Writes an animated WebP file.</summary>
sealed class VideoWriter : IDisposable
{
    const float Quality = 75;

    /// <summary>The header's flag for animations.</summary>
    const byte AnimationFlag = 2;

    /// <summary>The flag of a frame that replaces the previous one instead of being blended with it.</summary>
    const byte ReplaceFlag = 2;

    readonly BinaryWriter file;
    readonly int width;
    readonly int height;

    public VideoWriter(string path, int width, int height)
    {
        (this.width, this.height) = (width, height);
        file = new BinaryWriter(File.Create(path));
        WriteChunkHeader("RIFF", 0); // The length is written at the end.
        file.Write("WEBP"u8);
        WriteChunkHeader("VP8X", 10);
        file.Write((int)AnimationFlag);
        Write24(width - 1);
        Write24(height - 1);
        WriteChunkHeader("ANIM", 6);
        file.Write(0); // Transparent background
        file.Write((short)0); // Endless loop. Video players can override this.
    }

    /// <summary>Compresses a frame. This is slow, but can run in parallel for several frames.</summary>
    /// <returns>The image without the file header. The length is always even.</returns>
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

    /// <param name="encoded">The result of <see cref="Encode"/>, for a picture with the size of the video.</param>
    public void Add(byte[] encoded, int milliseconds)
    {
        WriteChunkHeader("ANMF", 16 + encoded.Length);
        Write24(0); // The left edge
        Write24(0); // The top edge
        Write24(width - 1);
        Write24(height - 1);
        Write24(milliseconds);
        file.Write(ReplaceFlag);
        file.Write(encoded);
    }

    public void Dispose()
    {
        const int Header = 8;
        file.Seek(4, SeekOrigin.Begin);
        file.Write((uint)(file.BaseStream.Length - Header));
        file.Dispose();
    }

    void WriteChunkHeader(string name, int length)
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
