using System.Numerics;

namespace Engine.Ui;

/// <summary>The directions in which content can be scrolled.</summary>
[ForScripts]
public enum ScrollType
{
    Horizontal,
    Vertical,
    Both,
}

/// <summary>When scroll bars are seen.</summary>
[ForScripts]
public enum ScrollBarDisplay
{
    /// <summary>What <see cref="UISettings"/> say.</summary>
    Default,

    /// <summary>While there is something to scroll.</summary>
    Visible,

    /// <summary>Only under the pointer and while scrolling.</summary>
    Auto,

    Hidden,
}

/// <summary>Shows a part of a component's content and moves it by wheel, finger and scroll bars.</summary>
[ForScripts]
public sealed partial class ScrollPane
{
    readonly GComponent owner;
    readonly Container mask;
    readonly Action<object?> measure;
    Vector2 position;
    bool atEnd = true;

    internal ScrollPane(GComponent owner)
    {
        this.owner = owner;
        measure = _ => Measure();
        mask = new Container();
        owner.Outer.AddChildAt(mask, 0);
        mask.AddChild(owner.Content);
        ListenToPlayer();
    }

    public ScrollType Type { get; set; } = ScrollType.Vertical;

    public float ViewWidth => ViewSize.X;

    public float ViewHeight => ViewSize.Y;

    public float ContentWidth => ContentSize.X;

    public float ContentHeight => ContentSize.Y;

    /// <summary>How far the wheel, and one step of the buttons, moves.</summary>
    public float ScrollStep { get; set; } = 60;

    /// <summary>Can be pulled beyond its ends, and swings back.</summary>
    public bool Bounce { get; set; } = true;

    /// <summary>Goes on for a while when it is let go.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>Always stops at whole pages of the view's size.</summary>
    public bool PageMode { get; set; }

    /// <summary>Always stops at the start of a child.</summary>
    public bool SnapToItem { get; set; }

    /// <summary>The player can pull the content itself.</summary>
    public bool TouchEffect { get; set; } = true;

    /// <summary>While its end is seen, content that grows moves on with it, as the lines of a chat.</summary>
    public bool StayAtEnd { get; set; }

    /// <summary>There is more than what is seen.</summary>
    public bool Scrollable => MaxPosition != Vector2.Zero;

    public float PosX { get => position.X; set => SetPosition(new Vector2(value, position.Y)); }

    public float PosY { get => position.Y; set => SetPosition(new Vector2(position.X, value)); }

    public float PercentX { get => MaxPosition.X > 0 ? position.X / MaxPosition.X : 0; set => PosX = value * MaxPosition.X; }

    public float PercentY { get => MaxPosition.Y > 0 ? position.Y / MaxPosition.Y : 0; set => PosY = value * MaxPosition.Y; }

    internal Vector2 ViewSize { get; private set; }

    internal Vector2 ContentSize { get; private set; }

    Vector2 MaxPosition => Vector2.Max(Vector2.Zero, ContentSize - ViewSize) * Axes;

    /// <summary>1 for each direction that scrolls.</summary>
    Vector2 Axes => new(Type == ScrollType.Vertical ? 0 : 1, Type == ScrollType.Horizontal ? 0 : 1);

    public void ScrollLeft(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(-ratio, 0), animated);

    public void ScrollRight(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(ratio, 0), animated);

    public void ScrollUp(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(0, -ratio), animated);

    public void ScrollDown(float ratio = 1, bool animated = false) => ScrollBy(new Vector2(0, ratio), animated);

    /// <summary>Moves no further than needed to see a child whole.</summary>
    public void ScrollToView(GObject child, bool animated = false)
    {
        // What was just filled isn't arranged yet: all would still lie at the top.
        Measure();
        ScrollToView(
            new Rect(child.DisplayObject.Position.X, child.DisplayObject.Position.Y, child.Width, child.Height), animated);
    }

    public void ScrollToView(Rect area, bool animated = false)
    {
        Measure();
        var most = area.Position;
        var least = new Vector2(area.Right, area.Bottom) - ViewSize;
        SetPosition(Vector2.Min(Vector2.Max(position, least), most), animated);
    }

    public void SetPosition(Vector2 to, bool animated = false)
    {
        StopMoving();
        to = Vector2.Clamp(to, Vector2.Zero, MaxPosition);
        if (animated && owner.OnStage)
            Glide(to, 0.3f);
        else
            Put(to);
    }

    /// <summary>Something grew or shrank before what is seen, which stays where it is on the screen.</summary>
    internal void Shift(Vector2 by)
    {
        pulledFrom += by;
        shifted += by;
        target += by;
        bool wasAtEnd = atEnd;
        Put(position + by);
        atEnd = wasAtEnd;
    }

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

    /// <summary>The content changed; several changes are measured once.</summary>
    internal void MeasureLater()
    {
        if (!Timers.Exists(measure))
            Timers.CallLater(measure);
    }

    internal void Measure()
    {
        Timers.Remove(measure);
        bool follow = StayAtEnd && atEnd;
        ContentSize = owner.MeasureContent();
        RefreshBars();
        if (!pulled && GTween.Find(this) == null)
            Put(follow ? MaxPosition : Vector2.Clamp(position, Vector2.Zero, MaxPosition));
    }

    /// <summary>The component has another size.</summary>
    internal void Fit()
    {
        var view = owner.ViewArea;
        var free = view.Size - RoomForBars;
        ViewSize = Vector2.Max(Vector2.Zero, free);
        mask.Clip = new Rect(view.X, view.Y, ViewSize.X, ViewSize.Y);
        PlaceBars();
        owner.ContentMoved();
        Put(StayAtEnd && atEnd ? MaxPosition : position);
    }

    internal void Dispose()
    {
        StopMoving();
        Timers.Remove(measure);
        verticalBar?.Dispose();
        horizontalBar?.Dispose();
        if (active == this)
            active = null;
    }

    void ScrollBy(Vector2 steps, bool animated) => SetPosition(target + steps * ScrollStep, animated);

    void Put(Vector2 to)
    {
        position = to;
        atEnd = Vector2.DistanceSquared(to, MaxPosition) < 1;
        if (GTween.Find(this) == null)
            target = to;
        var view = owner.ViewArea;
        var place = view.Position - to;
        place = new Vector2(MathF.Round(place.X), MathF.Round(place.Y));
        bool moved = owner.Content.Position != place;
        owner.Content.Position = place;
        ShowPosition();
        if (!moved)
            return;
        owner.Scrolled();
        owner.Dispatch(UIEvent.Scroll);
    }
}
