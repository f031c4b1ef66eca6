using System.Collections;
using System.Numerics;
using Engine.Display;

namespace Game;

/// <summary>The tile map of one level: it owns the grid and its painter, and answers what is where.</summary>
[ForScripts]
public sealed partial class WorldMapManager
{
    /// <summary>The bottom of the sea is shown. This one and the next two outlive the levels.</summary>
    public static bool OCEAN_FLOOR_SWITCH { get; set; } = true;

    /// <summary>The map has no sea of its own: plain water surrounds it.</summary>
    public static bool WATER_SWITCH { get; set; } = true;

    /// <summary>The land's edge is shown.</summary>
    public static bool FALLOFF_SWITCH { get; set; } = true;

    /// <summary>The server sent the map, so that no file is needed.</summary>
    public static bool getServerMapData { get; set; }

    public WorldMapConfig? worldConfig { get; private set; }

    public WorldMapGenerator? worldGen { get; private set; }

    public WorldMapPainter? worldPainter { get; private set; }

    /// <summary>Made anew with each map; units enter as they report.</summary>
    public MapColliders? mapColliders { get; private set; }

    public PathFinding? pathFinding { get; private set; }

    public int sceneID { get; set; }

    static LevelData Level => GameApp.Instance.GameData.CurLevelData;

    /// <summary>A stepwise task: everything, with the level's map on it.</summary>
    public IEnumerator Init()
    {
        worldConfig = new WorldMapConfig();
        worldGen = new WorldMapGenerator(worldConfig);
        worldPainter = new WorldMapPainter(worldGen, worldConfig);
        if (!getServerMapData)
            ReadLocalMapdata(Level.mapFilePath);
        yield return worldPainter.Init(offline: false);
        yield return worldPainter.GenerateDefaultMap(offline: false);
        worldPainter.GenerateFog();
        PrepareWays();
    }

    /// <summary>Each frame.</summary>
    public void Update()
    {
        mapColliders?.UpdateColliders();
        if (worldPainter == null)
            return;
        worldPainter.WaveAnimation();
        var center = ScreenToWorldPos(new Vector2(Screen.Width / 2, Screen.Height / 2));
        worldPainter.FallOffUpdate(center);
        worldPainter.OceanUpdate(center);
        worldPainter.CheckSurroundingChunks();
    }

    /// <summary>A stepwise task: shows the map that the level has by now.</summary>
    public IEnumerator RefreshMap()
    {
        worldPainter!.ClearMap();
        ReadMapdata();
        yield return worldPainter.DrawMap(combineRoadMesh: false);
        PrepareWays();
    }

    /// <summary>Takes over the level's map; false when it has none.</summary>
    public bool ReadMapdata()
    {
        var level = Level;
        if (level.mapInfo == null)
            return false;
        worldGen!.SetTileInfo(level.mapInfo);
        worldPainter!.webs = level.webs;
        worldGen.roads = level.roads!;
        worldGen.roadType = level.roadType!;
        return true;
    }

    /// <summary>Repaints a tile that the server has changed.</summary>
    /// <param name="remove">The ground is taken away.</param>
    public void UpdateTile(int tileX, int tileY, bool remove, GROUND ground)
    {
        worldPainter!.mapBuild?.Forget(tileX, tileY);
        PaintTile(tileX, tileY, remove, ground);
    }

    internal void PaintTile(int tileX, int tileY, bool remove, GROUND ground)
    {
        if (!worldGen!.IsTilePosValid(tileX, tileY))
            return;
        Level.KeepBare(tileX, tileY, worldGen.GetTileInfo(tileX, tileY).value);
        var cell = worldGen.TileToCell(tileX, tileY);
        worldPainter!.DrawSingleTile(cell.x, cell.y, ground, remove);
    }

    public void SwitchOceanTiles(bool on) => SwitchTiles(ocean: true, on);

    public void SwitchLandTiles(bool on) => SwitchTiles(ocean: false, on);

    public void Destroy()
    {
        Level.ClearMap();
        worldPainter?.Destroy();
        worldPainter = null;
    }

    void PrepareWays()
    {
        mapColliders = new MapColliders(worldGen!.MapWidth, worldGen.MapHeight, worldGen);
        pathFinding = new PathFinding(mapColliders, worldGen);
    }

    void SwitchTiles(bool ocean, bool on)
    {
        foreach (var (ground, layer) in worldPainter!.GroundToTilemap)
        {
            if (IsOcean(ground) == ocean)
                worldPainter.tilemaps[layer].Object.Active = on;
        }
    }
}
