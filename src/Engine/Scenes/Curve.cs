using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A number, a point or a colour that changes over time: straight from key to key, and still before and after.</summary>
/// <param name="keys">By rising time.</param>
[ForScripts]
public sealed class Curve(params CurveKey[] keys)
{
    public CurveKey[] Keys { get; init; } = keys;

    /// <summary>The time of the last key.</summary>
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

/// <param name="Value">A single number stands in X, a colour in red, green, blue and opacity.</param>
[ForScripts]
public readonly record struct CurveKey(float Time, Vector4 Value)
{
    public CurveKey(float time, float value) : this(time, new Vector4(value, 0, 0, 0)) { }

    public CurveKey(float time, Vector3 value) : this(time, new Vector4(value, 0)) { }

    public CurveKey(float time, Color value) : this(time, value.ToVector()) { }
}
