using System.Numerics;

namespace Game;

/// <summary>What makers' tools share.</summary>
[NotReplaceable]
public static class GK
{
    const float Port = 6;
    static readonly List<Vector2> _points = [];

    /// <summary>The corners of a link in a graph, from the right side of one box to the left side of another.</summary>
    /// <param name="height">How far a link that runs back to the left keeps away from the boxes.</param>
    /// <returns>The same list each time: whoever keeps the points copies them.</returns>
    public static List<Vector2> ClacLinePoint(Vector2 src, Vector2 dest, out bool vertical, int height, bool bSelected)
    {
        vertical = true;
        _points.Clear();
        _points.Add(src);
        _points.Add(src with { X = src.X + Port });
        if (src.X > dest.X && !bSelected)
        {
            float between = dest.Y >= src.Y ? dest.Y - height : dest.Y + height;
            _points.Add(new Vector2(src.X + Port, between));
            _points.Add(new Vector2(dest.X - Port, between));
            _points.Add(dest with { X = dest.X - Port });
        }
        else
            _points.Add(new Vector2(src.X + Port, dest.Y));
        _points.Add(dest);
        return _points;
    }
}
