using System.Collections;
using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>A map of tiles, painted like in the game. Each style is a subclass that generates its own maps.</summary>
public abstract class BigWorldMap : GKMapMapBase
{
    public static readonly PluginClasses<BigWorldMap> styles = new();

    public BigWorldConfig bigworldConfig = new();

    /// <summary>The size in tiles, for other tools that read the saved map.</summary>
    public int width;
    public int height;

    /// <summary>The path of the file with the tiles: one of the game's maps or an author's own.</summary>
    public string binaryMap = "";

    /// <summary>
    /// The path of the file with the objects on the map. No objects are shown if it is empty or the default folder of the
    /// settings.
    /// </summary>
    public string jsonMap = "";

    readonly WorldMapConfig config = new();
    readonly WorldMapGenerator grid;
    readonly WorldMapPainter painter;

    /// <summary>The grounds without images that were already reported.</summary>
    readonly HashSet<GROUND> reported = [];
    SceneObject? scenery;
    bool ready;
    bool outdated;

    public BigWorldMap()
    {
        ApplyGroundData(config.grounds);
        grid = new WorldMapGenerator(config);
        painter = new Painter(this, grid, config);
    }

    /// <summary>Adds a map in the style that the configuration names.</summary>
    public static BigWorldMap CreateBigWorld(SceneObject on, BigWorldConfig config)
    {
        bool exists = styles.Contains(config.mapStyle);
        if (!exists && config.mapStyle.Length > 0)
            Log.Warning($"There is no map style \"{config.mapStyle}\", so a sample is shown");
        var map = exists ? styles.Create(config.mapStyle) : new SampleBigWorld();
        map.bigworldConfig = config;
        return (BigWorldMap)on.Add(map);
    }

    bool HasScenery => jsonMap.Length > 0 && jsonMap != GKMapManager.Instance.Settings.DefaultBigWorldMapPath;

    /// <summary>Whether the whole map is visible.</summary>
    public bool IsShown => ready && !outdated && !painter.IsLoading;

    public GROUND GetGround(Vector3 position)
    {
        var tile = grid.WorldToTile(position);
        return grid.GetTileInfo(tile.x, tile.y).value;
    }

    /// <summary>Loads the tiles from the file.</summary>
    /// <returns>False if the file is missing or damaged. The map then stays as it is, and an error is logged.</returns>
    public bool LoadFromFile()
    {
        var level = new LevelData();
        try
        {
            byte[] file = FileHelper.Read(binaryMap) ?? throw new InvalidDataException("There is no such file");
            new TileMapReader(new MemoryStream(file), keepUnknown: true).Read(level);
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            Log.Error($"The map \"{binaryMap}\" can't be loaded", e);
            return false;
        }
        SetTiles(level.mapInfo!, level.roads!, level.roadType!);
        return true;
    }

    /// <summary>Saves the tiles in the game's format.</summary>
    /// <returns>False if the file can't be written. An error is logged.</returns>
    public bool SaveToFile()
    {
        var roads = grid.roads.Select((road, i) =>
            (grid.roadType.ElementAtOrDefault(i), road.ConvertAll(point => new Vector2(point.X, point.Z)))).ToList();
        return FileHelper.Write(
            binaryMap, TileMapWriter.Write(grid.MapWidth, grid.MapHeight, (x, y) => grid.GetTileInfo(x, y).value, roads));
    }

    /// <summary>
    /// Changes the ground of the tile at a position. Grounds without images are ignored. Except for
    /// <see cref="GROUND.IMPASSABLE"/>, an error is logged when one is painted for the first time.
    /// </summary>
    public void DrawSingleTile(Vector3 position, GROUND ground)
    {
        var before = GetGround(position);
        var tile = grid.WorldToTile(position);
        if (!ready || before == ground || ground == GROUND.IMPASSABLE || !grid.IsTilePosValid(tile.x, tile.y))
            return;
        if (!painter.GroundToTilemap.ContainsKey((int)ground))
        {
            if (reported.Add(ground))
                ReportMissing(ground);
            return;
        }

        // The painter removes the old ground from its layer, but only grounds in the list have a layer.
        if (!painter.GroundToTilemap.ContainsKey((int)before))
            grid.SetTileInfo(tile.x, tile.y, GROUND.IMPASSABLE);
        var cell = grid.WorldToCell(position);
        painter.DrawSingleTile(cell.x, cell.y, ground, remove: false);
    }

    /// <summary>Paints the whole map again, over several frames.</summary>
    public override SceneObject? ShowMap()
    {
        outdated = true;
        return Object;
    }

    /// <summary>Does nothing: tiles are saved by <see cref="SaveToFile"/>.</summary>
    public override void SerializeData() { }

    public override void DeserializeData()
    {
        if (binaryMap.Length > 0 && LoadFromFile())
            ShowMap();
    }

