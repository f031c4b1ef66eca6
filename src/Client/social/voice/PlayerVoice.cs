using Engine.Audio;

namespace Game;

/// <summary>What the player says into his microphone; nothing when there is none.</summary>
/// <param name="hears">False: a tone takes the place of the microphone, so that everything can be tried without one.</param>
/// <param name="clock">Tells the seconds by which a tone goes on.</param>
[NotReplaceable]
sealed class PlayerVoice(bool hears, Func<double> clock) : IDisposable
{
    readonly Microphone? microphone = hears ? Microphone.Open() : null;
    readonly double since = clock();
    int made;

    /// <summary>How loud it was last, of 100.</summary>
    public int Level { get; private set; }

    /// <summary>There is no microphone, or the game may not use it.</summary>
    public bool IsMute => hears && microphone == null;

    public static int LevelOf(ReadOnlySpan<short> samples)
    {
        int loudest = 0;
        foreach (short sample in samples)
            loudest = Math.Max(loudest, Math.Abs((int)sample));
        return loudest * 100 / (short.MaxValue + 1);
    }

    /// <summary>All that was said since the last time.</summary>
    public short[] Take(float volume = 1)
    {
        short[] samples = hears ? microphone?.Take() ?? [] : MakeTone();
        if (volume != 1)
        {
            for (int place = 0; place < samples.Length; place++)
                samples[place] = (short)Math.Clamp(samples[place] * volume, short.MinValue, short.MaxValue);
        }
        if (samples.Length > 0)
            Level = LevelOf(samples);
        return samples;
    }

    public void Dispose() => microphone?.Dispose();

    /// <summary>As time passes.</summary>
    short[] MakeTone()
    {
        const double pitch = 440;
        const double loudness = 0.2 * short.MaxValue;
        var tone = new short[(int)((clock() - since) * Microphone.Rate) - made];
        for (int place = 0; place < tone.Length; place++)
            tone[place] = (short)(loudness * Math.Sin(2 * Math.PI * pitch * made++ / Microphone.Rate));
        return tone;
    }
}
