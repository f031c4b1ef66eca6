/*
 * Turns the shaped glyphs into positioned lines. FindBreaks marks where wrapping is allowed, and
 * BreakLines then rebuilds lines and size at the current shrink factor. Shrink repeats BreakLines
 * with smaller factors until the text fits, while CutOff drops lines and glyphs and adds "…"
 * instead. Arrange comes last, because it moves the lines from the text's own coordinates into the
 * box and gives the glyphs their X in visual order. Until then, glyphs stay in text order, and a
 * line's Baseline counts from its own top.
 */
using System.Numerics;

namespace Engine.Text;

// Wrapping, fitting and ordering of the text.
public sealed partial class TextLayout
{
    /// <summary>A part of a line with a single direction.</summary>
    readonly record struct Segment(int First, int End, byte Level);

    /// <summary>
    /// Scratch list shared by all layouts. Its content belongs to a single line and is only valid
    /// within PlaceGlyphs.
    /// </summary>
    static readonly List<Segment> segments = [];

    /// <summary>
    /// Without a finite width, the text's own width is the box, so the widest line has no free
    /// space and alignment stays finite.
    /// </summary>
    float BoxWidth => float.IsFinite(Width) ? Width : size.X;

    float BoxHeight => float.IsFinite(Height) ? Height : size.Y;

    /// <summary>
    /// Returns the size before shrinking, so callers multiply by shrink. A picture without a
    /// positive width and height gets the size from PictureSize or, failing that, a square as large
    /// as the letters.
    /// </summary>
    Vector2 MeasurePicture(int run)
    {
        var picture = runs[run].Picture!;
        if (picture.Width > 0 && picture.Height > 0)
            return new Vector2(picture.Width, picture.Height);
        return PictureSize?.Invoke(picture.Key) ?? new Vector2(runs[run].Style.Size);
    }

    void FindBreaks()
    {
        // The array only grows, at least doubling, so it can be longer than the text. Entries past
        // text.Length are leftovers.
        if (canWrapBefore.Length < text.Length)
            canWrapBefore = new bool[Math.Max(text.Length, canWrapBefore.Length * 2)];
        LineBreaks.Find(text, canWrapBefore.AsSpan(0, text.Length));
        breaksFound = true;
    }

    /// <summary>
    /// Can be called repeatedly: it starts over each time and depends on the current shrink. A "\n"
    /// at the end of the text yields one more, empty line.
    /// </summary>
    void BreakLines()
    {
        lines.Clear();
        size = default;
        int start = 0;
        int glyph = 0;
        while (true)
        {
            int length = text.AsSpan(start).IndexOf('\n');
            int end = length < 0 ? text.Length : start + length;
            BreakParagraph(start, end, ref glyph);
            if (length < 0)
                break;
            start = end + 1;
            // Skips the line break's own glyph. This relies on shaping giving exactly one glyph to
            // each '\n'.
            glyph++;
        }
        // AddLine adds spacing below each line, but there is none below the last.
        size.Y -= LineSpacing * shrink;
    }

    /// <summary>
    /// Expects glyph at the paragraph's first glyph and leaves it at the first one whose index is
    /// at or after end.
    /// </summary>
    void BreakParagraph(int start, int end, ref int glyph)
    {
        var glyphs = shaped.Glyphs;
        bool rightToLeft = TextDirection.StartsRightToLeft(text.AsSpan(start, end - start));
        int first = glyph;
        int lastBreak = first;
        float width = 0;
        while (glyph < shaped.Count && glyphs[glyph].Index < end)
        {
            int index = glyphs[glyph].Index;
            int next = glyph;
            float characterWidth = 0;
            // Glyphs with the same index form one character and are measured together, so that a
            // line break can't separate them.
            while (next < shaped.Count && glyphs[next].Index == index)
                characterWidth += glyphs[next++].Advance * shrink;
            if (Wrap && canWrapBefore[index])
                lastBreak = glyph;
            // Spaces never start a new line but hang over the edge. Requiring glyph > first puts
            // at least one character in each line; without it, a box narrower than a character
            // would loop forever. With "ab cd", 10 units per character and a width of 35, "c"
            // would reach 40, so the line ends at the break before "c".
            if (Wrap && width + characterWidth > Width && glyph > first && text[index] != ' ')
            {
                // A word that is wider than the box is wrapped anywhere.
                glyph = lastBreak > first ? lastBreak : glyph;
                AddLine(start, glyphs[glyph].Index, first, glyph, rightToLeft, wrapped: true);
                (start, first, lastBreak, width) = (glyphs[glyph].Index, glyph, glyph, 0);
                // Going back to the last break means that the characters after it are measured
                // again, for the new line.
                continue;
            }
            width += characterWidth;
            glyph = next;
        }
        AddLine(start, end, first, glyph, rightToLeft, wrapped: false);
    }

