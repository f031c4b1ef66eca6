/*
 * Runs a desktop window through SDL, draws into it with OpenGL and turns SDL's events into the
 * engine's input. The constructor starts SDL's video system, then creates window, context and GPU,
 * and Dispose releases them in reverse. Callers work in pixels, but SDL sizes windows and reports
 * the mouse in desktop units, so values are converted by a density in both directions. Pump drives
 * each frame: it empties SDL's queue, translates the events and then lets UpdateSize refresh the
 * sizes and the GPU. In full screen, the picture can have fewer lines than the window, and pointer
 * positions follow the picture.
 */
using System.Text;
using Engine.Graphics;
using Engine.Graphics.OpenGl;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine.Display;

/// <summary>A desktop window with OpenGL.</summary>
public sealed unsafe class SdlWindow : IWindow
{
    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    readonly GlGpu gpu;
    /// <summary>
    /// Filled on first use and indexed by the shape's number, so the values of CursorShape must
    /// count up from 0 without gaps.
    /// </summary>
    readonly SDL_Cursor*[] cursors = new SDL_Cursor*[Enum.GetValues<CursorShape>().Length];
    CursorShape cursor;
    /// <summary>
    /// The display scale that the window's size was last adapted to. UpdateScale resizes by the
    /// ratio of the new scale to this one.
    /// </summary>
    float scale = 1;

    /// <param name="width">The size for displays with normal density. It is multiplied by the display's scale.</param>
    /// <exception cref="DisplayException">There is no display, or it doesn't support OpenGL 3.3.</exception>
    public SdlWindow(string title, int width, int height)
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new DisplayException("No display was found", SDL_GetError());

