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

    Text,

    /// <summary>The unfinished text of an input method, or an empty string at the end.</summary>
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

/// <summary>An event from the player or the system.</summary>
/// <param name="X">In pixels from the left. For the wheel, the number of steps to the right.</param>
/// <param name="Y">In pixels from the top. For the wheel, the number of steps away from the player.</param>
/// <param name="Code">
/// The mouse button, starting with 1, or the <see cref="Key"/>. For compositions, the caret's position.
/// </param>
/// <param name="Clicks">The number of consecutive clicks. For keys, 0 for the first event, and 1 while the key is held down.</param>
/// <param name="Text">
/// The typed text. For keys, their character if text input was disabled at the start of the frame, because there are no
/// separate text events in that case.
/// </param>
public readonly record struct InputEvent(
    InputKind Kind, float X = 0, float Y = 0, int Code = 0, int Clicks = 0, string? Text = null)
{
    /// <summary>The modifier keys at the time of the event. They may have changed by the end of the frame.</summary>
    public Modifiers Modifiers { get; init; }

    public Key Key => (Key)Code;

    /// <summary>
    /// The key by its letter instead of its position: on German keyboards, Y and Z have changed places. Commands such as Control + Z
    /// depend on the letter.
    /// </summary>
    public Key Letter { get => field == Key.None ? Key : field; init; }
}