    /// <param name="wrapped">Whether the text continues in the next line. Spaces at the end of this line then have no width.</param>
    void AddLine(int start, int end, int firstGlyph, int endGlyph, bool rightToLeft, bool wrapped)
    {
        int shown = endGlyph;
        // The hidden spaces stay between ShownEndGlyph and EndGlyph, so carets and selections can
        // still reach them.
        while (wrapped && shown > firstGlyph && text[shaped.Glyphs[shown - 1].Index] == ' ')
            shown--;
        float width = 0;
        for (int i = firstGlyph; i < shown; i++)
            width += shaped.Glyphs[i].Advance * shrink;
        var (ascent, descent) = MeasureHeight(start, firstGlyph, endGlyph);
        // Y is the top within the text and Baseline the distance from the line's top. Arrange
        // converts both.
        var line = new TextLine(start, end, X: 0, size.Y, width, Height: ascent + descent, Baseline: ascent)
        {
            FirstGlyph = firstGlyph,
            ShownEndGlyph = shown,
            EndGlyph = endGlyph,
            RightToLeft = rightToLeft,
        };
        lines.Add(line);
        size = new Vector2(Math.Max(size.X, width), size.Y + line.Height + LineSpacing * shrink);
    }

    (float Ascent, float Descent) MeasureHeight(int start, int firstGlyph, int endGlyph)
    {
        float ascent = 0;
        float descent = 0;
        // An empty line has no glyphs to measure, so it takes its height from the style at its
        // index.
        if (firstGlyph == endGlyph)
        {
            var style = GetStyle(start);
            Include(Fonts.Find(style.Font, style.Bold, style.Italic), style.Size);
        }
        FontFace? face = null;
        int run = -1;
        for (int i = firstGlyph; i < endGlyph; i++)
        {
            ref var glyph = ref shaped.Glyphs[i];
            // Only a change of run or face can change the height.
            if (glyph.Run == run && glyph.Face == face)
                continue;
            (run, face) = (glyph.Run, glyph.Face);
            if (face != null)
                Include(face, runs[run].Style.Size);
            else if (runs[run].Picture != null)
                IncludePicture(run);
        }
        return (ascent * shrink, descent * shrink);

        void Include(FontFace font, float letterSize)
        {
            ascent = Math.Max(ascent, font.Ascent * letterSize);
            descent = Math.Max(descent, font.Descent * letterSize);
        }

        void IncludePicture(int pictureRun)
        {
            float top = GetPictureTop(pictureRun);
            ascent = Math.Max(ascent, top);
            descent = Math.Max(descent, MeasurePicture(pictureRun).Y - top);
        }
    }

    /// <summary>
    /// Returns the height of an image's top above the baseline. Images are vertically centred on the text.
    /// </summary>
    float GetPictureTop(int run)
    {
        // With ascent 0.8, descent 0.2, size 20 and a picture 40 high, the top is (12 + 40) / 2 =
        // 26 above the baseline, which leaves 14 below it.
        var style = runs[run].Style;
        var face = Fonts.Find(style.Font, style.Bold, style.Italic);
        return ((face.Ascent - face.Descent) * style.Size + MeasurePicture(run).Y) / 2;
    }

    /// <summary>
    /// An index at the end of the text is in no run and gets the last run's style.
    /// </summary>
    TextStyle GetStyle(int index)
    {
        int end = 0;
        foreach (var run in runs)
        {
            end += run.Text.Length;
            if (index < end)
                return run.Style;
        }
        return runs.Count > 0 ? runs[^1].Style : TextStyle.Default;
    }

    void Shrink()
    {
        if (size.X <= Width && size.Y <= Height)
            return;
        if (!Wrap)
        {
            // Without wrapping, all sizes grow evenly with shrink, so one division is enough. It
            // replaces the old factor, so size must have been measured at 1.
            shrink = Math.Min(Width / size.X, Height / size.Y);
            BreakLines();
            return;
        }
        // Smaller text wraps differently, so the largest fitting size must be searched.
        float fits = 0;
        float tooLarge = 1;
        // Halves the range between a size that fits, or 0, and one that doesn't: 0.5 first, then
        // 0.25 or 0.75, and so on for six rounds.
        while (tooLarge - fits > 0.02f)
        {
            shrink = (fits + tooLarge) / 2;
            BreakLines();
            if (size.X <= Width && size.Y <= Height)
                fits = shrink;
            else
                tooLarge = shrink;
        }
        // The last size tried may have been too large, so the lines must be broken again. If
        // nothing fitted, 0.02 keeps the size above zero.
        shrink = Math.Max(fits, 0.02f);
        BreakLines();
    }

    /// <summary>Ends lines that are too long, and the last visible line, with "…".</summary>
    void CutOff()
    {
        int count = lines.Count;
        // The first line stays even if it is too high. Line positions must still start at 0 here,
        // as before Arrange.
        while (count > 1 && lines[count - 1].Y + lines[count - 1].Height > Height)
            count--;
        bool hasMoreLines = count < lines.Count;
        lines.RemoveRange(count, lines.Count - count);
        size = new Vector2(0, lines[^1].Y + lines[^1].Height);
        for (int i = 0; i < count; i++)
        {
            if (lines[i].Width > Width || hasMoreLines && i == count - 1)
                lines[i] = CutOff(lines[i]);
            size.X = Math.Max(size.X, lines[i].Width);
        }
    }

