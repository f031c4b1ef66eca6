/*
 * Colours each vertex by its height between the lowest and highest vertex of the mesh. A first
 * pass finds these limits, and a second blends from BottomColor to TopColor and writes the packed
 * result back in place.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Graphics;
using Engine.Kit;

namespace Game;

/// <summary>Colours texts and panels with a vertical gradient.</summary>
public sealed class Gradient : MeshEffect
{
    const int CornersOfQuad = 6; // those of two triangles

    public Color TopColor { get; set; } = Color.White;

    public Color BottomColor { get; set; } = Color.Black;

    protected override void ModifyVertices(List<Vertex> list)
    {
        var vertices = CollectionsMarshal.AsSpan(list);
        float low = float.MaxValue;
        float high = float.MinValue;
        foreach (ref var vertex in vertices)
            (low, high) = (Math.Min(low, vertex.Position.Y), Math.Max(high, vertex.Position.Y));
        foreach (ref var vertex in vertices)
        {
            // With heights from 10 to 30, a vertex at 20 gets 0.5, halfway between both colours. A
            // mesh without height would divide by zero, so it takes TopColor.
            float share = high > low ? (vertex.Position.Y - low) / (high - low) : 1;
            var color = Vector4.Lerp(BottomColor.ToVector(), TopColor.ToVector(), share);

            // For a single image, the gradient replaces the colour.
            vertex.Color = Color.Pack(vertices.Length == CornersOfQuad ? color : color * VertexColors.Read(vertex.Color));
        }
    }
}
