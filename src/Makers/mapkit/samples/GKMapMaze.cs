using System.Text;
using Engine;

namespace GKMap;

/// <summary>A random maze with exactly one path between any two passages.</summary>
public sealed class GKMapMaze
{
    static readonly (int X, int Y)[] sides = [(-1, 0), (1, 0), (0, -1), (0, 1)];

    readonly int width;
    readonly int height;
    readonly Cell[,] cells;

    /// <summary>Cells next to a passage that can still become passages.</summary>
    readonly List<(int X, int Y)> candidates = [];

    /// <param name="branch">Small numbers create many branches, large numbers long passages.</param>
    public GKMapMaze(int width, int height, float branch)
    {
        (this.width, this.height, cells) = (width, height, new Cell[width, height]);
        Carve(width / 2, height / 2);
        while (candidates.Count > 0)
        {
            float share = MathF.Pow(Dice.Value, MathF.Exp(-branch));
            int next = Math.Min((int)(candidates.Count * share), candidates.Count - 1);
            var (x, y) = candidates[next];
            candidates.RemoveAt(next);
            if (KeepsApart(x, y))
                Carve(x, y);
        }
    }

    enum Cell : byte
    {
        Wall,
        Candidate,
        Passage,
    }

    /// <summary>The cell in the centre always is a passage.</summary>
    public bool IsPassage(int x, int y) => IsInside(x, y) && cells[x, y] == Cell.Passage;

    /// <summary>Writes the maze to a file, with "." for passages and "#" for walls.</summary>
    /// <returns>False if the file can't be written. An error is logged.</returns>
    public bool PrintMap()
    {
        var text = new StringBuilder();
        for (int y = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++)
                text.Append(IsPassage(x, y) ? ".\t" : "#\t");
            text.Append('\n');
        }
        return FileHelper.Write(".tmpMaze.txt", Encoding.UTF8.GetBytes(text.ToString()));
    }

    bool IsInside(int x, int y) => x >= 0 && y >= 0 && x < width && y < height;

    void Carve(int x, int y)
    {
        cells[x, y] = Cell.Passage;
        int first = candidates.Count;
        foreach (var (stepX, stepY) in sides)
        {
            var beside = (X: x + stepX, Y: y + stepY);
            if (!IsInside(beside.X, beside.Y) || cells[beside.X, beside.Y] != Cell.Wall)
                continue;
            cells[beside.X, beside.Y] = Cell.Candidate;
            candidates.Insert(Dice.Range(first, candidates.Count + 1), beside);
        }
    }

    /// <summary>Whether a passage here would touch only one other passage and stay away from the edge.</summary>
    bool KeepsApart(int x, int y)
    {
        if (sides.Count(side => IsPassage(x + side.X, y + side.Y)) != 1)
            return false;
        var (fromX, fromY) = sides.First(side => IsPassage(x + side.X, y + side.Y));
        var (nextX, nextY) = (x - fromX, y - fromY);

        // The cells diagonally ahead must not be passages either, or the corners of two passages would touch.
        return IsInside(nextX, nextY) && !IsPassage(nextX + fromY, nextY + fromX) && !IsPassage(nextX - fromY, nextY - fromX);
    }
}
