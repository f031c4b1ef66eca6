namespace Engine.Audio;

/// <summary>Plays a <see cref="Recipe"/> into a clip.</summary>
sealed class Synthesizer : IDisposable
{
    /// <summary>Warm sounds have nothing above half of this.</summary>
    const int Rate = 32000;
    const float LongestSeconds = 300;

    /// <summary>Seconds of all overtones together. Rich music has a tenth of them.</summary>
    const float MostWork = 60_000;

    /// <summary>How loud the loudest tenth of a second is.</summary>
    const float Loudness = 0.12f;
    const float HighestPeak = 0.9f;

    readonly Recipe recipe;
    readonly List<NoteText>[] notes;
    readonly Track leftTrack;
    readonly Track rightTrack;

    /// <summary>The same recipe always gives the same sound.</summary>
    readonly Random random = new(1);

    /// <exception cref="InvalidDataException">The recipe can't be played.</exception>
    public Synthesizer(Recipe recipe)
    {
        this.recipe = recipe;
        notes = [.. recipe.Instruments.Select(instrument => NoteText.Read(instrument.Notes))];
        float played = SecondsToRingOut();
        float seconds = recipe.Beats > 0 ? recipe.Beats * Beat : played;
        if (!(recipe.Tempo > 0 && seconds > 0 && Math.Max(seconds, played) < LongestSeconds))
            throw new InvalidDataException($"it would last {Math.Max(seconds, played)} seconds");
        if (!(Enumerable.Range(0, notes.Length).Sum(Work) < MostWork))
            throw new InvalidDataException("it has too many notes");
        leftTrack = new Track((int)(seconds * Rate));
        rightTrack = new Track(leftTrack.Length);
    }

    float Beat => 60 / recipe.Tempo;

    bool Stereo => recipe.Room > 0 || recipe.Instruments.Any(instrument => instrument.Pan != 0);

    public void Dispose()
    {
        leftTrack.Dispose();
        rightTrack.Dispose();
    }

    public Clip Make()
    {
        var left = leftTrack.Samples;
        var right = rightTrack.Samples;
        for (int i = 0; i < notes.Length; i++)
            Play(recipe.Instruments[i], notes[i]);
        if (recipe.Room > 0)
            new Reverb(Rate, recipe.Room).AddTo(left, right, repeated: recipe.Beats > 0);
        float volume = FindVolume();
        int channels = Stereo ? 2 : 1;
        var samples = new short[left.Length * channels];
        for (int i = 0; i < left.Length; i++)
        {
            samples[i * channels] = Clip.ToSample(left[i] * volume);
            samples[i * channels + channels - 1] = Clip.ToSample(right[i] * volume);
        }
        return new Clip(samples, channels, Rate);
    }

    float SecondsToRingOut()
    {
        float longest = 0;
        for (int i = 0; i < notes.Length; i++)
        {
            var instrument = recipe.Instruments[i];
            float beats = instrument.After + instrument.Times * notes[i].Sum(note => note.Beats);
            longest = Math.Max(longest, beats * Beat + instrument.Release);
        }
        return longest + recipe.Room;
    }

    float Work(int place)
    {
        const float least = 0.01f;
        var instrument = recipe.Instruments[place];
        float once = notes[place].Sum(note => least + note.Pitches.Length * (note.Beats * Beat + instrument.Release));
        return once * instrument.Times * Math.Max(instrument.Overtones.Length, 1);
    }

    void Play(Instrument instrument, List<NoteText> notes)
    {
        float beat = instrument.After;
        for (int time = 0; time < instrument.Times; time++)
        {
            foreach (var note in notes)
            {
                foreach (float pitch in note.Pitches)
                {
                    float start = Math.Max(beat + Chance(instrument) / 100, 0) * Beat;
                    float volume = instrument.Volume * (1 + Chance(instrument) / 10);
                    var sound = new Note(instrument, pitch * MathF.Pow(2, Chance(instrument) / 12), note.Beats * Beat, Rate);
                    Add(sound, start, volume * MathF.Sqrt(1 - instrument.Pan), volume * MathF.Sqrt(1 + instrument.Pan));
                }
                beat += note.Beats;
            }
        }
    }

    float Chance(Instrument instrument) => instrument.Looseness * (2 * random.NextSingle() - 1);

    void Add(Note note, float start, float leftVolume, float rightVolume)
    {
        var left = leftTrack.Samples;
        var right = rightTrack.Samples;
        int at = (int)(start * Rate);
        for (int i = 0; i < note.Length; i++, at++)
        {
            if (at >= left.Length)
            {
                if (recipe.Beats <= 0)
                    return;
                at %= left.Length;
            }
            float value = note.Next(random);
            left[at] += value * leftVolume;
            right[at] += value * rightVolume;
        }
    }

    float FindVolume()
    {
        const int Window = Rate / 20;
        var left = leftTrack.Samples;
        var right = rightTrack.Samples;
        var filters = (Left: new LoudnessFilter(Rate), Right: new LoudnessFilter(Rate));
        float loudest = 0;
        float before = 0;
        float peak = 0;
        for (int start = 0; start < left.Length; start += Window)
        {
            float sum = 0;
            for (int i = start; i < Math.Min(start + Window, left.Length); i++)
            {
                var (onLeft, onRight) = (filters.Left.Next(left[i]), filters.Right.Next(right[i]));
                sum += (onLeft * onLeft + onRight * onRight) / 2;
                peak = Math.Max(peak, Math.Max(Math.Abs(left[i]), Math.Abs(right[i])));
            }
            loudest = Math.Max(loudest, MathF.Sqrt((before + sum) / (2 * Window)));
            before = sum;
        }
        return peak > 0 ? Math.Min(Loudness / loudest, HighestPeak / peak) : 0;
    }
}
