using System.Collections.Concurrent;

namespace Engine.Audio;

/// <summary>Adds up all voices, on the sound device's thread.</summary>
public sealed class Mixer
{
    /// <summary>Frames a second, each of a left and a right sample.</summary>
    public const int Rate = 48000;

    /// <summary>More at once are only noise, and would be too much for a slow machine.</summary>
    const int MostVoices = 256;

    /// <summary>Samples between two looks at what the main thread wants: 5 ms.</summary>
    const int Moment = 480;

    /// <summary>Up to here sound passes as it is; what is louder is bent so that it never reaches 1.</summary>
    const float Clear = 0.8f;

    readonly ConcurrentQueue<Voice> starting = new();
    readonly Voice?[] voices = new Voice?[MostVoices];
    int count;

    /// <summary>Writes the next frames.</summary>
    public void Mix(Span<float> output)
    {
        output.Clear();
        while (!output.IsEmpty)
        {
            var moment = output[..Math.Min(Moment, output.Length)];
            TakeNew();
            for (int i = count - 1; i >= 0; i--)
            {
                voices[i]!.AddTo(moment);
                if (voices[i]!.Ended)
                    Remove(i);
            }
            Limit(moment);
            output = output[moment.Length..];
        }
    }

    internal void Add(Voice voice) => starting.Enqueue(voice);

    void TakeNew()
    {
        while (starting.TryDequeue(out var voice))
        {
            if (count < MostVoices)
                voices[count++] = voice;
            else
                voice.Refuse();
        }
    }

    void Remove(int index)
    {
        voices[index] = voices[--count];
        voices[count] = null;
    }

    static void Limit(Span<float> samples)
    {
        foreach (ref float sample in samples)
        {
            float loud = Math.Abs(sample);
            if (loud <= Clear)
                continue;
            float above = (loud - Clear) / (1 - Clear);
            sample = MathF.CopySign(Clear + (1 - Clear) * above / (1 + above), sample);
        }
    }
}
