using HarfBuzzSharp;
using SkiaSharp;

namespace Engine.Text;

/// <summary>One opened font in one style: shapes text, measures it and gives the outlines of its glyphs.</summary>
sealed class FontFace
{
    static int faces;

    /// <summary>"CBDT", "COLR" and "sbix".</summary>
    static readonly uint[] colorTables = [0x43424454, 0x434F4C52, 0x73626978];

    /// <summary>Has no letters: for a system without any font.</summary>
    public static readonly FontFace Empty = new(SKTypeface.Empty, SKData.Empty, 0, false, false);

    readonly SKTypeface typeface;
    readonly bool embolden;
    readonly bool slant;

    // 0: not looked up yet, 1: has the letter, 2: hasn't.
    readonly byte[] known = new byte[0x10000];

    /// <param name="embolden">The family has no bold style: thicken this one.</param>
    /// <param name="slant">The family has no italic style: lean this one.</param>
    public FontFace(SKTypeface typeface, SKData data, int index, bool embolden, bool slant)
    {
        this.typeface = typeface;
        this.embolden = embolden;
        this.slant = slant;
        Number = ++faces;
        Colored = typeface.TryGetTableTags(out uint[] tables) && tables.Any(colorTables.Contains);
        UnitsPerEm = Math.Max(1, typeface.UnitsPerEm);
        using var blob = new Blob(data.Data, (int)data.Size, MemoryMode.ReadOnly, data.Dispose);
        using var face = new Face(blob, index);
        Shaping = new Font(face);
        Shaping.SetScale(UnitsPerEm, UnitsPerEm);
        using var font = Open(1);
        var metrics = font.Metrics;
        Ascent = -metrics.Ascent + metrics.Leading / 2;
        Descent = metrics.Descent + metrics.Leading / 2;
        LineThickness = metrics.UnderlineThickness is > 0 and float thickness ? thickness : 0.05f;
        UnderlineY = metrics.UnderlinePosition is > 0 and float underline ? underline : 0.1f;
        StrikeY = -metrics.XHeight / 2;
    }

    /// <summary>Tells faces apart in keys.</summary>
    public int Number { get; }

    /// <summary>Its letters are pictures with colours of their own.</summary>
    public bool Colored { get; }

    public int UnitsPerEm { get; }

    public Font Shaping { get; }

    /// <summary>Above the baseline, for a size of 1, as are all lengths here.</summary>
    public float Ascent { get; }

    public float Descent { get; }

    public float LineThickness { get; }

    /// <summary>Below the baseline.</summary>
    public float UnderlineY { get; }

    public float StrikeY { get; }

    public bool Has(int letter)
    {
        if (letter >= known.Length)
            return Shaping.TryGetNominalGlyph(letter, out _);
        if (known[letter] == 0)
            known[letter] = Shaping.TryGetNominalGlyph(letter, out _) ? (byte)1 : (byte)2;
        return known[letter] == 1;
    }

    /// <summary>The font at a size, for drawing.</summary>
    public SKFont Open(float size) => new(typeface, size)
    {
        Edging = SKFontEdging.Antialias,
        Hinting = SKFontHinting.Slight,
        Subpixel = true,
        Embolden = embolden && !Colored,
        SkewX = slant ? -0.2f : 0,
    };
}
