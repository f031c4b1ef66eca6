using System.Numerics;

namespace Engine.Ui;

/// <summary>
/// Turns the input of a mouse or finger into events. Works with any objects that can be found by position.
/// </summary>
/// <param name="find">Finds the object at a position in the window.</param>
public sealed class PointerEvents(Func<Vector2, EventDispatcher?> find, InputEvent input)
{
    readonly List<EventDispatcher> monitors = [];
    readonly List<EventDispatcher> notified = [];
    readonly List<EventDispatcher> remainingAncestors = [];
    List<EventDispatcher> hovered = [];
    List<EventDispatcher> previouslyHovered = [];
    EventDispatcher? pressed;
    (GList List, int Index)? pressedRow;
    int pressedButton;
    bool clickCancelled;

    /// <summary>Raised before the events of a press, with the object that will be pressed.</summary>
    public event Action<EventDispatcher?>? Pressing;

    public Vector2 Position { get; private set; }

    /// <summary>The object under the pointer.</summary>
    public EventDispatcher? Target { get; private set; }

    public bool Down { get; private set; }

    /// <summary>The objects that receive all events of this pointer until it is released.</summary>
    public List<EventDispatcher> Monitors => monitors;

    public void AddMonitor(EventDispatcher monitor)
    {
        if (!monitors.Contains(monitor))
            monitors.Add(monitor);
    }

    /// <summary>Prevents the click at the end of the current press.</summary>
    public void CancelClick() => clickCancelled = true;

    public void Move(Vector2 to)
    {
        bool moved = to != Position;
        Position = to;
        Refresh();
        if (!moved)
            return;
        // When a list is filled during a press, another object shows the pressed row. Players can still drag it.
        if (Down && pressedRow != null && pressedRow != FindRow(pressed) && pressedRow == FindRow(Target))
            BeginTouch();
        NotifyMonitors(UIEvent.TouchMove);
        BubbleToOthers(Target, UIEvent.TouchMove);
    }

    public void Press(Vector2 at)
    {
        Move(at);
        // A second button must not restart a click or drag.
        if (Down)
            return;
        Down = true;
        pressedButton = input.Button;
        clickCancelled = false;
        Pressing?.Invoke(Target);
        Refresh();
        BeginTouch();
    }

    public void Release(Vector2 at)
    {
        Move(at);
        if (!Down || input.Button != pressedButton)
            return;
        Down = false;
        var target = Target;
        NotifyMonitors(UIEvent.TouchEnd);
        monitors.Clear();
        BubbleToOthers(target, UIEvent.TouchEnd);
        // When a list is filled during a click, other objects show its rows. The click is still meant for the same row.
        if (pressedRow != null && pressedRow != FindRow(pressed) && pressedRow == FindRow(target))
            pressed = target;
        var clicked = clickCancelled ? null : FindClicked(pressed, target);
        pressed = null;
        clicked?.Bubble(input.Button == 0 ? UIEvent.Click : UIEvent.RightClick, input);
    }

    /// <summary>Updates what is under the pointer. Objects can move while the pointer rests.</summary>
    public void Refresh()
    {
        Target = find(Position);
        (hovered, previouslyHovered) = (previouslyHovered, hovered);
        hovered.Clear();
        for (var ancestor = Target; ancestor != null; ancestor = ancestor.BubblesTo)
            hovered.Add(ancestor);
        for (int i = 0; i < previouslyHovered.Count; i++)
        {
            if (!hovered.Contains(previouslyHovered[i]))
                previouslyHovered[i].Dispatch(UIEvent.RollOut, input);
        }
        for (int i = hovered.Count - 1; i >= 0 && i < hovered.Count; i--)
        {
            if (!previouslyHovered.Contains(hovered[i]))
                hovered[i].Dispatch(UIEvent.RollOver, input);
        }
    }

    /// <summary>Cancels the current press, for example when the window loses the focus.</summary>
    public void Cancel()
    {
        if (!Down)
            return;
        clickCancelled = true;
        input.Button = pressedButton;
        Release(Position);
    }

    void BeginTouch()
    {
        (pressed, pressedRow) = (Target, FindRow(Target));
        if (Target?.Bubble(UIEvent.TouchBegin, input) == false)
            CancelClick();
    }

    void NotifyMonitors(string type)
    {
        notified.Clear();
        notified.AddRange(monitors);
        for (int i = 0; i < notified.Count; i++)
            notified[i].Dispatch(type, input);
    }

    /// <summary>Bubbles to all ancestors except the monitors, which have already received the event.</summary>
    void BubbleToOthers(EventDispatcher? target, string type)
    {
        remainingAncestors.Clear();
        for (var ancestor = target; ancestor != null; ancestor = ancestor.BubblesTo)
        {
            if (!notified.Contains(ancestor))
                remainingAncestors.Add(ancestor);
        }
        target?.Bubble(type, input, remainingAncestors);
    }

    /// <summary>Returns the list that contains the object, and the index of its row.</summary>
    static (GList List, int Index)? FindRow(EventDispatcher? target)
    {
        for (var part = (target as DisplayObject)?.Owner; part != null; part = part.Parent)
        {
            if (part.Parent is GList list)
                return (list, list.ChildIndexToItemIndex(list.GetChildIndex(part)));
        }
        return null;
    }

    /// <summary>
    /// Returns the clicked object. If the player pressed on an object and released on its child, or vice versa, this is the
    /// outer one. Returns null if neither object contains the other.
    /// </summary>
    static EventDispatcher? FindClicked(EventDispatcher? pressed, EventDispatcher? released)
    {
        if (pressed == null || released == null)
            return null;
        if (Contains(released, pressed))
            return pressed;
        return Contains(pressed, released) ? released : null;
    }

    static bool Contains(EventDispatcher? inner, EventDispatcher outer)
    {
        while (inner != null && inner != outer)
            inner = inner.BubblesTo;
        return inner != null;
    }
}
