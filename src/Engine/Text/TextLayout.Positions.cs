using System.Drawing;
using System.Numerics;

namespace Engine.Text;

/// <summary>The position of an inline image.</summary>
public readonly record struct PicturePosition(InlinePicture Picture, RectangleF Area);

// Conversion between indices and positions. All positions are relative to the top left corner of the box.
public sealed partial class TextLayout
{
    /// <summary>Characters that are drawn as one: a character with its marks, or a ligature.</summary>
    readonly record struct Cluster(int Start, int End, float Left, float Width, bool RightToLeft, int EndGlyph);

    /// <summary>Returns the position of the caret before a character, as a rectangle without width.</summary>
    public RectangleF CaretAt(int index)
    {
        var line = Lines[LineAt(index)];
        return new RectangleF(line.X + GetCaretX(line, index), line.Y, 0, line.Height);
    }

    /// <summary>Returns the index of the line that contains the character.</summary>
    public int LineAt(int index)
    {
        Update();
        int line = 0;
        while (line + 1 < lines.Count && lines[line + 1].Start <= index)
            line++;
        return line;
    }

    /// <summary>Returns the index whose caret is nearest to a point.</summary>
    public int IndexAt(Vector2 point)
    {
        var line = LineAt(point);
        int nearest = LastIndexOf(line);
        float distance = Math.Abs(line.X + GetCaretX(line, nearest) - point.X);
        for (int i = line.FirstGlyph; i < line.EndGlyph;)
        {
            var cluster = GetCluster(line, i);
            i = cluster.EndGlyph;
            for (int index = cluster.Start; index < cluster.End; index = TextSteps.Next(text, index))
            {
                float indexDistance = Math.Abs(line.X + GetCaretXInCluster(cluster, index) - point.X);
                if (indexDistance < distance)
                    (nearest, distance) = (index, indexDistance);
            }
        }
        return nearest;
    }

    /// <summary>
    /// Returns the last caret index of the line. If the line is wrapped, its end belongs to the next line.
    /// </summary>
    internal int LastIndexOf(in TextLine line)
    {
        bool wrapped = line.End < text.Length && text[line.End] != '\n' && line.EllipsisGlyph == 0;
        return wrapped ? TextSteps.Previous(text, line.End) : line.End;
    }

    /// <summary>Adds the areas of a selection. A line with mixed directions can have several.</summary>
    public void AddSelection(int start, int end, List<RectangleF> into)
    {
        foreach (var line in Lines)
        {
            int firstArea = into.Count;
            for (int i = line.FirstGlyph; i < line.EndGlyph;)
            {
                var cluster = GetCluster(line, i);
                i = cluster.EndGlyph;
                if (cluster.End <= start || cluster.Start >= end)
                    continue;
                float from = GetCaretXInCluster(cluster, Math.Max(start, cluster.Start));
                float to = GetCaretXInCluster(cluster, Math.Min(end, cluster.End));
                AddArea(into, firstArea, line, Math.Min(from, to), Math.Max(from, to));
            }
        }
    }

    /// <summary>Returns the target of the link at a point, or null.</summary>
    public string? LinkAt(Vector2 point)
    {
        var line = LineAt(point);
        if (point.Y < line.Y || point.Y >= line.Y + line.Height)
            return null;
        for (int i = line.FirstGlyph; i < line.ShownEndGlyph; i++)
        {
            ref readonly var glyph = ref shaped.Glyphs[i];
            float left = line.X + glyph.X;
            if (point.X >= left && point.X < left + glyph.Advance * shrink)
                return runs[glyph.Run].Style.Link;
        }
        return null;
    }

    /// <summary>Adds the positions of inline images.</summary>
    public void AddPictures(List<PicturePosition> into)
    {
        foreach (var line in Lines)
        {
            for (int i = line.FirstGlyph; i < line.ShownEndGlyph; i++)
            {
                ref readonly var glyph = ref shaped.Glyphs[i];
                if (runs[glyph.Run].Picture is not { } picture)
                    continue;
                var shown = MeasurePicture(glyph.Run) * shrink;
                float top = line.Baseline - GetPictureTop(glyph.Run) * shrink;
                into.Add(new PicturePosition(picture, new RectangleF(line.X + glyph.X, top, shown.X, shown.Y)));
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

    /// <summary>Returns the caret's position relative to the start of the line.</summary>
    float GetCaretX(in TextLine line, int index)
    {
        float caretX = 0;
        for (int i = line.FirstGlyph; i < line.EndGlyph;)
        {
            var cluster = GetCluster(line, i);
            caretX = GetCaretXInCluster(cluster, Math.Min(index, cluster.End));
            if (index < cluster.End)
                break;
            i = cluster.EndGlyph;
        }
        return caretX;
    }

    Cluster GetCluster(in TextLine line, int glyph)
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
        return new Cluster(first.Index, endIndex, left, width, first.Level % 2 == 1, end);
    }

    /// <summary>Returns the caret's position within combined characters. Ligatures are divided into equal parts.</summary>
    float GetCaretXInCluster(in Cluster cluster, int index)
    {
        int steps = 0;
        int stepsBefore = 0;
        for (int i = cluster.Start; i < cluster.End; i = TextSteps.Next(text, i))
        {
            steps++;
            if (i < index)
                stepsBefore++;
        }
        float fraction = steps == 0 ? 0 : (float)stepsBefore / steps;
        return cluster.Left + cluster.Width * (cluster.RightToLeft ? 1 - fraction : fraction);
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
