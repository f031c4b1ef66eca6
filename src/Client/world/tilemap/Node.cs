using System.Numerics;

namespace Game;

/// <summary>A square of the ground in a search for a way.</summary>
[ForScripts]
[NotReplaceable]
public sealed class Node : IHeapItem, IComparable
{
    public GridPoint gridPosition { get; set; }

    /// <summary>Where a way leads through it.</summary>
    public Vector3 worldPosition { get; set; }

    /// <summary>The one from which the best known way comes.</summary>
    public Node? parent { get; set; }

    public bool walkable { get; set; } = true;

    /// <summary>Nobody stands there; unknown until somebody asks.</summary>
    public bool? isFree { get; set; }

    /// <summary>What the way here costs.</summary>
    public int gCost { get; set; }

    /// <summary>What the rest will cost at least.</summary>
    public int hCost { get; set; }

    public int fCost => gCost + hCost;

    public int HeapIndex { get; set; }

    public int CompareTo(object? other) => fCost - ((Node)other!).fCost;
}
