using System.Numerics;
using Engine.Text;

namespace Engine.Ui;

[ForScripts]
public enum ListLayout
{
    SingleColumn,
    SingleRow,

    /// <summary>From left to right, in rows.</summary>
    FlowHorizontal,

    /// <summary>From top to bottom, in columns.</summary>
    FlowVertical,

    /// <summary>Items aren't arranged, for example icons on a map.</summary>
    Free,
}

[ForScripts]
public enum SelectionMode
{
    Single,

    /// <summary>Each click selects or deselects an item.</summary>
    Multiple,

    None,
}

/// <summary>
/// Arranges its items and manages their selection. Clicks between items pass through to objects behind the list, unless it
/// can be scrolled.
/// </summary>
[ForScripts]
public partial class GList : GComponent
{
    readonly GObjectPool pool = new();
    readonly Action<object?> arrange;
    readonly List<Vector2> positions = [];
    Vector2 contentSize;
    bool arranging;

    public GList()
    {
        arrange = _ => Arrange();
        OnClick.Add(ClickItem);
        On(UIEvent.RightClick).Add(ClickItem);
    }

    public ListLayout Layout { get; set => Rearrange(ref field, value); }

    public float LineGap { get; set => Rearrange(ref field, value); }

    public float ColumnGap { get; set => Rearrange(ref field, value); }

    /// <summary>Stretches items to the width of a single column or the height of a single row.</summary>
    public bool StretchItems { get; set => Rearrange(ref field, value); } = true;

    /// <summary>The alignment of items that don't fill the list.</summary>
    public HorizontalAlign Align { get; set => Rearrange(ref field, value); }

    /// <summary>If aligned at the bottom, a list at its end stays there when items are added.</summary>
    public VerticalAlign VerticalAlign { get; set => Rearrange(ref field, value); }

    /// <summary>Resizes the list to the length of its content.</summary>
    public bool AutoSize { get; set => Rearrange(ref field, value); }

    /// <summary>The URL of the component for new items.</summary>
    public string DefaultItem { get; set; } = "";

    /// <summary>Returns the component's URL for each item, if they differ.</summary>
    public Func<int, string>? ItemProvider { get; set; }

    public SelectionMode SelectionMode { get; set; }

    /// <summary>The event's data is the clicked item.</summary>
    public EventListener OnClickItem => On(UIEvent.ClickItem);

    public GObject AddItemFromPool(string? url = null)
    {
        var item = NewItem(url ?? DefaultItem);
        AddChild(item);
        return item;
    }

    public void RemoveChildToPool(GObject child)
    {
        RemoveChild(child);
        if (child is GButton button)
            (button.Selected, button.Held) = (false, false);
        if (!pool.ReturnObject(child))
            child.Dispose();
    }

    public void RemoveChildrenToPool()
    {
        // Virtual lists remove objects while scrolling. Their items stay selected.
        if (!IsVirtual)
            ClearSelection();
        while (ChildCount > 0)
            RemoveChildToPool(GetChildAt(ChildCount - 1));
    }

    /// <summary>Resizes the list to the length of its first items.</summary>
    public void ResizeToFit(int itemCount = int.MaxValue)
    {
        Arrange();
        int count = Math.Min(itemCount, ChildCount);
        if (count == 0)
            return;
        var last = GetChildAt(count - 1);
        FitTo(last.XY + last.Size - GetChildAt(0).XY);
    }

    /// <summary>Resizes the component that contains the list, so that the list's first items are visible.</summary>
    internal void ResizeContainer(GComponent container, int itemCount = int.MaxValue)
    {
        // The list is resized with its container. So measure the needed height, restore the list's own, and resize the
        // container.
        float height = Height;
        ResizeToFit(itemCount);
        float needed = Height;
        Height = height;
        container.Height += needed - height;
    }

    public override void Read(UINode node)
    {
        Layout = node.Choice("layout", Layout);
        LineGap = node.Number("lineGap", node.Number("gap"));
        ColumnGap = node.Number("columnGap", node.Number("gap"));
        StretchItems = node.Flag("stretch", StretchItems);
        Align = node.Choice("align", Align);
        VerticalAlign = node.Choice("valign", VerticalAlign);
        AutoSize = node.Flag("autoSize", AutoSize);
        SelectionMode = node.Choice("selection", SelectionMode);
        SetOverflow(node.Choice("overflow", Overflow.Visible), node.Margin("margin"));
        ScrollPane?.Read(node);
        base.Read(node);
        foreach (var child in node.Children)
        {
            if (child.Name == "item")
                AddItemFromPool().Read(child);
        }
    }

