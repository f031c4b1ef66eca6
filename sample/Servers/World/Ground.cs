namespace Servers;

/// <summary>What a tile of a map is covered with, as the client numbers it; higher numbers than the last one are water too.</summary>
public enum Ground : short
{
    Impassable = 1,
    Rocks = 3,
    Shore = 4,
    Grass = 6,
    Forest = 7,
    Marsh = 8,
    YellowGrass = 112,
    Water = 201,
}
