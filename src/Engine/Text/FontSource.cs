using SkiaSharp;

namespace Engine.Text;

/// <summary>A style of a font family, from a file or from registered data.</summary>
sealed class FontSource
{
    readonly string? file;
    readonly byte[]? bytes;
    readonly int index;
    readonly FontFace?[] faces = new FontFace?[4];
    bool damaged;

    /// <param name="index">The index of the font in a file with several fonts.</param>
    public FontSource(SKTypeface typeface, string? file, byte[]? bytes, int index = 0)
    {
        Weight = typeface.FontWeight;
        Italic = typeface.FontSlant != SKFontStyleSlant.Upright;
        HasUnusualWidth = typeface.FontWidth != (int)SKFontStyleWidth.Normal;
        (this.file, this.bytes, this.index) = (file, bytes, index);
    }

    int Weight { get; }

    bool Italic { get; }

    bool HasUnusualWidth { get; }

    /// <summary>Returns how much the font differs from the requested style. 0 is a perfect match.</summary>
    public int Distance(bool bold, bool italic)
    {
        int weight = (int)(bold ? SKFontStyleWeight.Bold : SKFontStyleWeight.Normal);
        return Math.Abs(Weight - weight) + (Italic == italic ? 0 : 1000) + (HasUnusualWidth ? 5000 : 0);
    }

    /// <summary>
    /// Opens the font. Bold and italic are simulated if necessary. Returns null if the file is missing or damaged.
    /// </summary>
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
