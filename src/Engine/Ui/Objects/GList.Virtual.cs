using System.Numerics;

namespace Engine.Ui;

// Virtual lists, which create objects only for their visible items.
public partial class GList
{
    int virtualCount;
    int firstShown;

    /// <summary>
    /// The size of the default item. Single rows and columns use it as an estimate for items that haven't been visible yet.
    /// </summary>
    Vector2 itemSize;

    public bool IsVirtual { get; private set; }

    /// <summary>Called with an item's index and object, to show the item's data.</summary>
    public Action<int, GObject>? ItemRenderer { get; set; }

    /// <summary>The number of items. Setting it updates all of them.</summary>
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
                if (i < ChildCount && GetChildAt(i).ResourceUrl != GetItemUrl(i))
                    RemoveChildToPool(GetChildAt(i));
                if (i == ChildCount || GetChildAt(i).ResourceUrl != GetItemUrl(i))
                    AddChildAt(NewItem(GetItemUrl(i)), i);
                ItemRenderer?.Invoke(i, GetChildAt(i));
            }
        }
    }

    /// <summary>
    /// Creates objects only for visible items. The list must be scrollable. Items can have different sizes if the list has a
    /// single column or row. Otherwise, they have the size of the default item.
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

    /// <summary>Updates all visible items after the data has changed.</summary>
    public void RefreshVirtualList()
    {
        RemoveChildrenToPool();
        Arrange();
    }

    public int ChildIndexToItemIndex(int index) => IsVirtual ? index + firstShown : index;

    /// <returns>-1 if the item isn't visible.</returns>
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

        // Rows are measured when they become visible. If they are larger or smaller than estimated, the item moves.
        const int maxPasses = 10;
        Rect area;
        int passes = 0;
        do
        {
            area = GetArea(index);
            ScrollPane.ScrollToView(area, animated);
        }
        while (!animated && area != GetArea(index) && ++passes < maxPasses);
    }

    /// <summary>
    /// Returns the next item in the direction of an arrow key, and scrolls to it. Returns null at the end of the list.
    /// </summary>
    internal GObject? GetNextItem(GObject item, Vector2 direction)
    {
        // In a single column, only the keys for up and down lead to another item. In a single row, it's those for left and right.
        bool toOtherLine = HasHorizontalLines == (direction.Y != 0);
        int step = (toOtherLine ? ItemsPerLine : ItemsPerLine > 1 ? 1 : 0) * (direction.X + direction.Y > 0 ? 1 : -1);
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

    /// <summary>Whether the items are arranged in rows, so that the list scrolls vertically. Otherwise, they are in columns.</summary>
    bool HasHorizontalLines => Layout is ListLayout.SingleColumn or ListLayout.FlowHorizontal;

    int ItemsPerLine
    {
        get
        {
            var view = ScrollPane!.ViewSize;

            // Half a pixel is added, so that rounding errors don't push the last item to the next line.
            return Layout switch
            {
                ListLayout.FlowHorizontal => Math.Max(1, (int)((view.X + ColumnGap + 0.5f) / (itemSize.X + ColumnGap))),
                ListLayout.FlowVertical => Math.Max(1, (int)((view.Y + LineGap + 0.5f) / (itemSize.Y + LineGap))),
                _ => 1,
            };
        }
    }

    string GetItemUrl(int index) => ItemProvider?.Invoke(index) ?? DefaultItem;

    Rect GetArea(int index)
    {
        if (IsSingleColumnOrRow)
            return GetRowArea(index);
        var at = GetPosition(index);
        return new Rect(at.X, at.Y, itemSize.X, itemSize.Y);
    }

    Vector2 GetPosition(int index)
    {
        int line = index / ItemsPerLine;
        int indexInLine = index % ItemsPerLine;
        var step = itemSize + new Vector2(ColumnGap, LineGap);
        return HasHorizontalLines ? new Vector2(indexInLine, line) * step : new Vector2(line, indexInLine) * step;
    }

    void ShowVisibleItems()
    {
        if (IsSingleColumnOrRow)
            ShowVisibleRows();
        else
            ShowVisibleCells();
    }

    void ShowVisibleCells()
    {
        var pane = ScrollPane!;
        contentSize = virtualCount == 0 ? Vector2.Zero : GetPosition(virtualCount - 1) + itemSize;
        if (ItemsPerLine > 1 && virtualCount > ItemsPerLine)
            contentSize = Vector2.Max(contentSize, GetPosition(ItemsPerLine - 1) + itemSize);

        float step = HasHorizontalLines ? itemSize.Y + LineGap : itemSize.X + ColumnGap;
        float from = HasHorizontalLines ? pane.PosY : pane.PosX;
        float length = HasHorizontalLines ? pane.ViewHeight : pane.ViewWidth;
        int first = Math.Min(virtualCount, Math.Max(0, (int)(from / step)) * ItemsPerLine);
        int end = Math.Clamp(((int)((from + length) / step) + 1) * ItemsPerLine, first, virtualCount);
        RemoveItemsOutside(first, end);
        while (firstShown > first)
            AddItem(--firstShown, childIndex: 0, itemSize);
        while (firstShown + ChildCount < end)
            AddItem(firstShown + ChildCount, ChildCount, itemSize);
        var start = GetContentOffset(pane.ViewSize);
        for (int i = 0; i < ChildCount; i++)
            GetChildAt(i).XY = start + GetPosition(firstShown + i);
    }

    /// <summary>Removes items that are no longer visible. The others are reused.</summary>
    void RemoveItemsOutside(int first, int end)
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

    void AddItem(int index, int childIndex, Vector2 size)
    {
        var item = NewItem(GetItemUrl(index));
        item.Size = size;
        AddChildAt(item, childIndex);
        ItemRenderer?.Invoke(index, item);
        ShowSelection(childIndex);
    }
}
