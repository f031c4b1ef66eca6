using System.Collections;

namespace Engine.Display;

/// <summary>What the keyboard does in this frame.</summary>
[ForScripts]
public static class Keys
{
    const int Count = 512;

    static readonly BitArray held = new(Count);
    static readonly BitArray down = new(Count);
    static readonly BitArray up = new(Count);

    /// <summary>Held or hit for a window, which has them to itself until they are pressed again.</summary>
    static readonly BitArray taken = new(Count);

    public static Modifiers Modifiers =>
        Any(Key.LeftShift, Key.RightShift, Modifiers.Shift) | Any(Key.LeftControl, Key.RightControl, Modifiers.Control)
        | Any(Key.LeftAlt, Key.RightAlt, Modifiers.Alt) | Any(Key.LeftMeta, Key.RightMeta, Modifiers.Meta);

    public static bool IsAnyHeld => held.HasAnySet();

    public static bool IsHeld(Key key) => held[(int)key] && !taken[(int)key];

    /// <summary>Also true for a key that was let go in the same frame; repeats don't count.</summary>
    public static bool WentDown(Key key) => down[(int)key] && !taken[(int)key];

    public static bool WentUp(Key key) => up[(int)key] && !taken[(int)key];

    /// <summary>Whoever writes doesn't walk, though the slow frame that brings a letter also ends the writing.</summary>
    internal static void Take(Key key)
    {
        if ((int)key is > 0 and < Count)
            taken[(int)key] = true;
    }

    internal static void BeginFrame()
    {
        down.SetAll(false);
        up.SetAll(false);
    }

    internal static void Hear(in InputEvent input)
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

    /// <summary>Adds the release of every held key.</summary>
    internal static void Release(List<InputEvent> into)
    {
        for (int key = 0; key < Count; key++)
        {
            if (held[key])
                into.Add(new InputEvent(InputKind.KeyUp, Code: key));
        }
    }

    static Modifiers Any(Key left, Key right, Modifiers result) => held[(int)left] || held[(int)right] ? result : Modifiers.None;
}
