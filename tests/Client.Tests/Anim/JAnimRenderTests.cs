/*
 * Plays JAnimRender figures in frames of a chosen length and checks their frame index, their mesh
 * and whether they still update. AnimFolders.Show creates a figure from the files of SampleAnimal,
 * frames let it load and move, and MeshOf then reads what it displays. The expected numbers follow
 * from those files: "idle_loop" has 12 frames, "run" has 8, and head and body are one rectangle of
 * 4 vertices each. Figures that look equal share their mesh, so several tests compare meshes to
 * detect a change.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game.Tests;

public sealed class JAnimRenderTests
{
    [Fact]
    public void Animation_PlaysThirtyFramesPerSecond() => FreshClient.Run(static () =>
    {
        const int FrameCount = 12;
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "idle_loop");
        Headless.Frame();
        AnimFolders.Frames(60, 1 / 60.0);
        // One second gives 30 animation frames, and 30 % 12 = 6. The file says 24.5 frames per
        // second, which must have no influence.
        Assert.Equal(30 % FrameCount, renderer.mFrameIdx);
        AnimFolders.Frames(20, 1 / 20.0);
        // Another second in only 20 longer steps leads to frame 60, and 60 % 12 = 0. The speed
        // thus depends on time, not on the number of updates.
        Assert.Equal(60 % FrameCount, renderer.mFrameIdx);
    });

    [Fact]
    public void FinishedAnimation_StopsUpdating() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "run", loop: false);
        var completed = new List<string>();
        renderer.Complete += (loops, name) => completed.Add($"{name} {loops}");
        // A run takes 8 / 30 = 0.27 seconds. The rest of this second would reveal a second
        // completion or an index beyond 7.
        AnimFolders.Frames(30, 1 / 30.0);
        Assert.Equal("run False", Assert.Single(completed));
        Assert.Equal((7, false), (renderer.mFrameIdx, renderer.Enabled));
        // Playing the same animation again must start at frame 0 and enable the renderer, or it
        // would stay at its last frame.
        renderer.Play("run");
        AnimFolders.Frames(3, 1 / 30.0);
        Assert.Equal((3, true), (renderer.mFrameIdx, renderer.Enabled));
    });

    [Fact]
    public void FinishedAnimation_StillShowsChanges() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        AnimFolders.Start("beast", "hat");
        var renderer = AnimFolders.Show("beast", "run", loop: false);
        AnimFolders.Frames(30, 1 / 30.0);
        var values = renderer.Object.Get<MeshRenderer>()!.Values();
        var picture = values.GetTexture("_MainTex")!;
        picture.Gpu.Write(picture, picture.Area, [255, 255, 255, 255]);
        // A figure at rest doesn't ask for its texture again, so it must keep the one it has when
        // the cache is emptied.
        JAnimLoader.ClearTextureCache();
        Assert.True(renderer.IsDrawnAt(new Ray(new Vector3(0, 0.5f, -5), Vector3.UnitZ), out _));
        renderer.DissolveFactor = 0.5f;
        // The value must arrive at once, without a frame and without enabling the renderer.
        Assert.Equal(0.5f, values.GetFloat("_DissolveFactor"));
        Assert.NotSame(JAnimLoader.TempTexture.texture, values.GetTexture("_MainTex"));
        Assert.False(renderer.Enabled);

        // If there are no images for the left, those for the right are mirrored.
        foreach (var anim in JAnimLoader.GetAnims("beast")!.mAnims)
            anim.mFacingMask &= byte.MaxValue ^ 1 << (int)ActorFaceEnum.FACING_LEFT;
        // The mask has just lost its bit for the left in all animations. The position for the
        // right is taken first, as the reference for the mirrored one.
        var right = Turn(ActorFaceEnum.FACING_RIGHT);
        // UpdateFace reports false because there are no images for this side, yet the same corner
        // must appear at the opposite X.
        Assert.Equal((false, -right.X), Turn(ActorFaceEnum.FACING_LEFT));
        renderer.AddHideSymbols("body");
        AnimFolders.Frames(3, 1 / 30.0);
        // Only the head's rectangle is left. The renderer has to wake up for the new mesh and go
        // back to rest within three frames.
        Assert.Equal((4, false), (MeshOf(renderer).VertexCount, renderer.Enabled));
        renderer.AddAssets("hat");
        AnimFolders.Frames(3, 1 / 30.0);
        Assert.Equal((true, false), (renderer.IsAsyncLoaded, renderer.Enabled));

        (bool HasImages, float X) Turn(ActorFaceEnum face)
        {
            // The answer is kept before the frames run, as they are only needed to build the mesh
            // for the new direction. Vertex 6 is a corner of the head.
            bool hasImages = renderer.UpdateFace((int)face);
            AnimFolders.Frames(3, 1 / 30.0);
            return (hasImages, MeshOf(renderer).Vertices[6].Position.X);
        }
    });

    [Fact]
    public void UnknownAnimation_DoesNotPlay() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "run");
        Headless.Frame();
        // The repeated names matter: "dance" must fail the second time too, and "run" must succeed
        // both after a failure and while it is already playing.
        foreach (var (name, plays) in new[] { ("run", true), ("dance", false), ("dance", false), ("run", true), ("run", true) })
            Assert.Equal((name, plays), (name, renderer.Play(name)));
    });

    [Fact]
    public void AnimationName_CanEndWithAFacing() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "run");
        // The values are set one after another on the same renderer. "run_up" is split into name
        // and facing. "idle_loop" has an underscore but no facing, so the name stays whole and the
        // face is still FACING_UP. "run" alone gives FACING_DOWN.
        foreach (var (value, name, face) in new[]
        {
            ("run_up", "run", ActorFaceEnum.FACING_UP), ("idle_loop", "idle_loop", ActorFaceEnum.FACING_UP),
            ("run", "run", ActorFaceEnum.FACING_DOWN),
        })
        {
            renderer.AnimationName = value;
            Assert.Equal((name, face), (renderer.AnimationName, renderer.PlayFace));
        }
    });

    /// <summary>Objects far from the player are drawn, but only animated while they are in view.</summary>
    [Fact]
    public void DistantObjects_AreOnlyAnimatedInView() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        AnimFolders.Units.PlayerAt = Vector3.Zero;
        Headless.Frame();
        var near = AnimFolders.Show("beast", "run");
        var far = AnimFolders.Show("beast", "run");
        var once = AnimFolders.Show("beast", "run", loop: false);
        // A distance of 26 from the player counts as far. "once" is moved there too, to see what
        // becomes of an animation that should end meanwhile.
        far.Transform.Position = once.Transform.Position = new Vector3(26, 0, 0);
        Headless.Frame(0.04);
        Headless.Until(() => near.mTextureLoaded && far.mTextureLoaded && once.mTextureLoaded);
        var first = MeshOf(far);
        // Up to here both figures show the same shared mesh, which serves as the reference for the
        // checks below.
        Assert.Equal((8, first), (first.VertexCount, MeshOf(near)));
        AnimFolders.Frames(10, 1 / 30.0);
        Assert.Equal((first, false), (MeshOf(far), MeshOf(near) == first));
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
        var camera = new SceneObject("Main Camera").Add<Camera>();
        foreach (int x in new[] { 0, 26 })
        {
            // From x = 0 the camera doesn't see the far figure, from x = 26 it does. It has to
            // render before the frame, because the update relies on what was in view.
            camera.Transform.Position = new Vector3(x, 0, -10);
            camera.Render();
            Headless.Frame(0.04);
            Assert.Equal(x == 0, MeshOf(far) == first);
        }
        once.Transform.Position = Vector3.Zero;
        Headless.Frame(0.03);
        // More than the 0.27 seconds of a run have passed, so a single frame near the player must
        // bring the figure to its last index and to rest.
        Assert.Equal((7, false), (once.mFrameIdx, once.Enabled));
    });

    /// <summary>Any difference in appearance needs another mesh.</summary>
    [Fact]
    public void EqualRenderers_ShareTheirMeshes() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast", "hat");
        Headless.Frame();
        var equal = Enumerable.Range(0, 20).Select(static _ => AnimFolders.Show("beast", "run")).ToArray();
        var changes = new Action<JAnimRender>[]
        {
            static renderer => renderer.OverrideSymbolsColor("head", new Color(1, 0, 0)),
            static renderer => renderer.AddOverrideBuild("hat"),
            static renderer => renderer.AddSymbolOverride("head", "hat", "body"),
            static renderer => renderer.AddHideLayers("head_layer"),
            static renderer => renderer.AddHideSymbols("body"),
            static renderer => renderer.mSymbolsOverride[UtilHash.Hash("head")] = UtilHash.Hash("body"),
            static renderer => renderer.mLayerSpace = 0.2f,
            static renderer => renderer.FinalOffset = 3,
            static renderer => renderer.UpdateFace((int)ActorFaceEnum.FACING_LEFT),
            static renderer => renderer.Play("run", ActorFaceEnum.FACING_UP),
        };
        // Each change gets a figure of its own, so that no mesh differs because of two changes at
        // once.
        var others = changes.Select(change =>
        {
            var renderer = AnimFolders.Show("beast", "run");
            change(renderer);
            return renderer;
        }).ToArray();
        AnimFolders.Frames(10, 1 / 30.0);
        Assert.Single(equal.Select(MeshOf).Distinct());
        // The ten changed figures and one of the equal ones must have 11 different meshes. A
        // property missing from the comparison of figures would make two of them share one.
        Assert.Equal(1 + changes.Length, others.Select(MeshOf).Append(MeshOf(equal[0])).Distinct().Count());
        // Hiding the head's layer or the body leaves one rectangle, 4 vertices. The symbol
        // override leads to three, 12 vertices. The other changes keep two.
        Assert.Equal([8, 8, 12, 4, 4, 8, 8, 8, 8, 8], others.Select(static renderer => MeshOf(renderer).VertexCount));
    });

    /// <summary>The script hasn't called UpdateSymbols yet, but the figures already share their next frames.</summary>
    [Fact]
    public void SymbolReplacedByAScript_StaysTheSameOnOtherFigures() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        Headless.Frame();
        JAnimRender[] renderers = [AnimFolders.Show("beast", "run"), AnimFolders.Show("beast", "run")];
        AnimFolders.Frames(3, 1 / 30.0);
        // The sample build has no symbol "invisible", so the head of this figure disappears.
        renderers[0].mSymbolsOverride[UtilHash.Hash("head")] = UtilHash.Hash("invisible");
        // The changed figure plays first. If its headless frames were shared, the second figure
        // would pick them up when it shows the same frames.
        foreach (var renderer in renderers)
        {
            renderer.Play("idle_loop");
            AnimFolders.Frames(3, 1 / 30.0);
        }
        renderers[0].UpdateSymbols();
        AnimFolders.Frames(3, 1 / 30.0);
        // After UpdateSymbols, the first figure shows only its body, and the second one still has
        // both parts.
        Assert.Equal([4, 8], renderers.Select(static renderer => MeshOf(renderer).VertexCount));
    });

    /// <summary>For tools and scripts.</summary>
    [Fact]
    public void LoadedFigure_ListsItsNames() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        AnimFolders.Put("bird", SampleAnimal.Animations("bird", version: 2, ("fly", 2)), SampleAnimal.Build("bird"));
        var renderer = AnimFolders.Show("beast", "run");
        renderer.AddAssets("bird");
        Headless.Frame();
        renderer.UpdateNameList(isEditor: true);
        // The list of banks starts with an entry that belongs to no file. The list of builds has
        // no such entry.
        Assert.Equal(["NOBANK", "beast", "bird"], renderer.BankNameList);
        Assert.Equal(["beast", "bird"], renderer.BuildNameList);
        Assert.Equal(2, renderer.GetFolderList().Count);
        renderer.SetBank("bird");
        // The sample stores an animation once for each of its three groups of directions, so the
        // name may be repeated.
        Assert.Equal(["fly"], renderer.AnimNameList.Distinct());
    });

    [Fact]
    public void Layers_HaveIncreasingDepth() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "run");
        Headless.Frame();
        renderer.UpdateFace((int)ActorFaceEnum.FACING_RIGHT);
        AnimFolders.Frames(4, 1 / 30.0);
        Assert.Equal((4, true), (renderer.mFrameIdx, renderer.mTextureLoaded));
        var right = MeshOf(renderer).Vertices.AsSpan(0, 8).ToArray();
        AssertNear(new Vector3(-0.6f, 0, 0), right[0].Position);
        // The head's upper right corner in frame 4: X is (50 + 4) / 100, and Y is (130 + 100) /
        // 100. The body is at depth 0, and the head lies 0.002 in front of it.
        AssertNear(new Vector3(0.54f, 2.3f, -0.002f), right[6].Position);
        // The side view uses image 1 of the head, whose corners are the third pair in the build.
        // Its left edge is at 2 * 0.25.
        Assert.Equal(0.5f, right[4].Uv.X);
        renderer.UpdateFace((int)ActorFaceEnum.FACING_LEFT);
        // The pause holds frame 4, so the same corner can be compared with its mirrored position.
        renderer.Pause = true;
        renderer.Invalidate();
        Headless.Frame(0.03);
        AssertNear(new Vector3(-0.54f, 2.3f, -0.002f), MeshOf(renderer).Vertices[6].Position);
    });

    [Fact]
    public void AttachedObject_FollowsItsSymbol() => FreshClient.Run(static () =>
    {
        AnimFolders.Start("beast");
        var renderer = AnimFolders.Show("beast", "run");
        var attached = new SceneObject("attached", renderer.Transform).Add<JAnimRenderAttachSymbols>();
        attached.mOffset = new Vector3(0, 0.1f, 0.3f);
        attached.Symbols = "head";
        renderer.UpdateFace((int)ActorFaceEnum.FACING_RIGHT);
        Headless.Frame();
        AnimFolders.Frames(5, 1 / 30.0);
        // In frame 5 the head is at X 5 / 100 and Y 130 / 100. The offset adds 0.1 to Y and 0.3 to
        // the depth of -0.002.
        AssertNear(new Vector3(0.05f, 1.4f, 0.298f), attached.Transform.LocalPosition);
        // The attached object takes up the depth of one layer, which moves the head from -0.002 to
        // -0.004.
        Assert.Equal(-0.004f, MeshOf(renderer).Vertices[6].Position.Z, 5);

        // The attached object gets its images after the carrier has shown all frames. They need space between the carrier's layers.
        AnimFolders.Frames(8, 1 / 30.0);
        attached.jRender = AnimFolders.Show("beast", "run");
        AnimFolders.Frames(8, 1 / 30.0);
        // The attached figure has layers of its own, so the gap must grow even for frames whose
        // meshes already exist.
        Assert.Equal(-0.008f, MeshOf(renderer).Vertices[6].Position.Z, 5);
        attached.Object.DestroyNow();
        // The carrier has to count its attached objects again before the gap can close.
        renderer.AttachSymbolsUpdate();
        AnimFolders.Frames(2, 1 / 30.0);
        Assert.Equal(-0.002f, MeshOf(renderer).Vertices[6].Position.Z, 5);
    });

    /// <summary>
    /// Gives null for a figure that has no mesh yet, so a frame has to run first.
    /// </summary>
    static Mesh MeshOf(JAnimRender renderer) => renderer.Object.Get<MeshRenderer>()!.Mesh!;

    /// <summary>
    /// The tolerance is a twentieth of the distance between two layers, so a part on the wrong
    /// layer is noticed.
    /// </summary>
    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-4f, $"{expected} expected, but it is {actual}");
}
