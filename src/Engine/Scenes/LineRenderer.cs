using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A band through some points that turns its broad side to the camera.</summary>
[ForScripts]
public sealed class LineRenderer : Renderer
{
    /// <summary>At sharp corners the outer edge would run far away.</summary>
    const float LongestCorner = 2;

    readonly Mesh mesh = new(live: true);

    public List<Vector3> Points { get; set; } = [];

    /// <summary>The points are places in the world, and don't move with the object.</summary>
    public bool InWorldSpace { get; set; } = true;

    public float StartWidth { get; set; } = 0.1f;

    public float EndWidth { get; set; } = 0.1f;

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = Color.White;

    protected override Material DefaultMaterial => PlainMaterial;

    protected internal override Mesh? Show(Camera camera, out Matrix4x4 world)
    {
        world = InWorldSpace ? Matrix4x4.Identity : Transform.World;
        if (Points.Count < 2)
            return null;
        mesh.Clear();
        var eye = camera.Transform.Position;
        var forward = camera.Transform.Forward;
        if (!InWorldSpace)
        {
            eye = Transform.PointFromWorld(eye);
            forward = Vector3.TransformNormal(forward, Transform.FromWorld);
        }
        var points = CollectionsMarshal.AsSpan(Points);
        float length = 0;
        for (int i = 1; i < points.Length; i++)
            length += Vector3.Distance(points[i - 1], points[i]);

        float passed = 0;
        Vertex left = default;
        Vertex right = default;
        for (int i = 0; i < points.Length; i++)
        {
            if (i > 0)
                passed += Vector3.Distance(points[i - 1], points[i]);
            float along = length == 0 ? 0 : passed / length;
            var side = Side(points, i, camera.Orthographic ? forward : points[i] - eye)
                * float.Lerp(StartWidth, EndWidth, along) * 0.5f;
            uint color = Color.Pack(Vector4.Lerp(StartColor.ToVector(), EndColor.ToVector(), along));
            var nextLeft = new Vertex(points[i] - side, new Vector2(along, 1), color);
            var nextRight = new Vertex(points[i] + side, new Vector2(along, 0), color);
            if (i > 0)
                mesh.AddQuad(left, nextLeft, nextRight, right);
            (left, right) = (nextLeft, nextRight);
        }
        return mesh;
    }

    protected override void OnDestroy() => mesh.Dispose();

    /// <summary>From the line's middle to its right edge, where the width is 2.</summary>
    static Vector3 Side(ReadOnlySpan<Vector3> points, int at, Vector3 look)
    {
        var before = Direction(points[Math.Max(at - 1, 0)], points[at]);
        var after = Direction(points[at], points[Math.Min(at + 1, points.Length - 1)]);
        var along = Direction(Vector3.Zero, before + after);
        var side = Direction(Vector3.Zero, Vector3.Cross(along, look));
        float straight = Math.Max(Vector3.Dot(along, before), Vector3.Dot(along, after));
        return side * Math.Min(1 / Math.Max(straight, 0.01f), LongestCorner);
    }

    static Vector3 Direction(Vector3 from, Vector3 to)
    {
        var way = to - from;
        float length = way.Length();
        return length < 1e-6f ? Vector3.Zero : way / length;
    }
}
