using Engine.Audio;
using Game;

namespace Play;

/// <summary>Records the player's microphone. Without one, it records nothing.</summary>
/// <param name="usesMicrophone">False to record a tone instead, for tests without a microphone.</param>
/// <param name="clock">Returns the current time in seconds, which determines the length of the tone.</param>
sealed class PlayerVoice(bool usesMicrophone, Func<double> clock) : IDisposable
{
    readonly Microphone? microphone = usesMicrophone ? Microphone.Open() : null;
    readonly double start = clock();
    int generatedSamples;

    /// <summary>The latest sound level, up to 100.</summary>
    public int Level { get; private set; }

    /// <summary>Whether there is no microphone that the game may use.</summary>
    public bool HasNoMicrophone => usesMicrophone && microphone == null;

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
        short[] samples = usesMicrophone ? microphone?.Take() ?? [] : MakeTone();
        if (volume != 1)
        {
            for (int i = 0; i < samples.Length; i++)
                samples[i] = (short)Math.Clamp(samples[i] * volume, short.MinValue, short.MaxValue);
        }
        if (samples.Length > 0)
            Level = LevelOf(samples);
        return samples;
    }

    public void Dispose() => microphone?.Dispose();

    short[] MakeTone()
    {
        const double pitch = 440;
        const double loudness = 0.2 * short.MaxValue;
        var tone = new short[(int)((clock() - start) * Microphone.Rate) - generatedSamples];
        for (int i = 0; i < tone.Length; i++)
            tone[i] = (short)(loudness * Math.Sin(2 * Math.PI * pitch * generatedSamples++ / Microphone.Rate));
        return tone;
    }
}
