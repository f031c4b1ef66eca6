using System.Numerics;

namespace Engine;

/// <summary>The program's random numbers; a test that seeds them gets the same game twice.</summary>
public static class Dice
{
    static Random random = new();

    public static void Seed(int seed) => random = new Random(seed);

    /// <summary>From 0 up to 1.</summary>
    public static float Value => random.NextSingle();

    /// <param name="to">Never reached.</param>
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
