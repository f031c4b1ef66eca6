using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

public sealed partial class LevelData
{
    /// <summary>The original ground of all tiles that have changed.</summary>
    readonly Dictionary<GridPoint, GROUND> originalGround = [];

    /// <summary>The tiles of the map by x and y. Null if the level has no map of its own.</summary>
    public TileInfo[,]? mapInfo { get; set; }

    /// <summary>1 for tiles with a web.</summary>
    public int[,]? webs { get; set; }

    /// <summary>The points of each road, in tiles.</summary>
    public List<List<Vector3>>? roads { get; set; }

    public List<MapRoadType>? roadType { get; set; }

    /// <summary>Whether the level is a cave without sea and water around it.</summary>
    public bool inVRKCave { get; set; }

    public DungeonTypeE CurDungeon { get; set; }

    public WeatherData weatherData { get; set; } = new();

    /// <summary>A colour cube that replaces the weather's.</summary>
    public Texture? overrideColorCube { get; set; }

    /// <summary>Areas that the player hasn't unlocked yet. They are dark.</summary>
    public List<Rect> ClosedLand { get; } = [];

    /// <summary>Changes a tile of a map that isn't visible yet.</summary>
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
        SaveOriginalGround(x, y, tile.value);
        tile.value = remove ? GROUND.IMPASSABLE : ground;
        tile.hash = (int)tile.value;
    }

    /// <summary>Must be called before the ground of a tile changes.</summary>
    internal void SaveOriginalGround(int x, int y, GROUND now) => originalGround.TryAdd(new GridPoint(x, y), now);

    /// <summary>Whether a floor was laid on the tile, so that its ground isn't the original one.</summary>
    internal bool HasFloor(GridPoint tile, GROUND now) => originalGround.TryGetValue(tile, out var original) && original != now;

    /// <summary>Called at the end of a level and before a new map is read. Otherwise, the next level would start with this map.</summary>
    internal void ClearMap()
    {
        (mapInfo, webs, roads, roadType) = (null, null, null, null);
        originalGround.Clear();
    }
}
