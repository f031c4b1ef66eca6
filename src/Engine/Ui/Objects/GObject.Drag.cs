using System.Numerics;

namespace Engine.Ui;

// Being dragged, and the hint that a resting pointer shows.
public partial class GObject
{
    /// <summary>How far a press must move before it is a drag, in pixels.</summary>
    const float DragStart = 8;

    static Vector2 pressedAt;
    static Vector2 grabbedAt;

    /// <summary>The object whose hint was shown last.</summary>
    static GObject? tipped;

    /// <summary>It follows the language, other than one that was set by hand.</summary>
    bool tipOfPackage;

    /// <summary>The object that the player drags now.</summary>
    public static GObject? Dragged { get; private set; }

    public bool Draggable
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            if (value)
            {
                OnTouchBegin.Add(WaitForDrag);
                On(UIEvent.TouchMove).Add(Drag);
                OnTouchEnd.Add(EndDrag);
            }
            else
            {
                OnTouchBegin.Remove(WaitForDrag);
                On(UIEvent.TouchMove).Remove(Drag);
                OnTouchEnd.Remove(EndDrag);
            }
        }
    }

    /// <summary>Where in its parent it can be dragged to; null is anywhere.</summary>
    public Rect? DragBounds { get; set; }

    /// <summary>Shown while the pointer rests on the object.</summary>
    public string Tooltips
    {
        get;
        set
        {
            field = value;
            tipOfPackage = false;
            if (value.Length > 0)
            {
                On(UIEvent.RollOver).Add(ShowTooltips);
                On(UIEvent.RollOut).Add(HideTooltips);
            }
        }
    } = "";

    /// <summary>Begins to drag it with the pointer that is down.</summary>
    public void StartDrag()
    {
        var pointer = Stage.Instance.Pointer;
        if (!pointer.Down || Parent == null)
            return;
        Dragged = this;
        grabbedAt = Parent.GlobalToLocal(pointer.Position) - XY;
        pointer.AddMonitor(this);
        pointer.CancelClick();
        if (!Draggable)
        {
            On(UIEvent.TouchMove).Add(Drag);
            OnTouchEnd.Add(EndDrag);
        }
    }

    public void StopDrag()
    {
        if (Dragged != this)
            return;
        Dragged = null;
        if (!Draggable)
        {
            On(UIEvent.TouchMove).Remove(Drag);
            OnTouchEnd.Remove(EndDrag);
        }
        Dispatch(UIEvent.DragEnd);
    }

    static void WaitForDrag(EventContext context)
    {
        pressedAt = context.InputEvent.Position;
        context.CaptureTouch();
    }

    void Drag(EventContext context)
    {
        var pointer = Stage.Instance.Pointer;
        if (!pointer.Down || Parent == null || !pointer.Monitors.Contains(this))
            return;
        if (Dragged != this)
        {
            if (Dragged != null || Vector2.Distance(pointer.Position, pressedAt) < DragStart || !Dispatch(UIEvent.DragStart))
                return;
            StartDrag();
        }
        var to = Parent.GlobalToLocal(pointer.Position) - grabbedAt;
        if (DragBounds is { } bounds)
        {
            to = Vector2.Clamp(
                to, bounds.Position, Vector2.Max(bounds.Position, new Vector2(bounds.Right, bounds.Bottom) - Size));
        }
        XY = to;
        Dispatch(UIEvent.DragMove);
    }

    void EndDrag(EventContext context) => StopDrag();

    void ShowTooltips(EventContext context)
    {
        tipped = this;
        Root.ShowTooltips(!tipOfPackage ? Tooltips : UIStrings.Find(this, "tooltip") ?? UIHost.Current.FindPackageText(Tooltips));
    }

    void HideTooltips(EventContext context) => Root.HideTooltips();
}
