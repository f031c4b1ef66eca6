namespace Servers;

/// <summary>The ground of a tile, with the client's numbers. <see cref="Water"/> and all higher numbers are water.</summary>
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
