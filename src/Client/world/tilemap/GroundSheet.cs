using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Gives the renderer beside it a flat square that lies on the ground.</summary>
public sealed class GroundSheet : Component
{
    readonly Mesh mesh = new();

    /// <summary>How long it is, in its object's own units.</summary>
    public float Side { get; set; } = 1;

    protected override void OnWake()
    {
        float half = Side / 2;
        mesh.AddQuad(
            new Vertex(new Vector3(-half, 0, -half), new Vector2(0, 0)),
            new Vertex(new Vector3(-half, 0, half), new Vector2(0, 1)),
            new Vertex(new Vector3(half, 0, half), new Vector2(1, 1)),
            new Vertex(new Vector3(half, 0, -half), new Vector2(1, 0)));
        Object.GetOrAdd<MeshRenderer>().Mesh = mesh;
    }

    protected override void OnDestroy() => mesh.Dispose();
}
