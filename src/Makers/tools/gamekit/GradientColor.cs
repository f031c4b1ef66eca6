/*
 * Multiplies vertex colours by gradients that span the mesh's bounds. One pass finds the bounds,
 * and a second turns each position into a share per axis and applies the gradients that Direction
 * selects. With Both, the two tints are multiplied together, so their order doesn't matter.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Graphics;
using Engine.Kit;

namespace Game;

/// <summary>Tints texts and panels with a vertical or horizontal gradient, or with both. The alpha doesn't change.</summary>
public sealed class GradientColor : MeshEffect
{
    public enum DIRECTION
    {
        Vertical,
        Horizontal,
        Both,
    }

    public DIRECTION Direction { get; set; } = DIRECTION.Both;

    public Color ColorTop { get; set; } = Color.White;

    public Color ColorBottom { get; set; } = Color.Black;

    public Color ColorLeft { get; set; } = new(1, 0, 0);

    public Color ColorRight { get; set; } = new(0, 0, 1);

    protected override void ModifyVertices(List<Vertex> list)
    {
        var vertices = CollectionsMarshal.AsSpan(list);

        // The gradient always covers the widget's origin, too.
        var low = Vector3.Zero;
        // Starting from zero, heights from 10 to 30 give a range of 0 to 30, so the lowest vertex
        // has a share of a third.
        var high = Vector3.Zero;
        foreach (ref var vertex in vertices)
            (low, high) = (Vector3.Min(low, vertex.Position), Vector3.Max(high, vertex.Position));
        // Prevents division by zero on an axis without extent, such as z in a flat mesh; its share
        // is then 0.
        var size = Vector3.Max(high - low, new Vector3(float.Epsilon));
        foreach (ref var vertex in vertices)
        {
            var share = (vertex.Position - low) / size;
            var color = VertexColors.Read(vertex.Color);
            if (Direction != DIRECTION.Horizontal)
                color *= Vector4.Lerp(ColorBottom.ToVector(), ColorTop.ToVector(), share.Y);
            if (Direction != DIRECTION.Vertical)
                color *= Vector4.Lerp(ColorLeft.ToVector(), ColorRight.ToVector(), share.X);
            VertexColors.Replace(ref vertex, color);
        }
    }
}
