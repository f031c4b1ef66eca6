using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Calculations for scripts. Scripts get out parameters as multiple results.</summary>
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

    /// <summary>Converts a point from the coordinates of one object to those of another.</summary>
    public static void FGUITransformPoint(GObject? obj, float x, float y, GObject? targetSpace, out float xx, out float yy)
    {
        var point = obj == null || targetSpace == null ? default : obj.TransformPoint(new Vector2(x, y), targetSpace);
        (xx, yy) = (point.X, point.Y);
    }

    /// <summary>Returns a color for particles.</summary>
    public static Color GetMinMaxGradient(float r, float g, float b, float a) => new(r, g, b, a);
}
