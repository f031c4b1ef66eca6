namespace Engine.Audio;

/// <summary>Leaves of a sound what counts for its loudness: hardly anything deep, as people do, and as small speakers play.</summary>
struct LoudnessFilter(int rate)
{
    /// <summary>In hertz; what lies an octave below has a quarter of its strength.</summary>
    const float Deep = 250;

    readonly float keep = 1 / (1 + MathF.Tau * Deep / rate);
    Filter first;
    Filter second;

    public float Next(float sample) => second.Next(first.Next(sample, keep), keep);

    struct Filter
    {
        float before;
        float passed;

        public float Next(float sample, float keep)
        {
            passed = keep * (passed + sample - before);
            before = sample;
            return passed;
        }
    }
}
