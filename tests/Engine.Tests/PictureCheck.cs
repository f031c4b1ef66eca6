using Engine.Display;
using Engine.Graphics;
using Scenes;

namespace Engine.Tests;

/// <summary>
/// Draws a test scene off-screen and compares it with a stored image. After a failure, the new image and the difference are
/// in artifacts/pictures. If the new image is correct, run the test again with STORE_PICTURES=1.
/// </summary>
public static class PictureCheck
{
    // Processors and drivers round colours differently, and draw some pixels at edges differently.
    const int ColorTolerance = 16;
    const double WrongPixelsAllowed = 0.002;

    public static string Repository { get; } = FindRepository();

    /// <summary>This file belongs to several test projects. Each has its own images.</summary>
    static readonly string project = typeof(PictureCheck).Assembly.GetName().Name!;

    /// <summary>
    /// Runs the test with an off-screen window on the engine's thread. Skips the test if OpenGL isn't available.
    /// </summary>
    public static void Offscreen(int width, int height, Action test) => EngineThread.Run(() =>
    {
        try
        {
            var canvas = SdlWindow.OpenOffscreen(width, height);
            Screen.Open(new ScriptedWindow(canvas, new FrameSkippingGpu(canvas.Gpu)));
        }
        catch (DisplayException e)
        {
            Assert.Skip(e.Message);
        }
        Clock.Source = new ManualTime(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));
        Dice.Seed(1);
        test();
    });

    /// <param name="frames">The number of frames before the image is taken. Each takes 1/60 second.</param>
    /// <param name="simulateInput">Simulates input after the first frame.</param>
    /// <param name="picture">The name of the stored image, if it differs from the scene's name.</param>
    public static void Scene(
        string name, int frames = 2, int width = 640, int height = 360,
        Action<ScriptedWindow>? simulateInput = null, string? picture = null) =>
        Scene(TestScene.All[name], frames, width, height, simulateInput, picture);

    public static void Scene(
        TestScene scene, int frames = 2, int width = 640, int height = 360,
        Action<ScriptedWindow>? simulateInput = null, string? picture = null) =>
        Offscreen(width, height, () =>
        {
            scene.Open();
            try
            {
                Compare(TakePicture(frames, simulateInput), picture ?? scene.Name);
            }
            finally
            {
                scene.Close();
            }
        });

    public static Picture TakePicture(int frames = 1, Action<ScriptedWindow>? simulateInput = null)
    {
        Picture? taken = null;
        for (int i = 1; i <= frames; i++)
        {
            if (i == frames)
            {
                ((FrameSkippingGpu)Screen.Gpu).DrawsWindow = true;
                Screen.TakeScreenshot(picture => taken = picture);
            }
            GameLoop.Step();
            if (i == 1)
                simulateInput?.Invoke((ScriptedWindow)Screen.Window);
        }
        ((FrameSkippingGpu)Screen.Gpu).DrawsWindow = false;
        return taken!;
    }

    public static void Compare(Picture actual, string name)
    {
        string output = Path.Combine(Repository, "artifacts", "pictures");
        string pictures = Path.Combine(Repository, "tests", project, "Pictures");
        string stored = Path.Combine(pictures, name + ".png");
        var expected = File.Exists(stored) ? Picture.Decode(File.ReadAllBytes(stored), stored) : null;
        bool store = Environment.GetEnvironmentVariable("STORE_PICTURES") == "1";
        string problem = "there is no stored image to compare with";
        if (expected != null)
        {
            double wrong = FindDifference(expected, actual, out var difference);
            if (wrong <= (store ? 0 : WrongPixelsAllowed))
                return;
            Save(output, difference, name + ".difference");
            problem = $"{wrong:P1} of its pixels differ from the stored image";
        }
        if (store)
            Save(pictures, actual, name);
        else
            Assert.Fail($"Picture {Save(output, actual, name)}: {problem}");
    }

    static string Save(string folder, Picture picture, string name)
    {
        Directory.CreateDirectory(folder);
        string file = Path.Combine(folder, name + ".png");
        File.WriteAllBytes(file, picture.ToPng());
        return file;
    }

    static string FindRepository()
    {
        string? folder = AppContext.BaseDirectory;
        while (folder != null && !File.Exists(Path.Combine(folder, "Tovrin.slnx")))
            folder = Path.GetDirectoryName(folder);
        return folder ?? throw new DirectoryNotFoundException("The tests don't run within the repository");
    }

    /// <summary>Returns the fraction of wrong pixels, and an image that marks them red.</summary>
    static double FindDifference(Picture expected, Picture actual, out Picture difference)
    {
        difference = new Picture(actual.Width, actual.Height, (byte[])actual.Pixels.Clone());
        if (expected.Width != actual.Width || expected.Height != actual.Height)
            return 1;
        int wrong = 0;
        for (int i = 0; i < actual.Pixels.Length; i += 4)
        {
            bool same = true;
            for (int part = i; part < i + 4; part++)
            {
                same &= Math.Abs(expected.Pixels[part] - actual.Pixels[part]) <= ColorTolerance;

                // Correct pixels become pale, so that the red ones are easy to locate.
                difference.Pixels[part] = part == i + 3 ? (byte)255 : (byte)(192 + actual.Pixels[part] / 4);
            }
            if (same)
                continue;
            wrong++;
            (difference.Pixels[i], difference.Pixels[i + 1], difference.Pixels[i + 2]) = (220, 0, 0);
        }
        return (double)wrong / (actual.Width * actual.Height);
    }
}

/// <summary>
/// Draws the window only when a test needs its image. Without a graphics card, drawing takes most of the time.
/// </summary>
sealed class FrameSkippingGpu(IGpu gpu) : IGpu
{
    public bool DrawsWindow { get; set; }

    public ShaderValues Globals => gpu.Globals;

    public TargetPool Targets => gpu.Targets;

    public bool Closed => gpu.Closed;

    public int TextureCount => gpu.TextureCount;

    public long TextureBytes => gpu.TextureBytes;

    public int DrawCalls => gpu.DrawCalls;

    public Texture CreateTexture(int width, int height, TextureKind kind, TextureWrap wrap, bool smooth, ReadOnlySpan<byte> pixels) =>
        gpu.CreateTexture(width, height, kind, wrap, smooth, pixels);

    public void Write(Texture texture, Box area, ReadOnlySpan<byte> pixels) => gpu.Write(texture, area, pixels);

    public void Read(Texture? texture, Box area, Span<byte> pixels) => gpu.Read(texture, area, pixels);

    public bool Prepare(Shader shader) => gpu.Prepare(shader);

    public void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items)
    {
        if (DrawsWindow || pass.Target != null)
            gpu.Draw(pass, items);
    }

    public void Present() => gpu.Present();

    public void Dispose() => gpu.Dispose();
}
