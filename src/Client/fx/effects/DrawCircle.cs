using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>For templates and scripts: draws the field of view of its object as a sector of a ring on the ground.</summary>
[ForScripts]
public sealed class DrawCircle : Component
{
    readonly Mesh mesh = new();

    /// <summary>How many segments approximate the curve.</summary>
    public int quality { get; set; } = 15;

    /// <summary>Degrees to each side of the view direction.</summary>
    public float angle_fov { get; set; } = 40;

    public float dist_min { get; set; } = 5;

    public float dist_max { get; set; } = 15;

    /// <summary>The renderer; by default, that of its own object.</summary>
    public MeshRenderer? meshFilter { get; set; }

    /// <summary>Rebuilds the mesh.</summary>
    public void GenMesh()
    {
        meshFilter ??= Object.GetOrAdd<MeshRenderer>();
        mesh.Clear();
        float begin = GetEnemyAngle() - meshFilter.Transform.EulerAngles.Y - angle_fov;
        float segment = 2 * angle_fov / quality;
        for (int i = 0; i < quality; i++)
        {
            var (from, to) = (Direction(begin + i * segment), Direction(begin + (i + 1) * segment));
            mesh.AddQuad(Corner(from * dist_min), Corner(from * dist_max), Corner(to * dist_max), Corner(to * dist_min));
        }
        mesh.Changed();
        meshFilter.Mesh = mesh;
    }

    /// <summary>The view direction in degrees: 0 is along z, 90 along x.</summary>
    public float GetEnemyAngle() => float.RadiansToDegrees(MathF.Atan2(Transform.Forward.X, Transform.Forward.Z));

    protected override void OnDestroy() => mesh.Dispose();

    static Vector3 Direction(float angle)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(angle));
        return new Vector3(sin, 0, cos);
    }

    Vertex Corner(Vector3 position) =>
        new(position, new Vector2(position.X, position.Z) / dist_max * 0.5f + new Vector2(0.5f));
}
