using System.Runtime.InteropServices;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// Base of what changes how texts and panels on the same object are drawn, corner by corner. It is added after them; several
/// follow each other.
/// </summary>
public abstract class MeshEffect : Component
{
    static readonly List<Vertex> corners = [];

    readonly List<DisplayObject> parts = [];

    /// <summary>Draws them anew, after a setting has changed.</summary>
    public void Redraw()
    {
        foreach (var part in parts)
            part.MarkMeshDirty();
    }

    /// <param name="list">Three for each triangle; y grows upwards.</param>
    protected abstract void ModifyVertices(List<Vertex> list);

    protected override void OnEnabled()
    {
        foreach (var view in Object.Get<Area>()!.Views)
            Join(view.DisplayObject);
        Redraw();
    }

    protected override void OnDisabled()
    {
        foreach (var part in parts)
            part.MeshFilled -= Change;
        Redraw();
        parts.Clear();
    }

    void Join(DisplayObject part)
    {
        part.MeshFilled += Change;
        parts.Add(part);
        foreach (var inner in (part as Container)?.Children ?? [])
            Join(inner);
    }

    void Change(Mesh mesh)
    {
        corners.Clear();
        foreach (uint index in mesh.Indices.AsSpan(0, mesh.IndexCount))
            corners.Add(mesh.Vertices[index]);
        Turn();
        ModifyVertices(corners);
        Turn();
        mesh.Clear();
        mesh.Reserve(corners.Count, corners.Count);
        corners.CopyTo(mesh.Vertices);
        for (int i = 0; i < corners.Count; i++)
            mesh.Indices[i] = (uint)i;
        mesh.VertexCount = mesh.IndexCount = corners.Count;
    }

    /// <summary>Upside down, and back.</summary>
    static void Turn()
    {
        foreach (ref var corner in CollectionsMarshal.AsSpan(corners))
            corner.Position.Y = -corner.Position.Y;
    }
}
