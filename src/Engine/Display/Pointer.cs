using System.Numerics;

namespace Engine.Display;

/// <summary>The state of the mouse.</summary>
[ForScripts]
public static class Pointer
{
    /// <summary>A bit for each button that is held down.</summary>
    static uint held;

    /// <summary>In pixels from the top left.</summary>
    public static Vector2 Position { get; private set; }

    /// <param name="button">1 is the left button, and 3 the right one.</param>
    public static bool IsHeld(int button) => (held >> button & 1) != 0;

    internal static void Handle(in InputEvent input)
    {
        if (input.Kind is not (InputKind.PointerMove or InputKind.PointerDown or InputKind.PointerUp))
            return;
        Position = new Vector2(input.X, input.Y);
        if (input.Kind == InputKind.PointerDown)
            held |= 1u << input.Code;
        else if (input.Kind == InputKind.PointerUp)
            held &= ~(1u << input.Code);
    }

    /// <summary>Adds release events for all pressed buttons.</summary>
    internal static void Release(List<InputEvent> into)
    {
        for (int button = 1; held >> button != 0; button++)
        {
            if (IsHeld(button))
                into.Add(new InputEvent(InputKind.PointerUp, Position.X, Position.Y, button));
        }
    }
}
