namespace RogueLike;

/// <summary>What the client remembers of a room.</summary>
[ForScripts]
public sealed class RogueLikeRoomData
{
    /// <summary>The value of <see cref="roomStyle"/> before one is chosen.</summary>
    public const int NoStyle = -1;

    public uint roomID { get; set; }

    public int roomStyle { get; set; } = NoStyle;

    /// <summary>Whether the player has been there.</summary>
    public bool arrived { get; set; }

    /// <summary>The ids of the effects that show puddles, by the index of their spot. The first rain in the room chooses them.</summary>
    public Dictionary<int, int> waterEffects { get; } = [];

    /// <summary>Which doors were open, according to the server's latest message.</summary>
    public Dictionary<DirTypeE, bool> doorDefaultOpen { get; } = [];
}
