using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>Draws a mesh that other code fills.</summary>
[ForScripts]
public sealed class MeshRenderer : Renderer
{
    Mesh? measuredMesh;
    int measuredVersion;
    Bounds measuredBounds;
    int shownFrame = -1;

    public Mesh? Mesh { get; set; }

    /// <summary>The local bounds of the mesh, if they are known. Null means to calculate them after each change.</summary>
    public Bounds? MeshBounds { get; set; }

    public override Bounds? Bounds => (MeshBounds ?? Measure()).Transform(Transform.World);

    /// <summary>Whether a camera has drawn the object in this frame or the previous one.</summary>
    public bool Seen => shownFrame >= 0 && Clock.Frame - shownFrame <= 1;

    protected internal override Mesh? GetMesh(Camera camera, out Matrix4x4 world)
    {
        shownFrame = Clock.Frame;
        world = Transform.World;
        return Mesh;
    }

    Bounds Measure()
    {
        if (Mesh == null)
            return Scenes.Bounds.Empty;
        if (measuredMesh != Mesh || measuredVersion != Mesh.Version)
        {
            (measuredMesh, measuredVersion) = (Mesh, Mesh.Version);
            measuredBounds = Scenes.Bounds.Empty;
            foreach (ref readonly var vertex in Mesh.Vertices.AsSpan(0, Mesh.VertexCount))
                measuredBounds = measuredBounds.Include(vertex.Position);
        }
        return measuredBounds;
    }
}
