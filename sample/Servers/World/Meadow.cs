using System.IO.Compression;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The map of rooms that clients have none of: nothing but grass.</summary>
static class Meadow
{
    /// <summary>Tiles along each side; the middle is where the world's axes meet.</summary>
    const short Size = 64;

    /// <summary>From the middle to the edges.</summary>
    public const float Reach = Size * Terrain.TileSize / 2;

    public static WorldInfo Map { get; } = new() { Width = Size, Height = Size, Tiles = Tiles() };

    static ByteString Tiles()
    {
        using var packed = new MemoryStream();
        using (var writer = new BinaryWriter(new ZLibStream(packed, CompressionLevel.Optimal)))
        {
            writer.Write("MAP0"u8);
            writer.Write(Size);
            writer.Write(Size);
            for (int i = 0; i < Size * Size; i++)
                writer.Write((short)Ground.Grass);
        }
        return ByteString.CopyFrom(packed.ToArray());
    }
}
