using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Engine.Display;

/// <summary>The window that the program shows itself in. Until one is opened it is one that nobody sees.</summary>
[ForScripts]
public static class Screen
{
    static readonly List<InputEvent> pumped = [];
    static readonly List<InputEvent> releases = [];
    static readonly List<InputEvent> events = [];
    static Action<Picture>? photographer;

    public static IWindow Window { get; private set; } = Unseen();

    public static IGpu Gpu => Window.Gpu;

    /// <summary>In pixels; stays the same during a frame.</summary>
    public static int Width { get; private set; } = Window.Width;

    public static int Height { get; private set; } = Window.Height;

    public static Box Area => new(0, 0, Width, Height);

    public static bool FullScreen { get => Window.FullScreen; set => Window.FullScreen = value; }

    public static int FullScreenLines { get => Window.FullScreenLines; set => Window.FullScreenLines = value; }

    /// <summary>Frames a second.</summary>
    public static int TargetFrameRate { get; set; } = 60;

    /// <summary>What the player did since the last frame, in its order.</summary>
    public static ReadOnlySpan<InputEvent> Events => CollectionsMarshal.AsSpan(events);

    [System.Runtime.InteropServices.DllImport("libc")]
    static extern int mallopt(int parameter, int value);

    /// <summary>Else what pictures and music took for a moment stays with the program.</summary>
    static void GiveMemoryBack()
    {
        const int trimThreshold = -1;
        const int mapThreshold = -3;
        if (OperatingSystem.IsLinux())
            _ = mallopt(trimThreshold, 1 << 17) + mallopt(mapThreshold, 1 << 17);
    }

    /// <summary>Makes this window the program's, and closes the one before.</summary>
    public static void Open(IWindow window)
    {
        GiveMemoryBack();
        ReleaseAll();
        Touches.Forget();
        events.Clear();
        Window.Dispose();
        Window = window;
        (Width, Height) = (window.Width, window.Height);
    }

    public static void Close() => Open(Unseen());

    /// <summary>Changes the window's size, in pixels.</summary>
    public static void SetSize(int width, int height) => Window.SetSize(width, height);

    /// <summary>Whether a window of that size, in pixels, fits on the display.</summary>
    public static bool HasRoom(int width, int height) => Window.HasRoom(width, height);

    /// <summary>Gives a picture of this frame, or of the next one, once it is drawn.</summary>
    public static void Photograph(Action<Picture> taken) => photographer += taken;

    /// <summary>Called by the frame loop alone, as is <see cref="Present"/>.</summary>
    internal static void ReadEvents()
    {
        pumped.Clear();
        events.Clear();
        Window.Pump(pumped);
        (Width, Height) = (Window.Width, Window.Height);
        Keys.BeginFrame();
        foreach (var input in pumped)
        {
            // What is let go while another window has the focus is never told.
            if (input.Kind == InputKind.FocusLost)
                ReleaseAll();
            Hear(input);
        }
        Touches.Update();
    }

    internal static void Present()
    {
        if (photographer != null)
        {
            var taken = photographer;
            photographer = null;
            taken(Picture.Read(Gpu, null, Area));
        }
        Gpu.Present();
    }

    static void ReleaseAll()
    {
        releases.Clear();
        Keys.Release(releases);
        Pointer.Release(releases);
        foreach (var release in releases)
            Hear(release);
    }

    static void Hear(InputEvent input)
    {
        Keys.Hear(input);
        Pointer.Hear(input);
        Touches.Hear(input);
        events.Add(input with { Modifiers = Keys.Modifiers });
    }

    static ScriptedWindow Unseen() => new(1280, 720, new NullGpu { Keep = false });
}
