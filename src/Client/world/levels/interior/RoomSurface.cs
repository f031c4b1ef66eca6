using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>The floor or walls of a room inside a house, as one mesh.</summary>
public abstract class RoomSurface(string materialPath)
{
    readonly Mesh mesh = new();

    /// <summary>Half of the room's width.</summary>
    public float width { get; set; } = 9;

    /// <summary>Half of the room's depth.</summary>
    public float deepth { get; set; } = 6;

    public void Initial(SceneObject target)
    {
        var renderer = target.GetOrAdd<MeshRenderer>();
        renderer.Material = RM.GetInstance().LoadResource<Material>(materialPath);
        renderer.Mesh = mesh;
        RefreshMesh();
    }

    /// <summary>Must be called after a size has changed.</summary>
    public void RefreshMesh()
    {
        mesh.Clear();
        AddSquares();
        mesh.Changed();
    }

    protected abstract void AddSquares();

    /// <summary>The corners start at the bottom left, and go clockwise as seen from inside the room.</summary>
    protected void AddSquare(Vector3 a, Vector3 b, Vector3 c, Vector3 d) => mesh.AddQuad(
        new Vertex(a, Vector2.Zero), new Vertex(b, Vector2.UnitY), new Vertex(c, Vector2.One), new Vertex(d, Vector2.UnitX));
}
