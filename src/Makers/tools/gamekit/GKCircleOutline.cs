using Engine.Graphics;

namespace Game;

/// <summary>An outline made of copies that stand in rings around what they outline, and below it.</summary>
public sealed class GKCircleOutline : GKModifiedShadow
{
    /// <summary>How many rings.</summary>
    public int CircleCount { get; set => Set(out field, value, 1); } = 2;

    /// <summary>So many copies stand in the innermost ring.</summary>
    public int FirstSample { get; set => Set(out field, value, 2); } = 4;

    /// <summary>So many more in each further one.</summary>
    public int SampleIncrement { get; set => Set(out field, value, 1); } = 2;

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
                ApplyShadow(list, EffectColor, filled, filled + source, reach.X * MathF.Cos(angle), reach.Y * MathF.Sin(angle));
                filled += source;
                angle += step;
            }
            samples += SampleIncrement;
        }
    }

    void Set(out int field, int value, int least)
    {
        field = Math.Max(least, value);
        Redraw();
    }
}
