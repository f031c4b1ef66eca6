using System.Numerics;

namespace Engine.Ui;

// Thousands of items, of which only those in sight exist as objects.
public partial class GList
{
    int virtualCount;
    int firstShown;

    /// <summary>Of the default item; other rows are taken to be as long until they were seen.</summary>
    Vector2 itemSize;

    public bool IsVirtual { get; private set; }

    /// <summary>Fills an item with what its index stands for.</summary>
    public Action<int, GObject>? ItemRenderer { get; set; }

    /// <summary>How many items there are. Setting it shows them anew.</summary>
    public int NumItems
    {
        get => IsVirtual ? virtualCount : ChildCount;
        set
        {
            selected.RemoveWhere(index => index >= value);
            if (IsVirtual)
            {
                virtualCount = value;
                RefreshVirtualList();
                return;
            }
            while (ChildCount > value)
                RemoveChildToPool(GetChildAt(ChildCount - 1));
            for (int i = 0; i < value; i++)
            {
                if (i < ChildCount && ItemProvider != null && GetChildAt(i).ResourceUrl != UrlOf(i))
                    RemoveChildToPool(GetChildAt(i));
                if (i == ChildCount || GetChildAt(i).ResourceUrl != UrlOf(i))
                    AddChildAt(NewItem(UrlOf(i)), i);
                ItemRenderer?.Invoke(i, GetChildAt(i));
            }
        }
    }

    /// <summary>
    /// Makes objects only for the items in sight; the list must scroll. Items of a single column or row can be of any
    /// length, others are as large as the default item.
    /// </summary>
    public void SetVirtual()
    {
        if (ScrollPane == null)
            throw new InvalidOperationException($"The list \"{Name}\" must scroll before it can be virtual");
        RemoveChildrenToPool();
        IsVirtual = true;
        var sample = NewItem(DefaultItem);
        itemSize = sample.Size;
        if (!pool.ReturnObject(sample))
            sample.Dispose();
        Arrange();
    }

    /// <summary>Shows all items in sight anew, after what they stand for has changed.</summary>
    public void RefreshVirtualList()
    {
        RemoveChildrenToPool();
        Arrange();
    }

    public int ChildIndexToItemIndex(int index) => IsVirtual ? index + firstShown : index;

    /// <returns>-1 when the item is out of sight.</returns>
    public int ItemIndexToChildIndex(int index)
    {
        int child = IsVirtual ? index - firstShown : index;
        return child >= 0 && child < ChildCount ? child : -1;
    }

    public void ScrollToView(int index, bool animated = false)
    {
        if (ScrollPane == null || index < 0 || index >= NumItems)
            return;
        if (!IsVirtual)
        {
            ScrollPane.ScrollToView(GetChildAt(index), animated);
            return;
        }
        ScrollPane.ScrollToView(AreaOf(index), animated);

        // Now that the rows there were made, they may be longer than was thought.
        if (!animated && HasRows)
            ScrollPane.ScrollToView(AreaOf(index));
    }

    /// <summary>The item to which an arrow key leads, brought into sight; null at the list's edge.</summary>
    internal GObject? ItemBeside(GObject item, Vector2 way)
    {
        bool along = LinesGoDown == (way.Y != 0);
        int step = (along ? ItemsPerLine : ItemsPerLine > 1 ? 1 : 0) * (way.X + way.Y > 0 ? 1 : -1);
        int index = ChildIndexToItemIndex(GetChildIndex(item)) + step;
        if (step == 0 || index < 0 || index >= NumItems)
            return null;
        ScrollToView(index);
        return GetChildAt(ItemIndexToChildIndex(index));
    }

    internal override void Scrolled()
    {
        if (IsVirtual)
            Arrange();
    }

    /// <summary>Whether lines lie one below the other; otherwise they are columns side by side.</summary>
    bool LinesGoDown => Layout is ListLayout.SingleColumn or ListLayout.FlowHorizontal;

    int ItemsPerLine
    {
        get
        {
            var view = ScrollPane!.ViewSize;
            return Layout switch
            {
                ListLayout.FlowHorizontal => Math.Max(1, (int)((view.X + ColumnGap + 0.5f) / (itemSize.X + ColumnGap))),
                ListLayout.FlowVertical => Math.Max(1, (int)((view.Y + LineGap + 0.5f) / (itemSize.Y + LineGap))),
                _ => 1,
            };
        }
    }

    string UrlOf(int index) => ItemProvider?.Invoke(index) ?? DefaultItem;

    Rect AreaOf(int index)
    {
        if (HasRows)
            return AreaOfRow(index);
        var at = PlaceOf(index);
        return new Rect(at.X, at.Y, itemSize.X, itemSize.Y);
    }

    Vector2 PlaceOf(int index)
    {
        int line = index / ItemsPerLine;
        int place = index % ItemsPerLine;
        var step = itemSize + new Vector2(ColumnGap, LineGap);
        return LinesGoDown ? new Vector2(place, line) * step : new Vector2(line, place) * step;
    }

    void ShowVisibleItems()
    {
        if (HasRows)
            ShowVisibleRows();
        else
            ShowVisibleCells();
    }

    void ShowVisibleCells()
    {
        var pane = ScrollPane!;
        contentSize = virtualCount == 0 ? Vector2.Zero : PlaceOf(virtualCount - 1) + itemSize;
        if (ItemsPerLine > 1 && virtualCount > ItemsPerLine)
            contentSize = Vector2.Max(contentSize, PlaceOf(ItemsPerLine - 1) + itemSize);

        float step = LinesGoDown ? itemSize.Y + LineGap : itemSize.X + ColumnGap;
        float from = LinesGoDown ? pane.PosY : pane.PosX;
        float length = LinesGoDown ? pane.ViewHeight : pane.ViewWidth;
        int first = Math.Min(virtualCount, Math.Max(0, (int)(from / step)) * ItemsPerLine);
        int end = Math.Clamp(((int)((from + length) / step) + 1) * ItemsPerLine, first, virtualCount);
        Keep(first, end);
        while (firstShown > first)
            Fill(--firstShown, 0, itemSize);
        while (firstShown + ChildCount < end)
            Fill(firstShown + ChildCount, ChildCount, itemSize);
        var start = Start(pane.ViewSize);
        for (int i = 0; i < ChildCount; i++)
            GetChildAt(i).XY = start + PlaceOf(firstShown + i);
    }

    /// <summary>Lets go of items out of sight. The others stay, so that scrolling by a line fills one line.</summary>
    void Keep(int first, int end)
    {
        while (ChildCount > 0 && firstShown < first)
        {
            RemoveChildToPool(GetChildAt(0));
            firstShown++;
        }
        while (ChildCount > 0 && firstShown + ChildCount > end)
            RemoveChildToPool(GetChildAt(ChildCount - 1));
        if (ChildCount == 0)
            firstShown = first;
    }

    void Fill(int index, int childIndex, Vector2 size)
    {
        var item = NewItem(UrlOf(index));
        item.Size = size;
        AddChildAt(item, childIndex);
        ItemRenderer?.Invoke(index, item);
        ShowSelection(childIndex);
    }
}
