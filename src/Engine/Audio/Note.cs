namespace Engine.Audio;

/// <summary>A note of an instrument, which is synthesized sample by sample.</summary>
sealed class Note
{
    /// <summary>The number of samples after which pitch and volume are updated.</summary>
    const int UpdateInterval = 16;

    readonly Instrument instrument;
    readonly int rate;
    readonly float pitch;
    readonly float seconds;
    readonly float[] overtones;
    readonly float[] overtoneDecays;
    readonly float damping;
    readonly int length;
    readonly float left;
    readonly float right;
    uint randomState;
    int playedSamples;
    float phase;
    /// <summary>The change of the phase per sample.</summary>
    float phaseStep;
    float volume;
    /// <summary>The change of the volume per sample.</summary>
    float volumeStep;
    Filter firstFilter;
    Filter secondFilter;

    /// <param name="seed">The seed for the noise. The same seed always results in the same sound.</param>
    public Note(in ScoreNote note, int rate, int seed)
    {
        (instrument, pitch, seconds, left, right) = (note.Instrument, note.Pitch, note.Seconds, note.Left, note.Right);
        this.rate = rate;
        randomState = (uint)seed * 2654435761; // Spreads similar seeds over all values.
        length = (int)((seconds + instrument.Release) * rate);
        // The filter becomes unstable at higher values.
        damping = Math.Clamp(instrument.Breath, 0.05f, 1.5f);
        // Leave out overtones that are too high for the sample rate. They would cause wrong low tones (aliasing).
        int count = Math.Clamp((int)(0.45f * rate / pitch), 1, Math.Max(instrument.Overtones.Length, 1));
        overtones = instrument.Overtones[..Math.Min(count, instrument.Overtones.Length)];
        // High overtones fade out faster, as on a string.
        overtoneDecays = [.. overtones.Select((_, i) => instrument.Decay > 0
            ? MathF.Pow(0.5f, i / (instrument.Decay * rate))
            : 1)];
    }

    /// <summary>Adds the next samples.</summary>
    /// <returns>False if the note has ended.</returns>
    public bool AddTo(Span<float> leftOutput, Span<float> rightOutput)
    {
        int samples = Math.Min(leftOutput.Length, length - playedSamples);
        for (int i = 0; i < samples; i++)
        {
            float value = Next();
            leftOutput[i] += value * left;
            rightOutput[i] += value * right;
        }
        return playedSamples < length;
    }

    float Next()
    {
        if (playedSamples % UpdateInterval == 0)
            UpdateVolumeAndPitch();
        playedSamples++;
        volume += volumeStep;
        return volume * (instrument.Breath > 0 ? NextNoise() : NextTone());
    }

    void UpdateVolumeAndPitch()
    {
        float time = (float)playedSamples / rate;
        float bend = instrument.Glide * Math.Min(time / seconds, 1)
            + instrument.Vibrato * MathF.Sin(MathF.Tau * instrument.VibratoSpeed * time);
        phaseStep = pitch * MathF.Pow(2, bend / 12) / rate;
        volumeStep = (GetVolume(time + (float)UpdateInterval / rate) - volume) / UpdateInterval;
    }

    float GetVolume(float time)
    {
        float attack = Math.Min(time / Math.Max(instrument.Attack, 0.001f), 1);
        float decay = instrument.Decay > 0 ? MathF.Pow(0.5f, time / instrument.Decay) : 1;
        float release = Math.Clamp(1 - (time - seconds) / Math.Max(instrument.Release, 0.001f), 0, 1);
        return attack * attack * (3 - 2 * attack) * decay * release * release;
    }

    float NextTone()
    {
        phase += phaseStep;
        phase -= MathF.Floor(phase);
        var (sin, cos) = MathF.SinCos(MathF.Tau * phase);
        float previousSin = 0;
        float sum = 0;
        for (int i = 0; i < overtones.Length; i++)
        {
            sum += overtones[i] * sin;
            overtones[i] *= overtoneDecays[i];
            // Calculate the sine of the next multiple from the last two (Chebyshev's method).
            (previousSin, sin) = (sin, 2 * cos * sin - previousSin);
        }
        return sum;
    }

    /// <summary>Noise is filtered twice, because a single filter leaves too much hiss.</summary>
    float NextNoise()
    {
        float strength = 2 * MathF.Sin(MathF.PI * Math.Min(phaseStep, 0.16f));

        // The next random number (xorshift method).
        randomState ^= randomState << 13;
        randomState ^= randomState >> 17;
        randomState ^= randomState << 5;
        float noise = (int)randomState / (float)int.MaxValue;
        return firstFilter.Next(secondFilter.Next(noise, strength, damping), strength, damping) * MathF.Sqrt(damping / strength);
    }

    /// <summary>A band-pass filter for the frequencies around a pitch.</summary>
    struct Filter
    {
        float low;
        float band;

        public float Next(float value, float strength, float damping)
        {
            low += strength * band;
            band += strength * (value - low - damping * band);
            return band * damping;
        }
    }
}
