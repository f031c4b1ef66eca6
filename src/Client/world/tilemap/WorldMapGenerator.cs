using System.Numerics;

namespace Game;

/// <summary>
/// The grid of the current level. Tiles start at the corner of the map, and cells at the origin of the world; both are 4 world
/// units wide. Grid points are 1 world unit wide and start at the corner. Their y axes are the world's z axis.
/// </summary>
[ForScripts]
public sealed class WorldMapGenerator
{
    /// <summary>The number of grid points along the side of a tile.</summary>
    public const int gridScale = 4;

    /// <summary>The width of a tile in world units.</summary>
    public const int mapScale = 4;

    const int SquareSide = 20;

    int mapWidth = 128;
    int mapHeight = 128;

    public WorldMapGenerator(WorldMapConfig config) => worldConfig = config;

    public WorldMapConfig worldConfig { get; }

    /// <summary>The tile at the world's origin.</summary>
    public int OffsetX { get; private set; } = 64;

    public int OffsetY { get; private set; } = 64;

    public int MapWidth
    {
        get => mapWidth;
        set => (mapWidth, OffsetX) = (value, value / 2);
    }

    public int MapHeight
    {
        get => mapHeight;
        set => (mapHeight, OffsetY) = (value, value / 2);
    }

    /// <summary>The tiles by x and y. The level data can use the same array.</summary>
    public TileInfo[,]? worldMap { get; private set; }

    /// <summary>The points of each road, in tiles.</summary>
    public List<List<Vector3>> roads { get; set; } = [];

    /// <summary>The type of each road, by its index. The default is <see cref="MapRoadType.StoneRoad"/>.</summary>
    public List<MapRoadType> roadType { get; set; } = [];

    public int GetMapWidth() => mapWidth;

    public int GetMapHeight() => mapHeight;

    /// <summary>Uses the array without copying it.</summary>
    public void SetTileInfo(TileInfo[,] tiles)
    {
        MapWidth = tiles.GetLength(0);
        MapHeight = tiles.GetLength(1);
        worldMap = tiles;
    }

    public void SetTileInfo(int tileX, int tileY, GROUND ground)
    {
        if (worldMap == null)
            return;
        ref var tile = ref worldMap[tileX, tileY];
        (tile.value, tile.hash) = (ground, (int)ground);
    }

    public TileInfo GetTileInfo(int tileX, int tileY) =>
        worldMap != null && IsTilePosValid(tileX, tileY) ? worldMap[tileX, tileY] : TileInfo.Invalid;

    public TileInfo[,]? GetTileInfo() => worldMap;

    public bool IsTilePosValid(int tileX, int tileY) => tileX >= 0 && tileX < mapWidth && tileY >= 0 && tileY < mapHeight;

    public TileInfo GetTileInfoWithShiftCell(int cellX, int cellY) => GetTileInfo(cellX + OffsetX, cellY + OffsetY);

    /// <summary>The <see cref="GROUND"/> of a cell, as a number.</summary>
    public int GetGroundHashWithShiftCell(int cellX, int cellY)
    {
        int x = cellX + OffsetX;
        int y = cellY + OffsetY;
        return worldMap != null && IsTilePosValid(x, y) ? worldMap[x, y].hash : WorldMapConfig.IMPASSABLE_GROUND_HASH;
    }

    public GridPoint WorldToGrid(Vector3 world) =>
        new((int)(Cut(world.X) + mapScale * OffsetX), (int)(Cut(world.Z) + mapScale * OffsetY));

    public Vector3 GridToWorld(GridPoint grid) => new(grid.x - mapScale * OffsetX, 0, grid.y - mapScale * OffsetY);

    public GridPoint WorldToTile(Vector3 world)
    {
        var cell = WorldToCell(world);
        return new GridPoint(cell.x + OffsetX, cell.y + OffsetY);
    }

    /// <summary>Integers return the lower left corner of the tile.</summary>
    public Vector3 TileToWorld(float tileX, float tileY) => new((tileX - OffsetX) * mapScale, 0, (tileY - OffsetY) * mapScale);

    public GridPoint TileToCell(int tileX, int tileY) => new(tileX - OffsetX, tileY - OffsetY);

    public void CellToTile(int cellX, int cellY, out int tileX, out int tileY) =>
        (tileX, tileY) = (cellX + OffsetX, cellY + OffsetY);

    public GridPoint WorldToCell(Vector3 world) =>
        new((int)MathF.Floor(Cut(world.X) / mapScale), (int)MathF.Floor(Cut(world.Z) / mapScale));

    public void ResetData()
    {
        roads = [];
        roadType = [];
    }

    public void ResetMap() => worldMap = NewTiles(mapWidth, mapHeight);

    public void GenerateEmptyMap()
    {
        ResetData();
        ResetMap();
    }

    /// <summary>Creates a small square of one type of ground in the centre of an empty map.</summary>
    public void GenerateSquareMap(GROUND ground)
    {
        GenerateEmptyMap();
        for (int x = mapWidth / 2 - SquareSide / 2; x < mapWidth / 2 + SquareSide / 2; x++)
        {
            for (int y = mapHeight / 2 - SquareSide / 2; y < mapHeight / 2 + SquareSide / 2; y++)
            {
                if (IsTilePosValid(x, y))
                    worldMap![x, y] = new TileInfo(ground, room: "", task: "");
            }
        }
    }

    /// <summary>Not implemented: the map doesn't change.</summary>
    public void GenerateRandomMap() { }

    internal static TileInfo[,] NewTiles(int width, int height)
    {
        var tiles = new TileInfo[width, height];
        for (int x = 0; x < width; x++)
        {
            for (int y = 0; y < height; y++)
                tiles[x, y] = TileInfo.Empty;
        }
        return tiles;
    }

    /// <summary>Cuts positions to hundredths, like the server. Otherwise, positions at a border could be in different tiles.</summary>
    static float Cut(float value) => (int)(value * 100) / 100f;
}
