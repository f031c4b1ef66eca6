using System.Text;
using System.Text.Json;

namespace Engine.Audio;

/// <summary>
/// A sound that is synthesized from notes instead of recorded. Short sounds are generated before they are first played, and
/// music during playback. All are normalized to the same loudness, so that only the event determines the volume.
/// </summary>
public sealed record Recipe
{
    /// <summary>In beats per minute. By default, a beat is a second.</summary>
    public float Tempo { get; init; } = 60;

    /// <summary>
    /// The length of a loop in beats. Notes that are still fading out at the end continue at the beginning, so that the
    /// transition can't be heard. 0 for sounds without a loop.
    /// </summary>
    public float Beats { get; init; }

    /// <summary>The strength of the reverb, from 0 to 1.</summary>
    public float Room { get; init; }

    public Instrument[] Instruments { get; init; } = [];

    /// <summary>
    /// The volume that normalizes the loudness. The packer calculates it in advance, because this would delay the sound when
    /// it is first played.
    /// </summary>
    public float Volume { get; init; }

    /// <exception cref="InvalidDataException">The file isn't a valid recipe.</exception>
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

    /// <summary>Returns a copy with the calculated volume.</summary>
    /// <exception cref="InvalidDataException">The recipe can't be played.</exception>
    public Recipe Measured() => this with { Volume = Synthesizer.FindVolume(new Score(this)) };

    /// <exception cref="InvalidDataException">The recipe can't be played.</exception>
    public Clip CreateClip()
    {
        var score = new Score(this);
        float volume = Volume > 0 ? Volume : Synthesizer.FindVolume(score);
        return score.Frames > Clip.MaxCachedSamples / 2 ? new LiveClip(score, volume) : Synthesizer.CreateClip(score, volume);
    }
}

/// <summary>An instrument with its notes.</summary>
public sealed record Instrument
{
    /// <summary>
    /// The notes in their order. Examples: "C4", "F#5:2" for two beats, "C4+E4+G4" for a chord, "-" for a rest, and "880"
    /// for a pitch in hertz. "|" can separate bars and has no effect.
    /// </summary>
    public string[] Notes { get; init; } = [];

    /// <summary>The number of beats before the first note.</summary>
    public float After { get; init; }

    /// <summary>How often the notes are played.</summary>
    public int Times { get; init; } = 1;

    /// <summary>The volume of each multiple of the pitch. More overtones sound brighter.</summary>
    public float[] Overtones { get; init; } = [1];

    /// <summary>
    /// If greater than 0, noise is played instead of tones. The value is its width around the pitch in octaves. For wind,
    /// leaves and steps.
    /// </summary>
    public float Breath { get; init; }

    /// <summary>The time until a note reaches its full volume, in seconds.</summary>
    public float Attack { get; init; } = 0.005f;

    /// <summary>The time in which the volume of a note is halved, in seconds. 0 keeps it constant.</summary>
    public float Decay { get; init; }

    /// <summary>The time for fading out after the end of a note, in seconds.</summary>
    public float Release { get; init; } = 0.05f;

    /// <summary>The change of pitch during a note, in semitones.</summary>
    public float Glide { get; init; }

    /// <summary>The strength of the vibrato, in semitones.</summary>
    public float Vibrato { get; init; }

    /// <summary>The number of oscillations per second.</summary>
    public float VibratoSpeed { get; init; } = 5;

    /// <summary>
    /// The random deviation of notes: in semitones for the pitch, tenths for the volume, and hundredths of a beat for the
    /// time.
    /// </summary>
    public float Looseness { get; init; }

    public float Volume { get; init; } = 1;

    /// <summary>From -1 (left) to 1 (right).</summary>
    public float Pan { get; init; }
}
