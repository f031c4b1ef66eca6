using System.Numerics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>How the items of a list follow each other.</summary>
[ForScripts]
public enum ListLayout
{
    SingleColumn,
    SingleRow,

    /// <summary>Side by side, and on in the next line.</summary>
    FlowHorizontal,

    /// <summary>One below the other, and on in the next column.</summary>
    FlowVertical,

    /// <summary>They stay where they are put, such as signs on a map.</summary>
    Free,
}

/// <summary>How many items of a list can be selected.</summary>
[ForScripts]
public enum SelectionMode
{
    Single,

    /// <summary>Each click adds or removes one.</summary>
    Multiple,

    None,
}

/// <summary>
/// Arranges items, and knows which of them are selected. The pointer passes where no item is, unless there is more to
/// scroll to.
/// </summary>
[ForScripts]
public partial class GList : GComponent
{
    readonly GObjectPool pool = new();
    readonly Action<object?> arrange;
    readonly List<Vector2> places = [];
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

    /// <summary>Items are as wide as a single column, or as high as a single row.</summary>
    public bool StretchItems { get; set => Rearrange(ref field, value); } = true;

    /// <summary>Where items lie that don't fill the list.</summary>
    public HorizontalAlign Align { get; set => Rearrange(ref field, value); }

    /// <summary>A list that fills from below stays at its end when items come.</summary>
    public VerticalAlign VerticalAlign { get; set => Rearrange(ref field, value); }

    /// <summary>The list is as large as its items, in the direction in which they follow each other.</summary>
    public bool AutoSize { get; set => Rearrange(ref field, value); }

    /// <summary>Address of the component for new items.</summary>
    public string DefaultItem { get; set; } = "";

    /// <summary>Names the component for each item of a list whose items are of several kinds.</summary>
    public Func<int, string>? ItemProvider { get; set; }

    public SelectionMode SelectionMode { get; set; }

    /// <summary>The data is the item.</summary>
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
        // The objects of a virtual list come and go; what they stand for stays selected.
        if (!IsVirtual)
            ClearSelection();
        while (ChildCount > 0)
            RemoveChildToPool(GetChildAt(ChildCount - 1));
    }

    /// <summary>Makes the list as large as so many of its items need.</summary>
    public void ResizeToFit(int itemCount = int.MaxValue)
    {
        Arrange();
        int count = Math.Min(itemCount, ChildCount);
        if (count == 0)
            return;
        var last = GetChildAt(count - 1);
        FitTo(last.XY + last.Size - GetChildAt(0).XY);
    }

    /// <summary>The component around it becomes so large that so many items are seen.</summary>
    internal void ResizeWith(GComponent around, int itemCount = int.MaxValue)
    {
        // The list follows the size of what surrounds it.
        float height = Height;
        ResizeToFit(itemCount);
        float needed = Height;
        Height = height;
        around.Height += needed - height;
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

        // A script's function may hold the list, which neither collector sees.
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
        if (IsVirtual)
            ShowVisibleItems();
        else
            ArrangeChildren();
        if (AutoSize)
            FitTo(contentSize);
        arranging = false;
        ScrollPane?.StayAtEnd = VerticalAlign == VerticalAlign.Bottom || Align == HorizontalAlign.Right;
        ScrollPane?.Measure();
        Opaque = ScrollPane?.Scrollable == true;
    }

    void FitTo(Vector2 content)
    {
        var around = Size - ViewArea.Size;
        if (Layout is ListLayout.SingleRow or ListLayout.FlowVertical)
            Width = content.X + around.X;
        else
            Height = content.Y + around.Y;
    }

    /// <summary>Where the first item lies, as long as there is room to spare.</summary>
    Vector2 Start(Vector2 view) =>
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
        float broadest = 0;
        contentSize = Vector2.Zero;
        places.Clear();
        for (int i = 0; i < ChildCount; i++)
        {
            var child = GetChildAt(i);
            places.Add(at);
            if (!child.Shown)
                continue;
            Stretch(child, view);
            if (Layout == ListLayout.FlowHorizontal && at.X > 0 && at.X + child.Width > view.X + 0.5f)
                (at, broadest) = (new Vector2(0, at.Y + broadest + LineGap), 0);
            else if (Layout == ListLayout.FlowVertical && at.Y > 0 && at.Y + child.Height > view.Y + 0.5f)
                (at, broadest) = (new Vector2(at.X + broadest + ColumnGap, 0), 0);
            places[i] = at;
            contentSize = Vector2.Max(contentSize, at + child.Size);
            broadest = Math.Max(broadest, downwards ? child.Width : child.Height);
            at += downwards ? new Vector2(0, child.Height + LineGap) : new Vector2(child.Width + ColumnGap, 0);
        }
        var start = Start(view);
        for (int i = 0; i < ChildCount; i++)
            GetChildAt(i).XY = start + places[i];
    }
}
