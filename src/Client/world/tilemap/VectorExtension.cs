using System.Numerics;

namespace Game;

/// <summary>What the map needs of vectors.</summary>
static class VectorExtension
{
    const float Shortest = 0.00001f;

    /// <summary>Of length 1; one without a length stays nothing, where division would make it no number.</summary>
    public static Vector3 Normalized(this Vector3 vector)
    {
        float length = vector.Length();
        return length > Shortest ? vector / length : Vector3.Zero;
    }
}
