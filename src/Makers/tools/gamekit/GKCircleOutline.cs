using System.Numerics;
using Engine.Graphics;
using Engine.Kit;

namespace Game;

/// <summary>An outline made of copies that stand in rings around what they outline, and below it.</summary>
public sealed class GKCircleOutline : MeshEffect
{
    /// <summary>How many rings.</summary>
    public int CircleCount { get; set => Set(out field, value, 1); } = 2;

    /// <summary>So many copies stand in the innermost ring.</summary>
    public int FirstSample { get; set => Set(out field, value, 2); } = 4;

    /// <summary>So many more in each further one.</summary>
    public int SampleIncrement { get; set => Set(out field, value, 1); } = 2;

    public Color EffectColor { get; set; } = Color.Black;

    /// <summary>How far the outermost ring reaches.</summary>
    public Vector2 EffectDistance { get; set; } = new(3);

    /// <summary>Copies of what is faint are faint.</summary>
    public bool UseGraphicAlpha { get; set; } = true;

    protected override void ModifyVertices(List<Vertex> list)
    {
        int copies = CircleCount * (SampleIncrement * (CircleCount - 1) + 2 * FirstSample) / 2;
        int source = list.Count;
        list.EnsureCapacity(source * (copies + 1));
        int filled = 0;
        int samples = FirstSample;
        for (int ring = 1; ring <= CircleCount; ring++)
        {
            var reach = EffectDistance * ring / CircleCount;
            float step = MathF.Tau / samples;

            // Every other ring stands in the gaps of the one before it.
            float angle = ring % 2 * step / 2;
            for (int i = 0; i < samples; i++)
            {
                ApplyShadow(list, filled, filled + source, reach * new Vector2(MathF.Cos(angle), MathF.Sin(angle)));
                filled += source;
                angle += step;
            }
            samples += SampleIncrement;
        }
    }

    /// <summary>Makes a part a copy, and adds what it was at the end: later corners are drawn above earlier ones.</summary>
    void ApplyShadow(List<Vertex> list, int start, int end, Vector2 offset)
    {
        uint color = EffectColor.Packed;
        for (int i = start; i < end; i++)
        {
            var vertex = list[i];
            list.Add(vertex);
            uint alpha = UseGraphicAlpha ? (color >> 24) * (vertex.Color >> 24) / 255 : color >> 24;
            vertex.Position += new Vector3(offset, 0);
            vertex.Color = color & 0xFFFFFF | alpha << 24;
            list[i] = vertex;
        }
    }

    void Set(out int field, int value, int least)
    {
        field = Math.Max(least, value);
        Redraw();
    }
}
