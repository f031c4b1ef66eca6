using System.Numerics;
using System.Text;

namespace Game;

/// <summary>Writes the ground and roads of a map in the game's format.</summary>
[NotReplaceable]
public static class TileMapWriter
{
    /// <param name="roads">Their points are in tiles, relative to the corner of the map.</param>
    public static byte[] Write(
        int width, int height, Func<int, int, GROUND> ground, IReadOnlyList<(MapRoadType Type, List<Vector2> Points)> roads)
    {
        var bytes = new MemoryStream();
        var writer = new BinaryWriter(bytes, Encoding.ASCII);
        writer.Write("MAP1"u8);
        writer.Write((short)width);
        writer.Write((short)height);
        for (int y = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++)
                writer.Write((short)ground(x, y));
        }

        // First the points of all roads, and then how many of them belong to each road.
        writer.Write(roads.Sum(road => road.Points.Count));
        foreach (var point in roads.SelectMany(road => road.Points))
        {
            writer.Write(point.X);
            writer.Write(point.Y);
        }
        // Each of the next two lists begins with its length.
        writer.Write(roads.Count);
        foreach (var (_, points) in roads)
            writer.Write(points.Count);
        writer.Write(roads.Count);
        foreach (var (type, _) in roads)
            writer.Write((byte)type);
        return bytes.ToArray();
    }
}
