using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A line through several points. It always faces the camera.</summary>
[ForScripts]
public sealed class LineRenderer : Renderer
{
    /// <summary>The maximum length of a corner, relative to the line's width. Sharp corners would become too long.</summary>
    const float MaxCornerLength = 2;

    readonly Mesh mesh = new(live: true);

    public List<Vector3> Points { get; set; } = [];

    /// <summary>Whether the points are world coordinates, so that they don't move with the object.</summary>
    public bool InWorldSpace { get; set; } = true;

    public float StartWidth { get; set; } = 0.1f;

    public float EndWidth { get; set; } = 0.1f;

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = Color.White;

    protected override Material DefaultMaterial => PlainMaterial;

    protected internal override Mesh? GetMesh(Camera camera, out Matrix4x4 world)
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

        float distance = 0;
        Vertex left = default;
        Vertex right = default;
        for (int i = 0; i < points.Length; i++)
        {
            if (i > 0)
                distance += Vector3.Distance(points[i - 1], points[i]);
            float fraction = length == 0 ? 0 : distance / length;
            var offset = GetOffset(points, i, camera.Orthographic ? forward : points[i] - eye)
                * float.Lerp(StartWidth, EndWidth, fraction) * 0.5f;
            uint color = Color.Pack(Vector4.Lerp(StartColor.ToVector(), EndColor.ToVector(), fraction));
            var nextLeft = new Vertex(points[i] - offset, new Vector2(fraction, 1), color);
            var nextRight = new Vertex(points[i] + offset, new Vector2(fraction, 0), color);
            if (i > 0)
                mesh.AddQuad(left, nextLeft, nextRight, right);
            (left, right) = (nextLeft, nextRight);
        }
        return mesh;
    }

    protected override void OnDestroy() => mesh.Dispose();

    /// <summary>Returns the offset to the right edge of a line with a width of 2.</summary>
    static Vector3 GetOffset(ReadOnlySpan<Vector3> points, int at, Vector3 viewDirection)
    {
        var before = Direction(points[Math.Max(at - 1, 0)], points[at]);
        var after = Direction(points[at], points[Math.Min(at + 1, points.Length - 1)]);
        var direction = Direction(Vector3.Zero, before + after);
        var offset = Direction(Vector3.Zero, Vector3.Cross(direction, viewDirection));

        // The edges of two lines meet further out than the width of a single line. 1 means that there is no corner.
        float straight = Math.Max(Vector3.Dot(direction, before), Vector3.Dot(direction, after));
        return offset * Math.Min(1 / Math.Max(straight, 0.01f), MaxCornerLength);
    }

    static Vector3 Direction(Vector3 from, Vector3 to)
    {
        var offset = to - from;
        float length = offset.Length();
        return length < 1e-6f ? Vector3.Zero : offset / length;
    }
}
