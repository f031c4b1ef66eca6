using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Engine.Display;

/// <summary>The current window of the program. Initially, this is a window in memory.</summary>
[ForScripts]
public static class Screen
{
    static readonly List<InputEvent> newEvents = [];
    static readonly List<InputEvent> releases = [];
    static readonly List<InputEvent> events = [];
    static Action<Picture>? screenshotRequest;

    public static IWindow Window { get; private set; } = CreateMemoryWindow();

    public static IGpu Gpu => Window.Gpu;

    /// <summary>In pixels. Doesn't change during a frame.</summary>
    public static int Width { get; private set; } = Window.Width;

    public static int Height { get; private set; } = Window.Height;

    public static Box Area => new(0, 0, Width, Height);

    public static bool FullScreen { get => Window.FullScreen; set => Window.FullScreen = value; }

    public static int FullScreenLines { get => Window.FullScreenLines; set => Window.FullScreenLines = value; }

    /// <summary>The maximum number of frames per second.</summary>
    public static int TargetFrameRate { get; set; } = 60;

    /// <summary>The input since the last frame.</summary>
    public static ReadOnlySpan<InputEvent> Events => CollectionsMarshal.AsSpan(events);

    [System.Runtime.InteropServices.DllImport("libc")]
    static extern int mallopt(int parameter, int value);

    /// <summary>
    /// Makes the C library return freed memory to the system. Otherwise, the program would keep the memory that it needs
    /// temporarily for images and music.
    /// </summary>
    static void ReturnFreedMemory()
    {
        const int trimThreshold = -1;
        const int mapThreshold = -3;
        if (OperatingSystem.IsLinux())
            _ = mallopt(trimThreshold, 1 << 17) + mallopt(mapThreshold, 1 << 17);
    }

    /// <summary>Closes the current window and uses this one instead.</summary>
    public static void Open(IWindow window)
    {
        ReturnFreedMemory();
        ReleaseAll();
        Touches.Clear();
        events.Clear();
        Window.Dispose();
        Window = window;
        (Width, Height) = (window.Width, window.Height);
    }

    public static void Close() => Open(CreateMemoryWindow());

    /// <summary>Sets the window's size in pixels.</summary>
    public static void SetSize(int width, int height) => Window.SetSize(width, height);

    /// <summary>Whether a window with this size in pixels fits on the display.</summary>
    public static bool HasRoom(int width, int height) => Window.HasRoom(width, height);

    /// <summary>Takes a screenshot of this frame or the next one, after it was drawn.</summary>
    public static void TakeScreenshot(Action<Picture> callback) => screenshotRequest += callback;

    /// <summary>Called once per frame, like <see cref="Present"/>.</summary>
    internal static void ReadEvents()
    {
        newEvents.Clear();
        events.Clear();
        Window.Pump(newEvents);
        (Width, Height) = (Window.Width, Window.Height);
        Keys.BeginFrame();
        foreach (var input in newEvents)
        {
            AddEvent(input);

            // The system doesn't report releases while another window has the focus. These follow the event, so that the UI can
            // cancel a click or drag first.
            if (input.Kind == InputKind.FocusLost)
                ReleaseAll();
        }
        Touches.Update();
    }

    internal static void Present()
    {
        if (screenshotRequest != null)
        {
            var callback = screenshotRequest;
            screenshotRequest = null;
            callback(Picture.Read(Gpu, null, Area));
        }
        Gpu.Present();
    }

    static void ReleaseAll()
    {
        releases.Clear();
        Keys.Release(releases);
        Pointer.Release(releases);
        foreach (var release in releases)
            AddEvent(release);
    }

    static void AddEvent(InputEvent input)
    {
        if (input.Kind is InputKind.KeyDown or InputKind.KeyUp)
            input = input with { Code = FindMainKey(input.Code) };
        Keys.Handle(input);
        Pointer.Handle(input);
        Touches.Handle(input);
        events.Add(input with { Modifiers = Keys.Modifiers });
    }

    /// <summary>
    /// On the number pad, plus, minus and Enter act like the same keys in the main part. On French keyboards, only the number pad has
    /// a minus sign that doesn't share its key with a digit.
    /// </summary>
    static int FindMainKey(int code) => code switch
    {
        86 => (int)Key.Minus,
        87 => (int)Key.Equals,
        88 => (int)Key.Enter,
        _ => code,
    };

    static ScriptedWindow CreateMemoryWindow() => new(1280, 720, new NullGpu { KeepContent = false });
}
