using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Helpers for changing the colours of vertices.</summary>
static class VertexColors
{
    const uint Alpha = 0xFF000000;

    public static Vector4 Read(uint color) =>
        new Vector4(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF, color >> 24) / 255;

    /// <summary>Replaces the red, green and blue of a vertex, but not its alpha.</summary>
    public static void Replace(ref Vertex vertex, Vector4 color) =>
        vertex.Color = Color.Pack(color) & ~Alpha | vertex.Color & Alpha;
}
