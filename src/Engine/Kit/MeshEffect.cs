using System.Runtime.InteropServices;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// The base of effects that change the vertices of texts and panels on the same object. Add effects after these widgets. They are
/// applied in the order in which they were added.
/// </summary>
public abstract class MeshEffect : Component
{
    static readonly List<Vertex> vertices = [];

    readonly List<DisplayObject> parts = [];

    /// <summary>Applies the effect again after a setting has changed.</summary>
    public void Redraw()
    {
        foreach (var part in parts)
            part.MarkMeshDirty();
    }

    /// <param name="list">Three vertices for each triangle. The y axis points up.</param>
    protected abstract void ModifyVertices(List<Vertex> list);

    protected override void OnEnabled()
    {
        foreach (var view in Object.Get<Area>()!.Views)
            Attach(view.DisplayObject);
        Redraw();
    }

    protected override void OnDisabled()
    {
        foreach (var part in parts)
            part.MeshFilled -= Apply;
        Redraw();
        parts.Clear();
    }

    void Attach(DisplayObject part)
    {
        part.MeshFilled += Apply;
        parts.Add(part);
        foreach (var inner in (part as Container)?.Children ?? [])
            Attach(inner);
    }

    void Apply(Mesh mesh)
    {
        vertices.Clear();
        foreach (uint index in mesh.Indices.AsSpan(0, mesh.IndexCount))
            vertices.Add(mesh.Vertices[index]);
        FlipY();
        ModifyVertices(vertices);
        FlipY();
        mesh.Clear();
        mesh.Reserve(vertices.Count, vertices.Count);
        vertices.CopyTo(mesh.Vertices);
        for (int i = 0; i < vertices.Count; i++)
            mesh.Indices[i] = (uint)i;
        mesh.VertexCount = mesh.IndexCount = vertices.Count;
    }

    /// <summary>Flips the y axis, which points down in the UI.</summary>
    static void FlipY()
    {
        foreach (ref var vertex in CollectionsMarshal.AsSpan(vertices))
            vertex.Position.Y = -vertex.Position.Y;
    }
}
