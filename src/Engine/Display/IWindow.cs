using Engine.Graphics;

namespace Engine.Display;

public enum CursorShape : byte
{
    Arrow,
    Hand,
    Text,
}

/// <summary>The window with its drawing surface and its input.</summary>
public interface IWindow : IDisposable
{
    IGpu Gpu { get; }

    /// <summary>In pixels.</summary>
    int Width { get; }

    int Height { get; }

    bool FullScreen { get; set; }

    /// <summary>
    /// While it fills the screen, what is drawn has at most so many lines and is enlarged: slow machines can't fill large ones.
    /// 0 is no limit.
    /// </summary>
    int FullScreenLines { get; set; }

    /// <summary>Nobody sees it, so nothing needs to be drawn.</summary>
    bool Minimized { get; }

    string Clipboard { get; set; }

    CursorShape Cursor { get; set; }

    /// <summary>Makes it so large, in pixels; a window that fills the screen has that size when it no longer does.</summary>
    void SetSize(int width, int height);

    /// <summary>Whether one of that size, in pixels, fits on the display.</summary>
    bool HasRoom(int width, int height);

    /// <summary>Adds what happened since the last call.</summary>
    void Pump(List<InputEvent> into);

    /// <summary>Typed letters arrive only while this is on.</summary>
    /// <param name="area">Where the text is, for the input method's window.</param>
    void SetTextInput(bool on, Box area = default);
}
