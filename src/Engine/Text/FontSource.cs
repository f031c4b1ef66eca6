using SkiaSharp;

namespace Engine.Text;

/// <summary>Where one style of a font family comes from: a file, or bytes that somebody registered.</summary>
sealed class FontSource
{
    readonly string? file;
    readonly byte[]? bytes;

    public FontSource(SKTypeface typeface, string? file, byte[]? bytes)
    {
        Weight = typeface.FontWeight;
        Italic = typeface.FontSlant != SKFontStyleSlant.Upright;
        Narrow = typeface.FontWidth != (int)SKFontStyleWidth.Normal;
        this.file = file;
        this.bytes = bytes;
    }

    public int Weight { get; }

    public bool Italic { get; }

    public bool Narrow { get; }

    public bool Bold => Weight >= (int)SKFontStyleWeight.SemiBold;

    /// <summary>How badly it suits what is wanted; 0 is a perfect match.</summary>
    public int Distance(bool bold, bool italic)
    {
        int wanted = (int)(bold ? SKFontStyleWeight.Bold : SKFontStyleWeight.Normal);
        return Math.Abs(Weight - wanted) + (Italic == italic ? 0 : 1000) + (Narrow ? 5000 : 0);
    }

    /// <summary>Null when the file has gone or is damaged.</summary>
    public FontFace? Open(bool bold, bool italic)
    {
        var data = file != null ? SKData.Create(file) : SKData.CreateCopy(bytes!);
        var typeface = data == null ? null : SKTypeface.FromData(data);
        return typeface == null ? null : new FontFace(typeface, data!, bold && !Bold, italic && !Italic);
    }
}
