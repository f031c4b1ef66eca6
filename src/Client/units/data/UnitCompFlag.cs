namespace Game;

/// <summary>What the server's side of a unit can do, as bits of its property.</summary>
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
    Campfile = 8192,
    Wall = 16384,
    Player = 32768,
}
