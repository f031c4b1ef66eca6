using System.Numerics;

namespace Game;

static class VectorExtension
{
    const float Shortest = 0.00001f;

    /// <summary>The vector with length 1, or zero if it has no length. A plain division would return NaN.</summary>
    public static Vector3 Normalized(this Vector3 vector)
    {
        float length = vector.Length();
        return length > Shortest ? vector / length : Vector3.Zero;
    }
}
