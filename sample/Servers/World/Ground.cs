namespace Servers;

/// <summary>What covers a tile of a map, as the client numbers it. All from the last one on are water.</summary>
public enum Ground : short
{
    Impassable = 1,
    Rocks = 3,
    Shore = 4,
    Grass = 6,
    Forest = 7,
    Marsh = 8,
    FrozenCellar = 93,
    Cellar = 97,
    Boards = 111,
    YellowGrass = 112,
    Ice = 113,
    Water = 201,
}
