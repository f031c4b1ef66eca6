using System.Numerics;

namespace Game;

/// <summary>A square of the ground in a path search.</summary>
[ForScripts]
[NotReplaceable]
public sealed class Node : IHeapItem, IComparable
{
    public GridPoint gridPosition { get; set; }

    /// <summary>The point where paths cross the square.</summary>
    public Vector3 worldPosition { get; set; }

    /// <summary>The previous node on the best known path.</summary>
    public Node? parent { get; set; }

    public bool walkable { get; set; } = true;

    /// <summary>Whether no unit is in the way. Null until it is checked.</summary>
    public bool? isFree { get; set; }

    /// <summary>The cost of the path from the start.</summary>
    public int gCost { get; set; }

    /// <summary>The estimated cost to the goal.</summary>
    public int hCost { get; set; }

    public int fCost => gCost + hCost;

    public int HeapIndex { get; set; }

    public int CompareTo(object? other) => fCost - ((Node)other!).fCost;
}
