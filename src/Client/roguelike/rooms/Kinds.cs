namespace RogueLike;

/// <summary>The kinds of rooms, as the server counts them.</summary>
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

/// <summary>The sides of a room; up is away from the camera. Room templates name their parts after them.</summary>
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

    /// <summary>A way to the next room.</summary>
    Default,

    /// <summary>The way into the floor, or out of it.</summary>
    InOut,
}
