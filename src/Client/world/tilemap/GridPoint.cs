namespace Game;

/// <summary>A tile, a cell or a grid point of the world, whose y runs along the world's z.</summary>
[ForScripts]
[NotReplaceable]
public readonly record struct GridPoint(int x, int y)
{
    /// <summary>Always 0: scripts see three numbers.</summary>
    public int z => 0;
}
