/*
 * Checks the vertices and passes that Draw returns for sprites, meshes, lines and particles, and
 * the state of particle systems and animations while the game clock runs. Each test body runs
 * inside Drawing and builds its scene from SceneObject and components. Show clears the world, puts
 * one sprite before a camera and ends in Vertices, which reads the mesh of the single item in the
 * first pass, so tests that use it need a camera and exactly one visible object. Tests of changes
 * over time call Steps to run the game loop before they read the state or the vertices.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public sealed class RendererTests : DrawingTest
{
    /// <summary>
    /// An image with 20 x 40 pixels that was trimmed from 24 x 50, with and without rotation in its texture.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void PackedSprite_KeepsItsPositionAndSize(bool rotated) => Drawing(() =>
    {
        using var texture = Screen.Gpu.CreateTexture(100, 100, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        // The area is measured in the texture, so the rotated image, still 20 x 40 itself, takes
        // up 40 x 20 pixels there.
        var area = rotated ? new Box(10, 30, 40, 20) : new Box(10, 30, 20, 40);
        var sprite = new Sprite(texture, area)
        {
            Rotated = rotated, SourceSize = new Vector2(24, 50), Offset = new Vector2(1, 3),
            Pivot = Vector2.Zero, PixelsPerUnit = 10,
        };
        var vertices = Show(sprite);
        // The offset counts from the upper left corner of the untrimmed image, but positions count
        // upwards from the pivot, here its lower left corner. The left edge is 1 / 10 = 0.1 and
        // the top (50 - 3) / 10 = 4.7. Vertex 2 is the opposite corner: (1 + 20) / 10 = 2.1 and
        // (50 - 3 - 40) / 10 = 0.7.
        AssertClose(new Vector3(0.1f, 4.7f, 0), vertices[0].Position);
        AssertClose(new Vector3(2.1f, 0.7f, 0), vertices[2].Position);

        // The image is rotated clockwise, so its top is on the right.
        Assert.Equal(rotated ? new Vector2(0.5f, 0.7f) : new Vector2(0.1f, 0.7f), vertices[0].Uv);
        // Texture coordinates run upwards while the area counts from the top, so pixel row 30
        // becomes 1 - 0.3 = 0.7. Unrotated, the lower right corner is at column 30 and row 70,
        // hence (0.3, 0.3). Rotated, it is at the lower left of the area, at column 10 and row 50,
        // hence (0.1, 0.5).
        Assert.Equal(rotated ? new Vector2(0.1f, 0.5f) : new Vector2(0.3f, 0.3f), vertices[2].Uv);
    });

    [Fact]
    public void Tiles_FillTheAreaAndAreCropped() => Drawing(() =>
    {
        using var texture = Screen.Gpu.CreateTexture(100, 100, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        var sprite = new Sprite(texture, texture.Area);
        // Without a size, the sprite keeps its own size of one unit, which a single tile of four
        // vertices fills.
        Assert.Equal(4, Show(sprite, tiled: true).Length);
        var vertices = Show(sprite, tiled: true, new Vector2(2.5f, 1));
        // A width of 2.5 needs two whole tiles and a half one, so 3 x 4 vertices.
        Assert.Equal(12, vertices.Length);
        AssertClose(new Vector3(-1.25f, 0.5f, 0), vertices[0].Position);
        AssertClose(new Vector3(1.25f, 0.5f, 0), vertices[9].Position);
        // Vertices 8 to 11 belong to the third tile. It covers 0.75 to 1.25, so its right edge
        // shows the middle of the texture, at 0.5, instead of squeezing the whole image into half
        // a tile.
        Assert.Equal(new Vector2(0.5f, 1), vertices[9].Uv);
        // Without tiling, the same size stretches one quad, whose upper right corner is already
        // vertex 1.
        AssertClose(new Vector3(1.25f, 0.5f, 0), Show(sprite, tiled: false, new Vector2(2.5f, 1))[1].Position);
    });

    /// <summary>Objects beside the view are only drawn if their shadow is visible.</summary>
    [Theory]
    [InlineData(-4, true, true)]
    [InlineData(-4, false, false)]
    [InlineData(4, true, false)]
    public void ObjectOutsideTheView_IsDrawnForItsShadow(float x, bool casts, bool drawn) => Drawing(() =>
    {
        using var target = Screen.Gpu.CreateTexture(8, 4, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        var shadowCamera = new SceneObject("shadow camera").Add<Camera>();
        (shadowCamera.Enabled, shadowCamera.Target) = (false, target);
        var camera = new SceneObject("camera").Add<Camera>();
        (camera.Orthographic, camera.OrthographicSize) = (true, 1);
        // The shadow camera is disabled, yet its pass is expected first, because the main pass
        // reads the target it fills. With UnitX as the last argument, the tower at -4 is expected
        // to count as visible through its shadow, and the one at 4 isn't.
        camera.Shadows = new Shadows(shadowCamera, new Material(Shaders.Find("Sprite")), Vector2.UnitX);
        var tower = new SceneObject("tower").Add<MeshRenderer>();
        tower.Transform.Position = new Vector3(x, 0, 5);
        (tower.Mesh, tower.Material, tower.CastsShadow) = (new Mesh(), new Material(Shaders.Find("Sprite")), casts);
        tower.Mesh.AddQuad(new Vertex(default, default), new Vertex(new Vector3(0, 3, 0), default),
            new Vertex(new Vector3(1, 3, 0), default), new Vertex(Vector3.UnitX, default));
        var passes = Draw();
        Assert.Same(target, passes[0].Pass.Target);
        Assert.Equal(target, passes[1].Pass.Shadows?.Target);
        // The tower itself is outside the view in all three cases, so an item in the main pass can
        // only come from the test for its shadow.
        Assert.Equal(drawn, passes[1].Items.Length == 1);
    });

    [Fact]
    public void Sprite_RequestsItsAtlas() => Drawing(() =>
    {
        using var texture = Screen.Gpu.CreateTexture(8, 8, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        var atlas = new SpriteAtlas([new Sprite(texture, texture.Area) { Name = "oak" }]);
        // Answers at once, with null for a tag it doesn't know, so the sprite can be compared
        // directly after the copy is made.
        Action<string, Action<SpriteAtlas?>> listener = (tag, callback) => callback(tag == "forest" ? atlas : null);
        SpriteAtlas.Requested += listener;
        // The template is inactive and only holds the two names. The sprite is looked up for its
        // active or inactive copy, so a changed tag takes effect with the next copy.
        var template = new SceneObject("tree") { Active = false };
        var renderer = template.Add<SpriteRenderer>();
        (renderer.AtlasTag, renderer.SpriteName) = ("forest", "oak");
        Assert.Same(atlas.Find("oak"), template.Copy().Get<SpriteRenderer>()!.Sprite);
        renderer.AtlasTag = "desert";
        Assert.Null(template.Copy().Get<SpriteRenderer>()!.Sprite);
        // The event is static and outlives this test, so a listener left behind would also answer
        // the requests of later tests.
        SpriteAtlas.Requested -= listener;
    });

    [Fact]
    public void Line_FacesTheCamera() => Drawing(() =>
    {
        var camera = new SceneObject("camera").Add<Camera>();
        var line = new SceneObject("line").Add<LineRenderer>();
        line.Points = [new(-1, 0, 5), new(1, 0, 5), new(1, 2, 5)];
        line.StartWidth = 0.2f;
        line.EndWidth = 0.2f;
        var vertices = Vertices();
        // A width of 0.2 puts the borders 0.1 above and below the points. Vertices 0 to 3 form the
        // first segment and 4 to 7 the second, which turns upwards at (1, 0, 5).
        AssertClose(new Vector3(-1, 0.1f, 5), vertices[0].Position);
        AssertClose(new Vector3(-1, -0.1f, 5), vertices[3].Position);

        // The outer edge of the corner extends to the intersection of both borders.
        AssertClose(new Vector3(1.1f, -0.1f, 5), vertices[2].Position, 0.05f);
        AssertClose(new Vector3(1.1f, 2, 5), vertices[6].Position, 0.05f);
        // The camera now is above the line but keeps its rotation. The width is expected to turn
        // from the y axis to the z axis, so it must follow from the camera's position and not from
        // the direction in which it looks.
        camera.Transform.Position = new Vector3(0, 10, 5);
        AssertClose(new Vector3(-1, 0, 5.1f), Vertices()[0].Position);
        // The list is emptied in place, without setting the property again, and the line must
        // still disappear from the pass.
        line.Points.Clear();
        Assert.Empty(Draw()[0].Items);
    });

    [Fact]
    public void ParticleSystem_ReportsItsEndOnce() => Drawing(() =>
    {
        int ends = 0;
        var smoke = Particles();
        (smoke.Rate, smoke.Lifetime, smoke.Duration, smoke.Loops) = (10, 0.5f, 1, false);
        smoke.Stopped += _ => ends++;
        Steps(0.45f);
        // At a rate of 10, particles appear after 0.1, 0.2, 0.3 and 0.4 seconds, and none has
        // reached its lifetime of 0.5 yet.
        Assert.Equal(4, smoke.Count);
        Steps(0.5f);
        // From now on, births and deaths balance at 10 x 0.5 = 5 particles. One more or less is
        // allowed, as the length of a step decides which comes first.
        Assert.Equal(5, smoke.Count, 1.0);
        Steps(0.3f);
        // After 1.25 seconds, emission has ended at 1, but particles born after 0.75 are still
        // alive. The system counts as playing until the last one is gone, and only then raises
        // Stopped.
        Assert.Equal((true, true, 0), (smoke.IsPlaying, smoke.Count is > 0 and < 5, ends));
        Steps(0.5f);
        Assert.Equal((false, 0, 1), (smoke.IsPlaying, smoke.Count, ends));
        Steps(1);
        Assert.Equal(1, ends);
    });

    [Fact]
    public void StoppedParticleSystem_AlsoStopsItsChildren() => Drawing(() =>
    {
        var parent = Particles();
        var child = Particles();
        child.Transform.SetParent(parent.Transform);
        Steps(0.2f);
        // Stop ends the emission of both systems but leaves their particles alive. That is why the
        // child's count must stay the same over the next 0.2 seconds instead of growing or
        // dropping to zero.
        parent.Stop();
        int remaining = child.Count;
        Steps(0.2f);
        Assert.Equal((false, remaining), (child.IsPlaying, child.Count));
        // Only the parent starts again, so after clearing, it fills up with new particles while
        // the child stays empty.
        parent.Play(withChildren: false);
        parent.Clear();
        Steps(0.2f);
        Assert.True(parent.Count > 0 && child.Count == 0);

        // A particle system without emission keeps running. Deactivating the object removes all particles.
        parent.Emission = false;
        remaining = parent.Count;
        Steps(0.2f);
        Assert.Equal((true, remaining), (parent.IsPlaying, parent.Count));
        parent.Object.Active = false;
        Assert.Equal(0, parent.Count);
    });

    [Fact]
    public void Particles_MoveAndChangeWithAge() => Drawing(() =>
    {
        var camera = new SceneObject("camera").Add<Camera>();
        var spark = Particles();
        spark.Transform.Position = new Vector3(0, 0, 10);
        (spark.Rate, spark.Speed, spark.Lifetime) = (0, 2, 1);
        // With a rate of 0, only the bursts emit: 3 particles at the start and 2 more after half a
        // second, which makes 5 at 0.51 seconds.
        spark.Bursts = [new Burst(0, 3), new Burst(0.5f, 2)];
        spark.Acceleration = new Vector3(2, 0, 0);
        spark.SizeOverLife = new Curve(new(0, 1), new(1, 3));
        spark.ColorOverLife = new Curve(new(0, Color.White), new(1, Color.Clear));
        Steps(0.02f);
        Assert.Equal(3, spark.Count);
        Steps(0.49f);
        Assert.Equal(5, spark.Count);

        // After half of its life, the particle is twice as large and half as opaque, and has moved up and to the right.
        var vertices = Vertices();
        // Vertices 0 and 2 are opposite corners, so their mean is the center of the oldest
        // particle. After 0.5 seconds it is 2 x 0.5 = 1 up and 2 x 0.5² / 2 = 0.25 to the right.
        // The z is 0 although the system is at 10, because these vertices are relative to the
        // object.
        AssertClose(new Vector3(0.25f, 1, 0), (vertices[0].Position + vertices[2].Position) / 2, 0.1f);
        Assert.Equal(2, vertices[1].Position.X - vertices[0].Position.X, 0.1);
        // The lowest byte of the color is its opacity, and half of 255 is about 128.
        Assert.Equal(128, vertices[0].Color & 255, 10.0);
        (spark.InWorldSpace, spark.Rate) = (true, 50);
        // Removes the particles that were emitted relative to the object. The new ones must stay
        // near z = 10 when the object moves to the origin.
        spark.Clear();
        Steps(0.1f);
        spark.Transform.Position = Vector3.Zero;
        Assert.InRange(Vertices()[0].Position.Z, 9, 11);
    });

    [Fact]
    public void AnimationTriggers_ChangeTheState() => Drawing(() =>
    {
        var door = new SceneObject("door");
        var wing = new SceneObject("wing", door.Transform).Transform;
        var controller = door.Add<AnimationController>();
        controller.States =
        [
            State("Closed", "", new CurveKey(0, Vector3.Zero)),
            State("Open", "", new(0, Vector3.Zero), new(1, new Vector3(0, 2, 0))),
            State("Closing", "Closed", new(0, new Vector3(0, 2, 0)), new(0.5f, Vector3.Zero)),
        ];
        // Close names the state it starts from, so it does nothing while the door is closed. Open
        // names none and also works from there.
        controller.Triggers = Json.Read<List<AnimationTrigger>>("""
            [{ "Name": "Open", "To": "Open" }, { "Name": "Close", "To": "Closing", "From": "Open" }]
            """)!;
        // The tracks find the wing by its path, so the copy must move its own child. The last
        // assertion checks that the wing of the template hasn't moved.
        var copy = door.Copy();
        var (copiedWing, copiedController) = (copy.Transform.Children[0], copy.Get<AnimationController>()!);
        copiedController.SetTrigger("Close");
        Assert.Equal("Closed", copiedController.State);
        copiedController.SetTrigger("Open");
        Steps(0.5f);
        AssertClose(new Vector3(0, 1, 0), copiedWing.LocalPosition, 0.1f);
        Steps(0.6f);
        // Open lasts 1 second and names no next state, so after 1.1 seconds it stays at its last
        // key.
        Assert.Equal(("Open", new Vector3(0, 2, 0)), (copiedController.State, copiedWing.LocalPosition));
        copiedController.SetTrigger("Close");
        Steps(0.25f);
        Assert.Equal("Closing", copiedController.State);
        Steps(0.5f);
        // Closing lasts 0.5 seconds and names Closed as the next state, which follows without a
        // trigger.
        Assert.Equal(("Closed", Vector3.Zero), (copiedController.State, copiedWing.LocalPosition));
        copiedController.Play("Open");
        // No state has this name, so the current one must go on.
        copiedController.Play("Ajar");
        Assert.Equal("Open", copiedController.State);
        Assert.Equal(Vector3.Zero, wing.LocalPosition);
    });

    /// <summary>Component properties can be saved as JSON.</summary>
    [Fact]
    public void Settings_CanBeSerialized() => Drawing(() =>
    {
        var system = Particles();
        (system.Lifetime, system.StartColor, system.Bursts) = (new RandomRange(1, 2), Color.Black, [new Burst(0.5f, 7)]);
        system.SizeOverLife = new Curve(new(0, 1), new(1, 3));
        var copy = Particles();
        foreach (var setting in Setting.Of(typeof(ParticleSystem)))
        {
            // Sprites and materials are left out, so the loop sends only the remaining settings
            // through JSON and back, each with its declared type.
            if (setting.Type != typeof(Sprite) && !setting.Name.StartsWith("Material"))
                setting.Set(copy, Json.Read(setting.Type, Json.Write(setting.Get(system))));
        }
        Assert.Equal(system.Lifetime, copy.Lifetime);
        Assert.Equal(system.StartColor, copy.StartColor);
        Assert.Equal(system.Bursts, copy.Bursts);
        Assert.Equal(system.SizeOverLife.Keys, copy.SizeOverLife!.Keys);
    });

    static AnimationState State(string name, string next, params CurveKey[] keys) =>
        new() { Name = name, Next = next, Tracks = [new AnimationTrack { Path = "wing", Curve = new Curve(keys) }] };

    static ParticleSystem Particles() => new SceneObject("particles").Add<ParticleSystem>();

    static void Steps(float seconds)
    {
        // Stops at the first step that comes within a millisecond of the end, so that rounding in
        // the summed time doesn't cost an extra step. The time can pass the end by a part of a
        // step, which is why many tests allow a tolerance.
        for (double end = Clock.GameTime + seconds - 0.001; Clock.GameTime < end;)
            GameLoop.Step();
    }

    static Vertex[] Show(Sprite sprite, bool tiled = false, Vector2? size = null)
    {
        // A test can call this several times, and a sprite left from the previous call would break
        // the rule of one visible object in Vertices.
        World.Clear();
        new SceneObject("camera").Add<Camera>();
        var sceneObject = new SceneObject("sprite");
        sceneObject.Transform.Position = new Vector3(0, 0, 10);
        var renderer = sceneObject.Add<SpriteRenderer>();
        (renderer.Sprite, renderer.Tiled, renderer.Size) = (sprite, tiled, size);
        return Vertices();
    }

    /// <summary>Returns the vertices of the only visible object.</summary>
    static Vertex[] Vertices()
    {
        var mesh = Assert.Single(Draw()[0].Items).Mesh;
        // The array can be longer than the part in use. The range also copies it, so a later
        // drawing doesn't change vertices already returned.
        return mesh.Vertices[..mesh.VertexCount];
    }
}
