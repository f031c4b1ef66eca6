using System.Numerics;

namespace Servers;

/// <summary>
/// Movement in a straight line at constant speed, or standing still if the speed is 0. Times are in seconds, speeds in hundredths of a unit
/// per second.
/// </summary>
readonly record struct Walk(Vector2 Start, double Since, int Heading, int Speed)
{
    public Vector2 PositionAt(double now) => Start + Direction(Heading) * (float)(Speed / 100.0 * (now - Since));

    /// <summary>How close the movement has come to a position so far.</summary>
    public float DistanceTo(Vector2 position, double now)
    {
        var path = PositionAt(now) - Start;
        float part = path == Vector2.Zero ? 0 : Math.Clamp(Vector2.Dot(position - Start, path) / path.LengthSquared(), 0, 1);
        return Vector2.Distance(Start + path * part, position);
    }

    /// <summary>A vector with the length 1. Angles are in degrees, from east towards south.</summary>
    public static Vector2 Direction(int angle)
    {
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(angle));
        return new Vector2(cosine, -sine);
    }

    public static int Angle(Vector2 direction) => (int)MathF.Round(float.RadiansToDegrees(MathF.Atan2(-direction.Y, direction.X)));
}
