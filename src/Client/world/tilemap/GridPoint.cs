namespace Game;

/// <summary>The integer coordinates of a tile, cell or grid point. Their y axis is the world's z axis.</summary>
[ForScripts]
[NotReplaceable]
public readonly record struct GridPoint(int x, int y)
{
    /// <summary>Always 0. Scripts expect three coordinates.</summary>
    public int z => 0;
}
