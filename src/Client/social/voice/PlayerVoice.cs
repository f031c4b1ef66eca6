using Engine.Audio;

namespace Game;

/// <summary>Records the player's microphone. Without one, it records nothing.</summary>
/// <param name="hears">False to record a tone instead, for tests without a microphone.</param>
/// <param name="clock">Returns the seconds for the tone.</param>
[NotReplaceable]
sealed class PlayerVoice(bool hears, Func<double> clock) : IDisposable
{
    readonly Microphone? microphone = hears ? Microphone.Open() : null;
    readonly double since = clock();
    int made;

    /// <summary>The latest sound level, up to 100.</summary>
    public int Level { get; private set; }

    /// <summary>Whether there is no microphone that the game may use.</summary>
    public bool IsMute => hears && microphone == null;

    public static int LevelOf(ReadOnlySpan<short> samples)
    {
        int loudest = 0;
        foreach (short sample in samples)
            loudest = Math.Max(loudest, Math.Abs((int)sample));
        return loudest * 100 / (short.MaxValue + 1);
    }

    /// <summary>Returns the samples since the last call.</summary>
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

    /// <summary>Generates the tone.</summary>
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
