/*
 * Checks how Transform turns positions, angles and scales into world space and back, and how
 * parents, order and paths work. Each body runs through InWorld, which hands it to
 * EngineThread.Run. Most tests set a few values and compare the resulting directions or points
 * with AssertClose, since rotations leave small rounding errors.
 */
using System.Numerics;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public sealed class TransformTests : WorldTest
{
    [Fact]
    public void CoordinateSystem_IsLeftHanded() => InWorld(() =>
    {
        var t = new SceneObject("a").Transform;
        t.EulerAngles = new Vector3(40, 90, 0);
        // Turning by 90 degrees around y leads forward from z to x, and a positive x angle then
        // tilts it down, to about (0.77, -0.64, 0).
        AssertClose(new Vector3(MathF.Cos(40 * MathF.PI / 180), -MathF.Sin(40 * MathF.PI / 180), 0), t.Forward);
        AssertClose(new Vector3(0, 0, -1), t.Right);
        // The target is straight above, where forward is parallel to the usual up direction and
        // can't determine the roll.
        t.LookAt(new Vector3(0, 5, 0));
        AssertClose(Vector3.UnitY, t.Forward);
        t.LookAt(new Vector3(3, 0, 0), Vector3.UnitZ);
        AssertClose(Vector3.UnitX, t.Forward);
        AssertClose(Vector3.UnitZ, t.Up);
        // There is no direction to the object's own position, so the rotation must stay as it was.
        t.LookAt(t.Position);
        AssertClose(Vector3.UnitX, t.Forward);
    });

    [Theory]
    [InlineData(40, 45, 0)]
    [InlineData(0, 270, 350)]
    [InlineData(90, 45, 0)]
    [InlineData(270, 30, 0)]
    [InlineData(300, 200, 100)]
    public void EulerAngles_KeepTheirValues(float x, float y, float z) => InWorld(() =>
    {
        var parent = new SceneObject("parent").Transform;
        var t = new SceneObject("a", parent).Transform;
        // The angle is set one turn too low and must return within 0 to 360: 270 is set as -90 and
        // read as 270. At x = 90 or 270, y and z turn around the same axis, so a rotation alone
        // couldn't give back both.
        t.LocalEulerAngles = new Vector3(x, y - 360, z);
        Assert.Equal(new Vector3(x, y, z), t.LocalEulerAngles);

        // Angles calculated from the rotation may differ, but result in the same direction.
        var before = t.Rotation;
        t.EulerAngles = t.EulerAngles;
        AssertClose(Vector3.Transform(new Vector3(1, 2, 3), before), t.DirectionToWorld(new Vector3(1, 2, 3)), 1e-3f);
        Assert.InRange(t.EulerAngles.X, 0, 360);
    });

    [Fact]
    public void NewParent_KeepsTheWorldTransform() => InWorld(() =>
    {
        var mirror = new SceneObject("mirror").Transform;
        mirror.Position = new Vector3(1, 2, 3);
        mirror.EulerAngles = new Vector3(20, 30, 40);
        // One negative axis mirrors the children. The amounts are equal, as different ones would
        // shear a rotated child, which position, rotation and scale can't express.
        mirror.LocalScale = new Vector3(-2, 2, 2);
        var t = new SceneObject("a").Transform;
        t.Position = new Vector3(5, 6, 7);
        t.EulerAngles = new Vector3(10, 80, 5);
        t.LocalScale = new Vector3(1, 3, 1);
        // A corner away from the origin also reveals errors in rotation and scale, which the
        // position alone would hide.
        var corner = t.PointToWorld(Vector3.One);

        t.SetParent(mirror);
        AssertClose(corner, t.PointToWorld(Vector3.One));
        AssertClose(Vector3.One, t.PointFromWorld(corner));
        AssertClose(new Vector3(1, 3, 1), t.Scale);
        t.SetParent(null);
        AssertClose(corner, t.PointToWorld(Vector3.One));
        AssertClose(new Vector3(1, 3, 1), t.LocalScale);

        // Now the local values stay and the object moves in the world.
        t.SetParent(mirror, keepWorldPlace: false);
        AssertClose(Vector3.Transform(t.LocalPosition, mirror.World), t.Position);
        t.Rotation = Quaternion.Identity;
        AssertClose(Vector3.UnitZ, t.Forward);
        // The mirror is already the parent of t, so this would close a circle.
        Assert.Throws<ArgumentException>(() => mirror.SetParent(t));
    });

    [Fact]
    public void MovementAndRotation_UseTheObjectsAxes() => InWorld(() =>
    {
        var parent = new SceneObject("parent").Transform;
        var t = new SceneObject("a", parent).Transform;
        AssertClose(Vector3.Zero, t.Position);
        parent.EulerAngles = new Vector3(0, 90, 0);
        t.Move(new Vector3(0, 0, 2));
        AssertClose(new Vector3(2, 0, 0), t.Position);
        t.Rotate(new Vector3(0, 90, 0));
        AssertClose(new Vector3(0, 0, -1), t.Forward);
        t.Rotate(Vector3.UnitX, 90);
        // The turn is around the object's own x axis, which tips it down. Around the x axis of the
        // world, the same 90 degrees would tip it up.
        AssertClose(new Vector3(0, -1, 0), t.Forward);
    });

    [Fact]
    public void Children_AreOrderedAndFoundByPath() => InWorld(() =>
    {
        var root = new SceneObject("root").Transform;
        var first = new SceneObject("first", root).Transform;
        var second = new SceneObject("second", root).Transform;
        var deep = new SceneObject("deep", second).Transform;
        second.Index = 0;
        Assert.Equal([second, first], root.Children);
        second.Index = 99;
        // An index past the end is limited to the last place.
        Assert.Equal(1, second.Index);
        Assert.Same(deep, root.Find("second/deep"));
        // A path starts at the direct children, so a grandchild isn't found by its name alone.
        Assert.Null(root.Find("deep"));
        Assert.Same(deep.Object, World.Find("root/second/deep"));
        Assert.Null(World.Find("first/deep"));
        root.Object.Active = false;
        // World.Find skips objects below an inactive root, whereas Transform.Find still reaches
        // them.
        Assert.Null(World.Find("deep"));
        Assert.Same(deep, root.Find("second/deep"));
    });

    static void AssertClose(Vector3 expected, Vector3 actual, float within = 1e-4f) =>
        Assert.True(Vector3.Distance(expected, actual) < within, $"{expected} expected, {actual} found");
}
