using System.Text;
using System.Text.Json;

namespace Engine.Audio;

/// <summary>
/// A sound written down instead of recorded: instruments that play notes. A short one is made when it is first played, music
/// while it plays. All come out equally loud, so that the event alone says how loud it is in the game.
/// </summary>
public sealed record Recipe
{
    /// <summary>Beats a minute; unless given, a beat is a second.</summary>
    public float Tempo { get; init; } = 60;

    /// <summary>
    /// The length of a sound that is repeated: what still rings at its end is heard at its beginning, so that there is no
    /// seam. 0 lets everything ring out.
    /// </summary>
    public float Beats { get; init; }

    /// <summary>How much the walls answer, from 0 to 1.</summary>
    public float Room { get; init; }

    public Instrument[] Instruments { get; init; } = [];

    /// <summary>What makes it as loud as all others. The packer finds it; without it, whoever plays the sound first has to wait.</summary>
    public float Volume { get; init; }

    /// <exception cref="InvalidDataException">It is no recipe, or one that can't be played.</exception>
    public static Recipe Read(ReadOnlySpan<byte> file)
    {
        try
        {
            return Json.Read<Recipe>(Encoding.UTF8.GetString(file)) ?? throw new InvalidDataException("it is empty");
        }
        catch (JsonException e)
        {
            throw new InvalidDataException(e.Message, e);
        }
    }

    /// <summary>The same with its volume.</summary>
    /// <exception cref="InvalidDataException">It can't be played.</exception>
    public Recipe Measured() => this with { Volume = Synthesizer.FindVolume(new Score(this)) };

    /// <exception cref="InvalidDataException">It can't be played.</exception>
    public Clip Make()
    {
        var score = new Score(this);
        float volume = Volume > 0 ? Volume : Synthesizer.FindVolume(score);
        return score.Frames > Clip.MostSamples / 2 ? new LiveClip(score, volume) : Synthesizer.Make(score, volume);
    }
}

/// <summary>What plays one line of a <see cref="Recipe"/>.</summary>
public sealed record Instrument
{
    /// <summary>
    /// Notes one after the other: "C4", "F#5:2" lasts two beats, "C4+E4+G4" is a chord, "-" a rest, "880" a pitch in hertz.
    /// Bars may stand apart; "|" is only for the eye.
    /// </summary>
    public string[] Notes { get; init; } = [];

    /// <summary>Beats before the first note.</summary>
    public float After { get; init; }

    /// <summary>How often the notes are played.</summary>
    public int Times { get; init; } = 1;

    /// <summary>How strong each multiple of the pitch is; more of them sound brighter.</summary>
    public float[] Overtones { get; init; } = [1];

    /// <summary>Plays a rushing around the pitch instead of a tone: this many octaves of it. Wind, leaves, steps.</summary>
    public float Breath { get; init; }

    /// <summary>Seconds until a note is at its loudest.</summary>
    public float Attack { get; init; } = 0.005f;

    /// <summary>Seconds in which a held note falls to a half, like a string; 0 holds it like a flute.</summary>
    public float Decay { get; init; }

    /// <summary>Seconds that a note rings on when its time is over.</summary>
    public float Release { get; init; } = 0.05f;

    /// <summary>By how many semitones the pitch moves during a note.</summary>
    public float Glide { get; init; }

    /// <summary>By how many semitones the pitch trembles.</summary>
    public float Vibrato { get; init; }

    /// <summary>Times a second.</summary>
    public float VibratoSpeed { get; init; } = 5;

    /// <summary>How far notes are off by chance: semitones in pitch, tenths in loudness, hundredths of a beat in time.</summary>
    public float Looseness { get; init; }

    public float Volume { get; init; } = 1;

    /// <summary>From -1, left, to 1, right.</summary>
    public float Pan { get; init; }
}
