using System.Text;

namespace Game.Tests;

static class MapFiles
{
    /// <summary>A tile of grass beside one of sea, with a stone road over both.</summary>
    public static readonly byte[] TwoTiles = Convert.FromHexString(
        "4d41503102000100" + "0600c900" + "020000000000803e0000003f0000403f0000003f" + "0100000002000000");

    /// <summary>A map without roads.</summary>
    public static byte[] Write(GROUND[,] tiles)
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
        return bytes.ToArray();
    }
}
