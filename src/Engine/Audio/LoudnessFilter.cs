namespace Engine.Audio;

/// <summary>Filters out low frequencies, which neither people nor small speakers perceive as loud.</summary>
struct LoudnessFilter(int rate)
{
    /// <summary>In hertz.</summary>
    const float Cutoff = 250;

    readonly float coefficient = 1 / (1 + MathF.Tau * Cutoff / rate);
    Filter firstFilter;
    Filter secondFilter;

    public float Next(float sample) => secondFilter.Next(firstFilter.Next(sample, coefficient), coefficient);

    struct Filter
    {
        float lastInput;
        float output;

        public float Next(float sample, float coefficient)
        {
            output = coefficient * (output + sample - lastInput);
            lastInput = sample;
            return output;
        }
    }
}
