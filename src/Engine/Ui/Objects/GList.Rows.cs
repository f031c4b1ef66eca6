using System.Numerics;

namespace Engine.Ui;

// The items of a virtual list in a single column or row, each as long as it wants to be.
public partial class GList
{
    /// <summary>Where each row begins, and where one after the last would.</summary>
    readonly List<float> starts = [0];

    bool HasRows => Layout is ListLayout.SingleColumn or ListLayout.SingleRow;

    Vector2 Along => LinesGoDown ? Vector2.UnitY : Vector2.UnitX;

    float Gap => LinesGoDown ? LineGap : ColumnGap;

    Rect AreaOfRow(int index)
    {
        var at = Along * starts[index];
        var size = Along * (starts[index + 1] - starts[index] - Gap);
        return new Rect(at.X, at.Y, size.X, size.Y);
    }

    void ShowVisibleRows()
    {
        var pane = ScrollPane!;
        while (starts.Count <= virtualCount)
            starts.Add(starts[^1] + Vector2.Dot(itemSize, Along) + Gap);
        starts.RemoveRange(virtualCount + 1, starts.Count - virtualCount - 1);
        for (int i = 0; i < ChildCount; i++)
        {
            Stretch(GetChildAt(i), pane.ViewSize);
            Measure(i);
        }

        Keep(RowAt(Begin()), Math.Min(virtualCount, RowAt(End()) + 1));
        while (firstShown + ChildCount < virtualCount && starts[firstShown + ChildCount] < End())
            FillRow(firstShown + ChildCount, ChildCount);
        while (firstShown > 0 && starts[firstShown] > Begin())
            FillRow(--firstShown, 0);

        float across = 0;
        for (int i = 0; i < ChildCount; i++)
            across = Math.Max(across, Vector2.Dot(GetChildAt(i).Size, Vector2.One - Along));
        contentSize = virtualCount == 0 ? Vector2.Zero : Along * (starts[^1] - Gap) + (Vector2.One - Along) * across;
        var start = Start(pane.ViewSize);
        for (int i = 0; i < ChildCount; i++)
            GetChildAt(i).XY = start + Along * starts[firstShown + i];

        float Begin() => Vector2.Dot(new Vector2(pane.PosX, pane.PosY), Along);

        float End() => Begin() + Vector2.Dot(pane.ViewSize, Along);
    }

    /// <summary>The row at a place of the content, or the nearest one.</summary>
    int RowAt(float place)
    {
        int found = starts.BinarySearch(place);
        return Math.Clamp(found >= 0 ? found : ~found - 1, 0, Math.Max(0, virtualCount - 1));
    }

    void FillRow(int index, int childIndex)
    {
        var size = UIPackage.GetItemByUrl(UrlOf(index))?.Size ?? itemSize;
        if (StretchItems)
            size = size * Along + ScrollPane!.ViewSize * (Vector2.One - Along);
        Fill(index, childIndex, size);
        Measure(childIndex);
    }

    /// <summary>Moves those after a row that is longer or shorter than it was.</summary>
    void Measure(int childIndex)
    {
        int index = firstShown + childIndex;
        float grown = Vector2.Dot(GetChildAt(childIndex).Size, Along) + Gap - (starts[index + 1] - starts[index]);
        if (Math.Abs(grown) < 0.01f)
            return;
        bool before = starts[index] < Vector2.Dot(new Vector2(ScrollPane!.PosX, ScrollPane.PosY), Along);
        for (int i = index + 1; i < starts.Count; i++)
            starts[i] += grown;

        // What the player looks at stays where it is.
        if (before)
            ScrollPane.Shift(Along * grown);
    }
}
