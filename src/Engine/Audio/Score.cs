namespace Engine.Audio;

/// <summary>The notes of a <see cref="Recipe"/>, sorted by their start.</summary>
sealed class Score
{
    /// <summary>
    /// The number of frames per second. Frequencies above half of this can't be played, but warm sounds don't need them.
    /// </summary>
    public const int Rate = 32000;

    const float MaxSeconds = 300;

    /// <summary>The limit for the total length of all overtones in seconds. Rich music has about a tenth of it.</summary>
    const float MaxOvertoneSeconds = 60_000;

    readonly Recipe recipe;
    readonly List<NoteText>[] notesByInstrument;

    /// <summary>A constant seed, so that a recipe always results in the same sound.</summary>
    readonly Random random = new(1);

    /// <exception cref="InvalidDataException">The recipe can't be played.</exception>
    public Score(Recipe recipe)
    {
        this.recipe = recipe;
        notesByInstrument = [.. recipe.Instruments.Select(instrument => NoteText.Read(instrument.Notes))];
        float played = GetTotalSeconds();
        float seconds = recipe.Beats > 0 ? recipe.Beats * Beat : played;
        if (!(recipe.Tempo > 0 && seconds > 0 && Math.Max(seconds, played) < MaxSeconds))
            throw new InvalidDataException($"it would last {Math.Max(seconds, played)} seconds");
        if (!(Enumerable.Range(0, notesByInstrument.Length).Sum(GetOvertoneSeconds) < MaxOvertoneSeconds))
            throw new InvalidDataException("it has too many notes");
        Frames = Math.Max((int)(seconds * Rate), 1);
        LoopsToFill = recipe.Beats > 0 ? Math.Max((int)(played / seconds), 1) : 0;
        Notes = [.. notesByInstrument.SelectMany((notes, index) => Write(recipe.Instruments[index], notes)).OrderBy(note => note.Start)];
    }

    /// <summary>The length of the sound or loop.</summary>
    public int Frames { get; }

    /// <summary>Notes can continue in the next loops. After this number of loops, every loop sounds the same.</summary>
    public int LoopsToFill { get; }

    public ScoreNote[] Notes { get; }

    /// <inheritdoc cref="Recipe.Room"/>
    public float Room => recipe.Room;

    public bool Stereo => recipe.Room > 0 || recipe.Instruments.Any(instrument => instrument.Pan != 0);

    float Beat => 60 / recipe.Tempo;

    float GetTotalSeconds()
    {
        float longest = 0;
        for (int i = 0; i < notesByInstrument.Length; i++)
        {
            var instrument = recipe.Instruments[i];
            float beats = instrument.After + instrument.Times * notesByInstrument[i].Sum(note => note.Beats);
            longest = Math.Max(longest, beats * Beat + instrument.Release);
        }
        // The reverb lasts for up to a second.
        return longest + recipe.Room;
    }

    float GetOvertoneSeconds(int index)
    {
        const float minSeconds = 0.1f;
        var instrument = recipe.Instruments[index];
        float secondsPerRepetition = notesByInstrument[index].Sum(note => minSeconds
            + note.Pitches.Length * (note.Beats * Beat + instrument.Release));
        return secondsPerRepetition * instrument.Times * Math.Max(instrument.Overtones.Length, 1);
    }

    IEnumerable<ScoreNote> Write(Instrument instrument, List<NoteText> notes)
    {
        float beat = instrument.After;
        for (int repetition = 0; repetition < instrument.Times; repetition++)
        {
            foreach (var note in notes)
            {
                foreach (float pitch in note.Pitches)
                {
                    int start = (int)(Math.Max(beat + GetDeviation(instrument) / 100, 0) * Beat * Rate);
                    float volume = instrument.Volume * (1 + GetDeviation(instrument) / 10);
                    float playedPitch = pitch * MathF.Pow(2, GetDeviation(instrument) / 12);
                    yield return new ScoreNote(
                        recipe.Beats > 0 ? start % Frames : start, instrument, playedPitch, note.Beats * Beat,
                        volume * MathF.Sqrt(1 - instrument.Pan), volume * MathF.Sqrt(1 + instrument.Pan));
                }
                beat += note.Beats;
            }
        }
    }

    float GetDeviation(Instrument instrument) => instrument.Looseness * (2 * random.NextSingle() - 1);
}

/// <param name="Start">The first frame.</param>
/// <param name="Pitch">In hertz.</param>
/// <param name="Seconds">The length of the note.</param>
/// <param name="Left">The volume on the left side.</param>
readonly record struct ScoreNote(int Start, Instrument Instrument, float Pitch, float Seconds, float Left, float Right);
