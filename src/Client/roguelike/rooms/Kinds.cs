namespace RogueLike;

/// <summary>The types of rooms on the server.</summary>
[ForScripts]
public enum RoomTypeE
{
    Normol,
    Entry,
    Exit,
    Boss,
    Shop,
    Lucky,
    Gamble,
    NPC,
    Corpse,
    Mail,
}

/// <summary>The sides of a room. Up is away from the camera. Parts of room templates have these names.</summary>
[ForScripts]
public enum DirTypeE
{
    up = 1,
    down,
    left,
    right,
}

/// <summary>What is on a side of a room.</summary>
[ForScripts]
public enum DoorTypeE
{
    /// <summary>A wall.</summary>
    None,

    /// <summary>A door to the next room.</summary>
    Default,

    /// <summary>The entrance or exit of the floor.</summary>
    InOut,
}
