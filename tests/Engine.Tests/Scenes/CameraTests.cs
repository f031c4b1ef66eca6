/*
 * Checks which passes and items cameras produce, in which order, and how they convert positions.
 * Each test runs in Drawing, which opens an 800 x 400 window on a NullGpu. Quad gives the scene
 * object and its shader the same name, so DrawnNames can run a frame through Draw and tell from
 * the materials what was drawn. Effect and Faulty are components that record their arguments or
 * throw, to show how the engine copes. New cameras stand at the origin and look along positive Z,
 * so a larger Z is further away.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public sealed class CameraTests : DrawingTest
{
    /// <summary>Renderers are drawn by sorting order, and then from back to front. At the same distance, their order is fixed.</summary>
    [Fact]
    public void Renderers_AreDrawnInTheCorrectOrder() => Drawing(() =>
    {
        MakeCamera();
        Quad("near", new Vector3(0, 0, 5));
        // This one is further away than "far", but closer along the camera's axis.
        Quad("aside", new Vector3(8, 0, 9));
        Quad("far", new Vector3(0, 0, 10));
        Quad("ground", new Vector3(0, 0, 1)).SortingOrder = -5;
        Quad("top", new Vector3(0, 0, 20)).SortingOrder = 1;
        Quad("twin of near", new Vector3(1, 0, 5));
        // Sorting orders -5, 0 and 1 come one after the other. Within order 0 the depths along the
        // axis are 10, 9, 5 and 5, and the two at depth 5 keep the order in which they were made.
        Assert.Equal(["ground", "far", "aside", "near", "twin of near", "top"], DrawnNames());
    });

    [Fact]
    public void SortingGroup_IsDrawnTogether() => Drawing(() =>
    {
        MakeCamera();
        var room = new SceneObject("room");
        room.Transform.Position = new Vector3(0, 0, 10);
        Quad("wall", new Vector3(0, 0, 12)).Transform.SetParent(room.Transform);
        var carpet = Quad("carpet", new Vector3(0, 0, 3));
        carpet.Transform.SetParent(room.Transform);
        carpet.SortingOrder = -1;
        Quad("guest", new Vector3(0, 0, 11));
        // Without a group, the parent has no influence: the carpet's sorting order puts it first,
        // then the wall at 12 precedes the guest at 11.
        Assert.Equal(["carpet", "wall", "guest"], DrawnNames());
        var group = room.Add<SortingGroup>();
        // The group is sorted as one item at the room's depth of 10, so it follows the guest at
        // 11. The carpet's sorting order now counts only within the group.
        Assert.Equal(["guest", "carpet", "wall"], DrawnNames());
        group.SortingOrder = -1;
        Assert.Equal(["carpet", "wall", "guest"], DrawnNames());
        group.SortingOrder = 0;
        carpet.Transform.SetParent(null);
        // Outside the group, the carpet is sorted by its own order of -1 again. The wall still
        // counts with the room at 10 and follows the guest, although it was placed at 12.
        Assert.Equal(["carpet", "guest", "wall"], DrawnNames());
    });

    /// <summary>A mesh needs one material for each sub-mesh. Any further materials draw the sub-meshes once more.</summary>
    [Fact]
    public void AdditionalMaterials_AreDrawnBeforeTheRegularOnes() => Drawing(() =>
    {
        MakeCamera();
        var quad = Quad("unit", new Vector3(0, 0, 5));
        // The quad has six indices, so each sub-mesh is one of its two triangles.
        quad.Mesh!.SubMeshes.AddRange([new SubMesh(0, 3), new SubMesh(3, 3)]);
        Material[] materials = [Plain(), Plain(), Plain(), Plain()];
        quad.Materials = [.. materials];
        // These values belong to the material at index 3 only, which is drawn second. That is why
        // just the second item has values below.
        quad.Values(3).Set("_Color", Color.Black);
        var items = Draw()[0].Items;
        // With two sub-meshes, materials 2 and 3 start again at the first sub-mesh, and their
        // items precede those of materials 0 and 1.
        Assert.Equal([materials[2], materials[3], materials[0], materials[1]], items.Select(item => item.Material));
        Assert.Equal([0, 3, 0, 3], items.Select(item => item.First));
        Assert.Equal([false, true, false, false], items.Select(item => item.Values != null));
        // One material is left for two sub-meshes, so only the first sub-mesh is drawn.
        quad.Materials.RemoveRange(1, 3);
        Assert.Equal(0, Assert.Single(Draw()[0].Items).First);
    });

    [Fact]
    public void Cameras_DrawTheirLayersInOrderOfDepth() => Drawing(() =>
    {
        Quad("thing", new Vector3(0, 0, 5));
        Quad("window", new Vector3(0, 0, 5)).Object.Layer = 5;
        Quad("behind", new Vector3(0, 0, -5));
        Quad("beside", new Vector3(50, 0, 5));
        var above = MakeCamera();
        (above.Depth, above.Clear, above.CullingMask) = (2, ClearMode.Depth, 1 << 5);
        var world = MakeCamera();
        (world.Depth, world.Background, world.CullingMask) = (-1, Color.White, ~(1 << 5));
        using var target = Screen.Gpu.CreateTexture(64, 32, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: true, []);
        var mirror = MakeCamera();
        (mirror.Target, mirror.Clear, mirror.CullingMask) = (target, ClearMode.Nothing, 0);

        var passes = Draw();
        // The depths are -1 for the world, the default for the mirror and 2 for the camera above,
        // so the mirror's texture is drawn between the two window passes.
        Assert.Equal([null, target, null], passes.Select(pass => pass.Pass.Target));
        Assert.Equal([Color.White, null, null], passes.Select(pass => pass.Pass.ClearColor));
        Assert.Equal([true, false, true], passes.Select(pass => pass.Pass.ClearDepth));
        // The world camera draws only "thing": "window" is on the excluded layer 5, "behind" is at
        // the camera's back and "beside" is outside its view. The mirror's mask of 0 admits no
        // layer, but its pass still takes place.
        Assert.Equal([1, 0, 1], passes.Select(pass => pass.Items.Length));
        Assert.Equal(new Box(0, 0, 64, 32), passes[1].Pass.View);

        // A listener may disable other cameras. Disabled cameras can still be drawn explicitly.
        world.Drawn += _ => above.Enabled = false;
        mirror.Object.Destroy();
        Draw();
        Assert.Single(Draw());
        above.Render();
        // The pass of the explicit call is counted with the next frame, where the world camera
        // adds the second one.
        Assert.Equal(2, Draw().Count);
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WorldPosition_CanBeConvertedToTheScreenAndBack(bool orthographic) => Drawing(() =>
    {
        var camera = MakeCamera();
        camera.Orthographic = orthographic;
        camera.Transform.Position = new Vector3(3, 10, -4);
        camera.Transform.LookAt(Vector3.Zero);
        var middle = camera.WorldToScreen(Vector3.Zero);
        // The camera looks at the origin, which therefore appears in the middle of the window. The
        // third component is the distance along the axis, here the square root of 9 + 100 + 16,
        // about 11.18.
        AssertClose(new Vector3(400, 200, camera.Transform.Position.Length()), middle);
        var right = camera.WorldToScreen(camera.Transform.Right + camera.Transform.Up);
        // Screen coordinates grow to the right and upwards.
        Assert.True(right.X > middle.X && right.Y > middle.Y);

        var point = new Vector3(1, 2, -1);
        var screenPosition = camera.WorldToScreen(point);
        AssertClose(point, camera.ScreenToWorld(screenPosition));
        AssertClose(point, camera.ViewportToWorld(camera.WorldToViewport(point)));
        var ray = camera.RayThrough(new Vector2(screenPosition.X, screenPosition.Y));
        // The dot product gives the place on the ray that is closest to the point. It equals the
        // point only if the ray passes through it.
        AssertClose(point, ray.At(Vector3.Dot(point - ray.Origin, ray.Direction)));
        var box = new Bounds(point, point + Vector3.One);
        Assert.True(box.Hit(ray, out float distance));
        AssertClose(point, ray.At(distance), 0.5f);
        // A ray through the corner of the window passes the box by.
        Assert.False(box.Hit(camera.RayThrough(Vector2.Zero), out _));
    });

    [Fact]
    public void PointBehindTheCamera_IsMirrored() => Drawing(() =>
    {
        var camera = MakeCamera();
        AssertClose(new Vector3(400 + 20, 200 + 10, 5), camera.WorldToScreen(camera.ScreenToWorld(new Vector3(420, 210, 5))));
        var ahead = camera.WorldToScreen(new Vector3(1, 1, 5));
        var behind = camera.WorldToScreen(new Vector3(1, 1, -5));
        // The offset from the middle is divided by the depth, so a depth of -5 instead of 5 turns
        // its sign. Mirrored at (400, 200), x becomes 800 - x and y becomes 400 - y.
        AssertClose(new Vector3(800 - ahead.X, 400 - ahead.Y, -5), behind);
    });

    [Fact]
    public void ImageEffect_ReceivesThePreviousContent() => Drawing(() =>
    {
        Quad("thing", new Vector3(0, 0, 5));
        var main = MakeCamera();
        var above = MakeCamera();
        (above.Depth, above.Clear) = (1, ClearMode.Depth);
        var effect = above.Object.Add<Effect>();

        // The window can't be read. Therefore, both cameras draw to a texture, which is then copied.
        var targets = Draw().Select(pass => pass.Pass.Target).ToList();
        var canvas = targets[0];
        Assert.NotNull(canvas);
        // The pass to the canvas after the two to the effect's picture is the effect's own copy.
        // The last one brings the canvas to the window.
        Assert.Equal([canvas, canvas, effect.Picture, effect.Picture, canvas, null], targets);
        Assert.Same(canvas, effect.Target);

        // A camera that clears everything doesn't need this texture, even if its effect fails.
        effect.Destroy();
        effect = main.Object.Add<Effect>();
        effect.Fails = true;
        targets = Draw().Select(pass => pass.Pass.Target).ToList();
        // Apply throws before it copies anything, yet two passes reach the window: one from the
        // camera above, and one that the engine adds in place of the effect's.
        Assert.Equal([effect.Picture, null, null], targets);
        Assert.Null(effect.Target);
    });

    [Fact]
    public void FaultyRenderer_DoesNotAffectOthers() => Drawing(() =>
    {
        var camera = MakeCamera();
        (camera.FieldOfView, camera.Near, camera.Far) = (0, 0, -1);
        // Even with a field of view of 0 and a far plane behind the near one, the camera must
        // complete its pass.
        Assert.Single(Draw());
        (camera.FieldOfView, camera.Near, camera.Far) = (60, 1, 100);
        var faulty = new SceneObject("faulty").Add<Faulty>();
        Quad("thing", new Vector3(0, 0, 5));
        // Faulty throws while the items are collected, which costs only its own item.
        Assert.Equal(["thing"], DrawnNames());
        faulty.Destroy();
        Assert.Equal(["thing"], DrawnNames());
    });

    [Fact]
    public void CollectedObject_IncludesItsActiveChildren() => Drawing(() =>
    {
        var camera = MakeCamera();
        camera.Enabled = false;
        var near = Quad("near", new Vector3(0, 0, 5));
        Quad("far", new Vector3(100, 0, 50)).Transform.SetParent(near.Transform);
        Quad("hidden", Vector3.Zero).Transform.SetParent(near.Transform);
        // Children keep the order in which they were attached, so index 1 is "hidden".
        near.Transform.Children[1].Object.Active = false;
        Quad("other", new Vector3(0, 0, 5));
        near.Object.SetLayerOfAll(7);
        camera.CullingMask = 0;
        // Collect takes the object and its active children although the camera is disabled and its
        // mask of 0 excludes layer 7. "other" isn't a child and is left out.
        Assert.Equal(["far", "near"], Names(camera.Collect(near.Object).ToArray()));
    });

    [Fact]
    public void AddedMeshes_BecomeSubMeshes() => Drawing(() =>
    {
        var part = Quad("part", Vector3.Zero).Mesh!;
        var whole = new Mesh();
        whole.AddSubMesh(part, Matrix4x4.Identity);
        whole.AddSubMesh(part, Matrix4x4.CreateTranslation(5, 0, 0));
        Assert.Equal([new SubMesh(0, 6), new SubMesh(6, 6)], whole.SubMeshes);
        // Index 6 is the first one of the second part. It has to be shifted past the four vertices
        // of the first part, to reach the corner (-1, 1, 0) moved by 5. Unshifted, it would give x
        // = -1.
        Assert.Equal(new Vector3(4, 1, 0), whole.Vertices[whole.Indices[6]].Position);
    });

    [Fact]
    public void Drawing_AllocatesNothing() => Drawing(() =>
    {
        Screen.Open(new ScriptedWindow(800, 400, new NullGpu { KeepContent = false }));
        MakeCamera();
        var texture = Screen.Gpu.CreateTexture(8, 8, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        for (int i = 0; i < 50; i++)
        {
            Quad("quad", new Vector3(i % 7, 0, i)).Object.Add<SortingGroup>();
            new SceneObject("sprite").Add<SpriteRenderer>().Sprite = new Sprite(texture, texture.Area);
            new SceneObject("smoke").Add<ParticleSystem>().Lifetime = 0.1f;
            new SceneObject("line").Add<LineRenderer>().Points = [Vector3.Zero, Vector3.One, Vector3.UnitX];
        }
        // Lets lists grow to their final size before the measurement. At 1/60 second per frame
        // this is one second, ten times the particles' lifetime, so their number has settled.
        for (int i = 0; i < 60; i++)
            GameLoop.Step();

        // Other threads may allocate during some of the measurements, but not in all of them.
        Assert.Equal(0, Enumerable.Range(0, 3).Min(_ =>
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < 10; i++)
                GameLoop.Step();
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }));
    });

    sealed class Effect : Component, IImageEffect
    {
        public bool Fails;

        public Texture? Picture { get; private set; }

        public Texture? Target { get; private set; }

        public void Apply(Texture picture, Texture? target)
        {
            (Picture, Target) = (picture, target);
            if (Fails)
                throw new InvalidOperationException("expected by the test");
            Screen.Gpu.Copy(picture, target);
        }
    }

    sealed class Faulty : Renderer
    {
        protected override Mesh GetMesh(Camera camera, out Matrix4x4 world) =>
            throw new InvalidOperationException("expected by the test");
    }

    /// <summary>
    /// Runs a frame on each call and looks at its first pass only, so a test needs exactly one
    /// camera that draws.
    /// </summary>
    static string[] DrawnNames() => Names(Draw()[0].Items);

    /// <summary>
    /// Items don't refer to scene objects. The name comes from the shader, which Quad names after
    /// its object.
    /// </summary>
    static string[] Names(DrawItem[] items) => items.Select(item => item.Material.Shader.Name).ToArray();

    static Camera MakeCamera() => new SceneObject("camera").Add<Camera>();

    static Material Plain(string name = "plain") => new(new Shader(name, "", ""));

    /// <summary>
    /// Makes a square of 2 x 2 units around the position, with its own mesh and material, so that a
    /// test can change one quad without affecting others.
    /// </summary>
    static MeshRenderer Quad(string name, Vector3 position)
    {
        var sceneObject = new SceneObject(name);
        sceneObject.Transform.Position = position;
        var renderer = sceneObject.Add<MeshRenderer>();
        renderer.Mesh = new Mesh();
        renderer.Mesh.AddQuad(
            new Vertex(new Vector3(-1, 1, 0), new Vector2(0, 1)),
            new Vertex(new Vector3(1, 1, 0), new Vector2(1, 1)),
            new Vertex(new Vector3(1, -1, 0), new Vector2(1, 0)),
            new Vertex(new Vector3(-1, -1, 0), new Vector2(0, 0)));
        renderer.Material = Plain(name);
        return renderer;
    }
}
