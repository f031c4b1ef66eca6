using System.Collections;
using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Draws the map of a level: a layer for each kind of ground, whose pieces reach into the neighbouring tiles, and what
/// belongs to the ground, such as roads, webs, shores and water. Tiles are painted when the player comes near.
/// </summary>
[ForScripts]
public partial class WorldMapPainter
{
    public const int SORTING_ORDER_OCEAN_FLOOR = -1100;
    public const int SORTING_ORDER_OCEAN = -1000;
    public const int SORTING_ORDER_WAVE = -900;
    public const int SORTING_ORDER_FALL_OFF = -899;
    public const int SORTING_ORDER_GROUND = -850;
    public const int SORTING_ORDER_ROAD = -400;
    public const int SORTING_ORDER_WEB = -40;
    public const int SORTING_ORDER_BUILD_SLOT = 10;

    /// <summary>In chunks; without a player the whole map is shown.</summary>
    const int OfflineViewDistance = 45;

    bool destroyed;

    public WorldMapPainter(WorldMapGenerator worldGen, WorldMapConfig worldConfig)
    {
        (this.worldGen, this.worldConfig) = (worldGen, worldConfig);
        SpriteAtlas.Requested += RequestAtlas;
    }

    /// <summary>What the level's camera follows; null without a level or its camera.</summary>
    internal static Vector3? FollowedPosition =>
        GameApp.bInitialed ? GameApp.Instance.LevelManager?.CameraCtrl?.CameraMove?.PlayerPosition : null;

    public WorldMapGenerator worldGen { get; }

    public WorldMapConfig worldConfig { get; }

    /// <summary>All of the map is shown at once, for tools.</summary>
    public bool offline { get; private set; }

    /// <summary>Everything that the map shows lies below it.</summary>
    public SceneObject? mapRoot { get; private set; }

    /// <summary>A layer for each kind of ground, in the order of the table.</summary>
    public QZTilemap[] tilemaps { get; private set; } = [];

    public Dictionary<int, int> GroundToTilemap { get; } = [];

    public Dictionary<int, int> TilemapToGround { get; } = [];

    /// <summary>1 where a tile has a web.</summary>
    public int[,]? webs { get; set; }

    public MapRoad? mapRoad { get; private set; }

    /// <summary>None for tools.</summary>
    public MapBuild? mapBuild { get; private set; }

    public SceneObject? waveGenerator { get; private set; }

    public SceneObject? fogGenerator { get; private set; }

    /// <summary>Each road with the points that it was built from.</summary>
    public OrderedDictionary<SceneObject, List<Vector3>> roadDict { get; } = [];

    /// <summary>A stepwise task: everything but the map itself.</summary>
    public IEnumerator Init(bool offline)
    {
        this.offline = offline;
        mapRoot = new SceneObject("__mapRoot") { Persistent = true };
        yield return InitGrid();
        yield return LoadOtherResources();
        if (offline)
            yield return LoadAllTileResources();
        mapRoad = new MapRoad(this, worldGen);
        if (!offline)
        {
            yield return DrawWave();
            yield return DrawFallOff();
            mapBuild = new MapBuild();
            yield return mapBuild.Initial();
        }
        ResetWebs();
    }

    public void GenerateFog() => fogGenerator = AddGenerator<FogGenerator>("fog_Generator");

    public IEnumerator InitGrid()
    {
        var grid = new SceneObject("MapGrid", mapRoot!.Transform);
        yield return CreateTilemap(grid.Transform);
    }

    public bool IsCellPosValid(int x, int y)
    {
        worldGen.CellToTile(x, y, out int tileX, out int tileY);
        return worldGen.IsTilePosValid(tileX, tileY);
    }

    public void SetTilemapsViewDistance(int viewDistance)
    {
        foreach (var tilemap in tilemaps)
            tilemap.maxViewDistance = viewDistance;
    }

    public void SetTilemapsViewCenter(Vector3 position)
    {
        foreach (var tilemap in tilemaps)
            tilemap.SetPlayerPosition(position);
    }

    public void Destroy()
    {
        destroyed = true;
        SpriteAtlas.Requested -= RequestAtlas;
        spriteMap.Clear();
        landMask.Dispose();
        mapBuild?.Destroy();
        mapRoad?.Destroy();
        mapRoot?.DestroyNow();
        mapRoot = null;
    }

    IEnumerator CreateTilemap(Transform grid)
    {
        tilemaps = new QZTilemap[worldConfig.grounds.Count];
        for (int i = 0; i < tilemaps.Length; i++)
        {
            var (hash, ground) = worldConfig.grounds.GetAt(i);
            var layer = new SceneObject("map_" + ground.ground, grid);
            var renderer = layer.Add<MeshRenderer>();
            bool ocean = WorldMapManager.IsOcean(hash);
            renderer.SortingOrder = hash == WorldMapConfig.WEB_GROUND_HASH
                ? SORTING_ORDER_WEB
                : (ocean ? SORTING_ORDER_OCEAN : SORTING_ORDER_GROUND) + i;
            var tilemap = layer.Add<QZTilemap>();
            tilemap.Init(ocean);
            tilemap.maxViewDistance = offline ? OfflineViewDistance : 1;
            tilemaps[i] = tilemap;
            GroundToTilemap[hash] = i;
            TilemapToGround[i] = hash;
            if (UtilFunc.CanBYieldReturnNull)
                yield return null;
        }
    }

    SceneObject AddGenerator<T>(string name) where T : Component, new()
    {
        var carrier = new SceneObject(name, mapRoot!.Transform);
        carrier.Add<T>();
        return carrier;
    }

    void ResetWebs() => webs = new int[worldGen.MapWidth, worldGen.MapHeight];
}
