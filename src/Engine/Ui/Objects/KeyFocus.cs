using System.Numerics;
using Engine.Display;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Ui;

/// <summary>
/// Moves the focus between buttons and text fields with Tab and the arrow keys, and clicks buttons with Enter and Space.
/// Popups and modal windows always allow this. In other windows, an object must already have the focus, because the arrow
/// keys otherwise move the player's character.
/// </summary>
static class KeyFocus
{
    /// <summary>The weight of sideways distance when the nearest object in a direction is searched.</summary>
    const float SidewaysWeight = 3;

    static readonly List<GObject> candidates = [];

    static GObject? Focused => Stage.Instance.Focus as GObject;

    /// <summary>Handles a key that the focused object didn't use.</summary>
    public static void Handle(in RawInput input)
    {
        if (Focused is GButton button && input.Key is (Key.Enter or Key.Space))
        {
            // Don't repeat the click while the key is held down. Clicks is 0 only when the key is first pressed.
            if (input.Clicks == 0 && button.Enabled)
                button.FireClick();
            return;
        }
        var direction = input.Key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => -Vector2.UnitY,
            Key.Down => Vector2.UnitY,
            _ => Vector2.Zero,
        };

        // A key that was already held down when a window opened still moves the player's character.
        if ((direction == Vector2.Zero && input.Key != Key.Tab) || (Focused == null && input.Clicks > 0)
            || GRoot.Instance.FindKeyScope(Focused) is not { } scope)
            return;
        candidates.Clear();
        Collect(scope);
        var next = direction == Vector2.Zero
            ? GetNext(Focused, input.Modifiers.HasFlag(Modifiers.Shift) ? -1 : 1)
            : Focused == null ? candidates.FirstOrDefault() : FindNearest(Focused, direction);
        candidates.Clear();
        next?.FocusByKey();
    }

    /// <summary>Removes the focus from buttons when the player clicks, so that the keys control the game again.</summary>
    public static void PointerPressed(EventDispatcher? target)
    {
        if (Focused is not { } focused)
            return;
        GObject window = focused;
        while (window.Parent is { } parent and not GRoot)
            window = parent;
        if (focused is GButton || !GRoot.IsWithin(target, window))
            Stage.Instance.Focus = null;
    }

    static GObject? GetNext(GObject? from, int step)
    {
        if (candidates.Count == 0)
            return null;
        int index = from == null ? -1 : candidates.IndexOf(from);
        return index < 0 ? candidates[step > 0 ? 0 : ^1] : candidates[(index + step + candidates.Count) % candidates.Count];
    }

    static GObject? FindNearest(GObject from, Vector2 direction)
    {
        if (from.Parent is GList { IsVirtual: true } list && list.GetNextItem(from, direction) is { } item)
            return item;
        var start = GetArea(from);
        GObject? nearest = null;
        float minDistance = float.MaxValue;
        foreach (var candidate in candidates)
        {
            var area = GetArea(candidate);
            var gap = GetGap(start, area);
            float forward = Vector2.Dot(area.Position + area.Size / 2 - start.Position - start.Size / 2, direction);
            float distance = Vector2.Dot(gap, Vector2.Abs(direction))
                + Vector2.Dot(gap, Vector2.One - Vector2.Abs(direction)) * SidewaysWeight;
            // At the same distance, the object with the nearer centre is chosen.
            if (candidate == from || forward < 1 || distance + forward / 100 >= minDistance)
                continue;
            (nearest, minDistance) = (candidate, distance + forward / 100);
        }
        return nearest;
    }

    static Rect GetArea(GObject target) =>
        new Rect(0, 0, target.Width, target.Height).Transform(target.DisplayObject.ToScreen());

    /// <summary>The distance between two areas on each axis, or 0 where they overlap.</summary>
    static Vector2 GetGap(Rect a, Rect b) => Vector2.Max(
        Vector2.Zero, Vector2.Max(b.Position - a.Position - a.Size, a.Position - b.Position - b.Size));

    static void Collect(GObject within)
    {
        if (within is not { Shown: true, Touchable: true, Grayed: false })
            return;

        // Skip close buttons: Escape closes windows.
        if (within is GTextInput { Editable: true } || (within is GButton && within.Name != "closeButton"))
            candidates.Add(within);
        if (within is not GComponent component)
            return;
        for (int i = 0; i < component.ChildCount; i++)
            Collect(component.GetChildAt(i));
    }
}
