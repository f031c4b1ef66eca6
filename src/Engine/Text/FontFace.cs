using HarfBuzzSharp;
using SkiaSharp;

namespace Engine.Text;

/// <summary>A font in a certain style. Shapes and measures text, and provides the outlines of glyphs.</summary>
sealed class FontFace
{
    static int lastId;

    /// <summary>The tables of colour fonts: "CBDT", "COLR" and "sbix".</summary>
    static readonly uint[] colorTables = [0x43424454, 0x434F4C52, 0x73626978];

    /// <summary>A font without glyphs, for systems without any font.</summary>
    public static readonly FontFace Empty = new(SKTypeface.Empty, SKData.Empty, index: 0, embolden: false, slant: false);

    readonly SKTypeface typeface;
    readonly bool embolden;
    readonly bool slant;

    // 0: unknown, 1: the font has the character, 2: it doesn't.
    readonly byte[] hasCharacter = new byte[0x10000];

    /// <param name="embolden">Whether to simulate bold text, because the family has no bold style.</param>
    /// <param name="slant">Whether to simulate italic text, because the family has no italic style.</param>
    public FontFace(SKTypeface typeface, SKData data, int index, bool embolden, bool slant)
    {
        this.typeface = typeface;
        this.embolden = embolden;
        this.slant = slant;
        Id = ++lastId;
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

    /// <summary>A unique id.</summary>
    public int Id { get; }

    /// <summary>Whether the glyphs are colour images, such as emoji.</summary>
    public bool Colored { get; }

    public int UnitsPerEm { get; }

    public Font Shaping { get; }

    /// <summary>The height above the baseline. All lengths are for a font size of 1.</summary>
    public float Ascent { get; }

    public float Descent { get; }

    public float LineThickness { get; }

    /// <summary>The distance below the baseline.</summary>
    public float UnderlineY { get; }

    public float StrikeY { get; }

    public bool Has(int character)
    {
        if (character >= hasCharacter.Length)
            return Shaping.TryGetNominalGlyph(character, out _);
        if (hasCharacter[character] == 0)
            hasCharacter[character] = Shaping.TryGetNominalGlyph(character, out _) ? (byte)1 : (byte)2;
        return hasCharacter[character] == 1;
    }

    /// <summary>Creates a font for drawing.</summary>
    public SKFont Open(float size) => new(typeface, size)
    {
        Edging = SKFontEdging.Antialias,
        Hinting = SKFontHinting.Slight,
        Subpixel = true,
        Embolden = embolden && !Colored,
        SkewX = slant ? -0.2f : 0,
    };
}
