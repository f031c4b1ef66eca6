using Engine.Scenes;

namespace Game;

/// <summary>A square of tiles of one type of ground.</summary>
public sealed class QZTilemapChunkData(int x, int y)
{
    public const int size = QZTilemap.chunkSize;

    readonly QZTile?[] data = new QZTile?[size * size];

    public int id { get; } = GetID(x, y);

    public int x { get; } = x;

    public int y { get; } = y;

    /// <summary>Whether a tile has changed since the chunk was last drawn.</summary>
    public bool dirty { get; private set; }

    /// <summary>Whether the tilemap draws it.</summary>
    public bool active { get; private set; }

    public int tileCount { get; private set; }

    /// <summary>The tiles by sprite. Only used with submeshes.</summary>
    public OrderedDictionary<Sprite, List<int>> sortedTiles { get; } = [];

    public static int GetID(int x, int y) => y + (x << 16);

    public static int CoordToIndex(int x, int y) => x + y * size;

    public static bool Validate(int index) => index is >= 0 and < size * size;

    public static bool Validate(int x, int y) => Validate(CoordToIndex(x, y));

    /// <returns>Whether the coordinates are valid.</returns>
    public bool SetTile(int x, int y, QZTile? tile)
    {
        int index = CoordToIndex(x, y);
        if (!Validate(index))
            return false;
        tileCount += (tile == null ? 0 : 1) - (data[index] == null ? 0 : 1);
        dirty |= data[index] != tile;
        data[index] = tile;
        return true;
    }

    public QZTile? GetTile(int x, int y) => Validate(x, y) ? data[CoordToIndex(x, y)] : null;

    public bool HasTile(int x, int y) => GetTile(x, y) != null;

    /// <summary>All cells, row by row. Not a copy.</summary>
    public QZTile?[] GetTiles() => data;

    public int GetTileCount() => tileCount;

    public bool IsDirty() => dirty;

    public bool IsActive() => active;

    public void SetActive(bool value) => active = value;

    public void ClearValidTilesData() => sortedTiles.Clear();

    /// <summary>Called before the chunk is drawn.</summary>
    public void UpdateValidTilesData(bool hasSubmesh)
    {
        if (dirty && hasSubmesh)
            SortTiles();
        dirty = false;
    }

    void SortTiles()
    {
        ClearValidTilesData();
        for (int i = 0; i < data.Length; i++)
        {
            if (data[i]?.sprite is not { } sprite)
                continue;
            if (!sortedTiles.TryGetValue(sprite, out var tiles))
                sortedTiles.Add(sprite, tiles = []);
            tiles.Add(i);
        }
    }
}
