using System.Collections;
using System.Numerics;
using Engine.Display;

namespace Game;

/// <summary>The tile map of a level, with its grid and painter.</summary>
[ForScripts]
public sealed partial class WorldMapManager
{
    /// <summary>Whether to show the sea floor. This setting and the two below stay when the level changes.</summary>
    public static bool OCEAN_FLOOR_SWITCH { get; set; } = true;

    /// <summary>Whether to surround the map with water, for maps without a sea of their own.</summary>
    public static bool WATER_SWITCH { get; set; } = true;

    /// <summary>Whether to show the edge of the land.</summary>
    public static bool FALLOFF_SWITCH { get; set; } = true;

    /// <summary>Whether the server has sent the map, so that no file is needed.</summary>
    public static bool getServerMapData { get; set; }

    public WorldMapConfig? worldConfig { get; private set; }

    public WorldMapGenerator? worldGen { get; private set; }

    public WorldMapPainter? worldPainter { get; private set; }

    /// <summary>Each map starts with an empty one. Units are added when they are created or change.</summary>
    public MapColliders? mapColliders { get; private set; }

    public PathFinding? pathFinding { get; private set; }

    public int sceneID { get; set; }

    static LevelData Level => GameApp.Instance.GameData.CurLevelData;

    /// <summary>A coroutine that builds everything and shows the level's map.</summary>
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
        PreparePathFinding();
    }

    /// <summary>Called each frame.</summary>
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

    /// <summary>A coroutine that shows the level's current map.</summary>
    public IEnumerator RefreshMap()
    {
        worldPainter!.ClearMap();
        ReadMapdata();
        yield return worldPainter.DrawMap(combineRoadMesh: false);
        PreparePathFinding();
    }

    /// <summary>Reads the map from the level data. False if there is none.</summary>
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

    /// <summary>Applies a change from the server to a tile.</summary>
    /// <param name="remove">Whether the ground is removed.</param>
    public void UpdateTile(int tileX, int tileY, bool remove, GROUND ground)
    {
        worldPainter!.mapBuild?.Forget(tileX, tileY);
        PaintTile(tileX, tileY, remove, ground);
    }

    internal void PaintTile(int tileX, int tileY, bool remove, GROUND ground)
    {
        if (!worldGen!.IsTilePosValid(tileX, tileY))
            return;
        Level.SaveOriginalGround(tileX, tileY, worldGen.GetTileInfo(tileX, tileY).value);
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

    void PreparePathFinding()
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
