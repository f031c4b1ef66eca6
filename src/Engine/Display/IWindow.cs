using Engine.Graphics;

namespace Engine.Display;

public enum InputKind : byte
{
    Quit,
    Resize,
    PointerMove,
    PointerDown,
    PointerUp,
    Wheel,
    KeyDown,
    KeyUp,

    /// <summary>Letters typed.</summary>
    Text,

    /// <summary>Letters that an input method is still composing.</summary>
    Composing,

    FocusGained,
    FocusLost,
}

/// <summary>One thing the player or the system did to the window.</summary>
/// <param name="X">Pixels from the left; for the wheel its turn to the right.</param>
/// <param name="Y">Pixels from the top; for the wheel its turn away from the player.</param>
/// <param name="Code">Mouse button from 1, or the <see cref="Key"/>.</param>
/// <param name="Clicks">How many clicks in a row this one makes; for keys 1 when it repeats.</param>
public readonly record struct InputEvent(
    InputKind Kind, float X = 0, float Y = 0, int Code = 0, int Clicks = 0, string? Text = null);

/// <summary>The window with its drawing surface and its input.</summary>
public interface IWindow : IDisposable
{
    IGpu Gpu { get; }

    /// <summary>In pixels.</summary>
    int Width { get; }

    int Height { get; }

    string Clipboard { get; set; }

    /// <summary>Adds what happened since the last call.</summary>
    void Pump(List<InputEvent> into);

    /// <summary>Typed letters arrive only while this is on.</summary>
    /// <param name="area">Where the text is, for the input method's window.</param>
    void SetTextInput(bool on, Box area = default);
}
