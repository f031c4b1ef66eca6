/*
 * Serializes a generated map into one binary block: a marker, the size, the tile values row by
 * row, then the roads. The points of all roads form one run, and the counts after it tell where
 * each road ends.
 */
using System.Text;
using Game;

namespace GKMap;

/// <summary>Writes ground and roads as the game reads them.</summary>
static class TileMapWriter
{
    public static byte[] Write(WorldMapGenerator grid)
    {
        var bytes = new MemoryStream();
        var writer = new BinaryWriter(bytes, Encoding.ASCII);
        writer.Write("MAP1"u8);
        writer.Write((short)grid.MapWidth);
        writer.Write((short)grid.MapHeight);
        for (int y = 0; y < grid.MapHeight; y++)
        {
            for (int x = 0; x < grid.MapWidth; x++)
                writer.Write((short)grid.GetTileInfo(x, y).value);
        }
        writer.Write(grid.roads.Sum(road => road.Count));
        foreach (var point in grid.roads.SelectMany(road => road))
        {
            writer.Write(point.X);
            writer.Write(point.Z);
        }
        writer.Write(grid.roads.Count);
        // With counts of 3 and 2, points 0 to 2 belong to the first road and 3 to 4 to the second.
        foreach (var road in grid.roads)
            writer.Write(road.Count);
        writer.Write(grid.roads.Count);
        for (int i = 0; i < grid.roads.Count; i++)
            writer.Write((byte)grid.roadType.ElementAtOrDefault(i));
        return bytes.ToArray();
    }
}
