using System.Buffers.Binary;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>
/// Reads images: flags for the texture, width and height, and the pixels. They need no compression of their own, because bundles are
/// compressed. PNG would take much longer to decode.
/// </summary>
public sealed class PictureReader : AssetReader
{
    const int HeaderLength = 1 + 2 * sizeof(ushort);
    const byte Repeated = 1;
    const byte Sharp = 2;
    const byte Reduced = 4;
    const byte Grey = 8;

    /// <param name="smooth">Whether enlarged images are interpolated.</param>
    /// <param name="reduced">Whether the image is often shown at a smaller size, like the images of the UI.</param>
    /// <param name="grey">Whether the image has no colours, which halves its memory.</param>
    public static byte[] Pack(
        Picture picture, TextureWrap wrap = TextureWrap.Clamp, bool smooth = true, bool reduced = false, bool grey = false)
    {
        int flags = (wrap == TextureWrap.Repeat ? Repeated : 0) | (smooth ? 0 : Sharp)
            | (reduced ? Reduced : 0) | (grey ? Grey : 0);
        byte[] header = new byte[HeaderLength];
        header[0] = (byte)flags;
        BinaryPrimitives.WriteUInt16LittleEndian(header.AsSpan(1), checked((ushort)picture.Width));
        BinaryPrimitives.WriteUInt16LittleEndian(header.AsSpan(1 + sizeof(ushort)), checked((ushort)picture.Height));
        return [.. header, .. grey ? WithoutColors(picture.Pixels) : picture.Pixels];
    }

    public override object Decode(string name, byte[] bytes, AssetParts parts)
    {
        if (bytes.Length < HeaderLength)
            throw new InvalidDataException("it is empty");
        int width = BinaryPrimitives.ReadUInt16LittleEndian(bytes.AsSpan(1));
        int height = BinaryPrimitives.ReadUInt16LittleEndian(bytes.AsSpan(1 + sizeof(ushort)));
        int bytesPerPixel = (bytes[0] & Grey) == 0 ? 4 : 2;
        return bytes.Length == HeaderLength + (long)width * height * bytesPerPixel
            ? new Decoded(width, height, bytes)
            : throw new InvalidDataException("it has the wrong number of pixels");
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var (width, height, bytes) = (Decoded)decoded;
        byte flags = bytes[0];
        var wrap = (flags & Repeated) != 0 ? TextureWrap.Repeat : TextureWrap.Clamp;
        var kind = (flags & Grey) == 0 ? TextureKind.Color : TextureKind.Grey;
        var texture = Screen.Gpu.CreateTexture(width, height, kind, wrap, smooth: (flags & Sharp) == 0, bytes.AsSpan(HeaderLength));
        if ((flags & Reduced) != 0)
            texture.AddMipmaps();
        return texture;
    }

    /// <summary>Keeps only the red channel, which equals the others in a grey image, and alpha.</summary>
    static byte[] WithoutColors(byte[] pixels)
    {
        byte[] grey = new byte[pixels.Length / 2];
        for (int i = 0; i < grey.Length; i += 2)
            (grey[i], grey[i + 1]) = (pixels[i * 2], pixels[i * 2 + 3]);
        return grey;
    }

    sealed record Decoded(int Width, int Height, byte[] Bytes);
}