        // With SDL's default of 32 pixels, clicks on two neighbouring buttons would count as a double-click.
        SDL_SetHint(SDL_HINT_MOUSE_DOUBLE_CLICK_RADIUS, "8"u8);
        // These attributes must be set before the window is created, because SDL chooses the
        // window's pixel format from them.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        var flags = SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE
            | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        // SDL returns 0 if the scale is unknown, and then 1 remains. With a scale of 1.5, a
        // requested width of 1280 becomes 1920.
        if (SDL_GetDisplayContentScale(SDL_GetPrimaryDisplay()) is > 0 and var display)
            scale = display;
        window = SDL_CreateWindow(title, (int)(width * scale), (int)(height * scale), flags);
        context = window == null ? null : SDL_GL_CreateContext(window);
        if (context == null)
        {
            // Read before the cleanup, whose SDL calls could replace the message.
            string? error = SDL_GetError();
            if (window != null)
                SDL_DestroyWindow(window);
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
            throw new DisplayException("OpenGL 3.3 isn't available", error);
        }
        SDL_GL_SetSwapInterval(1);
        // Needs the context to be current, which SDL_GL_CreateContext has ensured.
        gpu = new GlGpu(GL.GetApi(name => SDL_GL_GetProcAddress(name)), () => SDL_GL_SwapWindow(window));
        // Must follow the creation of the GPU, which is resized in there.
        UpdateSize();
    }

    public IGpu Gpu => gpu;

    public int Width { get; private set; }

    public int Height { get; private set; }

    public bool FullScreen
    {
        get => Has(SDL_WindowFlags.SDL_WINDOW_FULLSCREEN);
        set
        {
            SDL_SetWindowFullscreen(window, value);
            // Some systems change the state later. Waiting lets the flags show the new state,
            // while Width and Height only follow with the next UpdateSize.
            SDL_SyncWindow(window);
        }
    }

    public bool Maximized
    {
        get => Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED);
        set
        {
            if (value)
                SDL_MaximizeWindow(window);
            else
                SDL_RestoreWindow(window);
            SDL_SyncWindow(window);
        }
    }

    /// <summary>
    /// Keeps its value in full screen and while maximized, so it tells which size the window
    /// returns to.
    /// </summary>
    public (int Width, int Height) RestoredSize { get; private set; }

    /// <summary>
    /// The upper limit for Height in full screen. With 0 or less, the picture has the window's full
    /// resolution. A change takes effect with the next UpdateSize.
    /// </summary>
    public int FullScreenLines { get; set; }

    public bool Minimized => Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED);

    public string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public CursorShape Cursor
    {
        get => cursor;
        set
        {
            if (value == cursor)
                return;
            cursor = value;
            // A reference to the array's element, so that the assignment below also stores the new
            // cursor for later use.
            ref var systemCursor = ref cursors[(int)value];
            if (systemCursor == null)
            {
                systemCursor = SDL_CreateSystemCursor(value switch
                {
                    CursorShape.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                    CursorShape.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                    _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
                });
            }
            SDL_SetCursor(systemCursor);
        }
    }

    /// <summary>The number of pixels per unit of the desktop.</summary>
    float Density
    {
        get
        {
            int height;
            SDL_GetWindowSize(window, null, &height);
            return (float)Height / height;
        }
    }

    /// <summary>Opens a window in memory. This needs Mesa's EGL, but no display.</summary>
    /// <exception cref="DisplayException">OpenGL 3.3 isn't available.</exception>
    public static SdlWindow OpenOffscreen(int width, int height)
    {
        // SDL reads this hint when its video system starts, so it must be set before the
        // constructor runs. The priority beats an environment variable.
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, "offscreen"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
        try
        {
            return new SdlWindow("", width, height);
        }
        finally
        {
            // Also runs if the constructor throws, so that later windows get the usual driver.
            SDL_ResetHint(SDL_HINT_VIDEO_DRIVER);
        }
    }

    public void SetSize(int width, int height)
    {
        // Maximized windows can't be resized.
        if (Maximized)
            Maximized = false;
        RestoredSize = (width, height);
        Resize(width, height);

        // A larger window could reach beyond the edge of the display.
        SDL_SetWindowPosition(window, (int)SDL_WINDOWPOS_CENTERED, (int)SDL_WINDOWPOS_CENTERED);
    }

    public bool HasRoom(int width, int height)
    {
        // SDL gives the display's bounds in desktop units. With a density of 2, a display of 1440
        // x 900 units has room for 2880 x 1800 pixels. If the bounds are unknown, the size counts
        // as fitting.
        float density = SDL_GetWindowPixelDensity(window);
        SDL_Rect display;
        return !SDL_GetDisplayBounds(SDL_GetDisplayForWindow(window), &display)
            || width <= display.w * density && height <= display.h * density;
    }

    public void Pump(List<InputEvent> into)
    {
        float density = Density;
        // During text input, SDL sends separate events with the text. Otherwise, Pump itself adds
        // the character to each KeyDown.
        bool textInputActive = SDL_TextInputActive(window);
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            if (e.Type == SDL_EventType.SDL_EVENT_LOW_MEMORY)
                LowMemory.Report();
            else if (e.Type == SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED)
                UpdateScale();
            else if (Translate(e, density) is { } input)
                into.Add(textInputActive || input.Kind != InputKind.KeyDown
                    ? input
                    : input with { Text = GetCharacter(e.key) });
        }
        // Comes after the loop, so that the frame is drawn with the size that the events led to.
        UpdateSize();
    }

    public void SetTextInput(bool on, Box area = default)
    {
        if (!on)
        {
            SDL_StopTextInput(window);
            return;
        }
        float density = Density;
        // SDL expects desktop units, so this reverses the conversion of pointer positions.
        var inputArea = new SDL_Rect
        {
            x = (int)(area.X / density),
            y = (int)(area.Y / density),
            w = (int)(area.Width / density),
            h = (int)(area.Height / density),
        };
        SDL_SetTextInputArea(window, &inputArea, 0);
        if (!SDL_TextInputActive(window))
            SDL_StartTextInput(window);
    }

    public void Dispose()
    {
        // The GPU goes first, while its context still exists.
        gpu.Dispose();
        foreach (var systemCursor in cursors)
            SDL_DestroyCursor(systemCursor);
        SDL_GL_DestroyContext(context);
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }

    /// <summary>
    /// Returns null for events that the engine doesn't use, and Pump drops them. Only pointer
    /// positions are scaled: wheel steps aren't positions, and the new size is already in pixels.
    /// For KeyDown, Clicks is 1 if the key repeats.
    /// </summary>
    static InputEvent? Translate(in SDL_Event e, float density) => e.Type switch
    {
        SDL_EventType.SDL_EVENT_QUIT => new InputEvent(InputKind.Quit),
        SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED =>
            new InputEvent(InputKind.Resize, e.window.data1, e.window.data2),
        SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED => new InputEvent(InputKind.FocusGained),
        SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST => new InputEvent(InputKind.FocusLost),
        SDL_EventType.SDL_EVENT_MOUSE_MOTION =>
            new InputEvent(InputKind.PointerMove, e.motion.x * density, e.motion.y * density),
        SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN => new InputEvent(
            InputKind.PointerDown, e.button.x * density, e.button.y * density, e.button.button, e.button.clicks),
        SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP => new InputEvent(
            InputKind.PointerUp, e.button.x * density, e.button.y * density, e.button.button, e.button.clicks),
        SDL_EventType.SDL_EVENT_MOUSE_WHEEL => new InputEvent(InputKind.Wheel, e.wheel.x, e.wheel.y),
        SDL_EventType.SDL_EVENT_KEY_DOWN =>
            new InputEvent(InputKind.KeyDown, Code: (int)FindKey(e.key), Clicks: e.key.repeat ? 1 : 0)
            {
                Letter = FindLetter((uint)e.key.key),
            },
        SDL_EventType.SDL_EVENT_KEY_UP => new InputEvent(InputKind.KeyUp, Code: (int)FindKey(e.key)),
        SDL_EventType.SDL_EVENT_TEXT_INPUT => new InputEvent(InputKind.Text, Text: e.text.GetText()),
        SDL_EventType.SDL_EVENT_TEXT_EDITING =>
            new InputEvent(InputKind.Composing, Code: e.edit.start, Text: e.edit.GetText()),
        _ => null,
    };

    /// <summary>
    /// Letters and digits depend only on the position, so that the keys for walking are side by side on every keyboard. Players look
    /// for "-" and "=" by their signs, though, and German keyboards have no key for "=", but one for "+".
    /// </summary>
    static Key FindKey(in SDL_KeyboardEvent key) => ((Key)key.scancode, (uint)key.key) switch
    {
        (>= Key.A and <= Key.Digit0 and var position, _) => position,
        (_, '-') => Key.Minus,
        (_, '=' or '+') => Key.Equals,
        var (position, _) => position,
    };

    /// <summary>
    /// Goes by the sign on the player's layout, unlike FindKey. On a French keyboard, the key right
    /// of Tab has the position Q but the letter A. The letters in Key must be consecutive: 'c'
    /// becomes Key.A + 2.
    /// </summary>
    static Key FindLetter(uint sign) => sign is >= 'a' and <= 'z' ? Key.A + (int)(sign - 'a') : Key.None;

    /// <summary>Returns the character of a key, or null if the key repeats or belongs to a command.</summary>
    static string? GetCharacter(in SDL_KeyboardEvent key)
    {
        // The right Alt key is missing here because many layouts type characters with it, such as
        // "@" on German keyboards.
        const SDL_Keymod commands = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_LALT | SDL_Keymod.SDL_KMOD_GUI;
        if (key.repeat || (key.mod & commands) != 0)
            return null;
        // Passing the modifiers makes Shift count, so that Shift and A give "A".
        uint code = (uint)SDL_GetKeyFromScancode(key.scancode, key.mod, false);
        // Arrows and function keys have codes beyond Unicode, and Enter or Backspace give control
        // characters. Both lead to null.
        return Rune.IsValid(code) && !Rune.IsControl(new Rune(code)) ? new Rune(code).ToString() : null;
    }

    /// <summary>
    /// Doesn't use HasFlag, which allocates memory until the method is optimized. This is called in each frame.
    /// </summary>
    bool Has(SDL_WindowFlags flag) => (SDL_GetWindowFlags(window) & flag) != 0;

    /// <summary>
    /// Called when the window was moved to another display, or when the player changed the display's scale.
    /// </summary>
    void UpdateScale()
    {
        float newScale = SDL_GetDisplayContentScale(SDL_GetDisplayForWindow(window));
        if (newScale <= 0 || newScale == scale)
            return;
        // Compared after UpdateSize to find out whether the system has resized the window itself.
        // Resizing again would apply the scale twice.
        var oldSize = (Width, Height);
        UpdateSize();

        // Some systems have already resized the window.
        if (oldSize == (Width, Height) && !FullScreen)
            Resize((int)(Width * newScale / scale), (int)(Height * newScale / scale));
        scale = newScale;
    }

    void Resize(int width, int height)
    {
        // Converts pixels to desktop units: with a density of 2, a width of 2880 becomes 1440.
        float density = SDL_GetWindowPixelDensity(window);
        SDL_SetWindowSize(window, (int)(width / density), (int)(height / density));
    }

    void UpdateSize()
    {
        int width;
        int height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        // Never draws more lines than the window has. The width keeps the window's proportions:
        // 2560 x 1440 with a limit of 1080 lines becomes 1920 x 1080.
        int resolution = FullScreen && FullScreenLines > 0 ? Math.Min(FullScreenLines, height) : height;
        (Width, Height) = ((int)MathF.Round((float)width * resolution / height), resolution);
        gpu.Resize((Width, Height), (width, height));
        if (!FullScreen && !Maximized)
            RestoredSize = (Width, Height);
    }
}

/// <summary>No window could be opened. The message can be shown to the player.</summary>
public sealed class DisplayException(string message, string? systemText) : Exception($"{message} ({systemText})");
