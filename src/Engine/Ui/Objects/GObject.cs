using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>The base of everything that windows are built from.</summary>
[ForScripts]
public partial class GObject : EventDispatcher, IDisposable
{
    Vector2 position;
    Vector2 size;

    public GObject() : this(new DisplayObject())
    {
    }

    /// <param name="display">What shows this object.</param>
    protected GObject(DisplayObject display)
    {
        DisplayObject = display;
        display.Owner = this;
    }

    public string Name { get; set; } = "";

    /// <summary>What the pointer looks like over it; null leaves that to those around it.</summary>
    public CursorShape? Cursor { get; set; }

    /// <summary>For the caller's own use.</summary>
    public object? Data { get; set; }

    public DisplayObject DisplayObject { get; }

    public GComponent? Parent { get; internal set; }

    /// <summary>The component to which an object belongs that is shown somewhere else.</summary>
    public GObject? Home { get; set; }

    public GRoot Root => GRoot.Instance;

    public bool Disposed { get; private set; }

    public bool OnStage => DisplayObject.OnStage;

    /// <summary>What it was made from, or null.</summary>
    public PackageItem? PackageItem { get; internal set; }

    public string? ResourceUrl => PackageItem?.Url;

    public override EventDispatcher? BubblesTo => DisplayObject.Parent;

    public float X { get => position.X; set => SetXY(value, position.Y); }

    public float Y { get => position.Y; set => SetXY(position.X, value); }

    /// <summary>Its place in its parent: of the left upper corner, or of the pivot if that is the anchor.</summary>
    public Vector2 XY { get => position; set => SetXY(value.X, value.Y); }

    public float Width { get => size.X; set => SetSize(value, size.Y); }

    public float Height { get => size.Y; set => SetSize(size.X, value); }

    public Vector2 Size { get => size; set => SetSize(value.X, value.Y); }

    public float ScaleX { get => DisplayObject.Scale.X; set => SetScale(value, ScaleY); }

    public float ScaleY { get => DisplayObject.Scale.Y; set => SetScale(ScaleX, value); }

    /// <summary>The point it turns and grows around, as a share of its size.</summary>
    public Vector2 Pivot
    {
        get => DisplayObject.Pivot;
        set
        {
            DisplayObject.Pivot = value;
            Place();
        }
    }

    /// <summary>Its position means the pivot.</summary>
    public bool PivotAsAnchor
    {
        get;
        set
        {
            field = value;
            Place();
        }
    }

    /// <summary>In degrees, clockwise.</summary>
    public float Rotation { get => DisplayObject.Rotation; set => DisplayObject.Rotation = value; }

    public float Alpha { get => DisplayObject.Alpha; set => DisplayObject.Alpha = value; }

    public virtual bool Grayed { get => DisplayObject.Grayed; set => DisplayObject.Grayed = value; }

    public bool Touchable { get => DisplayObject.Touchable; set => DisplayObject.Touchable = value; }

    /// <summary>Neither grey nor out of reach.</summary>
    public bool Enabled
    {
        get => !Grayed && Touchable;
        set
        {
            Grayed = !value;
            Touchable = value;
        }
    }

    public bool Visible
    {
        get;
        set
        {
            field = value;
            RefreshVisible();
        }
    } = true;

    /// <summary>Visible with its group, and not hidden by a controller.</summary>
    public bool Shown => Visible && ShownByGears && (Group?.Shown ?? true);

    /// <summary>Stays in the pool when that is cleared.</summary>
    public bool KeptByPool { get; set; }

    public GGroup? Group
    {
        get;
        set
        {
            field?.Remove(this);
            field = value;
            value?.Add(this);
            RefreshVisible();
        }
    }

    public virtual Color Color { get => DisplayObject.Color; set => DisplayObject.Color = value; }

    public virtual string Text { get; set; } = "";

    public virtual string Icon { get; set; } = "";

    /// <summary>Clear while the text is set on behalf of the language; any other text stays as it was set.</summary>
    public bool resetTextLanguage { get; set; } = true;

