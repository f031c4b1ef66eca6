namespace Engine.Audio;

/// <summary>A <see cref="Recipe"/> as it is played: all its notes, in the order in which they begin.</summary>
sealed class Score
{
    /// <summary>Frames a second: warm sounds have nothing above half of this.</summary>
    public const int Rate = 32000;

    const float LongestSeconds = 300;

    /// <summary>Seconds of all overtones together. Rich music has a tenth of them.</summary>
    const float MostWork = 60_000;

    readonly Recipe recipe;
    readonly List<NoteText>[] lines;

    /// <summary>The same recipe always gives the same sound.</summary>
    readonly Random random = new(1);

    /// <exception cref="InvalidDataException">The recipe can't be played.</exception>
    public Score(Recipe recipe)
    {
        this.recipe = recipe;
        lines = [.. recipe.Instruments.Select(instrument => NoteText.Read(instrument.Notes))];
        float played = SecondsToRingOut();
        float seconds = recipe.Beats > 0 ? recipe.Beats * Beat : played;
        if (!(recipe.Tempo > 0 && seconds > 0 && Math.Max(seconds, played) < LongestSeconds))
            throw new InvalidDataException($"it would last {Math.Max(seconds, played)} seconds");
        if (!(Enumerable.Range(0, lines.Length).Sum(Work) < MostWork))
            throw new InvalidDataException("it has too many notes");
        Frames = Math.Max((int)(seconds * Rate), 1);
        RoundsToFill = recipe.Beats > 0 ? Math.Max((int)(played / seconds), 1) : 0;
        Notes = [.. lines.SelectMany((notes, place) => Write(recipe.Instruments[place], notes)).OrderBy(note => note.Start)];
    }

    /// <summary>How long it is until it begins anew.</summary>
    public int Frames { get; }

    /// <summary>How often it is played until all that rings on beyond its end is heard at its beginning.</summary>
    public int RoundsToFill { get; }

    public ScoreNote[] Notes { get; }

    public float Room => recipe.Room;

    public bool Stereo => recipe.Room > 0 || recipe.Instruments.Any(instrument => instrument.Pan != 0);

    float Beat => 60 / recipe.Tempo;

    float SecondsToRingOut()
    {
        float longest = 0;
        for (int i = 0; i < lines.Length; i++)
        {
            var instrument = recipe.Instruments[i];
            float beats = instrument.After + instrument.Times * lines[i].Sum(note => note.Beats);
            longest = Math.Max(longest, beats * Beat + instrument.Release);
        }
        return longest + recipe.Room;
    }

    float Work(int place)
    {
        const float least = 0.1f;
        var instrument = recipe.Instruments[place];
        float once = lines[place].Sum(note => least + note.Pitches.Length * (note.Beats * Beat + instrument.Release));
        return once * instrument.Times * Math.Max(instrument.Overtones.Length, 1);
    }

    IEnumerable<ScoreNote> Write(Instrument instrument, List<NoteText> notes)
    {
        float beat = instrument.After;
        for (int time = 0; time < instrument.Times; time++)
        {
            foreach (var note in notes)
            {
                foreach (float pitch in note.Pitches)
                {
                    int start = (int)(Math.Max(beat + Chance(instrument) / 100, 0) * Beat * Rate);
                    float volume = instrument.Volume * (1 + Chance(instrument) / 10);
                    float played = pitch * MathF.Pow(2, Chance(instrument) / 12);
                    yield return new ScoreNote(
                        recipe.Beats > 0 ? start % Frames : start, instrument, played, note.Beats * Beat,
                        volume * MathF.Sqrt(1 - instrument.Pan), volume * MathF.Sqrt(1 + instrument.Pan));
                }
                beat += note.Beats;
            }
        }
    }

    float Chance(Instrument instrument) => instrument.Looseness * (2 * random.NextSingle() - 1);
}

/// <param name="Start">Frames from the beginning.</param>
/// <param name="Pitch">In hertz.</param>
/// <param name="Seconds">How long it is held.</param>
/// <param name="Left">How loud it is on that side.</param>
readonly record struct ScoreNote(int Start, Instrument Instrument, float Pitch, float Seconds, float Left, float Right);
