using System.Numerics;

namespace Engine.Scenes;

/// <summary>Rotations as angles in degrees that people can read: turned about z, then x, then y.</summary>
public static class Euler
{
    public static Quaternion ToRotation(Vector3 angles) => Quaternion.CreateFromYawPitchRoll(
        float.DegreesToRadians(angles.Y), float.DegreesToRadians(angles.X), float.DegreesToRadians(angles.Z));

    /// <summary>Each from 0 up to 360.</summary>
    public static Vector3 Of(Quaternion rotation)
    {
        var right = Vector3.Transform(Vector3.UnitX, rotation);
        var up = Vector3.Transform(Vector3.UnitY, rotation);
        var forward = Vector3.Transform(Vector3.UnitZ, rotation);
        float level = MathF.Sqrt(forward.X * forward.X + forward.Z * forward.Z);
        float x = MathF.Atan2(-forward.Y, level);
        // Looking straight up or down, turns about y and z are the same: all of it counts as y.
        bool upright = level < 1e-4f;
        float y = upright ? MathF.Atan2(-right.Z, right.X) : MathF.Atan2(forward.X, forward.Z);
        float z = upright ? 0 : MathF.Atan2(right.Y, up.Y);
        return Wrap(new Vector3(float.RadiansToDegrees(x), float.RadiansToDegrees(y), float.RadiansToDegrees(z)));
    }

    public static Vector3 Wrap(Vector3 angles) => new(Wrap(angles.X), Wrap(angles.Y), Wrap(angles.Z));

    static float Wrap(float angle)
    {
        if (angle is >= 0 and < 360)
            return angle;
        float wrapped = angle - 360 * MathF.Floor(angle / 360);
        // A hair below 0 rounds up to the whole turn.
        return wrapped < 360 ? wrapped : 0;
    }
}
