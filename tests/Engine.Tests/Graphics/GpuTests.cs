/*
 * Checks textures, shaders, draw calls and shadows by drawing small pictures and reading their
 * pixels back. WithEachGpu runs a test with the NullGpu and again with the GPU of an offscreen
 * window, so that both keep the same rules. Tests that depend on real drawing use only the
 * offscreen window. Read fetches the pixels of an area, and most pictures are a few pixels in size
 * so that the expected bytes can be written down.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Tests.Graphics;

[Collection(nameof(EngineThread))]
public sealed class GpuTests
{
    [Fact]
    public void WrittenPixels_CanBeReadBack() => WithEachGpu(gpu =>
    {
        // Each texture is disposed at the end of its round, so the count must be the same after
        // the loop.
        int before = gpu.TextureCount;
        foreach (var kind in new[] { TextureKind.Color, TextureKind.Mask, TextureKind.Grey, TextureKind.Target })
        {
            int size = kind switch { TextureKind.Mask => 1, TextureKind.Grey => 2, _ => 4 };
            // The largest kind needs 3 * 4 * 4 = 48 bytes, so all values differ and a swapped row
            // or channel is noticed.
            byte[] all = [.. Enumerable.Range(1, 3 * 4 * size).Select(i => (byte)i)];
            using var texture = gpu.CreateTexture(3, 4, kind, TextureWrap.Clamp, smooth: false, all);
            Assert.Equal(all, Read(gpu, texture, texture.Area));

            byte[] two = [.. Enumerable.Repeat((byte)200, 2 * size)];
            gpu.Write(texture, new Box(1, 1, 2, 1), two);
            Assert.Equal(two, Read(gpu, texture, new Box(1, 1, 2, 1)));
            // The row above the written box must keep its content.
            Assert.Equal(all[..(3 * size)], Read(gpu, texture, new Box(0, 0, 3, 1)));
            // This box reaches from x = 2 to 4, but the texture is only 3 pixels wide. The next
            // call passes two pixels for an area of twelve.
            Assert.Throws<ArgumentException>(() => gpu.Write(texture, new Box(2, 1, 2, 1), two));
            Assert.Throws<ArgumentException>(() => gpu.Write(texture, texture.Area, two));
        }
        Assert.Equal(before, gpu.TextureCount);
    });

    [Fact]
    public void UnusedTarget_IsReusedAndLaterDisposed() => WithEachGpu(gpu =>
    {
        int before = gpu.TextureCount;
        var first = gpu.Targets.Take(64, 32);
        gpu.Targets.Return(first);
        // The returned target has another size, so it can't serve this request.
        using var second = gpu.Targets.Take(32, 32);
        Assert.NotSame(first, second);
        Assert.Same(first, gpu.Targets.Take(64, 32));
        gpu.Targets.Return(first);
        // The first target is unused during these frames and is disposed. The second was never
        // returned, so it remains and accounts for the one additional texture.
        for (int i = 0; i < 200; i++)
            gpu.Present();
        Assert.False(first.Alive);
        Assert.Equal(before + 1, gpu.TextureCount);
    });

    [Fact]
    public void FullScreen_CanHaveALowerResolution() => EngineThread.Run(static () =>
    {
        using var window = SdlWindow.OpenOffscreen(640, 360);
        window.FullScreen = true;
        // The window takes over a changed mode or resolution when it is pumped, so each change is
        // followed by this call.
        window.Pump([]);
        var screen = (window.Width, window.Height);
        window.FullScreenLines = 90;
        window.Pump([]);
        // The width follows the shape of the screen. For example, 1920 x 1080 with 90 lines
        // becomes 160 x 90.
        Assert.Equal(((int)MathF.Round(screen.Width * 90f / screen.Height), 90), (window.Width, window.Height));
        window.Gpu.Draw(DrawPass.Flat(null, default) with { ClearColor = Color.Black }, []);
        // A pass clears only its own area, so the pixel at x = 9 becomes white and the one at x =
        // 11 stays black. This also shows that drawing and reading use the lower resolution.
        window.Gpu.Draw(DrawPass.Flat(null, new Box(0, 0, 10, 10)) with { ClearColor = Color.White }, []);
        Assert.Equal((255, 0), (Brightness(9, 9), Brightness(11, 9)));
        window.Gpu.Present();

        window.FullScreenLines = 0;
        window.Pump([]);
        Assert.Equal(screen, (window.Width, window.Height));

        int Brightness(int x, int y)
        {
            byte[] pixel = new byte[4];
            window.Gpu.Read(null, new Box(x, y, 1, 1), pixel);
            return pixel[0];
        }
    });

    [Fact]
    public void Textures_AreDisposedWithTheirWindow() => WithEachGpu(gpu =>
    {
        var texture = gpu.CreateTexture(1, 1, TextureKind.Color, TextureWrap.Clamp, smooth: false, [1, 2, 3, 4]);
        Screen.Close();
        Assert.False(texture.Alive);
        // The owner of a texture may outlive the window, so disposing it again must not throw.
        texture.Dispose();
    });

    [Fact]
    public void BuiltInShaders_Compile() => PictureCheck.Offscreen(64, 64, () =>
    {
        foreach (string name in new[] { "Sprite", "Text", "Solid", "Copy", "Blur", "Missing", "UI/Gray", "UI/ImageOutline" })
            Assert.True(Screen.Gpu.Prepare(Shaders.Find(name)), name);
        // A shader that can't be compiled is reported by the result and not by an exception.
        Assert.False(Screen.Gpu.Prepare(new Shader("broken", "", "")));
    });

    [Fact]
    public void ItemsWithDifferentTextures_ShareADrawCall() => PictureCheck.Offscreen(13, 1, () =>
    {
        var gpu = Screen.Gpu;
        // Items without a tint of their own get the default, which removes blue. The others use
        // (1, 0, 1, 1), which removes green, so a value that leaks into a neighboring item shows
        // up in the pixels.
        var material = new Material(Shaders.Make("tinted", """
            own vec4 _Tint = vec4(1, 1, 0, 1);
            void main() { color = mainPicture(uv) * _Tint; }
            """));
        var items = new DrawItem[13];
        byte[] expected = new byte[items.Length * 4];
        for (int i = 0; i < items.Length; i++)
        {
            bool hasOwnTint = i % 2 == 0;
            // The clip box covers only the pixel at x = 0, but this item lies at x = 3. Nothing of
            // it is drawn, and the black background remains.
            bool isClipped = i == 3;
            // Each item gets its own red from 50 to 170, which reveals a mixed-up texture.
            byte red = (byte)(i * 10 + 50);
            var picture = gpu.CreateTexture(1, 1, TextureKind.Color, TextureWrap.Clamp, smooth: false, [red, 100, 200, 255]);
            var values = new ShaderValues();
            values.Set("_MainTex", picture);
            if (hasOwnTint)
                values.Set("_Tint", new Vector4(1, 0, 1, 1));
            byte[] pixel = isClipped ? [0, 0, 0, 255] : hasOwnTint ? [red, 0, 200, 255] : [red, 100, 0, 255];
            pixel.CopyTo(expected, i * 4);
            // Mixes live and other meshes, since both kinds must be able to share a call.
            var mesh = new Mesh(live: i % 3 == 0);
            mesh.AddQuad(new Vertex(default, default), new Vertex(Vector3.UnitX, default),
                new Vertex(new Vector3(1, 1, 0), default), new Vertex(Vector3.UnitY, default));
            items[i] = new DrawItem
            {
                Mesh = mesh,
                Count = mesh.IndexCount,
                Material = material,
                Values = values,
                World = Matrix4x4.CreateTranslation(i, 0, 0),
                Clip = isClipped ? new Box(0, 0, 1, 1) : null,
            };
        }
        var target = gpu.CreateTexture(items.Length, 1, TextureKind.Target, TextureWrap.Clamp, smooth: false, []);
        // Ends the current frame, so that the one that is measured contains only the pass below.
        gpu.Present();
        gpu.Draw(DrawPass.Flat(target, target.Area) with { ClearColor = Color.Black }, items);
        gpu.Present();
        Assert.Equal(expected, Read(gpu, target, target.Area));

        // One call for the items before the clipped one, one for the clipped one, and two for the nine items after it, because a call
        // can have at most eight textures.
        Assert.Equal(4, gpu.DrawCalls);
    });

    /// <summary>The middle one of three quads casts a shadow, which is drawn below it.</summary>
    [Fact]
    public void Shadows_AreDrawnForItemsThatCastThem() => PictureCheck.Offscreen(64, 64, static () =>
    {
        var gpu = Screen.Gpu;
        var material = new Material(Shaders.Find("Sprite"));
        // Draws white and moves each quad by one unit in y, so that a shadow lands in the row
        // below its item.
        var shade = new Material(Shaders.Make("shade", "void main() { color = vec4(1); }", """
            uniform int _WorldToScreen;
            void main()
            {
                place(position);
                gl_Position = matrixAt(_WorldToScreen) * vec4(worldPoint + vec3(0, 1, 0), 1);
            }
            """));
        var mesh = new Mesh(live: true);
        mesh.AddQuad(new Vertex(default, default), new Vertex(Vector3.UnitX, default),
            new Vertex(new Vector3(1, 1, 0), default), new Vertex(Vector3.UnitY, default));
        DrawItem[] items = [.. Enumerable.Range(0, 3).Select(i => new DrawItem
        {
            Mesh = mesh,
            Count = mesh.IndexCount,
            Material = material,
            World = Matrix4x4.CreateTranslation(i, 0, 0),
            CastsShadow = i == 1,
        })];
        var picture = gpu.CreateTexture(3, 2, TextureKind.Target, TextureWrap.Clamp, smooth: false, []);
        var shadows = gpu.CreateTexture(3, 2, TextureKind.Target, TextureWrap.Clamp, smooth: false, []);
        // The shadow target is cleared in a pass of its own, so that pixels without a shadow are
        // 0.
        gpu.Draw(new DrawPass { Target = shadows, ClearColor = Color.Black }, []);
        gpu.Draw(DrawPass.Flat(picture, picture.Area) with { ClearColor = Color.Black, Shadows = (shadows, shade) }, items);
        Assert.Equal([255, 255, 255, 0, 0, 0], Reds(picture));
        // Index 4 is x = 1 in the second row, directly below the item that casts the shadow.
        Assert.Equal([0, 0, 0, 0, 255, 0], Reds(shadows));

        byte[] Reds(Texture drawn) => [.. Read(gpu, drawn, drawn.Area).Where(static (_, i) => i % 4 == 0)];
    });

    /// <summary>
    /// Needs no GPU, because the names and the state come from the source text alone.
    /// </summary>
    [Fact]
    public void ShaderSource_DefinesValuesAndState()
    {
        // One declaration can name several values, and the commas inside of vec4 must not be taken
        // for separators between them.
        var shader = new Shader("test", "", """
            #pragma blend add
            #pragma depth test
            uniform vec4 _Color = vec4(1, 0, 0, 1), _Tint;
            uniform bool _RAIN_ON;
            """);
        Assert.True(shader.Has("_Color") && shader.Has("_Tint") && shader.Has("_RAIN_ON"));
        Assert.False(shader.Has("_MainTex"));
        Assert.Equal(new DrawState(Blend.Add, DepthTest: true), new Material(shader).State);
    }

    [Fact]
    public void NullGpu_RecordsDrawnItems() => EngineThread.Run(() =>
    {
        using var gpu = new NullGpu();
        var source = gpu.CreateTexture(4, 4, TextureKind.Color, TextureWrap.Clamp, smooth: false, []);
        var target = gpu.CreateTexture(8, 8, TextureKind.Target, TextureWrap.Clamp, smooth: false, []);
        gpu.Copy(source, target);
        gpu.Present();
        // Present completes a frame and makes its passes available here. The copy appears as a
        // pass with one item, and the next Present replaces it with an empty frame.
        var pass = Assert.Single(gpu.LastFrame);
        Assert.Same(target, pass.Pass.Target);
        Assert.Equal("Copy", Assert.Single(pass.Items).Material.Shader.Name);
        gpu.Present();
        Assert.Empty(gpu.LastFrame);
    });

    static byte[] Read(IGpu gpu, Texture texture, Box area)
    {
        // Mask and grey textures have fewer than four bytes per pixel, so the size depends on the
        // texture.
        byte[] pixels = new byte[area.Width * area.Height * texture.BytesPerPixel];
        gpu.Read(texture, area, pixels);
        return pixels;
    }

    /// <summary>
    /// Runs the test twice, so it must not keep state between the runs or expect a certain number
    /// of existing textures.
    /// </summary>
    static void WithEachGpu(Action<IGpu> test)
    {
        EngineThread.Run(() =>
        {
            Screen.Open(new ScriptedWindow(64, 64, new NullGpu()));
            test(Screen.Gpu);
        });
        // Follows the first run instead of being nested in it, because EngineThread.Run waits for
        // its own work and would never return if called on the engine thread.
        PictureCheck.Offscreen(64, 64, () => test(Screen.Gpu));
    }
}