    TextLine CutOff(TextLine line)
    {
        var glyphs = shaped.Glyphs;
        int last = Math.Max(line.FirstGlyph, line.ShownEndGlyph - 1);
        int ellipsis = shaped.AddEllipsis(last < shaped.Count ? glyphs[last].Run : 0, line.RightToLeft);
        float available = Width - shaped.Glyphs[ellipsis].Advance * shrink;
        float width = line.Width;
        int shown = line.ShownEndGlyph;
        // Removes glyphs until "…" fits, and goes on while the cut would split a character or
        // follow a space. With 10 units per glyph and for "…", a width of 50 leaves four glyphs.
        // If not even "…" fits, it stands alone.
        while (shown > line.FirstGlyph
            && (width > available || !StartsCharacter(shown) || text[glyphs[shown - 1].Index] == ' '))
            width -= glyphs[--shown].Advance * shrink;
        // The line now ends at the first removed glyph, so carets and selections don't reach the
        // hidden text.
        return line with
        {
            Width = width + shaped.Glyphs[ellipsis].Advance * shrink,
            End = shown < shaped.Count ? glyphs[shown].Index : line.End,
            ShownEndGlyph = shown,
            EndGlyph = shown,
            EllipsisGlyph = ellipsis,
        };
    }

    bool StartsCharacter(int glyph) =>
        glyph >= shaped.Count || glyph == 0 || shaped.Glyphs[glyph].Index != shaped.Glyphs[glyph - 1].Index;

    /// <summary>
    /// Must run once per BreakLines, since it adds the offset to the existing Y. In a box 100 wide,
    /// a line of 60 starts at 0, 20 or 40.
    /// </summary>
    void Arrange()
    {
        // The alignments have the values 0, 1 and 2, so they place 0, 1/2 or all of the free space before the text.
        float top = (BoxHeight - size.Y) * (int)VerticalAlign / 2;
        for (int i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            float left = (BoxWidth - line.Width) * (int)Align / 2;
            lines[i] = line with { X = left, Y = line.Y + top, Baseline = line.Baseline + line.Y + top };
            PlaceGlyphs(line);
        }
    }

    /// <summary>
    /// Sets each glyph's X relative to the line's left edge, which is why it doesn't matter that
    /// the line passed in hasn't been moved yet.
    /// </summary>
    void PlaceGlyphs(in TextLine line)
    {
        byte lineLevel = line.RightToLeft ? (byte)1 : (byte)0;
        segments.Clear();
        int first = line.FirstGlyph;
        // Runs one step past the last shown glyph to close the final segment.
        for (int i = first + 1; i <= line.ShownEndGlyph; i++)
        {
            if (i < line.ShownEndGlyph && shaped.Glyphs[i].Level == shaped.Glyphs[first].Level)
                continue;
            segments.Add(new Segment(first, i, shaped.Glyphs[first].Level));
            first = i;
        }
        // "…" and the hidden spaces get the line's own level, so they end up at the line's end
        // whatever the direction of the text before them.
        if (line.EllipsisGlyph > 0)
            segments.Add(new Segment(line.EllipsisGlyph, line.EllipsisGlyph + 1, lineLevel));
        if (line.EndGlyph > line.ShownEndGlyph)
            segments.Add(new Segment(line.ShownEndGlyph, line.EndGlyph, lineLevel));
        OrderSegments();

        // The spaces at the end of a wrapped right-to-left line are on its left, outside its width.
        float pen = 0;
        if (line.RightToLeft)
        {
            for (int i = line.ShownEndGlyph; i < line.EndGlyph; i++)
                pen -= shaped.Glyphs[i].Advance * shrink;
        }
        foreach (var (from, end, level) in segments)
        {
            for (int i = 0; i < end - from; i++)
            {
                // Odd levels run right to left, so their glyphs are placed from last to first.
                ref var glyph = ref shaped.Glyphs[level % 2 == 1 ? end - 1 - i : from + i];
                glyph.X = pen;
                pen += glyph.Advance * shrink;
            }
        }
    }

    /// <summary>Converts the order of the text into the visual order, by reversing the parts of each level.</summary>
    static void OrderSegments()
    {
        // Higher levels are reversed first, so that a number within right-to-left text is turned
        // twice and keeps its place in the order. Segments A B C D with levels 0, 1, 2, 1 become A
        // D C B.
        for (byte level = 2; level > 0; level--)
        {
            int start = 0;
            for (int i = 0; i <= segments.Count; i++)
            {
                // The extra round at segments.Count closes a stretch that reaches the end of the
                // list.
                if (i < segments.Count && segments[i].Level >= level)
                    continue;
                segments.Reverse(start, i - start);
                start = i + 1;
            }
        }
    }
}
