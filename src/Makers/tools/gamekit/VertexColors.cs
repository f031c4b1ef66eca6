using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>What effects do to the colours of corners.</summary>
static class VertexColors
{
    const uint Alpha = 0xFF000000;

    public static Vector4 Read(uint color) =>
        new Vector4(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF, color >> 24) / 255;

    /// <summary>All but how much can be seen through it.</summary>
    public static void Replace(ref Vertex vertex, Vector4 color) =>
        vertex.Color = Color.Pack(color) & ~Alpha | vertex.Color & Alpha;
}
