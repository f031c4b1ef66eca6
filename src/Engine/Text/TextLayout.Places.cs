using System.Drawing;
using System.Numerics;

namespace Engine.Text;

/// <summary>Where an inline picture belongs.</summary>
public readonly record struct PicturePlace(InlinePicture Picture, RectangleF Area);

// From indices to places and back. All places are seen from the box's upper left corner.
public sealed partial class TextLayout
{
    /// <summary>Characters that are drawn as one: a letter with its marks, or several letters tied together.</summary>
    readonly record struct Letter(int Start, int End, float Left, float Width, bool RightToLeft, int EndGlyph);

    /// <summary>The caret before the character of that index: a line without width.</summary>
    public RectangleF CaretAt(int index)
    {
        var line = Lines[LineAt(index)];
        return new RectangleF(line.X + EdgeAt(line, index), line.Y, 0, line.Height);
    }

    /// <summary>The number of the line that holds the index.</summary>
    public int LineAt(int index)
    {
        Update();
        int line = 0;
        while (line + 1 < lines.Count && lines[line + 1].Start <= index)
            line++;
        return line;
    }

    /// <summary>The index whose caret is nearest to a point.</summary>
    public int IndexAt(Vector2 point)
    {
        var line = LineAt(point);
        int nearest = LastIndexOf(line);
        float distance = Math.Abs(line.X + EdgeAt(line, nearest) - point.X);
        for (int i = line.FirstGlyph; i < line.EndGlyph;)
        {
            var letter = LetterAt(line, i);
            i = letter.EndGlyph;
            for (int index = letter.Start; index < letter.End; index = TextSteps.Next(text, index))
            {
                float away = Math.Abs(line.X + EdgeWithin(letter, index) - point.X);
                if (away < distance)
                    (nearest, distance) = (index, away);
            }
        }
        return nearest;
    }

    /// <summary>The last index whose caret stands in this line: the end of a broken one is the next one's start.</summary>
    internal int LastIndexOf(in TextLine line)
    {
        bool broken = line.End < text.Length && text[line.End] != '\n' && line.Dots == 0;
        return broken ? TextSteps.Previous(text, line.End) : line.End;
    }

    /// <summary>Adds the areas that a selection covers; a line has several when directions mix.</summary>
    public void AddSelection(int start, int end, List<RectangleF> into)
    {
        foreach (var line in Lines)
        {
            int firstArea = into.Count;
            for (int i = line.FirstGlyph; i < line.EndGlyph;)
            {
                var letter = LetterAt(line, i);
                i = letter.EndGlyph;
                if (letter.End <= start || letter.Start >= end)
                    continue;
                float from = EdgeWithin(letter, Math.Max(start, letter.Start));
                float to = EdgeWithin(letter, Math.Min(end, letter.End));
                AddArea(into, firstArea, line, Math.Min(from, to), Math.Max(from, to));
            }
        }
    }

    /// <summary>What the link at a point names, or null.</summary>
    public string? LinkAt(Vector2 point)
    {
        var line = LineAt(point);
        if (point.Y < line.Y || point.Y >= line.Y + line.Height)
            return null;
        for (int i = line.FirstGlyph; i < line.ShownGlyphs; i++)
        {
            ref readonly var glyph = ref shaped.Glyphs[i];
            float left = line.X + glyph.X;
            if (point.X >= left && point.X < left + glyph.Advance * shrink)
                return runs[glyph.Run].Style.Link;
        }
        return null;
    }

    /// <summary>Adds the places of the pictures that stand in the text.</summary>
    public void AddPictures(List<PicturePlace> into)
    {
        foreach (var line in Lines)
        {
            for (int i = line.FirstGlyph; i < line.ShownGlyphs; i++)
            {
                ref readonly var glyph = ref shaped.Glyphs[i];
                if (runs[glyph.Run].Picture is not { } picture)
                    continue;
                var shown = MeasurePicture(glyph.Run) * shrink;
                float top = line.Baseline - PictureTop(glyph.Run) * shrink;
                into.Add(new PicturePlace(picture, new RectangleF(line.X + glyph.X, top, shown.X, shown.Y)));
            }
        }
    }

    TextLine LineAt(Vector2 point)
    {
        Update();
        int line = 0;
        while (line + 1 < lines.Count && lines[line + 1].Y <= point.Y)
            line++;
        return lines[line];
    }

    /// <summary>Where the caret of an index stands, seen from the line's start.</summary>
    float EdgeAt(in TextLine line, int index)
    {
        float edge = 0;
        for (int i = line.FirstGlyph; i < line.EndGlyph;)
        {
            var letter = LetterAt(line, i);
            edge = EdgeWithin(letter, Math.Min(index, letter.End));
            if (index < letter.End)
                break;
            i = letter.EndGlyph;
        }
        return edge;
    }

    Letter LetterAt(in TextLine line, int glyph)
    {
        var first = shaped.Glyphs[glyph];
        float left = first.X;
        float width = 0;
        int end = glyph;
        while (end < line.EndGlyph && shaped.Glyphs[end].Index == first.Index)
        {
            left = Math.Min(left, shaped.Glyphs[end].X);
            width += shaped.Glyphs[end].Advance * shrink;
            end++;
        }
        int endIndex = end < line.EndGlyph ? shaped.Glyphs[end].Index : line.End;
        return new Letter(first.Index, endIndex, left, width, first.Level % 2 == 1, end);
    }

    /// <summary>Letters tied together share their width.</summary>
    float EdgeWithin(in Letter letter, int index)
    {
        int steps = 0;
        int before = 0;
        for (int i = letter.Start; i < letter.End; i = TextSteps.Next(text, i))
        {
            steps++;
            if (i < index)
                before++;
        }
        float part = steps == 0 ? 0 : (float)before / steps;
        return letter.Left + letter.Width * (letter.RightToLeft ? 1 - part : part);
    }

    static void AddArea(List<RectangleF> areas, int firstOfLine, in TextLine line, float from, float to)
    {
        const float touching = 0.01f;
        (from, to) = (from + line.X, to + line.X);
        if (areas.Count > firstOfLine)
        {
            var last = areas[^1];
            if (Math.Abs(last.Right - from) < touching || Math.Abs(last.Left - to) < touching)
            {
                float left = Math.Min(last.Left, from);
                areas[^1] = new RectangleF(left, line.Y, Math.Max(last.Right, to) - left, line.Height);
                return;
            }
        }
        areas.Add(new RectangleF(from, line.Y, to - from, line.Height));
    }
}
