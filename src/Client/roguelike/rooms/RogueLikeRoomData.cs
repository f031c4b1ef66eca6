namespace RogueLike;

/// <summary>What the client remembers of a room that the player has been in.</summary>
[ForScripts]
public sealed class RogueLikeRoomData
{
    /// <summary>Instead of the number of a style.</summary>
    public const int NoStyle = -1;

    public int roomStyle { get; set; } = NoStyle;

    /// <summary>He has been there before.</summary>
    public bool arrived { get; set; }

    /// <summary>By their spots, the puddles that rain has left. Chosen once.</summary>
    public Dictionary<int, int> waterEffects { get; } = [];

    /// <summary>Which doors were open when the server last told of them.</summary>
    public Dictionary<DirTypeE, bool> doorDefaultOpen { get; } = [];
}
