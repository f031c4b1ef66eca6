using System.Numerics;

namespace Engine.Ui;

// Thousands of items of one size, of which only those in sight exist as objects.
public sealed partial class GList
{
    int virtualCount;
    int firstShown;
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
            while (ChildCount < value)
                AddItemFromPool();
            for (int i = 0; i < value; i++)
                ItemRenderer?.Invoke(i, GetChildAt(i));
        }
    }

    /// <summary>Makes objects only for the items in sight. All are as large as the default item; the list must scroll.</summary>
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
        if (ScrollPane == null)
            return;
        if (IsVirtual)
        {
            var at = PlaceOf(index);
            ScrollPane.ScrollToView(new Rect(at.X, at.Y, itemSize.X, itemSize.Y), animated);
        }
        else if (index >= 0 && index < ChildCount)
        {
            ScrollPane.ScrollToView(GetChildAt(index), animated);
        }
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

    Vector2 PlaceOf(int index)
    {
        int line = index / ItemsPerLine;
        int place = index % ItemsPerLine;
        var step = itemSize + new Vector2(ColumnGap, LineGap);
        return LinesGoDown ? new Vector2(place, line) * step : new Vector2(line, place) * step;
    }

    void ShowVisibleItems()
    {
        var pane = ScrollPane!;
        if (StretchItems && Layout == ListLayout.SingleColumn)
            itemSize.X = pane.ViewWidth;
        else if (StretchItems && Layout == ListLayout.SingleRow)
            itemSize.Y = pane.ViewHeight;
        contentSize = virtualCount == 0 ? Vector2.Zero : PlaceOf(virtualCount - 1) + itemSize;
        if (ItemsPerLine > 1 && virtualCount > ItemsPerLine)
            contentSize = Vector2.Max(contentSize, PlaceOf(ItemsPerLine - 1) + itemSize);

        float step = LinesGoDown ? itemSize.Y + LineGap : itemSize.X + ColumnGap;
        float start = LinesGoDown ? pane.PosY : pane.PosX;
        float length = LinesGoDown ? pane.ViewHeight : pane.ViewWidth;
        int first = Math.Max(0, (int)(start / step)) * ItemsPerLine;
        int end = Math.Min(virtualCount, ((int)((start + length) / step) + 1) * ItemsPerLine);
        Show(Math.Min(first, virtualCount), Math.Max(first, end));
    }

    /// <summary>Keeps the items that stay in sight, so that scrolling by a line fills one line.</summary>
    void Show(int first, int end)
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
        while (firstShown > first)
            Fill(--firstShown, 0);
        while (firstShown + ChildCount < end)
            Fill(firstShown + ChildCount, ChildCount);
        for (int i = 0; i < ChildCount; i++)
        {
            var child = GetChildAt(i);
            (child.XY, child.Size) = (PlaceOf(firstShown + i), itemSize);
        }
    }

    void Fill(int index, int childIndex)
    {
        var item = NewItem(DefaultItem);
        item.Size = itemSize;
        AddChildAt(item, childIndex);
        ItemRenderer?.Invoke(index, item);
        ShowSelection(childIndex);
    }
}
