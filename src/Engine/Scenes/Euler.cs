using System.Numerics;

namespace Engine.Scenes;

/// <summary>Converts rotations to angles in degrees. The order of rotation is z, x, y.</summary>
public static class Euler
{
    public static Quaternion ToRotation(Vector3 angles) => Quaternion.CreateFromYawPitchRoll(
        float.DegreesToRadians(angles.Y), float.DegreesToRadians(angles.X), float.DegreesToRadians(angles.Z));

    /// <summary>Returns angles from 0 to 360, excluding 360.</summary>
    public static Vector3 Of(Quaternion rotation)
    {
        var right = Vector3.Transform(Vector3.UnitX, rotation);
        var up = Vector3.Transform(Vector3.UnitY, rotation);
        var forward = Vector3.Transform(Vector3.UnitZ, rotation);
        float horizontal = MathF.Sqrt(forward.X * forward.X + forward.Z * forward.Z);
        float x = MathF.Atan2(-forward.Y, horizontal);
        // At a vertical angle, rotations about y and z are the same (gimbal lock). Use y only.
        bool gimbalLock = horizontal < 1e-4f;
        float y = gimbalLock ? MathF.Atan2(-right.Z, right.X) : MathF.Atan2(forward.X, forward.Z);
        float z = gimbalLock ? 0 : MathF.Atan2(right.Y, up.Y);
        return Wrap(new Vector3(float.RadiansToDegrees(x), float.RadiansToDegrees(y), float.RadiansToDegrees(z)));
    }

    public static Vector3 Wrap(Vector3 angles) => new(Wrap(angles.X), Wrap(angles.Y), Wrap(angles.Z));

    static float Wrap(float angle)
    {
        if (angle is >= 0 and < 360)
            return angle;
        float wrapped = angle - 360 * MathF.Floor(angle / 360);
        // Tiny negative angles are rounded up to 360.
        return wrapped < 360 ? wrapped : 0;
    }
}
