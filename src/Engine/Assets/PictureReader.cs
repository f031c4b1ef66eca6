using Engine.Display;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>Reads PNG, JPEG and WebP images. The data starts with a byte of flags for the texture.</summary>
public sealed class PictureReader : AssetReader
{
    const byte Repeated = 1;
    const byte Sharp = 2;
    const byte Reduced = 4;
    const byte Grey = 8;

    /// <param name="smooth">Whether enlarged images are interpolated.</param>
    /// <param name="reduced">Whether the image is often shown at a smaller size, like the images of the UI.</param>
    /// <param name="grey">Whether the image has no colours, which halves its memory.</param>
    public static byte[] Pack(
        byte[] file, TextureWrap wrap = TextureWrap.Clamp, bool smooth = true, bool reduced = false, bool grey = false)
    {
        int flags = (wrap == TextureWrap.Repeat ? Repeated : 0) | (smooth ? 0 : Sharp)
            | (reduced ? Reduced : 0) | (grey ? Grey : 0);
        return [(byte)flags, .. file];
    }

    public override object? Decode(string name, byte[] bytes, AssetParts parts)
    {
        if (bytes.Length == 0)
            throw new InvalidDataException("it is empty");
        if (Picture.Decode(bytes.AsSpan(1), name) is not { } picture)
            return null;
        byte[] pixels = (bytes[0] & Grey) == 0 ? picture.Pixels : WithoutColors(picture.Pixels);
        return new Decoded(picture.Width, picture.Height, pixels, bytes[0]);
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var (width, height, pixels, flags) = (Decoded)decoded;
        var wrap = (flags & Repeated) != 0 ? TextureWrap.Repeat : TextureWrap.Clamp;
        var kind = (flags & Grey) == 0 ? TextureKind.Color : TextureKind.Grey;
        var texture = Screen.Gpu.CreateTexture(width, height, kind, wrap, smooth: (flags & Sharp) == 0, pixels);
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

    sealed record Decoded(int Width, int Height, byte[] Pixels, byte Flags);
}
