using System.Numerics;

namespace Engine.Scenes;

/// <summary>An axis-aligned bounding box.</summary>
[ForScripts]
public readonly record struct Bounds(Vector3 Min, Vector3 Max)
{
    /// <summary>A box without any points, to which points can be added with <see cref="Include"/>.</summary>
    public static readonly Bounds Empty = new(new Vector3(float.PositiveInfinity), new Vector3(float.NegativeInfinity));

    public bool IsEmpty => Min.X > Max.X;

    public Vector3 Center => (Min + Max) * 0.5f;

    public Vector3 Size => Max - Min;

    public Bounds Include(Vector3 point) => new(Vector3.Min(Min, point), Vector3.Max(Max, point));

    /// <summary>Includes points on the surface.</summary>
    public bool Contains(Vector3 point) => Vector3.Clamp(point, Min, Max) == point;

    /// <summary>Returns the bounding box of the transformed box.</summary>
    public Bounds Transform(in Matrix4x4 matrix)
    {
        if (IsEmpty)
            return this;
        var center = Vector3.Transform(Center, matrix);
        var half = Size * 0.5f;
        var extent = Vector3.Abs(new Vector3(matrix.M11, matrix.M12, matrix.M13)) * half.X
            + Vector3.Abs(new Vector3(matrix.M21, matrix.M22, matrix.M23)) * half.Y
            + Vector3.Abs(new Vector3(matrix.M31, matrix.M32, matrix.M33)) * half.Z;
        return new Bounds(center - extent, center + extent);
    }

    /// <param name="distance">The distance at which the ray enters the box, or 0 if the ray starts inside.</param>
    public bool Hit(in Ray ray, out float distance)
    {
        float near = 0;
        float far = float.PositiveInfinity;
        for (int axis = 0; axis < 3; axis++)
        {
            float start = ray.Origin[axis];
            float step = ray.Direction[axis];
            if (step == 0)
            {
                if (start < Min[axis] || start > Max[axis])
                    far = -1;
                continue;
            }
            float first = (Min[axis] - start) / step;
            float last = (Max[axis] - start) / step;
            near = Math.Max(near, Math.Min(first, last));
            far = Math.Min(far, Math.Max(first, last));
        }
        distance = near;
        return near <= far;
    }
}
