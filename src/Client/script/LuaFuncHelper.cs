using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Sums that scripts would rather have done for them. Several results reach them as several values.</summary>
public static class LuaFuncHelper
{
    public static void GetPositionNormalized(float x, float y, out float xx, out float yy)
    {
        float length = MathF.Sqrt(x * x + y * y);
        (xx, yy) = length > 0 ? (x / length, y / length) : (0, 0);
    }

    public static void GetVector3Distance(float x, float y, float z, float xx, float yy, float zz, out float dis) =>
        dis = Vector3.Distance(new Vector3(x, y, z), new Vector3(xx, yy, zz));

    /// <summary>The colour as particles take it.</summary>
    public static Color GetMinMaxGradient(float r, float g, float b, float a) => new(r, g, b, a);
}
