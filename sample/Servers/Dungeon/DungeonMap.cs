using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The ground of the dungeon's rooms: a floor with nothing around it.</summary>
static class DungeonMap
{
    /// <summary>Tiles along each side, enough for the largest room.</summary>
    const short Size = 16;

    /// <summary>The map that clients draw.</summary>
    public static WorldInfo Draw(DungeonRoomSize room, Ground floor) =>
        TileMap.Pack(Size, (x, y) => room.Contains(x, y) ? floor : Ground.Impassable);

    /// <summary>The walkable terrain.</summary>
    /// <param name="withDoors">Whether the doorways belong to it. Players step into them; enemies stay inside.</param>
    public static Terrain CreateTerrain(DungeonRoomSize room, bool withDoors) => new(TileMap.Write(
        Size, (x, y) => room.Contains(x, y) || (withDoors && IsDoorway(room, x, y)) ? Ground.Cellar : Ground.Impassable));

    /// <summary>In the middle of each wall, the floor extends one tile outwards.</summary>
    static bool IsDoorway(DungeonRoomSize room, int x, int y)
    {
        var distance = Vector2.Abs(new Vector2(x + 0.5f, y + 0.5f) * Terrain.TileSize - room.Middle);
        return Math.Min(distance.X, distance.Y) <= Terrain.TileSize / 2
            && distance.X < room.Half.X + Terrain.TileSize && distance.Y < room.Half.Y + Terrain.TileSize;
    }
}
