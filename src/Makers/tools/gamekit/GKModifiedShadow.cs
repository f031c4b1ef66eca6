using System.Numerics;
using Engine.Graphics;
using Engine.Kit;

namespace Game;

/// <summary>The base of effects that draw shifted copies behind texts and panels.</summary>
public abstract class GKModifiedShadow : MeshEffect
{
    public Color EffectColor { get; set; } = Color.Black;

    /// <summary>The greatest distance of a copy from the original.</summary>
    public Vector2 EffectDistance { get; set; } = new(3);

    /// <summary>Whether copies of transparent parts are transparent too.</summary>
    public bool UseGraphicAlpha { get; set; } = true;

    /// <summary>
    /// Turns a range of vertices into a shifted copy, and adds the original at the end, because later vertices are drawn on top.
    /// </summary>
    protected void ApplyShadow(List<Vertex> list, Color effectColor, int start, int end, float x, float y)
    {
        uint color = effectColor.Packed;
        for (int i = start; i < end; i++)
        {
            var vertex = list[i];
            list.Add(vertex);
            uint alpha = UseGraphicAlpha ? (color >> 24) * (vertex.Color >> 24) / 255 : color >> 24;
            vertex.Position += new Vector3(x, y, 0);
            vertex.Color = color & 0xFFFFFF | alpha << 24;
            list[i] = vertex;
        }
    }
}
