using System.Numerics;

namespace Game;

/// <summary>A rectangle on the ground that can be rotated.</summary>
/// <param name="Length">Along its own x axis.</param>
/// <param name="Width">Along its own z axis.</param>
/// <param name="EulerAngleY">In degrees. Positive angles rotate from north to east.</param>
public readonly record struct RectangleCollider(Vector3 Center, float Length, float Width, float EulerAngleY)
{
    Quaternion Turn => Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(EulerAngleY));

    public Vector3 WorldToColliderPosition(Vector3 world) => Vector3.Transform(world - Center, Quaternion.Conjugate(Turn));

    public bool PointDetection(Vector3 point) => CircleDetection(point, 0);

    public bool CircleDetection(Vector3 point, float radius)
    {
        var local = WorldToColliderPosition(point);
        float x = MathF.Max(0, MathF.Abs(local.X) - Length / 2);
        float z = MathF.Max(0, MathF.Abs(local.Z) - Width / 2);
        return x * x + z * z <= radius * radius;
    }

    /// <summary>The outward normal of the side nearest to the point.</summary>
    public Vector3 NearestNormal(Vector3 point)
    {
        var local = WorldToColliderPosition(point);

        // The distances to the nearest sides. Negative outside.
        float distanceX = Length / 2 - MathF.Abs(local.X);
        float distanceZ = Width / 2 - MathF.Abs(local.Z);
        bool isAlongX = distanceX < 0 || distanceX < distanceZ && distanceX > 0 && distanceZ > 0;
        var normal = isAlongX ? new Vector3(local.X > 0 ? 1 : -1, 0, 0) : new Vector3(0, 0, local.Z > 0 ? 1 : -1);
        return Vector3.Transform(normal, Turn);
    }
}
