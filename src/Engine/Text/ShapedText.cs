using System.Globalization;
using System.Numerics;
using System.Text;
using HarfBuzzSharp;
using Buffer = HarfBuzzSharp.Buffer;

namespace Engine.Text;

/// <summary>One letter, or a part or several of them, as the font draws it.</summary>
struct Glyph
{
    /// <summary>Null for pictures and line ends.</summary>
    public FontFace? Face;

    public ushort Id;

    /// <summary>The first character it stands for. Several glyphs may share one.</summary>
    public int Index;

    public int Run;

    /// <summary>Odd when written from right to left.</summary>
    public byte Level;

    public float Advance;

    /// <summary>From the pen to the glyph; y grows downwards.</summary>
    public Vector2 Offset;

    /// <summary>Where the pen stands, seen from the line's start. Set when the line is placed.</summary>
    public float X;
}

/// <summary>Turns styled text into glyphs, in the text's own order.</summary>
/// <param name="measurePicture">Gives the size of a run's picture.</param>
sealed class ShapedText(Func<int, Vector2> measurePicture)
{
    /// <summary>Latin, Greek, Cyrillic and Armenian letters lie below.</summary>
    const char LastOfAlphabets = '\u0590';

    /// <summary>On one letter no language needs more; those that others write would tower over all that is above the text.</summary>
    const int MostMarks = 6;

    static readonly Feature[] noFeatures = [];
    static readonly Feature[] noLigatures = [new(Tag.Parse("liga"), 0), new(Tag.Parse("clig"), 0)];
    static readonly Buffer buffer = new() { ClusterLevel = ClusterLevel.MonotoneGraphemes };

    string text = "";
    IReadOnlyList<TextRun> runs = [];
    byte[] levels = [];
    int dots;
    int wordEnd;
    FontFace? wordFace;

    public Glyph[] Glyphs { get; private set; } = [];

    public int Count { get; private set; }

    public void Shape(string newText, IReadOnlyList<TextRun> newRuns)
    {
        (text, runs) = (newText, newRuns);
        Count = 0;
        dots = 0;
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

    /// <summary>Adds the glyph "…", which no character stands for, behind all others.</summary>
    /// <returns>Its place among them.</returns>
    public int AddDots(int run, bool rightToLeft)
    {
        const int ellipsis = 0x2026;
        var style = runs[run].Style;
        var face = FaceFor(ellipsis, style, Fonts.Find(style.Font, style.Bold, style.Italic));
        face.Shaping.TryGetNominalGlyph(ellipsis, out uint id);
        int place = Count + dots++;
        Reserve(place);
        Glyphs[place] = new Glyph
        {
            Face = face,
            Id = (ushort)id,
            Index = text.Length,
            Run = run,
            Level = (byte)(rightToLeft ? 1 : 0),
            Advance = face.Shaping.GetHorizontalGlyphAdvance(id) * style.Size / face.UnitsPerEm,
        };
        return place;
    }

    public void RemoveDots() => dots = 0;

    void ShapeRun(int run, int start, int end)
    {
        var style = runs[run].Style;
        var own = Fonts.Find(style.Font, style.Bold, style.Italic);
        wordEnd = start;
        while (start < end)
        {
            if (text[start] < ' ')
            {
                float advance = text[start] == '\t' ? style.Size * 2 : 0;
                Add(new Glyph { Index = start, Run = run, Level = levels[start], Advance = advance });
                start++;
                continue;
            }
            int next = ItemEnd(start, end, style, own, out var face);
            ShapeItem(face, run, start, next);
            start = next;
        }
    }

    /// <summary>Finds how far one font, one script and one direction reach.</summary>
    int ItemEnd(int start, int end, TextStyle style, FontFace own, out FontFace face)
    {
        face = own;
        var script = Script.Common;
        int at = start;
        while (at < end && text[at] >= ' ' && levels[at] == levels[start])
        {
            Rune.DecodeFromUtf16(text.AsSpan(at, end - at), out var letter, out int length);
            var itsScript = letter.Value < 0x80 ? Script.Common : UnicodeFunctions.Default.GetScript(letter.Value);
            bool neutral = itsScript == Script.Common || itsScript == Script.Inherited;
            if (!neutral && script != Script.Common && itsScript != script)
                break;
            bool joins = at > start && Joins(letter) && face.Has(letter.Value);
            var itsFace = joins ? face : FaceAt(at, end, letter.Value, style, own);
            if (at == start)
                face = itsFace;
            else if (itsFace != face)
                break;
            if (!neutral)
                script = itsScript;
            at += length;
        }
        return at;
    }

    /// <summary>Marks stay with their letter, blanks with their word.</summary>
    static bool Joins(Rune letter) =>
        letter.Value is ' ' or 0x200D
        || Rune.GetUnicodeCategory(letter) is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark
            or UnicodeCategory.EnclosingMark or UnicodeCategory.Format;

    FontFace FaceAt(int at, int end, int letter, TextStyle style, FontFace own)
    {
        if (IsPicture(at, letter) && Fonts.FindPicture(letter) is { } pictures)
            return pictures;
        if (at >= wordEnd)
            ReadWord(at, end, style, own);
        return at < wordEnd && wordFace!.Has(letter) ? wordFace : FaceFor(letter, style, own);
    }

    /// <summary>Some emoji are old signs, and pictures only when a mark after them says so.</summary>
    bool IsPicture(int at, int letter)
    {
        const int emoji = 0x1F000;
        const char asPicture = '\uFE0F';
        return letter >= emoji || letter > 0x7F && at + 1 < text.Length && text[at + 1] == asPicture;
    }

    /// <summary>In alphabets, a word that its font can write only in part is written in another one as a whole.</summary>
    void ReadWord(int start, int end, TextStyle style, FontFace own)
    {
        wordFace = own;
        wordEnd = start;
        while (wordEnd < end && text[wordEnd] < LastOfAlphabets && char.IsLetter(text[wordEnd]))
        {
            if (wordFace == own && !own.Has(text[wordEnd]))
                wordFace = FaceFor(text[wordEnd], style, own);
            wordEnd++;
        }
    }

    static FontFace FaceFor(int letter, TextStyle style, FontFace own) =>
        own.Has(letter) ? own : Fonts.FindFor(letter, style.Bold, style.Italic) ?? own;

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

        // Arabic letters hold hands.
        float spacing = buffer.Script == Script.Arabic ? 0 : style.LetterSpacing;
        int letter = -1;
        int marks = 0;
        for (int i = 0; i < infos.Length; i++)
        {
            // Right-to-left text comes in the order of the screen.
            int from = level % 2 == 1 ? infos.Length - 1 - i : i;
            int index = (int)infos[from].Cluster;
            float advance = positions[from].XAdvance * unit;
            marks = index == letter && advance == 0 ? marks + 1 : 0;
            letter = index;
            if (marks > MostMarks)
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

    void Reserve(int place)
    {
        if (place < Glyphs.Length)
            return;
        var larger = new Glyph[Math.Max(16, Glyphs.Length * 2)];
        Glyphs.CopyTo(larger, 0);
        Glyphs = larger;
    }
}
