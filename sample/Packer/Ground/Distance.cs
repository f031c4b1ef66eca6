namespace Packer.Ground;

/// <summary>
/// Calculates for each pixel of a square image how far it is from the border of a shape: positive inside, negative outside.
/// </summary>
static class Distance
{
    const float Far = 1e9f;

    public static float[] ToBorder(bool[] inside, int side)
    {
        float[] toOutside = SquaredDistances(inside, side, toInside: false);
        float[] toInside = SquaredDistances(inside, side, toInside: true);
        for (int i = 0; i < toOutside.Length; i++)
            toOutside[i] = inside[i] ? MathF.Sqrt(toOutside[i]) - 0.5f : 0.5f - MathF.Sqrt(toInside[i]);
        return toOutside;
    }

    /// <summary>Returns the squared distance of each pixel from the nearest pixel inside or outside of the shape.</summary>
    static float[] SquaredDistances(bool[] inside, int side, bool toInside)
    {
        float[] field = new float[side * side];
        for (int i = 0; i < field.Length; i++)
            field[i] = inside[i] == toInside ? 0 : Far;
        var envelope = new Envelope(side);
        for (int x = 0; x < side; x++)
            envelope.Sweep(field, x, side);
        for (int y = 0; y < side; y++)
            envelope.Sweep(field, y * side, 1);
        return field;
    }

    /// <summary>Adds the distances along a row or column. Each pixel is the vertex of a parabola, and the lowest parabola counts.</summary>
    sealed class Envelope(int count)
    {
        readonly float[] values = new float[count];

        // The pixels whose parabolas are the lowest somewhere, and where each of them begins to be the lowest.
        readonly int[] vertices = new int[count];
        readonly double[] bounds = new double[count + 1];

        public void Sweep(float[] field, int start, int stride)
        {
            for (int i = 0; i < count; i++)
                values[i] = field[start + i * stride];
            int top = 0;
            vertices[0] = 0;
            (bounds[0], bounds[1]) = (double.NegativeInfinity, double.PositiveInfinity);
            for (int i = 1; i < count; i++)
            {
                double cross = Intersection(i, vertices[top]);
                while (cross <= bounds[top])
                    cross = Intersection(i, vertices[--top]);
                vertices[++top] = i;
                (bounds[top], bounds[top + 1]) = (cross, double.PositiveInfinity);
            }
            int lowest = 0;
            for (int i = 0; i < count; i++)
            {
                while (bounds[lowest + 1] < i)
                    lowest++;
                int distance = i - vertices[lowest];
                field[start + i * stride] = distance * distance + values[vertices[lowest]];
            }
        }

        double Intersection(int a, int b) => ((double)values[a] + a * a - values[b] - b * b) / (2.0 * (a - b));
    }
}
