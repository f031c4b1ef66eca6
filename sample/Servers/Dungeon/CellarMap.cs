using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The ground of the cellar's rooms: a floor with nothing around it.</summary>
static class CellarMap
{
    /// <summary>Tiles along each side; the largest room finds place in it.</summary>
    const short Size = 16;

    /// <summary>For clients.</summary>
    public static WorldInfo Draw(ChamberSize room) => TileMap.Pack(Size, (x, y) => room.Holds(x, y) ? Ground.Cellar : Ground.Impassable);

    /// <summary>Where one can walk: doors are open ends of the floor.</summary>
    public static Terrain Land(ChamberSize room) => new(
        TileMap.Write(Size, (x, y) => room.Holds(x, y) || IsPassage(room, x, y) ? Ground.Cellar : Ground.Impassable));

    static bool IsPassage(ChamberSize room, int x, int y)
    {
        var place = new Vector2(x + 0.5f, y + 0.5f) * Terrain.TileSize - room.Middle;
        return Math.Min(Math.Abs(place.X), Math.Abs(place.Y)) <= Terrain.TileSize / 2;
    }
}
