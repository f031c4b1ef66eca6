using System.Numerics;
using Engine.Graphics;

namespace Engine.Text;

// Drawing of the text.
public sealed partial class TextLayout
{
    /// <summary>
    /// The layers of the text from back to front. Each is drawn for the whole text, so that outlines don't cover
    /// neighbouring characters.
    /// </summary>
    enum Layer
    {
        Shadow,
        Outline,
        Text,
    }

    readonly record struct Target(Mesh Mesh, GlyphAtlas Atlas, Vector2 Position, float Scale);

    /// <summary>When this changes, meshes filled with <see cref="AddTo"/> are outdated.</summary>
    public int Version
    {
        get
        {
            Update();
            return version + GlyphAtlas.Current.Version;
        }
    }

    /// <summary>Adds quads for the text to a mesh. Draw them with the shader "Text".</summary>
    /// <param name="position">The top left corner of the box in the mesh.</param>
    /// <param name="scale">The number of real pixels per unit. Glyphs are drawn at their real size to look sharp.</param>
    public void AddTo(Mesh mesh, Vector2 position, float scale = 1)
    {
        Update();
        var target = new Target(mesh, GlyphAtlas.Current, position, scale);
        for (var layer = Layer.Shadow; layer <= Layer.Text; layer++)
        {
            if (!NeedsLayer(layer))
                continue;
            foreach (var line in lines)
                AddLine(target, layer, line);
        }
        mesh.Changed();
    }

    bool NeedsLayer(Layer layer)
    {
        foreach (var run in runs)
        {
            if (GetColor(run.Style, layer) != null)
                return true;
        }
        return false;
    }

    static Color? GetColor(TextStyle style, Layer layer) => layer switch
    {
        Layer.Shadow => style.ShadowOffset == Vector2.Zero ? null : style.ShadowColor,
        Layer.Outline => style.OutlineWidth > 0 ? style.OutlineColor : null,
        _ => style.Color,
    };

    void AddLine(in Target target, Layer layer, in TextLine line)
    {
        int first = line.FirstGlyph;
        while (first < line.ShownEndGlyph)
        {
            int run = shaped.Glyphs[first].Run;
            int end = first + 1;
            while (end < line.ShownEndGlyph && shaped.Glyphs[end].Run == run)
                end++;
            AddGlyphs(target, layer, line, first, end);
            first = end;
        }
        if (line.EllipsisGlyph > 0)
            AddGlyphs(target, layer, line, line.EllipsisGlyph, line.EllipsisGlyph + 1);
    }

    /// <summary>Adds glyphs that belong to the same run.</summary>
    void AddGlyphs(in Target target, Layer layer, in TextLine line, int first, int end)
    {
        var style = runs[shaped.Glyphs[first].Run].Style;
        if (GetColor(style, layer) is not { } layerColor)
            return;
        uint color = layerColor.Packed;
        uint white = Color.White.WithAlpha(layerColor.A).Packed;
        float outline = layer == Layer.Text ? 0 : style.OutlineWidth * shrink;
        var start = target.Position + new Vector2(line.X, line.Baseline);
        if (layer == Layer.Shadow)
            start += style.ShadowOffset * shrink;
        start *= target.Scale;
        // Align the baseline with whole pixels. Otherwise, the text would blur.
        start.Y = MathF.Round(start.Y);

        float left = float.MaxValue;
        float right = float.MinValue;
        for (int i = first; i < end; i++)
        {
            ref readonly var glyph = ref shaped.Glyphs[i];
            left = Math.Min(left, glyph.X);
            right = Math.Max(right, glyph.X + glyph.Advance * shrink);
            if (glyph.Face == null || glyph.Face.Colored && layer != Layer.Text)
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

    /// <summary>Positions and sizes are in real pixels.</summary>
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