    public override void Dispose()
    {
        if (Disposed)
            return;
        Timers.Remove(arrange);
        base.Dispose();
        pool.Clear();

        // Script functions may refer to the list. Neither garbage collector can free such a cycle between C# and Lua.
        (ItemRenderer, ItemProvider) = (null, null);
    }

    internal override void ContentMoved()
    {
        if (!arranging && !Timers.Exists(arrange))
            Timers.CallLater(arrange);
    }

    internal override Vector2 MeasureContent()
    {
        if (Timers.Exists(arrange))
            Arrange();
        return contentSize;
    }

    protected override void Resized(Vector2 old)
    {
        base.Resized(old);
        ContentMoved();
    }

    GObject NewItem(string url)
    {
        if (pool.GetObject(url) is { } item)
            return item;
        Log.Error($"The list \"{Name}\" has no such item: \"{url}\"");
        return new GComponent();
    }

    void Rearrange<T>(ref T field, T value)
    {
        field = value;
        ContentMoved();
    }

    void Arrange()
    {
        if (arranging || Disposed)
            return;
        Timers.Remove(arrange);
        arranging = true;
        try
        {
            if (IsVirtual)
                ShowVisibleItems();
            else
                ArrangeChildren();
            if (AutoSize)
                FitTo(contentSize);
        }
        finally
        {
            arranging = false;
        }
        ScrollPane?.StayAtEnd = VerticalAlign == VerticalAlign.Bottom || Align == HorizontalAlign.Right;
        ScrollPane?.Measure();
        Opaque = ScrollPane?.Scrollable == true;
    }

    void FitTo(Vector2 content)
    {
        var margins = Size - ViewArea.Size;
        if (Layout is ListLayout.SingleRow or ListLayout.FlowVertical)
            Width = content.X + margins.X;
        else
            Height = content.Y + margins.Y;
    }

    /// <summary>The position of the first item. Depends on the alignment if the content is smaller than the view.</summary>
    Vector2 GetContentOffset(Vector2 view) =>
        Vector2.Max(Vector2.Zero, view - contentSize) * new Vector2((int)Align, (int)VerticalAlign) / 2;

    void Stretch(GObject child, Vector2 view)
    {
        if (StretchItems && Layout == ListLayout.SingleColumn)
            child.Width = view.X;
        else if (StretchItems && Layout == ListLayout.SingleRow)
            child.Height = view.Y;
    }

    void ArrangeChildren()
    {
        if (Layout == ListLayout.Free)
        {
            contentSize = base.MeasureContent();
            return;
        }
        var view = ScrollPane?.ViewSize ?? ViewArea.Size;
        bool downwards = Layout is ListLayout.SingleColumn or ListLayout.FlowVertical;
        var at = Vector2.Zero;
        float lineThickness = 0;
        contentSize = Vector2.Zero;
        positions.Clear();
        for (int i = 0; i < ChildCount; i++)
        {
            var child = GetChildAt(i);
            positions.Add(at);
            if (!child.Shown)
                continue;
            Stretch(child, view);
            if (Layout == ListLayout.FlowHorizontal && at.X > 0 && at.X + child.Width > view.X + 0.5f)
                (at, lineThickness) = (new Vector2(0, at.Y + lineThickness + LineGap), 0);
            else if (Layout == ListLayout.FlowVertical && at.Y > 0 && at.Y + child.Height > view.Y + 0.5f)
                (at, lineThickness) = (new Vector2(at.X + lineThickness + ColumnGap, 0), 0);
            positions[i] = at;
            contentSize = Vector2.Max(contentSize, at + child.Size);
            lineThickness = Math.Max(lineThickness, downwards ? child.Width : child.Height);
            at += downwards ? new Vector2(0, child.Height + LineGap) : new Vector2(child.Width + ColumnGap, 0);
        }
        var start = GetContentOffset(view);
        for (int i = 0; i < ChildCount; i++)
            GetChildAt(i).XY = start + positions[i];
    }
}
