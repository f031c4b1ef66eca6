/*
 * Builds a quaternion from the matrix's second and third columns, normalized so that scale drops
 * out.
 */
using System.Numerics;

namespace Game;

/// <summary>Extracts rotations from matrices for column vectors.</summary>
public static class Matrix4x4Extensions
{
    /// <param name="revert">For mirrored figures.</param>
    public static Quaternion ExtractRotation(this Matrix4x4 matrix, bool revert)
    {
        float side = revert ? 1 : -1;
        var forward = Vector3.Normalize(new Vector3(side * matrix.M13, matrix.M23, matrix.M33));
        // The second column only fixes the plane. Up is computed again below, so the axes stay
        // perpendicular even if the matrix is skewed.
        var right = Vector3.Normalize(Vector3.Cross(new Vector3(side * matrix.M12, matrix.M22, matrix.M32), forward));
        var up = Vector3.Cross(forward, right);
        return Quaternion.CreateFromRotationMatrix(new Matrix4x4(
            right.X, right.Y, right.Z, 0,
            up.X, up.Y, up.Z, 0,
            forward.X, forward.Y, forward.Z, 0,
            0, 0, 0, 1));
    }
}
