namespace Engine.Audio;

/// <summary>The reverb of a recipe, the answer of walls and trees: many faint echoes that get duller as they come back.</summary>
sealed class Reverb(int rate, float amount)
{
    /// <summary>Seconds between the echoes of each wall; without common measure, so that they never fall together.</summary>
    static readonly float[] walls = [0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f];

    const float Kept = 0.78f;
    const float Dullness = 0.35f;

    readonly Wall[] room = [.. walls.Select(seconds => new Wall((int)(seconds * rate)))];
    float[] heard = [];

    /// <summary>Adds what comes back of this moment and of those before.</summary>
    public void AddTo(Span<float> left, Span<float> right)
    {
        if (heard.Length < left.Length)
            heard = new float[left.Length];
        var input = heard.AsSpan(0, left.Length);
        for (int i = 0; i < input.Length; i++)
            input[i] = left[i] + right[i];
        for (int wall = 0; wall < room.Length; wall++)
            room[wall].Reflect(input, wall % 2 == 0 ? left : right, amount / walls.Length);
    }

    sealed class Wall(int delay)
    {
        readonly float[] echo = new float[delay];
        float dull;
        int at;

        public void Reflect(ReadOnlySpan<float> input, Span<float> output, float volume)
        {
            for (int i = 0; i < input.Length; i++)
            {
                float back = echo[at];
                dull += (back - dull) * (1 - Dullness);
                echo[at] = input[i] + Kept * dull;
                at = at + 1 == echo.Length ? 0 : at + 1;
                output[i] += volume * back;
            }
        }
    }
}
