using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>Shows a mesh that somebody else fills.</summary>
[ForScripts]
public sealed class MeshRenderer : Renderer
{
    Mesh? measured;
    int measuredVersion;
    Bounds measuredBounds;
    int shownFrame = -1;

    public Mesh? Mesh { get; set; }

    /// <summary>
    /// In the mesh's own space, from whoever fills it and knows; null lets them be measured each time it has changed.
    /// </summary>
    public Bounds? MeshBounds { get; set; }

    public override Bounds? Bounds => (MeshBounds ?? Measure()).Transform(Transform.World);

    /// <summary>A camera has drawn it in this frame or the one before.</summary>
    public bool Seen => shownFrame >= 0 && Clock.Frame - shownFrame <= 1;

    protected internal override Mesh? Show(Camera camera, out Matrix4x4 world)
    {
        shownFrame = Clock.Frame;
        world = Transform.World;
        return Mesh;
    }

    Bounds Measure()
    {
        if (Mesh == null)
            return Scenes.Bounds.Empty;
        if (measured != Mesh || measuredVersion != Mesh.Version)
        {
            (measured, measuredVersion) = (Mesh, Mesh.Version);
            measuredBounds = Scenes.Bounds.Empty;
            foreach (ref readonly var vertex in Mesh.Vertices.AsSpan(0, Mesh.VertexCount))
                measuredBounds = measuredBounds.Include(vertex.Position);
        }
        return measuredBounds;
    }
}
