/*
 * Halves the tiles across the longer side of their bounding box until a node holds at most five or
 * can't be split. An inner node has two children and no tiles, a leaf the reverse. Queries descend
 * through the boxes that contain the point, matching world X and Z to a rectangle's X and Y. Boxes
 * are fixed when built, but lock states are read from the shared tile objects.
 */
using System.Numerics;

namespace Game;

/// <summary>A tree of the home's tiles, which finds tiles by position. It is fast, because path finding needs it for every step.</summary>
public sealed class BVH
{
    const int MaxTilesPerLeaf = 5;

    /// <summary>
    /// Starts inverted so that the first tile sets both corners, given coordinates within ±1000. A
    /// node without tiles stays inverted and contains no point.
    /// </summary>
    Vector2 minBoundingBox = new(1000);
    Vector2 maxBoundingBox = new(-1000);
    BVH? left;
    BVH? right;

    /// <summary>Only leaves have tiles.</summary>
    List<HomeWorldMap.HomeTileInfo>? tiles;

    public static BVH BVHBuild(IDictionary<int, HomeWorldMap.HomeTileInfo> all) => BuildBVH([.. all.Values]);

    public static BVH BuildBVH(List<HomeWorldMap.HomeTileInfo> tiles)
    {
        var node = new BVH();
        node.CalculateBoundingBox(tiles);
        if (tiles.Count > MaxTilesPerLeaf)
        {
            var size = node.maxBoundingBox - node.minBoundingBox;
            var center = (node.maxBoundingBox + node.minBoundingBox) / 2;
            bool isWide = size.X > size.Y;
            // Columns at X 0, 1 and 2 with side 1 have their center at 1.5, so 0 and 1 go left, 2
            // right.
            var halves = tiles.ToLookup(tile => isWide ? center.X > tile.Rect.X : center.Y > tile.Rect.Y);
            // With a single group, recursion would repeat the same list forever, so the node
            // becomes a leaf of any size.
            if (halves.Count == 2)
            {
                (node.left, node.right) = (BuildBVH([.. halves[true]]), BuildBVH([.. halves[false]]));
                return node;
            }
        }
        node.tiles = tiles;
        return node;
    }

    public void CalculateBoundingBox(List<HomeWorldMap.HomeTileInfo> tiles)
    {
        foreach (var tile in tiles)
        {
            minBoundingBox = Vector2.Min(minBoundingBox, tile.Rect.Position);
            maxBoundingBox = Vector2.Max(maxBoundingBox, tile.Rect.Position + tile.Rect.Size);
        }
    }

    public bool ContainsPoint(Vector3 point) => ContainsPoint(point, minBoundingBox, maxBoundingBox);

    public static bool ContainsPoint(Vector3 point, Vector2 min, Vector2 max) =>
        point.X >= min.X && point.Z >= min.Y && point.Z <= max.Y && point.X <= max.X;

    /// <summary>The tile at a position. On the border between two tiles, this is the one with the higher coordinates.</summary>
    public HomeWorldMap.HomeTileInfo? FindTile(Vector3 point)
    {
        if (!ContainsPoint(point))
            return null;
        // A point on the halves' common border is in both boxes, so a miss on the left must still
        // try the right.
        if (tiles == null)
            return left!.FindTile(point) ?? right!.FindTile(point);
        foreach (var tile in tiles)
        {
            if (tile.Rect.Contains(new Vector2(point.X, point.Z)))
                return tile;
        }
        return null;
    }

    /// <summary>Whether the node contains an unlocked tile at that position.</summary>
    public bool CheckIsUnlock(BVH node, Vector3 worldpos)
    {
        while (node.ContainsPoint(worldpos))
        {
            if (node.tiles == null)
            {
                node = node.left!.ContainsPoint(worldpos) ? node.left : node.right!;
                continue;
            }
            foreach (var tile in node.tiles)
            {
                if (ContainsPoint(worldpos, tile.Rect.Position, tile.Rect.Position + tile.Rect.Size))
                    return tile.LockPrefabType == HomeWorldMap.TileLockType.Unlock;
            }
            return false;
        }
        return false;
    }
}
