/*
 * Recolours a mesh in place by combining each vertex colour with one uniform colour, channel by
 * channel, in the way BlendMode selects.
 */
using System.Runtime.InteropServices;
using Engine.Graphics;
using Engine.Kit;

namespace Game;

/// <summary>Blends all colours of the mesh with <see cref="Color"/>, but keeps their alpha.</summary>
public sealed class GKBlendColor : MeshEffect
{
    public enum BLEND_MODE
    {
        Multiply,
        Additive,
        Subtractive,
        Override,
    }

    public BLEND_MODE BlendMode { get; set; }

    /// <summary>
    /// With this default, Multiply halves each colour channel: 0.8 becomes 0.4.
    /// </summary>
    public Color Color { get; set; } = new(0.5f, 0.5f, 0.5f);

    protected override void ModifyVertices(List<Vertex> list)
    {
        var with = Color.ToVector();
        // The span refers to the list's own storage, so writes through the reference reach the
        // mesh. The list must not grow or shrink inside the loop.
        foreach (ref var vertex in CollectionsMarshal.AsSpan(list))
        {
            var own = VertexColors.Read(vertex.Color);
            VertexColors.Replace(ref vertex, BlendMode switch
            {
                BLEND_MODE.Multiply => own * with,
                BLEND_MODE.Additive => own + with,
                BLEND_MODE.Subtractive => own - with,
                _ => with,
            });
        }
    }
}
