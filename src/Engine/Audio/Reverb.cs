namespace Engine.Audio;

/// <summary>The reverb of a recipe, the answer of walls and trees: many faint echoes that get duller as they come back.</summary>
sealed class Reverb(int rate, float amount)
{
    /// <summary>Seconds between the echoes of each wall; without common measure, so that they never fall together.</summary>
    static readonly float[] walls = [0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f];

    const float Kept = 0.78f;
    const float Dullness = 0.35f;

    /// <param name="repeated">The end is heard again at the beginning.</param>
    public void AddTo(Span<float> left, Span<float> right, bool repeated)
    {
        using var both = new Track(left.Length);
        var input = both.Samples;
        for (int i = 0; i < input.Length; i++)
            input[i] = left[i] + right[i];
        for (int wall = 0; wall < walls.Length; wall++)
            Reflect(input, wall % 2 == 0 ? left : right, (int)(walls[wall] * rate), repeated);
    }

    void Reflect(ReadOnlySpan<float> input, Span<float> output, int delay, bool repeated)
    {
        var echo = new float[delay];
        float dull = 0;
        int at = 0;
        float volume = amount / walls.Length;
        // The first time only fills the room.
        for (int time = repeated ? 0 : 1; time < 2; time++)
        {
            for (int i = 0; i < input.Length; i++)
            {
                float back = echo[at];
                dull += (back - dull) * (1 - Dullness);
                echo[at] = input[i] + Kept * dull;
                at = at + 1 == delay ? 0 : at + 1;
                if (time == 1)
                    output[i] += volume * back;
            }
        }
    }
}
