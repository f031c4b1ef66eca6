using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Sums that scripts would rather have done for them. Several results reach them as several values.</summary>
[ForScripts]
public static class LuaFuncHelper
{
    public static void GetPositionNormalized(float x, float y, out float xx, out float yy)
    {
        float length = MathF.Sqrt(x * x + y * y);
        (xx, yy) = length > 0 ? (x / length, y / length) : (0, 0);
    }

    public static void GetVector3Distance(float x, float y, float z, float xx, float yy, float zz, out float dis) =>
        dis = Vector3.Distance(new Vector3(x, y, z), new Vector3(xx, yy, zz));

    /// <summary>Where a point of one object lies in the space of another.</summary>
    public static void FGUITransformPoint(GObject? obj, float x, float y, GObject? targetSpace, out float xx, out float yy)
    {
        var point = obj == null || targetSpace == null ? default : obj.TransformPoint(new Vector2(x, y), targetSpace);
        (xx, yy) = (point.X, point.Y);
    }

    /// <summary>The colour as particles take it.</summary>
    public static Color GetMinMaxGradient(float r, float g, float b, float a) => new(r, g, b, a);
}
