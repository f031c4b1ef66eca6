using Tovrin;

namespace Servers;

/// <summary>Creates maps in the client's format.</summary>
static class TileMap
{
    /// <param name="size">The number of tiles along each side.</param>
    /// <param name="ground">Returns the ground of the tile at x, y. The middle of the map is at 0, 0.</param>
    public static byte[] Write(short size, Func<int, int, Ground> ground)
    {
        using var bytes = new MemoryStream();
        using var writer = new BinaryWriter(bytes);
        writer.Write("MAP0"u8);
        writer.Write(size);
        writer.Write(size);
        for (int i = 0; i < size * size; i++)
            writer.Write((short)ground(i % size - size / 2, i / size - size / 2));
        return bytes.ToArray();
    }

    public static WorldInfo Pack(short size, Func<int, int, Ground> ground) =>
        new() { Width = size, Height = size, Tiles = Zlib.Pack(Write(size, ground)) };
}
