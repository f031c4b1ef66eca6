using System.Collections;
using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Draws the map of a level: one layer for each type of ground, whose edges reach into neighbouring tiles, and roads, webs,
/// shores and water. Tiles are painted when the player comes near.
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

    /// <summary>The view distance in tools, in chunks. It covers the whole map, because there is no player.</summary>
    const int OfflineViewDistance = 45;

    bool destroyed;

    public WorldMapPainter(WorldMapGenerator worldGen, WorldMapConfig worldConfig)
    {
        (this.worldGen, this.worldConfig) = (worldGen, worldConfig);
        SpriteAtlas.Requested += RequestAtlas;
    }

    /// <summary>The position that the camera follows. Null without a level or its camera.</summary>
    internal static Vector3? FollowedPosition =>
        GameApp.bInitialed ? GameApp.Instance.LevelManager?.CameraCtrl?.CameraMove?.PlayerPosition : null;

    public WorldMapGenerator worldGen { get; }

    public WorldMapConfig worldConfig { get; }

    /// <summary>Whether to draw the whole map at once, for tools.</summary>
    public bool offline { get; private set; }

    /// <summary>The parent of all objects of the map.</summary>
    public SceneObject? mapRoot { get; private set; }

    /// <summary>One layer for each type of ground, in the order of the table.</summary>
    public QZTilemap[] tilemaps { get; private set; } = [];

    public Dictionary<int, int> GroundToTilemap { get; } = [];

    public Dictionary<int, int> TilemapToGround { get; } = [];

    /// <summary>1 for tiles with a web.</summary>
    public int[,]? webs { get; set; }

    public MapRoad? mapRoad { get; private set; }

    /// <summary>Null in tools.</summary>
    public MapBuild? mapBuild { get; private set; }

    public SceneObject? waveGenerator { get; private set; }

    public SceneObject? fogGenerator { get; private set; }

    /// <summary>The points of each road.</summary>
    public OrderedDictionary<SceneObject, List<Vector3>> roadDict { get; } = [];

    /// <summary>A coroutine that creates everything except the tiles.</summary>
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
        var generatorObject = new SceneObject(name, mapRoot!.Transform);
        generatorObject.Add<T>();
        return generatorObject;
    }

    void ResetWebs() => webs = new int[worldGen.MapWidth, worldGen.MapHeight];
}
