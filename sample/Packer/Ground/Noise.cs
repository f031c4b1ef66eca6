namespace Packer.Ground;

/// <summary>Noise that repeats after a number of lattice steps, so that images made from it have no seams.</summary>
static class Noise
{
    /// <summary>Returns a random number from 0 to 1 for a lattice point.</summary>
    public static float Hash(int x, int y, int seed)
    {
        uint hash = (uint)(x * 374761393 + y * 668265263 + seed * 1274126177);
        hash = (hash ^ hash >> 13) * 1274126177;
        hash = (hash ^ hash >> 15) * 2246822519;
        return ((hash ^ hash >> 16) & 0xffffff) / 16777215f;
    }

    /// <summary>Returns smooth noise from 0 to 1.</summary>
    public static float Hills(float x, float y, int period, int seed)
    {
        int left = (int)MathF.Floor(x);
        int top = (int)MathF.Floor(y);
        float across = Smooth(x - left);
        float down = Smooth(y - top);
        float above = Mix(At(0, 0), At(1, 0), across);
        float below = Mix(At(0, 1), At(1, 1), across);
        return Mix(above, below, down);

        float At(int dx, int dy) => Hash(Wrap(left + dx, period), Wrap(top + dy, period), seed);
    }

    /// <summary>Returns smooth noise with several levels of detail.</summary>
    /// <param name="x">From 0 to 1, like y.</param>
    public static float Clouds(float x, float y, int period, int octaves, int seed)
    {
        float sum = 0;
        float total = 0;
        float weight = 0.5f;
        for (int i = 0; i < octaves; i++)
        {
            sum += weight * Hills(x * period, y * period, period, seed + i);
            total += weight;
            period *= 2;
            weight /= 2;
        }
        return sum / total;
    }

    /// <summary>Finds the nearest of randomly scattered points.</summary>
    /// <returns>Its distance, how much further away the second-nearest point is, and the nearest one's random number (0 to 1).</returns>
    public static (float Near, float Gap, float Id) Pebbles(float x, float y, int period, int seed, float scatter = 0.8f)
    {
        int column = (int)MathF.Floor(x);
        int row = (int)MathF.Floor(y);
        float near = 9;
        float next = 9;
        float id = 0;
        for (int cy = row - 2; cy <= row + 2; cy++)
        {
            for (int cx = column - 2; cx <= column + 2; cx++)
            {
                int wx = Wrap(cx, period);
                int wy = Wrap(cy, period);
                float dx = cx + 0.5f + (Hash(wx, wy, seed) - 0.5f) * scatter - x;
                float dy = cy + 0.5f + (Hash(wx, wy, seed + 1) - 0.5f) * scatter - y;
                float distance = MathF.Sqrt(dx * dx + dy * dy);
                if (distance < near)
                    (near, next, id) = (distance, near, Hash(wx, wy, seed + 2));
                else if (distance < next)
                    next = distance;
            }
        }
        return (near, next - near, id);
    }

    public static float Mix(float a, float b, float t) => a + (b - a) * t;

    /// <summary>Returns 0 below the first value, 1 above the second one, and a smooth curve between them.</summary>
    public static float Step(float from, float to, float value) => Smooth(Math.Clamp((value - from) / (to - from), 0, 1));

    static int Wrap(int value, int period) => (value % period + period) % period;

    static float Smooth(float t) => t * t * (3 - 2 * t);
}
