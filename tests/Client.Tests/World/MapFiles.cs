using System.IO.Compression;
using System.Text;

namespace Game.Tests;

/// <summary>Small tile maps as bytes.</summary>
static class MapFiles
{
    /// <summary>A grass tile beside one of sea, and a stone road over both.</summary>
    public static readonly byte[] TwoTiles = Convert.FromHexString(
        "4d41503102000100" + "0600c900" + "020000000000803e0000003f0000403f0000003f" + "0100000002000000");

    /// <summary>Sea, four tiles wide around grass, with a piece of rock and a road of five points in it.</summary>
    public static byte[] Island
    {
        get
        {
            var tiles = new GROUND[24, 24];
            for (int x = 0; x < 24; x++)
            {
                for (int y = 0; y < 24; y++)
                {
                    bool land = x is >= 4 and < 20 && y is >= 4 and < 20;
                    tiles[x, y] = !land ? GROUND.OCEAN_COASTAL : x is >= 12 and < 15 && y is >= 12 and < 15 ? GROUND.ROCKY : GROUND.GRASS;
                }
            }
            return Write(tiles, [(6.5f, 6.5f), (8.5f, 7.5f), (10.5f, 7.5f), (12.5f, 9.5f), (14.5f, 9.5f)]);
        }
    }

    /// <param name="road">None: the map ends after its tiles.</param>
    public static byte[] Write(GROUND[,] tiles, params (float X, float Y)[] road)
    {
        var bytes = new MemoryStream();
        var writer = new BinaryWriter(bytes, Encoding.ASCII);
        writer.Write("MAP1"u8);
        writer.Write((short)tiles.GetLength(0));
        writer.Write((short)tiles.GetLength(1));
        for (int y = 0; y < tiles.GetLength(1); y++)
        {
            for (int x = 0; x < tiles.GetLength(0); x++)
                writer.Write((short)tiles[x, y]);
        }
        if (road.Length > 0)
        {
            writer.Write(road.Length);
            foreach (var (x, y) in road)
            {
                writer.Write(x);
                writer.Write(y);
            }
            writer.Write(1);
            writer.Write(road.Length);
        }
        return bytes.ToArray();
    }

    public static byte[] Pack(byte[] map)
    {
        var packed = new MemoryStream();
        using (var deflating = new ZLibStream(packed, CompressionLevel.Optimal, leaveOpen: true))
            deflating.Write(map);
        return packed.ToArray();
    }
}
