using SkiaSharp;

namespace Engine.Text;

/// <summary>One style of a font family: a file, or bytes that somebody registered.</summary>
sealed class FontSource
{
    readonly string? file;
    readonly byte[]? bytes;
    readonly int index;
    readonly FontFace?[] faces = new FontFace?[4];
    bool damaged;

    /// <param name="index">Which of several fonts in one file.</param>
    public FontSource(SKTypeface typeface, string? file, byte[]? bytes, int index = 0)
    {
        Weight = typeface.FontWeight;
        Italic = typeface.FontSlant != SKFontStyleSlant.Upright;
        Narrow = typeface.FontWidth != (int)SKFontStyleWidth.Normal;
        (this.file, this.bytes, this.index) = (file, bytes, index);
    }

    int Weight { get; }

    bool Italic { get; }

    bool Narrow { get; }

    /// <summary>How badly it suits what is wanted; 0 is a perfect match.</summary>
    public int Distance(bool bold, bool italic)
    {
        int wanted = (int)(bold ? SKFontStyleWeight.Bold : SKFontStyleWeight.Normal);
        return Math.Abs(Weight - wanted) + (Italic == italic ? 0 : 1000) + (Narrow ? 5000 : 0);
    }

    /// <summary>Opens it, made bold or italic if it isn't by itself. Null when the file has gone or is damaged.</summary>
    public FontFace? Open(bool bold, bool italic)
    {
        bool embolden = bold && Weight < (int)SKFontStyleWeight.SemiBold;
        bool slant = italic && !Italic;
        ref var face = ref faces[(embolden ? 1 : 0) + (slant ? 2 : 0)];
        if (face != null || damaged)
            return face;
        var data = file != null ? SKData.Create(file) : SKData.CreateCopy(bytes!);
        var typeface = data == null ? null : SKTypeface.FromData(data, index);
        damaged = typeface == null;
        return face = damaged ? null : new FontFace(typeface!, data!, index, embolden, slant);
    }
}
