using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>A stone or post at the edge of a plot of soil. Clients move it together with the plot.</summary>
sealed class PlotEdge(Structure plot, PlotEdgePart part) : StaticEntity(plot.Position + RotateOffset(part, plot.Record.Turn))
{
    public override bool BlocksBuilding => false;

    protected override string Figure => part.Figure;

    protected override void Describe(Common_Creature creature)
    {
        (creature.Prefab, creature.Animname, creature.CollidesType) = (Figure, part.Plays, Structure.Passable);
        creature.AssetsAnim.Add(Figure);
        creature.Owner = (int)plot.Id;
        creature.OwnerOffset = new position32 { X = (int)MathF.Round(part.X * 100), Z = (int)MathF.Round(part.Y * 100) };
    }

    static Vector2 RotateOffset(PlotEdgePart part, int rotation)
    {
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(rotation));
        return new Vector2(part.X * cosine + part.Y * sine, part.Y * cosine - part.X * sine);
    }
}

/// <param name="Figure">As clients name it.</param>
/// <param name="Plays">Its animation.</param>
/// <param name="X">From the middle of the plot, before it is rotated.</param>
sealed record PlotEdgePart(string Figure, string Plays, float X, float Y);
