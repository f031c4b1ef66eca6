using Engine.Display;
using Engine.Graphics;

namespace Engine.Assets;

/// <summary>Pictures as PNG, JPEG or WebP files, after a byte that says how they are drawn.</summary>
public sealed class PictureReader : AssetReader
{
    const byte Repeated = 1;
    const byte Sharp = 2;
    const byte Reduced = 4;

    /// <param name="smooth">Enlarged without visible pixels.</param>
    /// <param name="reduced">Often shown smaller than it is, as pictures of windows are.</param>
    public static byte[] Pack(
        byte[] file, TextureWrap wrap = TextureWrap.Clamp, bool smooth = true, bool reduced = false) =>
        [(byte)((wrap == TextureWrap.Repeat ? Repeated : 0) | (smooth ? 0 : Sharp) | (reduced ? Reduced : 0)), .. file];

    public override object? Decode(string name, byte[] bytes, AssetParts parts)
    {
        if (bytes.Length == 0)
            throw new InvalidDataException("it is empty");
        return Picture.Decode(bytes.AsSpan(1), name) is { } picture ? new Decoded(picture, bytes[0]) : null;
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var (picture, drawn) = (Decoded)decoded;
        var wrap = (drawn & Repeated) != 0 ? TextureWrap.Repeat : TextureWrap.Clamp;
        var texture = picture.ToTexture(Screen.Gpu, wrap, smooth: (drawn & Sharp) == 0);
        if ((drawn & Reduced) != 0)
            texture.KeepSmallerCopies();
        return texture;
    }

    sealed record Decoded(Picture Picture, byte Drawn);
}
