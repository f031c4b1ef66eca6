using System.Numerics;

namespace Game;

/// <summary>How far it is to a place from everywhere else, around all water. It knows whole tiles, and nobody who stands there.</summary>
[NotReplaceable]
sealed class LandDistance
{
    // What a step costs to a tile at the side, and to one at the corner.
    const int Side = 10 * WorldMapGenerator.mapScale;
    const int Corner = 14 * WorldMapGenerator.mapScale;

    /// <summary>Nobody walks there, but where no land leads on, the way is to end at the nearest shore.</summary>
    const int OverWater = 1000;

    const int Unknown = int.MaxValue / 2;

    readonly WorldMapGenerator worldGen;

    // By tile x and y.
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

        // Over the map and back, until nothing comes nearer.
        for (bool isNews = true; isNews;)
        {
            isNews = false;
            for (int i = 0; i < distances.Length; i++)
                isNews |= Spread(i / height, i % height, 1);
            for (int i = distances.Length - 1; i >= 0; i--)
                isNews |= Spread(i / height, i % height, -1);
        }
    }

    /// <returns>What the way costs, as <see cref="PathFinding"/> counts.</returns>
    public int From(Vector3 place)
    {
        int least = Unknown;
        var tile = worldGen.WorldToTile(place);
        for (int x = tile.x - 1; x <= tile.x + 1; x++)
        {
            for (int y = tile.y - 1; y <= tile.y + 1; y++)
                least = Math.Min(least, At(x, y) + (int)(Vector3.Distance(place, worldGen.TileToWorld(x + 0.5f, y + 0.5f)) * 10));
        }
        return least;
    }

    /// <param name="from">1 or -1: from which side the tiles are gone through.</param>
    bool Spread(int x, int y, int from)
    {
        int times = isLand[x, y] ? 1 : OverWater;
        int least = Math.Min(
            Math.Min(At(x - from, y), At(x, y - from)) + Side * times,
            Math.Min(At(x - from, y - from), At(x - from, y + from)) + Corner * times);
        if (least >= distances[x, y])
            return false;
        distances[x, y] = least;
        return true;
    }

    int At(int x, int y) => (uint)x < distances.GetLength(0) && (uint)y < distances.GetLength(1) ? distances[x, y] : Unknown;
}
