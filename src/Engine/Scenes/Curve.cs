using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>
/// A value that changes over time. It is interpolated linearly between keys, and constant before the first and after the
/// last one.
/// </summary>
/// <param name="keys">The keys, sorted by time.</param>
[ForScripts]
public sealed class Curve(params CurveKey[] keys)
{
    public CurveKey[] Keys { get; init; } = keys;

    public float Length => Keys.Length == 0 ? 0 : Keys[^1].Time;

    public Vector4 At(float time)
    {
        if (Keys.Length == 0)
            return default;
        int next = 0;
        while (next < Keys.Length && Keys[next].Time <= time)
            next++;
        if (next == 0 || next == Keys.Length)
            return Keys[Math.Max(next - 1, 0)].Value;
        var (from, to) = (Keys[next - 1], Keys[next]);
        return Vector4.Lerp(from.Value, to.Value, (time - from.Time) / (to.Time - from.Time));
    }
}

/// <param name="Value">Numbers are stored in X, and colours as red, green, blue and alpha.</param>
[ForScripts]
public readonly record struct CurveKey(float Time, Vector4 Value)
{
    public CurveKey(float time, float value) : this(time, new Vector4(value, 0, 0, 0)) { }

    public CurveKey(float time, Vector3 value) : this(time, new Vector4(value, 0)) { }

    public CurveKey(float time, Color value) : this(time, value.ToVector()) { }
}
