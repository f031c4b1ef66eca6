using System.Numerics;
using Engine.Graphics;
using Engine.Kit;

namespace Game;

/// <summary>Base of what draws copies in one colour below texts and panels.</summary>
public abstract class GKModifiedShadow : MeshEffect
{
    public Color EffectColor { get; set; } = Color.Black;

    /// <summary>How far the farthest copy lies from what it copies.</summary>
    public Vector2 EffectDistance { get; set; } = new(3);

    /// <summary>Copies of what is faint are faint.</summary>
    public bool UseGraphicAlpha { get; set; } = true;

    /// <summary>Makes a part a copy, and adds what it was at the end: later corners are drawn above earlier ones.</summary>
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
