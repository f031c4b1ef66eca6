using System.Numerics;

namespace Engine.Scenes;

/// <summary>The visible volume of a camera, to skip objects outside.</summary>
sealed class Frustum
{
    readonly Vector4[] planes = new Vector4[6];

    /// <param name="matrix">Transforms from the world to the screen, with a depth from 0 to 1.</param>
    public void Set(in Matrix4x4 matrix)
    {
        var x = new Vector4(matrix.M11, matrix.M21, matrix.M31, matrix.M41);
        var y = new Vector4(matrix.M12, matrix.M22, matrix.M32, matrix.M42);
        var z = new Vector4(matrix.M13, matrix.M23, matrix.M33, matrix.M43);
        var w = new Vector4(matrix.M14, matrix.M24, matrix.M34, matrix.M44);
        (planes[0], planes[1]) = (w + x, w - x);
        (planes[2], planes[3]) = (w + y, w - y);
        (planes[4], planes[5]) = (z, w - z);
    }

    /// <summary>Whether the box may be visible. In rare cases, this is also true for invisible boxes.</summary>
    public bool Sees(in Bounds bounds)
    {
        var center = new Vector4(bounds.Center, 1);
        var half = new Vector4(bounds.Size * 0.5f, 0);
        foreach (ref readonly var plane in planes.AsSpan())
        {
            if (Vector4.Dot(plane, center) + Vector4.Dot(Vector4.Abs(plane), half) < 0)
                return false;
        }
        return true;
    }
}
