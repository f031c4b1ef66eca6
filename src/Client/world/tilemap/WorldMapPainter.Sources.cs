using System.Collections;
using System.Numerics;

namespace Game;

public partial class WorldMapPainter
{
    const GROUND DefaultGround = GROUND.HOMEREDTREE;

    /// <summary>A coroutine that draws the level's own map, or a small square of land if it has none.</summary>
    public IEnumerator GenerateDefaultMap(bool offline)
    {
        ResetWebs();
        if (offline || GameApp.Instance.LevelManager?.WorldMap is not { } map || !map.ReadMapdata())
            worldGen.GenerateSquareMap(DefaultGround);
        yield return Draw(offline);
        ReloadMiniMap();
    }

    /// <summary>A coroutine. Random maps aren't implemented, so it draws the current one.</summary>
    public IEnumerator GenerateRandomMap(bool offline)
    {
        ResetWebs();
        worldGen.GenerateRandomMap();
        return Draw(offline);
    }

    public IEnumerator GenerateSquareMap(bool offline)
    {
        ResetWebs();
        worldGen.GenerateSquareMap(DefaultGround);
        return Draw(offline);
    }

    public IEnumerator GenerateEmptyMap(bool offline)
    {
        ResetWebs();
        worldGen.GenerateEmptyMap();
        return Draw(offline);
    }

    /// <summary>A coroutine that draws the current grid.</summary>
    public IEnumerator GenerateSaveMap(bool offline) => Draw(offline);

    /// <summary>
    /// Moves the old tiles, webs and roads into a grid whose size has already changed. The minimap is empty until the caller paints it.
    /// </summary>
    /// <param name="resizeType">
    /// The position of the old map in the new one: 0, 3 or 6 from west to east, plus 0, 1 or 2 from south to north.
    /// </param>
    /// <returns>How far all old tiles have moved, in world units.</returns>
    public Vector3 ResizeMap(bool offline, int resizeType)
    {
        this.offline = offline;
        var old = worldGen.GetTileInfo()!;
        var oldSize = new GridPoint(old.GetLength(0), old.GetLength(1));
        var size = new GridPoint(worldGen.GetMapWidth(), worldGen.GetMapHeight());
        bool isValid = resizeType is >= 0 and < 9;
        var at = isValid
            ? new GridPoint((size.x - oldSize.x) * (resizeType / 3) / 2, (size.y - oldSize.y) * (resizeType % 3) / 2)
            : default;
        var tiles = WorldMapGenerator.NewTiles(size.x, size.y);
        var newWebs = new int[size.x, size.y];
        for (int x = Math.Max(at.x, 0); isValid && x < Math.Min(at.x + oldSize.x, size.x); x++)
        {
            for (int y = Math.Max(at.y, 0); y < Math.Min(at.y + oldSize.y, size.y); y++)
            {
                tiles[x, y] = old[x - at.x, y - at.y];
                newWebs[x, y] = webs![x - at.x, y - at.y];
            }
        }
        webs = newWebs;
        worldGen.SetTileInfo(tiles);
        worldGen.ResetData();
        foreach (var (road, points) in roadDict)
            MoveRoad(points, new Vector3(at.x, 0, at.y), mapRoad!.TypeOf(road));
        ReloadMiniMap();
        return new Vector3(oldSize.x / 2 - size.x / 2 + at.x, 0, oldSize.y / 2 - size.y / 2 + at.y) * WorldMapGenerator.mapScale;
    }

    /// <summary>Does nothing while a level loads. Its minimap follows later, because it depends on the camera.</summary>
    void ReloadMiniMap()
    {
        if (!offline && GameApp.Instance.LevelManager?.WorldMap?.MiniMap is { Side: > 0 } map)
            map.Load();
    }

    IEnumerator Draw(bool offline)
    {
        this.offline = offline;
        return DrawMap(combineRoadMesh: false);
    }

    /// <summary>Drops the points outside the map. Where the remaining ones are more than a tile apart, the road is split.</summary>
    void MoveRoad(List<Vector3> points, Vector3 shift, MapRoadType type)
    {
        var current = new List<Vector3>();
        for (int i = 0; i < points.Count; i++)
        {
            var point = points[i] += shift;
            if (!worldGen.IsTilePosValid((int)point.X, (int)point.Z))
                continue;
            if (current.Count > 0 && ((int)MathF.Abs(current[^1].X - point.X) > 1 || (int)MathF.Abs(current[^1].Z - point.Z) > 1))
            {
                AddRoad(current, type);
                current = [];
            }
            current.Add(point);
        }
        if (current.Count >= 2)
            AddRoad(current, type);
    }

    void AddRoad(List<Vector3> points, MapRoadType type)
    {
        worldGen.roads.Add(points);
        worldGen.roadType.Add(type);
    }
}
