using System.Globalization;
using System.Numerics;
using System.Text;
using HarfBuzzSharp;
using Buffer = HarfBuzzSharp.Buffer;

namespace Engine.Text;

/// <summary>A glyph of a font. It can stand for a character, a part of it, or several characters.</summary>
struct Glyph
{
    /// <summary>Null for images and line breaks.</summary>
    public FontFace? Face;

    public ushort Id;

    /// <summary>
    /// The index of the first character for which the glyph stands. Several glyphs can have the same index.
    /// </summary>
    public int Index;

    public int Run;

    /// <summary>The bidirectional level. Odd levels run from right to left.</summary>
    public byte Level;

    public float Advance;

    /// <summary>The offset from the pen to the glyph. The y-axis points down.</summary>
    public Vector2 Offset;

    /// <summary>The pen's position relative to the start of the line. Set when the line is arranged.</summary>
    public float X;
}

/// <summary>Converts styled text into glyphs, in the order of the text.</summary>
/// <param name="measurePicture">Returns the size of a run's image.</param>
sealed class ShapedText(Func<int, Vector2> measurePicture)
{
    /// <summary>The first character after the Latin, Greek, Cyrillic and Armenian alphabets.</summary>
    const char AlphabetsEnd = '\u0590';

    /// <summary>
    /// The maximum number of marks on a character. No language needs more, but players could stack hundreds to cover the
    /// text above.
    /// </summary>
    const int MaxMarks = 6;

    static readonly Feature[] noFeatures = [];
    static readonly Feature[] noLigatures = [new(Tag.Parse("liga"), 0), new(Tag.Parse("clig"), 0)];
    static readonly Buffer buffer = new() { ClusterLevel = ClusterLevel.MonotoneGraphemes };

    string text = "";
    IReadOnlyList<TextRun> runs = [];
    byte[] levels = [];
    int ellipsisCount;
    int wordEnd;
    FontFace? wordFace;

    public Glyph[] Glyphs { get; private set; } = [];

    public int Count { get; private set; }

    public void Shape(string newText, IReadOnlyList<TextRun> newRuns)
    {
        (text, runs) = (newText, newRuns);
        Count = 0;
        ellipsisCount = 0;
        if (levels.Length < text.Length)
            levels = new byte[text.Length * 2];
        TextDirection.Resolve(text, levels);
        int start = 0;
        for (int run = 0; run < runs.Count; run++)
        {
            int end = start + runs[run].Text.Length;
            if (runs[run].Picture != null)
                Add(new Glyph { Index = start, Run = run, Advance = measurePicture(run).X, Level = levels[start] });
            else
                ShapeRun(run, start, end);
            start = end;
        }
    }

    /// <summary>Adds the glyph "…" after all others. It doesn't belong to any character.</summary>
    /// <returns>The index of the glyph.</returns>
    public int AddEllipsis(int run, bool rightToLeft)
    {
        const int ellipsis = 0x2026;
        var style = runs[run].Style;
        var face = GetFace(ellipsis, style, Fonts.Find(style.Font, style.Bold, style.Italic));
        face.Shaping.TryGetNominalGlyph(ellipsis, out uint id);
        int index = Count + ellipsisCount++;
        Reserve(index);
        Glyphs[index] = new Glyph
        {
            Face = face,
            Id = (ushort)id,
            Index = text.Length,
            Run = run,
            Level = (byte)(rightToLeft ? 1 : 0),
            Advance = face.Shaping.GetHorizontalGlyphAdvance(id) * style.Size / face.UnitsPerEm,
        };
        return index;
    }

    public void RemoveEllipses() => ellipsisCount = 0;

    void ShapeRun(int run, int start, int end)
    {
        var style = runs[run].Style;
        var textFace = Fonts.Find(style.Font, style.Bold, style.Italic);
        wordEnd = start;
        while (start < end)
        {
            // Tabs and line breaks have no glyph in the font.
            if (text[start] < ' ')
            {
                float advance = text[start] == '\t' ? style.Size * 2 : 0;
                Add(new Glyph { Index = start, Run = run, Level = levels[start], Advance = advance });
                start++;
                continue;
            }
            int next = FindItemEnd(start, end, style, textFace, out var face);
            ShapeItem(face, run, start, next);
            start = next;
        }
    }

