using Engine.Graphics;

namespace Game;

/// <summary>Draws an outline by adding rings of shifted copies behind the original.</summary>
public sealed class GKCircleOutline : GKModifiedShadow
{
    /// <summary>The number of rings.</summary>
    public int CircleCount { get; set => Set(out field, value, 1); } = 2;

    /// <summary>The number of copies in the innermost ring.</summary>
    public int FirstSample { get; set => Set(out field, value, 2); } = 4;

    /// <summary>The number of additional copies in each further ring.</summary>
    public int SampleIncrement { get; set => Set(out field, value, 1); } = 2;

    protected override void ModifyVertices(List<Vertex> list)
    {
        // The sum of the copies in all rings.
        int copies = CircleCount * (SampleIncrement * (CircleCount - 1) + 2 * FirstSample) / 2;
        int source = list.Count;
        list.EnsureCapacity(source * (copies + 1));
        int filled = 0;
        int samples = FirstSample;
        for (int ring = 1; ring <= CircleCount; ring++)
        {
            var radius = EffectDistance * ring / CircleCount;
            float step = MathF.Tau / samples;

            // Shift every other ring, so that its copies fill the gaps of the previous ring.
            float angle = ring % 2 * step / 2;
            for (int i = 0; i < samples; i++)
            {
                ApplyShadow(list, EffectColor, filled, filled + source, radius.X * MathF.Cos(angle), radius.Y * MathF.Sin(angle));
                filled += source;
                angle += step;
            }
            samples += SampleIncrement;
        }
    }

    void Set(out int field, int value, int minimum)
    {
        field = Math.Max(minimum, value);
        Redraw();
    }
}
