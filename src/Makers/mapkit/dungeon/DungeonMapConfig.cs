using Game;

namespace GKMap;

/// <summary>How chance makes a dungeon.</summary>
public sealed class DungeonMapConfig
{
    /// <summary>The key of the rooms' class.</summary>
    public string roomStyle = MakersClasses.KeyOf(typeof(PlainRoom));

    /// <summary>The edge of the square that the ways to the boss keep to, in rooms.</summary>
    public int gridSize = 8;

    /// <summary>How many ways lead astray.</summary>
    public int leafNum = 2;

    /// <summary>How often each of them is tried to be made longer.</summary>
    public int maxLeafLength = 10;

    /// <summary>The weights of the sizes, from small to large, of rooms on the way to the boss.</summary>
    public int[] roomSizeWeight = [6000, 3000, 1000];

    /// <summary>The same for rooms that lead astray.</summary>
    public int[] leafNumWeight = [1000, 9000];

    /// <summary>How likely a room that leads further astray is hidden, from 0 to 1.</summary>
    public float hideRoomProb = 0.3f;

    /// <summary>Saved with the others; no rule uses it.</summary>
    public float bigRoomProb = 0.05f;

    /// <summary>A copy that shares the weights with this one.</summary>
    public DungeonMapConfig Clone() => (DungeonMapConfig)MemberwiseClone();
}
