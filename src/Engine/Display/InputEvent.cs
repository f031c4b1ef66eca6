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

    /// <summary>Letters that an input method is still composing; none when it is done.</summary>
    Composing,

    FocusGained,
    FocusLost,
}

[Flags]
public enum Modifiers : byte
{
    None = 0,
    Shift = 1,
    Control = 2,
    Alt = 4,
    Meta = 8,
}

/// <summary>One thing the player or the system did to the window.</summary>
/// <param name="X">Pixels from the left; for the wheel its turn to the right.</param>
/// <param name="Y">Pixels from the top; for the wheel its turn away from the player.</param>
/// <param name="Code">Mouse button from 1, or the <see cref="Key"/>; while composing the letter before the cursor.</param>
/// <param name="Clicks">How many clicks in a row this one makes; for keys 1 when it repeats.</param>
/// <param name="Text">
/// Letters; for keys the one that they write, if nobody wanted letters yet when the frame began. Then none come by themselves.
/// </param>
public readonly record struct InputEvent(
    InputKind Kind, float X = 0, float Y = 0, int Code = 0, int Clicks = 0, string? Text = null)
{
    /// <summary>What was held at that moment, which may be over when the frame is.</summary>
    public Modifiers Modifiers { get; init; }

    public Key Key => (Key)Code;
}
