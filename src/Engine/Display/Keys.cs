using System.Collections;

namespace Engine.Display;

/// <summary>The state of the keyboard in the current frame.</summary>
[ForScripts]
public static class Keys
{
    const int Count = 512;

    static readonly BitArray held = new(Count);
    static readonly BitArray down = new(Count);
    static readonly BitArray up = new(Count);

    /// <summary>Keys that were used by the UI. They are ignored by the scene until they are pressed again.</summary>
    static readonly BitArray taken = new(Count);

    public static Modifiers Modifiers =>
        GetModifier(Key.LeftShift, Key.RightShift, Modifiers.Shift) | GetModifier(Key.LeftControl, Key.RightControl, Modifiers.Control)
        | GetModifier(Key.LeftAlt, Key.RightAlt, Modifiers.Alt) | GetModifier(Key.LeftMeta, Key.RightMeta, Modifiers.Meta);

    public static bool IsAnyHeld => held.HasAnySet();

    public static bool IsHeld(Key key) => held[(int)key] && !taken[(int)key];

    /// <summary>
    /// Whether the key was pressed in this frame, even if it was also released. Repeated events don't count.
    /// </summary>
    public static bool WentDown(Key key) => down[(int)key] && !taken[(int)key];

    public static bool WentUp(Key key) => up[(int)key] && !taken[(int)key];

    /// <summary>
    /// Marks a key as used by a text. Otherwise, the player's character could start to walk if the text field closes in the same frame or
    /// has just disappeared.
    /// </summary>
    public static void Take(Key key)
    {
        if ((int)key is > 0 and < Count)
            taken[(int)key] = true;
    }

    internal static void BeginFrame()
    {
        down.SetAll(false);
        up.SetAll(false);
    }

    internal static void Handle(in InputEvent input)
    {
        if (input.Code is <= 0 or >= Count)
            return;
        if (input.Kind == InputKind.KeyDown)
        {
            taken[input.Code] &= held[input.Code];
            down[input.Code] |= !held[input.Code];
            held[input.Code] = true;
        }
        else if (input.Kind == InputKind.KeyUp)
        {
            up[input.Code] |= held[input.Code];
            held[input.Code] = false;
        }
    }

    /// <summary>Adds release events for all pressed keys.</summary>
    internal static void Release(List<InputEvent> into)
    {
        for (int key = 0; key < Count; key++)
        {
            if (held[key])
                into.Add(new InputEvent(InputKind.KeyUp, Code: key));
        }
    }

    static Modifiers GetModifier(Key left, Key right, Modifiers result) => held[(int)left] || held[(int)right] ? result : Modifiers.None;
}
