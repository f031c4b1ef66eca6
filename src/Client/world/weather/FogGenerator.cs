using System.Numerics;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>Shows fog on some of the tiles around the player, in areas that the server defines.</summary>
public sealed class FogGenerator : Component
{
    public const int MAX_FOG_COUNT = 50;

    const float MaxDistance = 30;
    const int SpawnRadius = 5;

    /// <summary>The approximate percentage of tiles with fog. It is always the same tiles.</summary>
    const int FogPercentage = 20;

    readonly Stack<SceneObject> storedFogs = [];
    readonly List<SceneObject> spawnedFogs = [];
    readonly HashSet<GridPoint> targetTiles = [];
    readonly HashSet<GridPoint> spawnedTiles = [];
    ObjectTemplate? fogEffect;
    GridPoint? centerTile;

    static WorldMapGenerator? Grid => GameApp.Instance?.LevelManager?.WorldMap?.WorldMapManager.worldGen;

    /// <summary>Sets the areas with fog. They get it when the player next enters another tile.</summary>
    /// <param name="polygons">Convex polygons with counterclockwise points. They replace the previous ones.</param>
    public void CalcuTilesFromPolygons(List<List<Vector2>> polygons)
    {
        targetTiles.Clear();
        foreach (var polygon in polygons)
        {
            if (polygon.Count > 2)
                CalcuTilesFromPolygon(polygon);
        }
    }

    public void CalcuTilesFromPolygon(List<Vector2> polygon)
    {
        var (low, high) = (polygon[0], polygon[0]);
        foreach (var point in polygon)
            (low, high) = (Vector2.Min(low, point), Vector2.Max(high, point));
        // Areas can be much larger than the map.
        var first = Grid!.WorldToTile(Vector3.Max(new Vector3(low.X, 0, low.Y), Grid.TileToWorld(0, 0)));
        var last = Grid.WorldToTile(
            Vector3.Min(new Vector3(high.X, 0, high.Y), Grid.TileToWorld(Grid.MapWidth - 1, Grid.MapHeight - 1)));
        for (int x = first.x; x <= last.x; x++)
        {
            for (int y = first.y; y <= last.y; y++)
            {
                if (IsInPolygon(Grid.TileToWorld(x + 0.5f, y + 0.5f), polygon))
                    targetTiles.Add(new GridPoint(x, y));
            }
        }
    }

    /// <summary>Points on an edge count as inside.</summary>
    public static bool IsInPolygon(Vector3 position, List<Vector2> polygon)
    {
        var point = new Vector2(position.X, position.Z);
        for (int i = 0; i < polygon.Count; i++)
        {
            if (ToLeftTest(polygon[(i + 1) % polygon.Count], polygon[i], point))
                return false;
        }
        return true;
    }

    /// <summary>Whether p2 is to the left of the line from p0 to p1.</summary>
    public static bool ToLeftTest(Vector2 p0, Vector2 p1, Vector2 p2) =>
        (p1.X - p0.X) * (p2.Y - p0.Y) - (p1.Y - p0.Y) * (p2.X - p0.X) > 0;

    protected override void OnStart() =>
        fogEffect = RM.GetInstance().LoadResource<ObjectTemplate>("Effect/1001/Prefabs/1109.prefab");

    protected override void OnFrame()
    {
        if (Grid is not { } grid || fogEffect == null || GameApp.Instance.UnitManager.PlayerPosition is not { } player)
            return;
        RecycleFog(player, grid);
        var tile = grid.WorldToTile(player);
        if (tile == centerTile)
            return;
        centerTile = tile;
        for (int x = tile.x - SpawnRadius; x <= tile.x + SpawnRadius; x++)
        {
            for (int y = tile.y - SpawnRadius; y <= tile.y + SpawnRadius; y++)
            {
                var cell = new GridPoint(x, y);
                if (targetTiles.Contains(cell) && WorldMapPainter.RandomVec2(x, y, 100) <= FogPercentage
                    && spawnedFogs.Count <= MAX_FOG_COUNT && spawnedTiles.Add(cell))
                    SpawnFog(grid.TileToWorld(x + 0.5f, y + 0.5f));
            }
        }
    }

    void SpawnFog(Vector3 position)
    {
        if (!storedFogs.TryPop(out var fog))
            fog = fogEffect!.Instantiate(Transform);
        fog.Active = true;
        fog.Transform.Position = position;
        spawnedFogs.Add(fog);
    }

    void RecycleFog(Vector3 center, WorldMapGenerator grid)
    {
        for (int i = spawnedFogs.Count - 1; i >= 0; i--)
        {
            var fog = spawnedFogs[i];
            if (Vector3.Distance(fog.Transform.Position, center) <= MaxDistance)
                continue;
            fog.Active = false;
            spawnedFogs.RemoveAt(i);
            spawnedTiles.Remove(grid.WorldToTile(fog.Transform.Position));
            storedFogs.Push(fog);
        }
    }
}
