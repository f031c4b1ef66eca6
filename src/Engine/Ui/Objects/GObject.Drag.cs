using System.Numerics;

namespace Engine.Ui;

// Dragging and tooltips.
public partial class GObject
{
    /// <summary>How many pixels the pointer must move before a drag starts.</summary>
    const float DragThreshold = 8;

    static Vector2 pressedAt;

    /// <summary>The position of the pointer relative to the dragged object.</summary>
    static Vector2 grabbedAt;

    /// <summary>The object under the pointer whose tooltip is shown, unless a popup has hidden it.</summary>
    static GObject? tooltipOwner;

    /// <summary>Whether the tooltip is from a package and therefore depends on the language.</summary>
    bool tooltipFromPackage;

    /// <summary>The object that is being dragged.</summary>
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

    /// <summary>The area in the parent to which dragging is limited. Null means no limit.</summary>
    public Rect? DragBounds { get; set; }

    /// <summary>The text of the tooltip.</summary>
    public string Tooltips
    {
        get;
        set
        {
            field = value;
            tooltipFromPackage = false;
            if (tooltipOwner == this)
                Root.ChangeTooltips(value);
            if (value.Length > 0)
            {
                On(UIEvent.RollOver).Add(ShowTooltips);
                On(UIEvent.RollOut).Add(HideTooltips);
            }
        }
    } = "";

    /// <summary>Starts to drag the object if the pointer is pressed.</summary>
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
            if (Dragged != null || Vector2.Distance(pointer.Position, pressedAt) < DragThreshold
                || !Dispatch(UIEvent.DragStart))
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
        if (Root.IsBehindPopup(this))
            return; // the tooltip would cover the popup
        tooltipOwner = this;
        Root.ShowTooltips(!tooltipFromPackage
            ? Tooltips
            : UIStrings.Find(this, "tooltip") ?? UIHost.Current.FindPackageText(Tooltips));
    }

    void HideTooltips(EventContext context)
    {
        tooltipOwner = null;
        Root.HideTooltips();
    }
}
