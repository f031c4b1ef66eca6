namespace Engine.Audio;

/// <summary>One note of an instrument, sample by sample.</summary>
sealed class Note
{
    /// <summary>Samples between two looks at what changes slowly.</summary>
    const int Moment = 16;

    readonly Instrument instrument;
    readonly int rate;
    readonly float pitch;
    readonly float seconds;
    readonly float[] overtones;
    readonly float[] falls;
    readonly float damping;
    readonly int length;
    readonly float left;
    readonly float right;
    uint chance;
    int at;
    float phase;
    float step;
    float loud;
    float slope;
    Filter first;
    Filter second;

    /// <param name="seed">Chooses the noise, so that a note always sounds the same.</param>
    public Note(in ScoreNote note, int rate, int seed)
    {
        (instrument, pitch, seconds, left, right) = (note.Instrument, note.Pitch, note.Seconds, note.Left, note.Right);
        this.rate = rate;
        chance = (uint)seed * 2654435761;
        length = (int)((seconds + instrument.Release) * rate);
        // Wider ones would shake themselves to pieces.
        damping = Math.Clamp(instrument.Breath, 0.05f, 1.5f);
        // What lies above the highest pitch that the rate can hold would come back as a wrong low one.
        int count = Math.Clamp((int)(0.45f * rate / pitch), 1, Math.Max(instrument.Overtones.Length, 1));
        overtones = instrument.Overtones[..Math.Min(count, instrument.Overtones.Length)];
        // High ones fade sooner, as on a string.
        falls = [.. overtones.Select((_, i) => instrument.Decay > 0 ? MathF.Pow(0.5f, i / (instrument.Decay * rate)) : 1)];
    }

    /// <summary>Adds its next samples.</summary>
    /// <returns>False when it has rung out.</returns>
    public bool AddTo(Span<float> onLeft, Span<float> onRight)
    {
        int samples = Math.Min(onLeft.Length, length - at);
        for (int i = 0; i < samples; i++)
        {
            float value = Next();
            onLeft[i] += value * left;
            onRight[i] += value * right;
        }
        return at < length;
    }

    float Next()
    {
        if (at % Moment == 0)
            LookAhead();
        at++;
        loud += slope;
        return loud * (instrument.Breath > 0 ? NextBreath() : NextTone());
    }

    void LookAhead()
    {
        float time = (float)at / rate;
        float bend = instrument.Glide * Math.Min(time / seconds, 1)
            + instrument.Vibrato * MathF.Sin(MathF.Tau * instrument.VibratoSpeed * time);
        step = pitch * MathF.Pow(2, bend / 12) / rate;
        slope = (LoudnessAt(time + (float)Moment / rate) - loud) / Moment;
    }

    float LoudnessAt(float time)
    {
        float rise = Math.Min(time / Math.Max(instrument.Attack, 0.001f), 1);
        float held = instrument.Decay > 0 ? MathF.Pow(0.5f, time / instrument.Decay) : 1;
        float rest = Math.Clamp(1 - (time - seconds) / Math.Max(instrument.Release, 0.001f), 0, 1);
        return rise * rise * (3 - 2 * rise) * held * rest * rest;
    }

    float NextTone()
    {
        phase += step;
        phase -= MathF.Floor(phase);
        var (sin, cos) = MathF.SinCos(MathF.Tau * phase);
        float before = 0;
        float sum = 0;
        for (int i = 0; i < overtones.Length; i++)
        {
            sum += overtones[i] * sin;
            overtones[i] *= falls[i];
            // The sine of the next multiple follows from the last two.
            (before, sin) = (sin, 2 * cos * sin - before);
        }
        return sum;
    }

    /// <summary>Noise through two filters in a row, as one alone would leave it hissing.</summary>
    float NextBreath()
    {
        float strength = 2 * MathF.Sin(MathF.PI * Math.Min(step, 0.16f));
        chance ^= chance << 13;
        chance ^= chance >> 17;
        chance ^= chance << 5;
        float noise = (int)chance / (float)int.MaxValue;
        return first.Next(second.Next(noise, strength, damping), strength, damping) * MathF.Sqrt(damping / strength);
    }

    /// <summary>Lets only the neighbourhood of a pitch pass.</summary>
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
