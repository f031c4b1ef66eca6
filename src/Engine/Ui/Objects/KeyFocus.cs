using System.Numerics;
using Engine.Display;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Ui;

/// <summary>
/// Lets keys do what the pointer does: Tab and the arrows go from one button or field to the next, Enter and Space click.
/// They begin by themselves in popups and modal windows; elsewhere the arrows walk, until something there has the focus.
/// </summary>
static class KeyFocus
{
    /// <summary>How much further something seems that lies aside of the way.</summary>
    const float Aside = 3;

    static readonly List<GObject> stops = [];

    static GObject? Focused => Stage.Instance.Focus as GObject;

    /// <summary>A key went down that nobody else has used.</summary>
    public static void Hear(in RawInput input)
    {
        if (Focused is GButton button && input.Key is (Key.Enter or Key.Space))
        {
            // Held down it clicks once.
            if (input.Clicks == 0)
                button.FireClick();
            return;
        }
        var way = input.Key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => -Vector2.UnitY,
            Key.Down => Vector2.UnitY,
            _ => Vector2.Zero,
        };
        if ((way == Vector2.Zero && input.Key != Key.Tab) || GRoot.Instance.FindKeyScope(Focused) is not { } scope)
            return;
        stops.Clear();
        Collect(scope);
        var next = way == Vector2.Zero
            ? After(Focused, input.Modifiers.HasFlag(Modifiers.Shift) ? -1 : 1)
            : Focused == null ? stops.FirstOrDefault() : Beside(Focused, way);
        stops.Clear();
        next?.TakeFocus();
    }

    /// <summary>Who clicks goes on with the pointer, and the keys belong to the game again.</summary>
    public static void Pressed(EventDispatcher? target)
    {
        if (Focused is not { } focused)
            return;
        GObject window = focused;
        while (window.Parent is { } above and not GRoot)
            window = above;
        if (focused is GButton || !GRoot.IsWithin(target, window))
            Stage.Instance.Focus = null;
    }

    static GObject? After(GObject? from, int step)
    {
        if (stops.Count == 0)
            return null;
        int index = from == null ? -1 : stops.IndexOf(from);
        return index < 0 ? stops[step > 0 ? 0 : ^1] : stops[(index + step + stops.Count) % stops.Count];
    }

    static GObject? Beside(GObject from, Vector2 way)
    {
        if (from.Parent is GList { IsVirtual: true } list && list.ItemBeside(from, way) is { } item)
            return item;
        var start = AreaOf(from);
        GObject? nearest = null;
        float least = float.MaxValue;
        foreach (var stop in stops)
        {
            var area = AreaOf(stop);
            var between = Between(start, area);
            float ahead = Vector2.Dot(area.Position + area.Size / 2 - start.Position - start.Size / 2, way);
            float far = Vector2.Dot(between, Vector2.Abs(way)) + Vector2.Dot(between, Vector2.One - Vector2.Abs(way)) * Aside;
            if (stop == from || ahead < 1 || far + ahead / 100 >= least)
                continue;
            (nearest, least) = (stop, far + ahead / 100);
        }
        return nearest;
    }

    static Rect AreaOf(GObject of) => new Rect(0, 0, of.Width, of.Height).Transform(of.DisplayObject.ToScreen());

    /// <summary>The gap between two areas; none where one lies beside the other.</summary>
    static Vector2 Between(Rect a, Rect b) => Vector2.Max(
        Vector2.Zero, Vector2.Max(b.Position - a.Position - a.Size, a.Position - b.Position - b.Size));

    static void Collect(GObject within)
    {
        if (within is not { Shown: true, Touchable: true, Grayed: false })
            return;

        // Escape closes windows.
        if (within is GTextInput { Editable: true } || (within is GButton && within.Name != "closeButton"))
            stops.Add(within);
        if (within is not GComponent component)
            return;
        for (int i = 0; i < component.ChildCount; i++)
            Collect(component.GetChildAt(i));
    }
}
