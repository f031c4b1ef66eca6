/*
 * Links a grip with a scroll pane in both directions. ShowVisibleFraction and ShowPosition size
 * and place the grip, while dragging the grip or pressing beside it sets the pane's position.
 * Attach supplies the pane and the axis; without a pane, dragging and pressing don't scroll.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>A scroll bar. The child "grip" is moved along the child "bar".</summary>
[ForScripts]
public sealed class GScrollBar : GComponent
{
    const float MinGripLength = 28;

    GObject? grip;
    GObject? bar;
    ScrollPane? pane;
    bool vertical;
    /// <summary>
    /// Kept so that the grip can be placed again when its length changes.
    /// </summary>
    float position;
    /// <summary>
    /// The distance from the grip's corner to the pointer, so that the grip doesn't jump when a
    /// drag starts.
    /// </summary>
    Vector2 grabbedAt;

    public override void Dispose()
    {
        pane = null;
        base.Dispose();
    }

    internal void Attach(ScrollPane scrollPane, bool isVertical) => (pane, vertical) = (scrollPane, isVertical);

    /// <param name="fraction">The visible part of the content, from 0 to 1. At 1, the bar is hidden.</param>
    internal void ShowVisibleFraction(float fraction)
    {
        Visible = fraction < 0.999f;
        if (grip == null || bar == null)
            return;
        // For a bar of 300, a fraction of 0.5 gives 150. A fraction of 0.05 gives 28 instead of
        // 15, so the grip stays large enough to grab.
        float length = MathF.Round(Math.Max(MinGripLength, Length(bar) * fraction));
        if (vertical)
            grip.Height = length;
        else
            grip.Width = length;
        ShowPosition(position);
    }

    internal void ShowPosition(float percent)
    {
        position = Math.Clamp(percent, 0, 1);
        if (grip == null || bar == null)
            return;
        // With a bar of 300 and a grip of 100, position 0.5 places the grip 100 from the bar's
        // start.
        float free = Length(bar) - Length(grip);
        if (vertical)
            grip.Y = bar.Y + MathF.Round(free * position);
        else
            grip.X = bar.X + MathF.Round(free * position);
    }

    protected override void Constructed(UINode description)
    {
        grip = GetChild("grip");
        bar = GetChild("bar");
        if (grip == null || bar == null)
        {
            Log.Error($"The scroll bar {PackageItem?.Url} needs children \"grip\" and \"bar\"");
            return;
        }
        grip.Touchable = true;
        grip.OnTouchBegin.Add(Grab);
        grip.On(UIEvent.TouchMove).Add(DragGrip);
        OnTouchBegin.Add(ScrollPage);
    }

    float Length(GObject part) => vertical ? part.Height : part.Width;

    void Grab(EventContext context)
    {
        // Otherwise, the press would bubble to ScrollPage and also scroll by a page.
        context.StopPropagation();
        context.CaptureTouch();
        grabbedAt = GlobalToLocal(context.InputEvent.Position) - grip!.XY;
    }

    void DragGrip(EventContext context)
    {
        var pointer = Stage.Instance.Pointer;
        if (pane == null || !pointer.Down || !pointer.Monitors.Contains(grip!))
            return;
        var to = GlobalToLocal(pointer.Position) - grabbedAt - bar!.XY;
        // At least 1, so that a grip as long as the bar doesn't cause a division by zero.
        float free = Math.Max(1, Length(bar) - Length(grip!));
        if (vertical)
            pane.PercentY = Math.Clamp(to.Y / free, 0, 1);
        else
            pane.PercentX = Math.Clamp(to.X / free, 0, 1);
    }

    /// <summary>Scrolls by one page when the player presses beside the grip.</summary>
    void ScrollPage(EventContext context)
    {
        context.StopPropagation();
        if (pane == null)
            return;
        var at = GlobalToLocal(context.InputEvent.Position);
        bool back = vertical ? at.Y < grip!.Y : at.X < grip!.X;
        var by = (vertical ? new Vector2(0, pane.ViewHeight) : new Vector2(pane.ViewWidth, 0)) * (back ? -1 : 1);
        pane.SetPosition(new Vector2(pane.PosX, pane.PosY) + by, animated: true);
    }
}
