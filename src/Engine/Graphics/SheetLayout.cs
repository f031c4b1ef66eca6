namespace Engine.Graphics;

/// <summary>Arranges images on a sheet. Works best if the tallest images are added first.</summary>
public sealed class SheetLayout(int width)
{
    /// <summary>The used height of each column.</summary>
    readonly int[] usedHeight = new int[width];

    public int Height => usedHeight.Max();

    /// <summary>Reserves the topmost free area.</summary>
    public (int X, int Y) Take(int itemWidth, int itemHeight)
    {
        var (bestX, bestY) = (0, int.MaxValue);
        for (int x = 0; x + itemWidth <= width; x++)
        {
            // A position can only be better where the used height changes.
            if (x > 0 && usedHeight[x] == usedHeight[x - 1])
                continue;
            int y = 0;
            foreach (int column in usedHeight.AsSpan(x, itemWidth))
                y = Math.Max(y, column);
            if (y < bestY)
                (bestX, bestY) = (x, y);
        }
        usedHeight.AsSpan(bestX, itemWidth).Fill(bestY + itemHeight);
        return (bestX, bestY);
    }
}
