using System.Numerics;
using Game;

namespace Packer.Maps;

/// <summary>The roads of a map as the client draws them, with a point about every tile.</summary>
sealed class MapRoads
{
    /// <summary>The distance between two points in world units.</summary>
    const float Step = WorldMapGenerator.mapScale * 0.95f;

    /// <summary>The number of positions that are tried between two points of the map's text.</summary>
    const int Samples = 64;

    public MapRoads(MapText text) => All = [.. text.Roads.Select(road => (road.Type, Follow(road.Points)))];

    public IReadOnlyList<(MapRoadType Type, List<Vector2> Points)> All { get; }

    /// <summary>Returns the distance of a position from the middle of the nearest road.</summary>
    public float DistanceTo(Vector2 place) =>
        All.SelectMany(road => road.Points).Select(point => Vector2.Distance(point, place)).DefaultIfEmpty(float.MaxValue).Min();

    static List<Vector2> Follow(List<Vector2> points)
    {
        var line = new List<Vector2> { points[0] };
        for (int i = 0; i < points.Count - 1; i++)
        {
            for (int sample = 1; sample <= Samples; sample++)
            {
                var (before, after) = (points[Math.Max(i - 1, 0)], points[Math.Min(i + 2, points.Count - 1)]);
                var next = Between(before, points[i], points[i + 1], after, (float)sample / Samples);
                if (Vector2.Distance(line[^1], next) >= Step)
                    line.Add(next);
            }
        }
        return line;
    }

    /// <summary>Returns a point on the smooth curve from the second to the third point.</summary>
    static Vector2 Between(Vector2 a, Vector2 b, Vector2 c, Vector2 d, float t) =>
        0.5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
}
