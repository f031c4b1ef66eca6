using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Gives the renderer of the same object a square mesh, flat on the ground or upright.</summary>
public sealed class FlatSquare : Component
{
    readonly Mesh mesh = new();

    /// <summary>The length of a side, in local units.</summary>
    public float Side { get; set; } = 1;

    public bool Upright { get; set; }

    protected override void OnWake()
    {
        mesh.AddQuad(Corner(0, 0), Corner(0, 1), Corner(1, 1), Corner(1, 0));
        Object.GetOrAdd<MeshRenderer>().Mesh = mesh;
    }

    protected override void OnDestroy() => mesh.Dispose();

    Vertex Corner(float u, float v)
    {
        float across = (u - 0.5f) * Side;
        float along = (v - 0.5f) * Side;
        return new Vertex(Upright ? new Vector3(across, along, 0) : new Vector3(across, 0, along), new Vector2(u, v));
    }
}
