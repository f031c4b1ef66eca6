using System.Numerics;

namespace Engine.Ui;

[ForScripts]
public enum ScrollType
{
    Horizontal,
    Vertical,
    Both,
}

[ForScripts]
public enum ScrollBarDisplay
{
    /// <summary>Uses <see cref="UISettings.ScrollBarDisplay"/>.</summary>
    Default,

    /// <summary>Visible while the content is larger than the view.</summary>
    Visible,

    /// <summary>Visible only while the pointer is over the pane.</summary>
    Auto,

    Hidden,
}

/// <summary>Scrolls the content of a component by wheel, dragging and scroll bars.</summary>
[ForScripts]
public sealed partial class ScrollPane
{
    readonly GComponent owner;
    readonly Container mask;
    readonly Action<object?> measure;
    readonly ScrollMotion motion;

    internal ScrollPane(GComponent owner)
    {
        this.owner = owner;
        measure = _ => Measure();
        motion = new ScrollMotion(ShowPosition, () => owner.Dispatch(UIEvent.ScrollEnd));
        mask = new Container();
        owner.Outer.AddChildAt(mask, 0);
        mask.AddChild(owner.Content);
        AddInputListeners();
    }

    public ScrollType Type
    {
        get;
        set
        {
            field = value;
            UpdateEnd();
        }
    } = ScrollType.Vertical;

    public float ViewWidth => ViewSize.X;

    public float ViewHeight => ViewSize.Y;

    public float ContentWidth => ContentSize.X;

    public float ContentHeight => ContentSize.Y;

    /// <summary>The distance per step of the wheel.</summary>
    public float ScrollStep { get; set; } = 60;

    /// <summary>Whether the content can be dragged beyond its ends. It then springs back.</summary>
    public bool Bounce { get; set; } = true;

    /// <summary>Whether the content keeps moving after it was dragged.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>Whether the content stops only at multiples of the view's size.</summary>
    public bool PageMode { get; set; }

    /// <summary>Whether the content stops only at the start of an item.</summary>
    public bool SnapToItem { get; set; }

    /// <summary>Whether the content can be dragged.</summary>
    public bool TouchEffect { get; set; } = true;

    /// <summary>Whether a pane at its end stays there when the content grows, for example in a chat.</summary>
    public bool StayAtEnd { get; set; }

    /// <summary>Whether the content is larger than the view.</summary>
    public bool Scrollable => motion.End != Vector2.Zero;

    public float PosX { get => motion.Position.X; set => SetPosition(new Vector2(value, PosY)); }

    public float PosY { get => motion.Position.Y; set => SetPosition(new Vector2(PosX, value)); }

    public float PercentX { get => motion.End.X > 0 ? PosX / motion.End.X : 0; set => PosX = value * motion.End.X; }

    public float PercentY { get => motion.End.Y > 0 ? PosY / motion.End.Y : 0; set => PosY = value * motion.End.Y; }

    internal Vector2 ViewSize { get; private set; }

    internal Vector2 ContentSize { get; private set; }

    /// <summary>1 for each axis that can be scrolled, and 0 for others.</summary>
    Vector2 Axes => new(Type == ScrollType.Vertical ? 0 : 1, Type == ScrollType.Horizontal ? 0 : 1);

    // These ratios are numbers of wheel steps.
    public void ScrollLeft(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(-ratio, 0), animated);

    public void ScrollRight(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(ratio, 0), animated);

    public void ScrollUp(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(0, -ratio), animated);

    public void ScrollDown(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(0, ratio), animated);

    /// <summary>Scrolls by the smallest distance that makes the child fully visible.</summary>
    public void ScrollToView(GObject child, bool animated = false)
    {
        // New children may not have been arranged yet, and would all be at the top.
        Measure();
        ScrollToView(
            new Rect(child.DisplayObject.Position.X, child.DisplayObject.Position.Y, child.Width, child.Height), animated);
    }

    public void ScrollToView(Rect area, bool animated = false)
    {
        Measure();
        var max = area.Position;
        var min = new Vector2(area.Right, area.Bottom) - ViewSize;
        SetPosition(Vector2.Min(Vector2.Max(motion.Position, min), max), animated);
    }

    public void SetPosition(Vector2 to, bool animated = false)
    {
        if (animated && owner.OnStage)
            motion.GlideTo(to, seconds: 0.3f);
        else
            motion.JumpTo(to);
    }

    /// <summary>
    /// Corrects the scroll position after content before the visible part was resized, so that the visible part doesn't
    /// move.
    /// </summary>
    internal void Shift(Vector2 by) => motion.Shift(by);

    internal void Read(UINode node)
    {
        Type = node.Choice("scroll", Type);
        Bounce = node.Flag("bounce", Bounce);
        Inertia = node.Flag("inertia", Inertia);
        PageMode = node.Flag("paging", PageMode);
        SnapToItem = node.Flag("snap", SnapToItem);
        ScrollStep = node.Number("step", ScrollStep);
        AddBars(
            node.Choice("scrollBars", ScrollBarDisplay.Default),
            node.Text("verticalBar", UISettings.VerticalScrollBar), node.Text("horizontalBar", UISettings.HorizontalScrollBar));
        Fit();
    }

    /// <summary>Measures the content before the next frame, so that several changes need only one measurement.</summary>
    internal void MeasureLater()
    {
        if (!Timers.Exists(measure))
            Timers.CallLater(measure);
    }

    internal void Measure()
    {
        Timers.Remove(measure);
        ContentSize = owner.MeasureContent();
        RefreshBars();
        UpdateEnd();
    }

    /// <summary>Updates the view after the component's size has changed.</summary>
    internal void Fit()
    {
        var view = owner.ViewArea;
        var free = view.Size - BarSizes;
        ViewSize = Vector2.Max(Vector2.Zero, free);
        mask.Clip = new Rect(view.X, view.Y, ViewSize.X, ViewSize.Y);
        PlaceBars();
        owner.ContentMoved();
        UpdateEnd();
        ShowPosition();
    }

    internal void Dispose()
    {
        motion.Stop();
        Timers.Remove(measure);
        verticalBar?.Dispose();
        horizontalBar?.Dispose();
        if (active == this)
            active = null;
    }

    void ScrollBy(Vector2 steps, bool animated) => SetPosition(motion.Target + steps * ScrollStep, animated);

    void UpdateEnd() =>
        motion.SetEnd(Vector2.Max(Vector2.Zero, ContentSize - ViewSize) * Axes, follow: StayAtEnd && !dragging);

    void ShowPosition()
    {
        verticalBar?.ShowPosition(PercentY);
        horizontalBar?.ShowPosition(PercentX);
        var contentPosition = owner.ViewArea.Position - motion.Position;
        contentPosition = new Vector2(MathF.Round(contentPosition.X), MathF.Round(contentPosition.Y));
        if (owner.Content.Position == contentPosition)
            return;
        owner.Content.Position = contentPosition;
        owner.Scrolled();
        owner.Dispatch(UIEvent.Scroll);
    }
}