    public EventListener OnClick => On(UIEvent.Click);

    public EventListener OnTouchBegin => On(UIEvent.TouchBegin);

    public EventListener OnTouchEnd => On(UIEvent.TouchEnd);

    internal bool ShownByGears
    {
        get;
        set
        {
            field = value;
            RefreshVisible();
        }
    } = true;

    public void SetXY(float x, float y)
    {
        var old = position;
        position = new Vector2(x, y);
        if (old == position)
            return;
        Place();
        relationsToThis?.TargetMoved(position - old);
        Moved(position - old);
        Parent?.ContentMoved();
        Dispatch(UIEvent.PositionChanged);
    }

    public void SetSize(float width, float height)
    {
        var old = size;
        size = Limit(new Vector2(Math.Max(0, width), Math.Max(0, height)));
        if (old == size)
            return;
        DisplayObject.Size = size;
        Place();
        Resized(old);
        Parent?.ContentMoved();
        relationsToThis?.TargetResized(old, size);
        Dispatch(UIEvent.SizeChanged);
    }

    public void SetScale(float x, float y) => DisplayObject.Scale = new Vector2(x, y);

    /// <summary>Puts it in the middle of its parent, or of the root if it has none.</summary>
    public void Center()
    {
        var free = (Parent ?? Root).Size - Size;
        XY = new Vector2(MathF.Round(free.X / 2), MathF.Round(free.Y / 2)) + (PivotAsAnchor ? Pivot * Size : Vector2.Zero);
    }

    public void RemoveFromParent() => Parent?.RemoveChild(this);

    /// <summary>Gives it the keys. From a button, arrows and Tab lead on to others, and Enter clicks.</summary>
    public void RequestFocus() => Stage.Instance.Focus = this;

    /// <summary>From this object's space to the window's pixels.</summary>
    public Vector2 LocalToGlobal(Vector2 point) => DisplayObject.LocalToGlobal(point);

    public Vector2 GlobalToLocal(Vector2 point) => DisplayObject.GlobalToLocal(point);

    public Vector2 LocalToRoot(Vector2 point) => TransformPoint(point, Root);

    public Vector2 TransformPoint(Vector2 point, GObject targetSpace) => targetSpace.GlobalToLocal(LocalToGlobal(point));

    public virtual void Dispose()
    {
        if (Disposed)
            return;
        Disposed = true;
        if (Dragged == this)
            Dragged = null;
        if (tipped == this)
        {
            tipped = null;
            Root.HideTooltips();
        }
        UIHost.Current.ReleaseText(this);
        RemoveFromParent();
        Group = null;
        relations?.Clear();
        relationsToThis?.Drop();
        RemoveListeners();
        Data = null; // a script's table that leads back here would keep both
        DisplayObject.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>The keys have come here, and the player has to see where that is.</summary>
    internal virtual void TakeFocus()
    {
        for (var above = Parent; above != null; above = above.Parent)
            above.ScrollPane?.ScrollToView(new Rect(0, 0, Width, Height).Transform(
                DisplayObject.ToScreen() * above.Content.FromScreen()));
        RequestFocus();
    }

    internal virtual void StageChanged(bool onStage)
    {
        if (!onStage && Stage.Instance.Focus == this)
            Stage.Instance.Focus = null;
    }

    internal virtual void RefreshVisible()
    {
        if (DisplayObject.Visible == Shown)
            return;
        DisplayObject.Visible = Shown;
        Parent?.ContentMoved();
    }

    /// <summary>Called by texts whenever somebody assigns one.</summary>
    protected void TextAssigned()
    {
        if (resetTextLanguage)
            UIHost.Current.ResetText(this);
        resetTextLanguage = true;
    }

    /// <summary>The size that it takes when somebody wants another one.</summary>
    protected virtual Vector2 Limit(Vector2 wanted) => wanted;

    protected virtual void Resized(Vector2 old) { }

    protected virtual void Moved(Vector2 by) { }

    void Place() => DisplayObject.Position = PivotAsAnchor ? position - Pivot * size : position;
}
