using System.Numerics;

namespace Servers;

/// <summary>
/// Somebody's straight way at an even speed, or where they stand when that is 0. Times are in seconds, speeds in hundredths
/// of a step a second.
/// </summary>
readonly record struct Walk(Vector2 Start, double Since, int Turn, int Speed)
{
    public Vector2 PlaceAt(double now) => Start + Way(Turn) * (float)(Speed / 100.0 * (now - Since));

    /// <summary>How near it has come to a place until then.</summary>
    public float DistanceTo(Vector2 place, double now)
    {
        var way = PlaceAt(now) - Start;
        float part = way == Vector2.Zero ? 0 : Math.Clamp(Vector2.Dot(place - Start, way) / way.LengthSquared(), 0, 1);
        return Vector2.Distance(Start + way * part, place);
    }

    /// <summary>One step. Angles go from the east over the south, in degrees.</summary>
    public static Vector2 Way(int angle)
    {
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(angle));
        return new Vector2(cosine, -sine);
    }

    public static int Angle(Vector2 way) => (int)MathF.Round(float.RadiansToDegrees(MathF.Atan2(-way.Y, way.X)));
}
