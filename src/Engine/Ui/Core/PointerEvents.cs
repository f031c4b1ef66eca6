using System.Numerics;

namespace Engine.Ui;

/// <summary>
/// Turns what the player does with mouse or finger into events. It knows nothing of widgets: whoever can say what lies
/// under a point can use one.
/// </summary>
/// <param name="find">What is under a point of the window.</param>
public sealed class PointerEvents(Func<Vector2, EventDispatcher?> find, InputEvent input)
{
    readonly List<EventDispatcher> monitors = [];
    readonly List<EventDispatcher> listening = [];
    readonly List<EventDispatcher> others = [];
    List<EventDispatcher> over = [];
    List<EventDispatcher> nextOver = [];
    EventDispatcher? pressed;
    bool clickCancelled;

    /// <summary>Told what will be pressed, before anybody hears of it.</summary>
    public event Action<EventDispatcher?>? Pressing;

    public Vector2 Position { get; private set; }

    /// <summary>What is under the pointer now.</summary>
    public EventDispatcher? Target { get; private set; }

    public bool Down { get; private set; }

    /// <summary>Those who hear all of this pointer until it is lifted.</summary>
    public List<EventDispatcher> Monitors => monitors;

    public void AddMonitor(EventDispatcher monitor)
    {
        if (!monitors.Contains(monitor))
            monitors.Add(monitor);
    }

    /// <summary>The press that is going on becomes no click; a drag says so when it begins.</summary>
    public void CancelClick() => clickCancelled = true;

    public void Move(Vector2 to)
    {
        bool moved = to != Position;
        Position = to;
        Refresh();
        if (!moved)
            return;
        TellMonitors(UIEvent.TouchMove);
        TellOthers(Target, UIEvent.TouchMove);
    }

    public void Press(Vector2 at)
    {
        Move(at);
        Down = true;
        clickCancelled = false;
        Pressing?.Invoke(Target);
        Refresh();
        pressed = Target;
        Target?.Bubble(UIEvent.TouchBegin, input);
    }

    public void Release(Vector2 at)
    {
        Move(at);
        Down = false;
        var target = Target;
        TellMonitors(UIEvent.TouchEnd);
        monitors.Clear();
        TellOthers(target, UIEvent.TouchEnd);
        var clicked = clickCancelled ? null : Common(pressed, target);
        pressed = null;
        clicked?.Bubble(input.Button == 0 ? UIEvent.Click : UIEvent.RightClick, input);
    }

    /// <summary>Looks again at what lies under the pointer, which may change without the pointer.</summary>
    public void Refresh()
    {
        Target = find(Position);
        nextOver.Clear();
        for (var above = Target; above != null; above = above.BubblesTo)
            nextOver.Add(above);
        (over, nextOver) = (nextOver, over);
        for (int i = 0; i < nextOver.Count; i++)
        {
            if (!over.Contains(nextOver[i]))
                nextOver[i].Dispatch(UIEvent.RollOut, input);
        }
        for (int i = over.Count - 1; i >= 0 && i < over.Count; i--)
        {
            if (!nextOver.Contains(over[i]))
                over[i].Dispatch(UIEvent.RollOver, input);
        }
    }

    /// <summary>Forgets a press, as when the window loses the player's attention.</summary>
    public void Cancel()
    {
        if (!Down)
            return;
        clickCancelled = true;
        Release(Position);
    }

    void TellMonitors(string type)
    {
        listening.Clear();
        listening.AddRange(monitors);
        for (int i = 0; i < listening.Count; i++)
            listening[i].Dispatch(type, input);
    }

    /// <summary>Bubbles past the monitors, who have just heard of it.</summary>
    void TellOthers(EventDispatcher? target, string type)
    {
        others.Clear();
        for (var above = target; above != null; above = above.BubblesTo)
        {
            if (!listening.Contains(above))
                others.Add(above);
        }
        target?.Bubble(type, input, others);
    }

    /// <summary>Pressed and released on the same thing, or on something within it.</summary>
    static EventDispatcher? Common(EventDispatcher? pressed, EventDispatcher? released)
    {
        if (pressed == null || released == null)
            return null;
        if (IsIn(released, pressed))
            return pressed;
        return IsIn(pressed, released) ? released : null;
    }

    static bool IsIn(EventDispatcher? inner, EventDispatcher outer)
    {
        while (inner != null && inner != outer)
            inner = inner.BubblesTo;
        return inner != null;
    }
}
