using Engine.Graphics;

namespace Engine.Display;

public enum CursorShape : byte
{
    Arrow,
    Hand,
    Text,
}

/// <summary>A window that can be drawn to and provides input.</summary>
public interface IWindow : IDisposable
{
    IGpu Gpu { get; }

    /// <summary>In pixels.</summary>
    int Width { get; }

    int Height { get; }

    bool FullScreen { get; set; }

    bool Maximized { get; set; }

    /// <summary>The size in pixels that the window returns to when it is neither maximized nor in full-screen mode.</summary>
    (int Width, int Height) RestoredSize { get; }

    /// <summary>
    /// The maximum vertical resolution in full-screen mode, or 0 for no limit. The image is enlarged, which helps slow
    /// machines with large screens.
    /// </summary>
    int FullScreenLines { get; set; }

    /// <summary>Whether the window is minimized and doesn't have to be drawn.</summary>
    bool Minimized { get; }

    string Clipboard { get; set; }

    CursorShape Cursor { get; set; }

    /// <summary>
    /// Sets the size in pixels, and centers the window. It is then no longer maximized. In full-screen mode, the size applies after
    /// leaving that mode.
    /// </summary>
    void SetSize(int width, int height);

    /// <summary>Whether a window with this size in pixels fits on the display.</summary>
    bool HasRoom(int width, int height);

    /// <summary>Adds the input since the last call.</summary>
    void Pump(List<InputEvent> into);

    /// <summary>
    /// Enables or disables text input. While it is disabled, no <see cref="InputKind.Text"/> events are sent.
    /// </summary>
    /// <param name="area">The area of the text field, next to which the input method opens its window.</param>
    void SetTextInput(bool on, Box area = default);
}
