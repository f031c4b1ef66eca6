/*
 * Checks the clips that Recipe.CreateClip synthesizes by measuring their samples instead of
 * comparing them with stored audio. The tests vary the shared flute instrument, create a clip and
 * look at a time window of it. Part cuts that window out of the interleaved samples, and Pitch and
 * Loudness reduce it to one number.
 */
using Engine.Audio;

namespace Engine.Tests.Audio;

public sealed class RecipeTests
{
    static readonly Instrument flute = new() { Notes = ["A4:0.5"], Attack = 0.02f, Release = 0.1f };

    [Theory]
    [InlineData("A4:0.5", 440)]
    [InlineData("C#5:0.5", 554.37)]
    [InlineData("300:0.5", 300)]
    public void Note_HasTheCorrectPitch(string note, float pitch)
    {
        var clip = new Recipe { Instruments = [flute with { Notes = [note] }] }.CreateClip();
        // The window of 0.3 seconds starts after the attack. One zero crossing more or less
        // changes the result by 1 / 0.3 = 3.3 Hz, which the tolerance has to allow.
        Assert.Equal(pitch, Pitch(clip, 0.1f, 0.4f), tolerance: 4f);
    }

    [Fact]
    public void TempoRestsAndChords_DetermineTheLength()
    {
        var twice = flute with { Notes = ["A4 | -", "A4+C5:2"], After = 1, Times = 2 };
        var clip = new Recipe { Tempo = 120, Instruments = [twice] }.CreateClip();
        // Each beat takes half a second. After the first one, four beats are played twice. Then the last note fades out.
        Assert.Equal(0.5f * (1 + 2 * 4) + 0.1f, (float)clip.Frames / clip.Rate, tolerance: 0.001f);
        // The first note lasts from 0.5 to 1 second and fades out until 1.1. The rest ends at 1.5,
        // when the chord begins.
        Assert.All(Part(clip, 1.15f, 1.45f), sample => Assert.Equal(0, sample));
        Assert.Contains(Part(clip, 1.6f, 1.7f), sample => sample != 0);
    }

    [Fact]
    public void LoopedSound_HasNoAudibleGap()
    {
        var ringing = flute with { Notes = ["A4:2"], Release = 1.5f };
        var clip = new Recipe { Beats = 2, Room = 0.3f, Instruments = [ringing] }.CreateClip();
        // The release of 1.5 seconds must not lengthen the clip, because a loop has to last
        // exactly its two beats.
        Assert.Equal((2 * clip.Rate, 2), (clip.Frames, clip.Channels));
        // In stereo, the last left sample is the second from the end. The jump from it to the
        // first one may not exceed the steepest step within the clip.
        int seam = Math.Abs(clip.Samples[0] - clip.Samples[^2]);
        int steepest = Enumerable.Range(1, clip.Frames - 1).Max(i => Math.Abs(clip.Samples[2 * i] - clip.Samples[2 * i - 2]));
        Assert.InRange(seam, 0, steepest);

        // Silence at the start would be a gap, too.
        Assert.Contains(Part(clip, 0, 0.01f), sample => Math.Abs((int)sample) > 1000);
    }

    [Fact]
    public void Sounds_AreEquallyLoud()
    {
        // The volumes differ by a factor of 300, so this only passes if the clip's level is evened
        // out.
        var quiet = new Recipe { Instruments = [flute with { Volume = 0.01f }] }.CreateClip();
        var wind = new Recipe { Instruments = [flute with { Volume = 3, Breath = 1 }] }.CreateClip();
        Assert.Equal(Loudness(quiet), Loudness(wind), tolerance: 0.03f);
    }

    /// <summary>
    /// The first case repeats 0.001 beats into 1000 seconds. The second lasts only 0.06 seconds but
    /// has three billion notes, and the third is short except for its release.
    /// </summary>
    [Theory]
    [InlineData(60, 1_000_000, 0.1f)]
    [InlineData(1e9f, 1_000_000_000, 0)]
    [InlineData(60, 200, 1000)]
    public void ExcessivelyLongSound_IsRejected(float tempo, int times, float release)
    {
        var endless = flute with { Notes = ["A4+C5+E5:0.001"], Times = times, Release = release };
        Assert.Throws<InvalidDataException>(() => new Recipe { Tempo = tempo, Instruments = [endless] }.CreateClip());
    }

    static float Loudness(Clip clip) => MathF.Sqrt(Part(clip, 0.1f, 0.4f).Average(sample => MathF.Pow(sample / 32767f, 2)));

    /// <summary>
    /// Counts the upward zero crossings per second. Neighbors in the array must follow each other
    /// in time, so the clip needs a single channel.
    /// </summary>
    static float Pitch(Clip clip, float from, float to)
    {
        short[] part = Part(clip, from, to);
        return part.Zip(part.Skip(1)).Count(pair => pair.First < 0 && pair.Second >= 0) / (to - from);
    }

    /// <summary>
    /// Rounds to whole frames before multiplying by the channels, so that a stereo part starts with
    /// a left sample.
    /// </summary>
    static short[] Part(Clip clip, float from, float to) =>
        clip.Samples[((int)(from * clip.Rate) * clip.Channels)..((int)(to * clip.Rate) * clip.Channels)];
}
