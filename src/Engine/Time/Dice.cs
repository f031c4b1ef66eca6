using System.Numerics;

namespace Engine;

/// <summary>Random numbers for the game. Tests set a seed to get reproducible results.</summary>
public static class Dice
{
    static Random random = new();

    public static void Seed(int seed) => random = new Random(seed);

    /// <summary>From 0 to 1, excluding 1.</summary>
    public static float Value => random.NextSingle();

    /// <param name="to">The exclusive maximum.</param>
    public static int Range(int from, int to) => to <= from ? from : random.Next(from, to);

    public static float Range(float from, float to) => from + (to - from) * random.NextSingle();

    public static Vector3 InsideUnitSphere()
    {
        while (true)
        {
            var point = new Vector3(Range(-1f, 1), Range(-1f, 1), Range(-1f, 1));
            if (point.LengthSquared() <= 1)
                return point;
        }
    }
}
