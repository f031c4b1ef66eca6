using Tovrin;

namespace Servers;

/// <summary>The map of rooms that have no file on the client: a plain meadow.</summary>
static class Meadow
{
    /// <summary>Tiles along each side.</summary>
    const short Size = 64;

    public const float HalfSize = Size * Terrain.TileSize / 2;

    public static WorldInfo Map { get; } = TileMap.Pack(Size, static (_, _) => Ground.Grass);

    public static Lazy<Terrain> Land { get; } = new(static () => new Terrain(TileMap.Write(Size, static (_, _) => Ground.Grass)));
}
