using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Lines for debugging that are drawn on top of the scene. They disappear after each frame, so add them in each OnLateFrame.
/// </summary>
public sealed class DebugLines : Renderer
{
    const int AboveAll = 30000;

    /// <summary>A fraction of the distance to the camera.</summary>
    const float Width = 0.001f;

    readonly Mesh mesh = new(live: true);
    readonly List<(Vector3 From, Vector3 To, uint Color)> lines = [];

    protected override Material DefaultMaterial => PlainMaterial;

    public void Add(Vector3 from, Vector3 to, Color color) => lines.Add((from, to, color.Packed));

    /// <param name="world">Transforms the box to world space.</param>
    public void Add(Bounds box, in Matrix4x4 world, Color color)
    {
        // Two corners are connected by an edge if their indices differ in one bit.
        for (int corner = 0; corner < 8; corner++)
        {
            for (int bit = 1; bit < 8; bit <<= 1)
            {
                if ((corner & bit) == 0)
                    Add(Vector3.Transform(Corner(box, corner), world), Vector3.Transform(Corner(box, corner | bit), world), color);
            }
        }
    }

    /// <summary>Adds the bounding box of a unit, if it has an animated image.</summary>
    public void Add(UnitBase unit, Color color)
    {
        if (unit.Skin is { WexaAnimRender: { } picture, PrefabRootObj.Transform: { } transform })
            Add(picture.mBoundBox, transform.World, color);
    }

    /// <summary>Adds a circle on the ground.</summary>
    public void Add(Vector3 middle, float radius, Color color)
    {
        const int Sides = 32;
        var last = middle + Vector3.UnitX * radius;
        for (int i = 1; i <= Sides; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / Sides);
            var next = middle + new Vector3(cos, 0, sin) * radius;
            Add(last, next, color);
            last = next;
        }
    }

    protected override Mesh? GetMesh(Camera camera, out Matrix4x4 world)
    {
        world = Matrix4x4.Identity;
        mesh.Clear();
        foreach (var (from, to, color) in lines)
        {
            var look = camera.Orthographic ? camera.Transform.Forward : from - camera.Transform.Position;
            var side = Vector3.Cross(to - from, look);
            if (side == Vector3.Zero)
                continue;
            side = Vector3.Normalize(side) * Width * (camera.Orthographic ? camera.OrthographicSize : look.Length());
            mesh.AddQuad(new(from - side, default, color), new(to - side, default, color), new(to + side, default, color),
                new(from + side, default, color));
        }
        return mesh;
    }

    protected override void OnWake() => SortingOrder = AboveAll;

    protected override void OnFrame() => lines.Clear();

    protected override void OnDestroy() => mesh.Dispose();

    static Vector3 Corner(Bounds box, int number) => new(
        (number & 1) == 0 ? box.Min.X : box.Max.X,
        (number & 2) == 0 ? box.Min.Y : box.Max.Y,
        (number & 4) == 0 ? box.Min.Z : box.Max.Z);
}
