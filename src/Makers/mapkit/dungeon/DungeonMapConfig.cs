using Game;

namespace GKMap;

/// <summary>The settings for random dungeons.</summary>
public sealed class DungeonMapConfig
{
    /// <summary>The key of the rooms' class.</summary>
    public string roomStyle = DungeonMap.styles.GetDefaultKey<RoomTypeAttribute>();

    /// <summary>The side length of the square that contains the paths to the boss, in rooms.</summary>
    public int gridSize = 8;

    /// <summary>The number of dead ends.</summary>
    public int leafNum = 2;

    /// <summary>How often the generator tries to extend each dead end.</summary>
    public int maxLeafLength = 10;

    /// <summary>The weights of room sizes on the path to the boss, from small to large.</summary>
    public int[] roomSizeWeight = [6000, 3000, 1000];

    /// <summary>Like <see cref="roomSizeWeight"/>, but for rooms in dead ends.</summary>
    public int[] leafNumWeight = [1000, 9000];

    /// <summary>The probability that a room deep in a dead end is hidden, from 0 to 1.</summary>
    public float hideRoomProb = 0.3f;

    /// <summary>Saved, but not used.</summary>
    public float bigRoomProb = 0.05f;

    /// <summary>The copy shares the arrays of weights.</summary>
    public DungeonMapConfig Clone() => (DungeonMapConfig)MemberwiseClone();
}
