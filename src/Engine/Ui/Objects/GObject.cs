using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>The base of all UI objects.</summary>
[ForScripts]
public partial class GObject : EventDispatcher, IDisposable
{
    Vector2 position;
    Vector2 size;

    public GObject() : this(new DisplayObject())
    {
    }

    /// <param name="display">The object that displays this one.</param>
    protected GObject(DisplayObject display)
    {
        DisplayObject = display;
        display.Owner = this;
    }

    public string Name { get; set; } = "";

    /// <summary>The cursor while the pointer is over the object. Null means the parent's cursor.</summary>
    public CursorShape? Cursor { get; set; }

    /// <summary>Custom data of the caller.</summary>
    public object? Data { get; set; }

    public DisplayObject DisplayObject { get; }

    public GComponent? Parent { get; internal set; }

    /// <summary>The component to which this object belongs, if it is displayed elsewhere.</summary>
    public GObject? Home { get; set; }

    public GRoot Root => GRoot.Instance;

    public bool Disposed { get; private set; }

    public bool OnStage => DisplayObject.OnStage;

    /// <summary>The item from which the object was created, or null.</summary>
    public PackageItem? PackageItem { get; internal set; }

    public string? ResourceUrl => PackageItem?.Url;

    public override EventDispatcher? BubblesTo => DisplayObject.Parent;

    public float X { get => position.X; set => SetXY(value, position.Y); }

    public float Y { get => position.Y; set => SetXY(position.X, value); }

    /// <summary>
    /// The position in the parent. Refers to the top left corner, or to the pivot if <see cref="PivotAsAnchor"/> is set.
    /// </summary>
    public Vector2 XY { get => position; set => SetXY(value.X, value.Y); }

    public float Width { get => size.X; set => SetSize(value, size.Y); }

    public float Height { get => size.Y; set => SetSize(size.X, value); }

    public Vector2 Size { get => size; set => SetSize(value.X, value.Y); }

    public float ScaleX { get => DisplayObject.Scale.X; set => SetScale(value, ScaleY); }

    public float ScaleY { get => DisplayObject.Scale.Y; set => SetScale(ScaleX, value); }

    /// <summary>The centre of scaling and rotation, as a fraction of the size.</summary>
    public Vector2 Pivot
    {
        get => DisplayObject.Pivot;
        set
        {
            DisplayObject.Pivot = value;
            UpdateDisplayPosition();
        }
    }

    /// <summary>Whether <see cref="XY"/> is the position of the pivot.</summary>
    public bool PivotAsAnchor
    {
        get;
        set
        {
            field = value;
            UpdateDisplayPosition();
        }
    }

    /// <summary>In degrees, clockwise.</summary>
    public float Rotation { get => DisplayObject.Rotation; set => DisplayObject.Rotation = value; }

    public float Alpha { get => DisplayObject.Alpha; set => DisplayObject.Alpha = value; }

    public virtual bool Grayed { get => DisplayObject.Grayed; set => DisplayObject.Grayed = value; }

    public bool Touchable { get => DisplayObject.Touchable; set => DisplayObject.Touchable = value; }

    /// <summary>Disabled objects are grey and don't receive input.</summary>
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

    /// <summary>Whether the object is visible, and neither its group nor its gears hide it.</summary>
    public bool Shown => Visible && ShownByGears && (Group?.Shown ?? true);

    /// <summary>Whether the object stays in its pool when the pool is cleared.</summary>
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

    /// <summary>
    /// Whether the next assigned text stays the same when the language changes. The localization sets this to false before it
    /// assigns a translated text.
    /// </summary>
    public bool resetTextLanguage { get; set; } = true;

    public EventListener OnClick => On(UIEvent.Click);

    public EventListener OnTouchBegin => On(UIEvent.TouchBegin);

    public EventListener OnTouchEnd => On(UIEvent.TouchEnd);

    /// <summary>The frame in which the object was added to the stage.</summary>
    internal int AppearedInFrame { get; private set; }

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
        UpdateDisplayPosition();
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
        UpdateDisplayPosition();
        Resized(old);
        Parent?.ContentMoved();
        relationsToThis?.TargetResized(old, size);
        Dispatch(UIEvent.SizeChanged);
    }

    public void SetScale(float x, float y) => DisplayObject.Scale = new Vector2(x, y);

    /// <summary>Centres the object in its parent, or in the root if it has no parent.</summary>
    public void Center()
    {
        var free = (Parent ?? Root).Size - Size;
        XY = new Vector2(MathF.Round(free.X / 2), MathF.Round(free.Y / 2)) + (PivotAsAnchor ? Pivot * Size : Vector2.Zero);
    }

    public void RemoveFromParent() => Parent?.RemoveChild(this);

    /// <summary>Gives the keyboard focus to this object.</summary>
    public void RequestFocus() => Stage.Instance.Focus = this;

    /// <summary>Converts a point from local coordinates to the window's pixels.</summary>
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
        if (tooltipOwner == this)
        {
            tooltipOwner = null;
            Root.HideTooltips();
        }
        UIHost.Current.ReleaseText(this);
        RemoveFromParent();
        Group = null;
        relations?.Clear();
        relationsToThis?.RemoveAll();
        RemoveListeners();
        Data = null; // A Lua table in Data may refer back to this object, and no garbage collector frees such a cycle.
        DisplayObject.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Called when the player moves the focus to this object with the keyboard. Scrolls to the object, because it may not be
    /// visible.
    /// </summary>
    internal virtual void FocusByKey()
    {
        for (var ancestor = Parent; ancestor != null; ancestor = ancestor.Parent)
            ancestor.ScrollPane?.ScrollToView(new Rect(0, 0, Width, Height).Transform(
                DisplayObject.ToScreen() * ancestor.Content.FromScreen()));
        RequestFocus();
    }

    internal virtual void StageChanged(bool onStage)
    {
        if (onStage)
            AppearedInFrame = Clock.Frame;
        else if (Stage.Instance.Focus == this)
            Stage.Instance.Focus = null;
    }

    internal virtual void RefreshVisible()
    {
        if (DisplayObject.Visible == Shown)
            return;
        DisplayObject.Visible = Shown;

        // Otherwise, the player would type into an invisible text field.
        if (OnStage && !Shown && GRoot.IsWithin(Stage.Instance.Focus, this))
            Stage.Instance.Focus = null;
        Parent?.ContentMoved();
    }

    /// <summary>Call this whenever the text of the object is assigned.</summary>
    protected void TextAssigned()
    {
        if (resetTextLanguage)
            UIHost.Current.ResetText(this);
        resetTextLanguage = true;
    }

    /// <summary>Adapts a new size before it is set.</summary>
    protected virtual Vector2 Limit(Vector2 wanted) => wanted;

    protected virtual void Resized(Vector2 old) { }

    protected virtual void Moved(Vector2 by) { }

    void UpdateDisplayPosition() => DisplayObject.Position = PivotAsAnchor ? position - Pivot * size : position;
}
