/*
 * Lays out virtual lists whose rows differ in length, measured along ScrollAxis. ShowVisibleRows
 * extends the start positions with estimates, drops rows outside the view, fills in missing ones
 * and finally places them. FillRow creates a row and UpdateRowLength replaces its estimate with
 * the real length, which can move later rows and the scroll position.
 */
using System.Numerics;

namespace Engine.Ui;

// Virtual lists with a single column or row. Their items can have different sizes.
public partial class GList
{
    /// <summary>The start positions of the rows, and the end of the last one.</summary>
    readonly List<float> starts = [0];

    bool IsSingleColumnOrRow => Layout is ListLayout.SingleColumn or ListLayout.SingleRow;

    Vector2 ScrollAxis => HasHorizontalLines ? Vector2.UnitY : Vector2.UnitX;

    float Gap => HasHorizontalLines ? LineGap : ColumnGap;

    Rect GetRowArea(int index)
    {
        var at = ScrollAxis * starts[index];
        // The stored distance includes the gap. With rows of 20 and a gap of 5, starts are 0, 25,
        // 50, so row 1 covers 25 to 45. The size across the scroll axis stays 0.
        var size = ScrollAxis * (starts[index + 1] - starts[index] - Gap);
        return new Rect(at.X, at.Y, size.X, size.Y);
    }

    void ShowVisibleRows()
    {
        var pane = ScrollPane!;
        while (starts.Count <= virtualCount)
            starts.Add(starts[^1] + Vector2.Dot(itemSize, ScrollAxis) + Gap);
        // Keeps one entry more than there are rows, for the end of the last one.
        starts.RemoveRange(virtualCount + 1, starts.Count - virtualCount - 1);
        for (int i = 0; i < ChildCount; i++)
        {
            Stretch(GetChildAt(i), pane.ViewSize);
            UpdateRowLength(i);
        }

        RemoveItemsOutside(FindRow(ViewStart()), Math.Min(virtualCount, FindRow(ViewEnd()) + 1));
        // Both loops compare afresh each time, because a filled row can change the starts and
        // shift the pane.
        while (firstShown + ChildCount < virtualCount && starts[firstShown + ChildCount] < ViewEnd())
            FillRow(firstShown + ChildCount, ChildCount);
        while (firstShown > 0 && starts[firstShown] > ViewStart())
            FillRow(--firstShown, childIndex: 0);

        float crossSize = 0;
        for (int i = 0; i < ChildCount; i++)
            crossSize = Math.Max(crossSize, Vector2.Dot(GetChildAt(i).Size, Vector2.One - ScrollAxis));
        contentSize = virtualCount == 0
            ? Vector2.Zero
            : ScrollAxis * (starts[^1] - Gap) + (Vector2.One - ScrollAxis) * crossSize;
        var start = GetContentOffset(pane.ViewSize);
        for (int i = 0; i < ChildCount; i++)
            GetChildAt(i).XY = start + ScrollAxis * starts[firstShown + i];

        float ViewStart() => Vector2.Dot(new Vector2(pane.PosX, pane.PosY), ScrollAxis);

        float ViewEnd() => ViewStart() + Vector2.Dot(pane.ViewSize, ScrollAxis);
    }

    /// <summary>Returns the row at a position in the content, or the nearest one.</summary>
    int FindRow(float position)
    {
        int found = starts.BinarySearch(position);
        // A missing position gives the complement of the next larger start, so the row before it
        // is taken. With starts 0, 25, 50, position 30 gives row 1.
        return Math.Clamp(found >= 0 ? found : ~found - 1, 0, Math.Max(0, virtualCount - 1));
    }

    void FillRow(int index, int childIndex)
    {
        var size = UIPackage.GetItemByUrl(GetItemUrl(index))?.Size ?? itemSize;
        if (StretchItems)
            size = size * ScrollAxis + ScrollPane!.ViewSize * (Vector2.One - ScrollAxis);
        // ItemRenderer may resize the item, so its length is measured afterwards.
        AddItem(index, childIndex, size);
        UpdateRowLength(childIndex);
    }

    /// <summary>Moves the following rows if the row's size has changed.</summary>
    void UpdateRowLength(int childIndex)
    {
        int index = firstShown + childIndex;
        // A row estimated at 20 that is really 32 gives 12, which is added to all later starts.
        float growth = Vector2.Dot(GetChildAt(childIndex).Size, ScrollAxis) + Gap - (starts[index + 1] - starts[index]);
        if (Math.Abs(growth) < 0.01f)
            return;
        bool startsBeforeView = starts[index] < Vector2.Dot(new Vector2(ScrollPane!.PosX, ScrollPane.PosY), ScrollAxis);
        for (int i = index + 1; i < starts.Count; i++)
            starts[i] += growth;

        // Keep the visible rows at the same position on the screen.
        if (startsBeforeView)
            ScrollPane.Shift(ScrollAxis * growth);
    }
}
