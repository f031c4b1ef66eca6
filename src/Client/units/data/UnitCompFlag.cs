namespace Game;

/// <summary>The components that a unit has on the server, as bits of a property.</summary>
[Flags]
public enum UnitCompFlag
{
    Health = 1,
    Combat = 2,
    Locomotor = 4,
    Workable = 8,
    Structure = 1024,
    Tree = 2048,
    Monster = 4096,

    /// <summary>A campfire.</summary>
    Campfile = 8192,

    Wall = 16384,
    Player = 32768,
}
