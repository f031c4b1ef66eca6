using System.Numerics;

namespace Game;

/// <summary>The walking distance from every tile to a goal, around water. Units in the way are ignored.</summary>
[NotReplaceable]
sealed class LandDistance
{
    const int StraightCost = 10 * WorldMapGenerator.mapScale;
    const int DiagonalCost = 14 * WorldMapGenerator.mapScale;

    /// <summary>
    /// How many times more a step on water costs. Nobody can walk there, but if the goal is on an island, the path should end at the
    /// nearest shore.
    /// </summary>
    const int WaterFactor = 1000;

    const int Unknown = int.MaxValue / 2;

    readonly WorldMapGenerator worldGen;

    // By x and y.
    readonly int[,] distances;
    readonly bool[,] isLand;

    public LandDistance(WorldMapGenerator worldGen, Vector3 goal)
    {
        this.worldGen = worldGen;
        var (width, height) = (worldGen.MapWidth, worldGen.MapHeight);
        (distances, isLand) = (new int[width, height], new bool[width, height]);
        var map = GameApp.Instance?.LevelManager?.WorldMap;
        for (int x = 0; x < width; x++)
        {
            for (int y = 0; y < height; y++)
            {
                var ground = map?.GetGroundUnderFeet(worldGen.TileToCell(x, y)) ?? worldGen.GetTileInfo(x, y).value;
                (distances[x, y], isLand[x, y]) = (Unknown, WorldMapManager.GroundWalkable(ground));
            }
        }
        var end = worldGen.WorldToTile(goal);
        distances[end.x, end.y] = 0;

        // Go through the map in both directions until no distance changes.
        for (bool hasChanged = true; hasChanged;)
        {
            hasChanged = false;
            for (int i = 0; i < distances.Length; i++)
                hasChanged |= UpdateTile(i / height, i % height, direction: 1);
            for (int i = distances.Length - 1; i >= 0; i--)
                hasChanged |= UpdateTile(i / height, i % height, direction: -1);
        }
    }

    /// <returns>The cost of the path, in the unit of <see cref="PathFinding"/>.</returns>
    public int CostFrom(Vector3 position)
    {
        int cost = Unknown;
        var tile = worldGen.WorldToTile(position);
        for (int x = tile.x - 1; x <= tile.x + 1; x++)
        {
            for (int y = tile.y - 1; y <= tile.y + 1; y++)
                cost = Math.Min(cost, At(x, y) + (int)(Vector3.Distance(position, worldGen.TileToWorld(x + 0.5f, y + 0.5f)) * 10));
        }
        return cost;
    }

    /// <param name="direction">1 or -1: the direction in which the tiles are updated.</param>
    bool UpdateTile(int x, int y, int direction)
    {
        int factor = isLand[x, y] ? 1 : WaterFactor;
        int cost = Math.Min(
            Math.Min(At(x - direction, y), At(x, y - direction)) + StraightCost * factor,
            Math.Min(At(x - direction, y - direction), At(x - direction, y + direction)) + DiagonalCost * factor);
        if (cost >= distances[x, y])
            return false;
        distances[x, y] = cost;
        return true;
    }

    int At(int x, int y) => (uint)x < distances.GetLength(0) && (uint)y < distances.GetLength(1) ? distances[x, y] : Unknown;
}