    /// <summary>Finds the end of a section with the same font, script and direction.</summary>
    int FindItemEnd(int start, int end, TextStyle style, FontFace textFace, out FontFace face)
    {
        face = textFace;
        var script = Script.Common;
        int at = start;
        while (at < end && text[at] >= ' ' && levels[at] == levels[start])
        {
            Rune.DecodeFromUtf16(text.AsSpan(at, end - at), out var character, out int length);
            var nextScript = character.Value < 0x80 ? Script.Common : UnicodeFunctions.Default.GetScript(character.Value);
            bool neutral = nextScript == Script.Common || nextScript == Script.Inherited;
            if (!neutral && script != Script.Common && nextScript != script)
                break;
            bool joinsPrevious = at > start && JoinsPrevious(character) && face.Has(character.Value);
            var nextFace = joinsPrevious ? face : GetFaceAt(at, end, character.Value, style, textFace);
            if (at == start)
                face = nextFace;
            else if (nextFace != face)
                break;
            if (!neutral)
                script = nextScript;
            at += length;
        }
        return at;
    }

    /// <summary>
    /// Marks, and the joiner in emoji (200D), use the font of the character before them. Spaces use that of the previous word.
    /// </summary>
    static bool JoinsPrevious(Rune character) =>
        character.Value is ' ' or 0x200D
        || Rune.GetUnicodeCategory(character) is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark
            or UnicodeCategory.EnclosingMark or UnicodeCategory.Format;

    FontFace GetFaceAt(int at, int end, int character, TextStyle style, FontFace textFace)
    {
        if (IsEmoji(at, character) && Fonts.FindEmojiFont(character) is { } emojiFace)
            return emojiFace;
        if (at >= wordEnd)
            ReadWord(at, end, style, textFace);
        return at < wordEnd && wordFace!.Has(character) ? wordFace : GetFace(character, style, textFace);
    }

    /// <summary>Some older symbols are shown as emoji only if they are followed by a variation selector.</summary>
    bool IsEmoji(int at, int character)
    {
        const int emoji = 0x1F000;
        const char emojiSelector = '\uFE0F';
        return character >= emoji || character > 0x7F && at + 1 < text.Length && text[at + 1] == emojiSelector;
    }

    /// <summary>
    /// Words in alphabetic scripts use a single font. If the text's own font lacks one of the characters, the whole word
    /// uses another font.
    /// </summary>
    void ReadWord(int start, int end, TextStyle style, FontFace textFace)
    {
        wordFace = textFace;
        wordEnd = start;
        while (wordEnd < end && text[wordEnd] < AlphabetsEnd && char.IsLetter(text[wordEnd]))
        {
            if (wordFace == textFace && !textFace.Has(text[wordEnd]))
                wordFace = GetFace(text[wordEnd], style, textFace);
            wordEnd++;
        }
    }

    static FontFace GetFace(int character, TextStyle style, FontFace textFace) =>
        textFace.Has(character) ? textFace : Fonts.FindFallback(character, style.Bold, style.Italic) ?? textFace;

    void ShapeItem(FontFace face, int run, int start, int end)
    {
        var style = runs[run].Style;
        byte level = levels[start];
        buffer.ClearContents();
        buffer.AddUtf16(text.AsSpan(), start, end - start);
        buffer.GuessSegmentProperties();
        buffer.Direction = level % 2 == 1 ? Direction.RightToLeft : Direction.LeftToRight;
        face.Shaping.Shape(buffer, style.LetterSpacing == 0 ? noFeatures : noLigatures);

        var infos = buffer.GetGlyphInfoSpan();
        var positions = buffer.GetGlyphPositionSpan();
        float unit = style.Size / face.UnitsPerEm;

        // Arabic letters are connected, so they can't be spaced.
        float spacing = buffer.Script == Script.Arabic ? 0 : style.LetterSpacing;
        int lastIndex = -1;
        int marks = 0;
        for (int i = 0; i < infos.Length; i++)
        {
            // The shaper returns right-to-left text in visual order.
            int from = level % 2 == 1 ? infos.Length - 1 - i : i;
            int index = (int)infos[from].Cluster;
            float advance = positions[from].XAdvance * unit;
            marks = index == lastIndex && advance == 0 ? marks + 1 : 0;
            lastIndex = index;
            if (marks > MaxMarks)
                continue;
            Add(new Glyph
            {
                Face = face,
                Id = (ushort)infos[from].Codepoint,
                Index = index,
                Run = run,
                Level = level,
                Advance = advance > 0 ? advance + spacing : advance,
                Offset = new Vector2(positions[from].XOffset, -positions[from].YOffset) * unit,
            });
        }
    }

    void Add(in Glyph glyph)
    {
        Reserve(Count);
        Glyphs[Count++] = glyph;
    }

    void Reserve(int index)
    {
        if (index < Glyphs.Length)
            return;
        var larger = new Glyph[Math.Max(16, Glyphs.Length * 2)];
        Glyphs.CopyTo(larger, 0);
        Glyphs = larger;
    }
}
