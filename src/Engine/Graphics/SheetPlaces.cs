namespace Engine.Graphics;

/// <summary>Finds places for many pictures on one sheet, close together if the highest come first.</summary>
public sealed class SheetPlaces(int width)
{
    /// <summary>By column: how far down it is taken.</summary>
    readonly int[] taken = new int[width];

    public int Height => taken.Max();

    /// <summary>Takes the uppermost place that is wide enough.</summary>
    public (int X, int Y) Take(int wide, int high)
    {
        var (bestX, bestY) = (0, int.MaxValue);
        for (int x = 0; x + wide <= width; x++)
        {
            // Only where the height changes can there be a better place.
            if (x > 0 && taken[x] == taken[x - 1])
                continue;
            int y = 0;
            foreach (int column in taken.AsSpan(x, wide))
                y = Math.Max(y, column);
            if (y < bestY)
                (bestX, bestY) = (x, y);
        }
        taken.AsSpan(bestX, wide).Fill(bestY + high);
        return (bestX, bestY);
    }
}