    public override void SetValue(GKMapMapBase map_)
    {
        var from = (BigWorldMap)map_;
        (bigworldConfig, binaryMap, jsonMap) = (from.bigworldConfig, from.binaryMap, from.jsonMap);
        base.SetValue(map_);
    }

    /// <summary>Returns a style's own image for a ground.</summary>
    /// <param name="piece">0 is the full tile; the others are edges.</param>
    /// <returns>Null to use the game's image. All images of a ground must be in one texture.</returns>
    protected virtual Sprite? LoadTile(GROUND ground, int piece) => null;

    /// <summary>Chooses the image that shows a ground's edge on a neighbouring cell.</summary>
    /// <param name="key">Which ninths of the cell its neighbours cover: one bit each, row by row from the north-west.</param>
    /// <param name="usual">The game's choice.</param>
    /// <returns>0 for no image.</returns>
    protected virtual int GetTargetTile(int x, int y, GROUND ground, int key, int usual) => usual;

    protected override void OnStart() => StartRoutine(Paint());

    protected override void OnDestroy() => painter.Destroy();

    /// <summary>Replaces all tiles.</summary>
    protected void SetGround(int width, int height, Func<int, int, GROUND> ground)
    {
        var tiles = new TileInfo[width, height];
        for (int x = 0; x < width; x++)
        {
            for (int y = 0; y < height; y++)
                tiles[x, y] = new TileInfo(ground(x, y), "", "");
        }
        SetTiles(tiles, [], []);
    }

    /// <summary>
    /// Keeps only the grounds in the authors' list, because each layer takes time to load. The list also defines which grounds lie
    /// above others, and can change their appearance.
    /// </summary>
    static void ApplyGroundData(OrderedDictionary<int, MapGround> grounds)
    {
        var defaults = grounds.ToDictionary();
        grounds.Clear();
        var records = GKMapConfigData.configs[GKMapConfigData.GroundData].Array.Cast<GKMapGroundData>();
        foreach (var record in records.OrderBy(ground => ground.index))
        {
            var ground = (GROUND)record.ground.index;
            var mapGround = defaults.GetValueOrDefault((int)ground) ?? new MapGround { name = record.id, ground = ground };
            if (record.tilePath.Length > 0)
                mapGround.tilePath = record.tilePath;
            if (record.material.id.Length > 0)
                mapGround.matPath = record.material.id;
            if (record.spriteCount > 0)
                mapGround.spriteCount = record.spriteCount;
            if (mapGround.tilePath.Length > 0 && mapGround.matPath.Length > 0)
                grounds.TryAdd((int)ground, mapGround);
        }
    }

    void SetTiles(TileInfo[,] tiles, List<List<Vector3>> roads, List<MapRoadType> roadType)
    {
        grid.SetTileInfo(tiles);
        (width, height) = (grid.MapWidth, grid.MapHeight);
        painter.webs = new int[width, height];
        (grid.roads, grid.roadType) = (roads, roadType);
        var unknown = tiles.Cast<TileInfo>().Select(tile => tile.value).Distinct()
            .Where(ground => ground != GROUND.IMPASSABLE && !grid.worldConfig.grounds.ContainsKey((int)ground));
        foreach (var ground in unknown)
            ReportMissing(ground);
    }

    /// <summary>Tells authors that a ground wasn't found, and that they should check the lists of grounds.</summary>
    static void ReportMissing(GROUND ground) => Log.Error($"找不到地形{ground}，请检查地形配置");

    IEnumerator Paint()
    {
        yield return painter.Init(offline: true);
        painter.mapRoot!.Transform.SetParent(Transform);
        ready = true;
        while (true)
        {
            if (outdated && grid.worldMap != null)
            {
                outdated = false;
                yield return painter.DrawAllTileMap();
                yield return painter.mapRoad!.GenerateRoadObject(offline: true, combineMesh: true);
                scenery?.DestroyNow();
                scenery = HasScenery ? MapScenery.Show(jsonMap, Transform) : null;
            }
            yield return null;
        }
    }

    /// <summary>Lets the map's style choose images first.</summary>
    sealed class Painter(BigWorldMap map, WorldMapGenerator grid, WorldMapConfig config) : WorldMapPainter(grid, config)
    {
        protected override Sprite? FindPiece(SpriteAtlas atlas, MapGround ground, int piece) =>
            map.LoadTile(ground.ground, piece) ?? base.FindPiece(atlas, ground, piece);

        protected override int ChoosePiece(int x, int y, int ground, int key) =>
            map.GetTargetTile(x, y, (GROUND)ground, key, HasEdges(ground) ? base.ChoosePiece(x, y, ground, key) : 0);

        bool HasEdges(int ground) => worldConfig.grounds[ground].spriteCount == MapGround.PieceCount;
    }
}
