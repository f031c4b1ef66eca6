using Engine.Display;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>Pictures as PNG, JPEG or WebP files, after a byte that says how they are drawn.</summary>
public sealed class PictureReader : AssetReader
{
    const byte Repeated = 1;
    const byte Sharp = 2;
    const byte Reduced = 4;
    const byte Grey = 8;

    /// <param name="smooth">Enlarged without visible pixels.</param>
    /// <param name="reduced">Often shown smaller than it is, as pictures of windows are.</param>
    /// <param name="grey">Without colours: takes half the memory.</param>
    public static byte[] Pack(
        byte[] file, TextureWrap wrap = TextureWrap.Clamp, bool smooth = true, bool reduced = false, bool grey = false)
    {
        int drawn = (wrap == TextureWrap.Repeat ? Repeated : 0) | (smooth ? 0 : Sharp) | (reduced ? Reduced : 0) | (grey ? Grey : 0);
        return [(byte)drawn, .. file];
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
        var (width, height, pixels, drawn) = (Decoded)decoded;
        var wrap = (drawn & Repeated) != 0 ? TextureWrap.Repeat : TextureWrap.Clamp;
        var kind = (drawn & Grey) == 0 ? TextureKind.Color : TextureKind.Grey;
        var texture = Screen.Gpu.CreateTexture(width, height, kind, wrap, smooth: (drawn & Sharp) == 0, pixels);
        if ((drawn & Reduced) != 0)
            texture.CreateMipmaps();
        return texture;
    }

    static byte[] WithoutColors(byte[] pixels)
    {
        byte[] grey = new byte[pixels.Length / 2];
        for (int i = 0; i < grey.Length; i += 2)
            (grey[i], grey[i + 1]) = (pixels[i * 2], pixels[i * 2 + 3]);
        return grey;
    }

    sealed record Decoded(int Width, int Height, byte[] Pixels, byte Drawn);
}
