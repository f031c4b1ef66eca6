using System.Numerics;
using Engine.Graphics;

namespace Engine.Text;

// Filling meshes with the text's letters.
public sealed partial class TextLayout
{
    /// <summary>What is drawn of each letter, from below, so that no outline covers the letter beside it.</summary>
    enum Coat
    {
        Shadow,
        Outline,
        Letters,
    }

    readonly record struct Target(Mesh Mesh, GlyphAtlas Atlas, Vector2 Position, float Scale);

    /// <summary>Once this has changed, a mesh that <see cref="AddTo"/> filled is out of date.</summary>
    public int Version
    {
        get
        {
            Update();
            return version + GlyphAtlas.Current.Version;
        }
    }

    /// <summary>Adds the text's quads to a mesh, to be drawn with the shader "Text".</summary>
    /// <param name="position">Of the box's upper left corner, in the mesh's units; y grows downwards.</param>
    /// <param name="scale">Real pixels for each unit: letters are drawn at the size in which they are seen.</param>
    public void AddTo(Mesh mesh, Vector2 position, float scale = 1)
    {
        Update();
        var target = new Target(mesh, GlyphAtlas.Current, position, scale);
        for (var coat = Coat.Shadow; coat <= Coat.Letters; coat++)
        {
            if (!NeedsCoat(coat))
                continue;
            foreach (var line in lines)
                AddLine(target, coat, line);
        }
        mesh.Changed();
    }

    bool NeedsCoat(Coat coat)
    {
        foreach (var run in runs)
        {
            if (ColorOf(run.Style, coat) != null)
                return true;
        }
        return false;
    }

    static Color? ColorOf(TextStyle style, Coat coat) => coat switch
    {
        Coat.Shadow => style.ShadowOffset == Vector2.Zero ? null : style.ShadowColor,
        Coat.Outline => style.OutlineWidth > 0 ? style.OutlineColor : null,
        _ => style.Color,
    };

    void AddLine(in Target target, Coat coat, in TextLine line)
    {
        int first = line.FirstGlyph;
        while (first < line.ShownGlyphs)
        {
            int run = shaped.Glyphs[first].Run;
            int end = first + 1;
            while (end < line.ShownGlyphs && shaped.Glyphs[end].Run == run)
                end++;
            AddGlyphs(target, coat, line, first, end);
            first = end;
        }
        if (line.Dots > 0)
            AddGlyphs(target, coat, line, line.Dots, line.Dots + 1);
    }

    /// <summary>Adds glyphs of one run.</summary>
    void AddGlyphs(in Target target, Coat coat, in TextLine line, int first, int end)
    {
        var style = runs[shaped.Glyphs[first].Run].Style;
        if (ColorOf(style, coat) is not { } shade)
            return;
        uint color = shade.Packed;
        uint white = Color.White.WithAlpha(shade.A).Packed;
        float outline = coat == Coat.Letters ? 0 : style.OutlineWidth * shrink;
        var start = target.Position + new Vector2(line.X, line.Baseline);
        if (coat == Coat.Shadow)
            start += style.ShadowOffset * shrink;
        start *= target.Scale;
        // Letters of a line stand on whole pixels, or their feet would blur.
        start.Y = MathF.Round(start.Y);

        float left = float.MaxValue;
        float right = float.MinValue;
        for (int i = first; i < end; i++)
        {
            ref readonly var glyph = ref shaped.Glyphs[i];
            left = Math.Min(left, glyph.X);
            right = Math.Max(right, glyph.X + glyph.Advance * shrink);
            if (glyph.Face == null || glyph.Face.Colored && coat != Coat.Letters)
                continue;
            float x = start.X + (glyph.X + glyph.Offset.X * shrink) * target.Scale;
            float y = start.Y + MathF.Round(glyph.Offset.Y * shrink * target.Scale);
            var cell = target.Atlas.Get(
                glyph.Face, glyph.Id, style.Size * shrink * target.Scale, outline * target.Scale, ref x);
            if (cell.Width > 0)
                AddQuad(target, cell, x + cell.Left, y + cell.Top, cell.ShownWidth, cell.ShownHeight, glyph.Face.Colored ? white : color);
        }
        if (!style.Underline && !style.Strike)
            return;
        var face = Fonts.Find(style.Font, style.Bold, style.Italic);
        var from = new Vector2(start.X + left * target.Scale, start.Y);
        float length = (right - left) * target.Scale;
        float size = style.Size * shrink * target.Scale;
        if (style.Underline)
            AddRule(target, from, length, face.UnderlineY * size, face.LineThickness * size, outline * target.Scale, color);
        if (style.Strike)
            AddRule(target, from, length, face.StrikeY * size, face.LineThickness * size, outline * target.Scale, color);
    }

    static void AddRule(in Target target, Vector2 from, float length, float y, float thickness, float outline, uint color)
    {
        float height = Math.Max(1, MathF.Round(thickness)) + outline * 2;
        float top = from.Y + MathF.Round(y) - outline;
        AddQuad(target, target.Atlas.White, from.X - outline, top, length + outline * 2, height, color);
    }

    /// <summary>Takes real pixels.</summary>
    static void AddQuad(in Target target, in GlyphCell cell, float x, float y, float width, float height, uint color)
    {
        float unit = 1 / target.Scale;
        var from = new Vector3(x * unit, y * unit, 0);
        var to = new Vector3((x + width) * unit, (y + height) * unit, 0);
        target.Mesh.AddQuad(
            new Vertex(from, new Vector2(cell.X, cell.Y), color),
            new Vertex(new Vector3(to.X, from.Y, 0), new Vector2(cell.X + cell.Width, cell.Y), color),
            new Vertex(to, new Vector2(cell.X + cell.Width, cell.Y + cell.Height), color),
            new Vertex(new Vector3(from.X, to.Y, 0), new Vector2(cell.X, cell.Y + cell.Height), color));
    }
}
