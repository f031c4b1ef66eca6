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

    public static Modifiers Modifiers =>
        Any(Key.LeftShift, Key.RightShift, Modifiers.Shift) | Any(Key.LeftControl, Key.RightControl, Modifiers.Control)
        | Any(Key.LeftAlt, Key.RightAlt, Modifiers.Alt) | Any(Key.LeftMeta, Key.RightMeta, Modifiers.Meta);

    public static bool IsAnyHeld => held.HasAnySet();

    public static bool IsHeld(Key key) => held[(int)key];

    /// <summary>Also true for a key that was let go in the same frame; repeats don't count.</summary>
    public static bool WentDown(Key key) => down[(int)key];

    public static bool WentUp(Key key) => up[(int)key];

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

    static Modifiers Any(Key left, Key right, Modifiers result) => IsHeld(left) || IsHeld(right) ? result : Modifiers.None;
}
