using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

public sealed partial class LevelData
{
    /// <summary>What the map has where the ground was changed since.</summary>
    readonly Dictionary<GridPoint, GROUND> bare = [];

    /// <summary>The tiles by x and y; null as long as the level has no map of its own.</summary>
    public TileInfo[,]? mapInfo { get; set; }

    /// <summary>1 where a tile has a web.</summary>
    public int[,]? webs { get; set; }

    /// <summary>Each road's points in tiles.</summary>
    public List<List<Vector3>>? roads { get; set; }

    public List<MapRoadType>? roadType { get; set; }

    /// <summary>A cave has neither sea nor water around it.</summary>
    public bool inVRKCave { get; set; }

    public DungeonTypeE CurDungeon { get; set; }

    public WeatherData weatherData { get; set; } = new();

    /// <summary>Colours the level whatever its weather.</summary>
    public Texture? overrideColorCube { get; set; }

    /// <summary>Squares that don't belong to the player yet, and lie in the dark.</summary>
    public List<Rect> ClosedLand { get; } = [];

    /// <summary>Changes a tile that nobody paints yet.</summary>
    internal void SetTile(int x, int y, GROUND ground, bool remove)
    {
        if (mapInfo == null || x < 0 || y < 0 || x >= mapInfo.GetLength(0) || y >= mapInfo.GetLength(1))
            return;
        if (ground == GROUND.WEB)
        {
            webs![x, y] = remove ? 0 : 1;
            return;
        }
        ref var tile = ref mapInfo[x, y];
        KeepBare(x, y, tile.value);
        tile.value = remove ? GROUND.IMPASSABLE : ground;
        tile.hash = (int)tile.value;
    }

    /// <summary>To be called before the ground of a tile changes.</summary>
    internal void KeepBare(int x, int y, GROUND now) => bare.TryAdd(new GridPoint(x, y), now);

    /// <summary>Whether something else lies there than the map has.</summary>
    internal bool IsCovered(GridPoint tile, GROUND now) => bare.TryGetValue(tile, out var ground) && ground != now;

    /// <summary>Forgets the map, so that the next level doesn't begin with it.</summary>
    internal void ClearMap()
    {
        (mapInfo, webs, roads, roadType) = (null, null, null, null);
        bare.Clear();
    }
}
