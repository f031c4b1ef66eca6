using System.Numerics;

namespace Game;

public sealed partial class LevelData
{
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

    /// <summary>Forgets the map, so that the next level doesn't begin with it.</summary>
    internal void ClearMap() => (mapInfo, webs, roads, roadType) = (null, null, null, null);
}
