namespace Engine.Audio;

/// <summary>Simulates echoes from walls, which become duller with each reflection.</summary>
sealed class Reverb(int rate, float amount)
{
    /// <summary>
    /// The delay of each wall in seconds. The values have no common factor, so that echoes don't coincide.
    /// </summary>
    static readonly float[] wallDelays = [0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f];

    /// <summary>The volume of an echo, relative to the previous one.</summary>
    const float Reflection = 0.78f;

    /// <summary>How much duller each echo is, from 0 to 1.</summary>
    const float Damping = 0.35f;

    readonly Wall[] walls = [.. wallDelays.Select(seconds => new Wall((int)(seconds * rate)))];
    float[] mono = [];

    /// <summary>Adds the echoes of these and earlier samples.</summary>
    public void AddTo(Span<float> left, Span<float> right)
    {
        if (mono.Length < left.Length)
            mono = new float[left.Length];
        var input = mono.AsSpan(0, left.Length);
        for (int i = 0; i < input.Length; i++)
            input[i] = left[i] + right[i];
        for (int wall = 0; wall < walls.Length; wall++)
            walls[wall].Reflect(input, wall % 2 == 0 ? left : right, amount / wallDelays.Length);
    }

    sealed class Wall(int delay)
    {
        readonly float[] echo = new float[delay];
        float filtered;
        int index;

        public void Reflect(ReadOnlySpan<float> input, Span<float> output, float volume)
        {
            for (int i = 0; i < input.Length; i++)
            {
                float reflected = echo[index];
                filtered += (reflected - filtered) * (1 - Damping);
                echo[index] = input[i] + Reflection * filtered;
                index = index + 1 == echo.Length ? 0 : index + 1;
                output[i] += volume * reflected;
            }
        }
    }
}
