using System.Collections.Concurrent;

namespace Engine.Audio;

/// <summary>Mixes all playing sounds on the thread of the sound device.</summary>
public sealed class Mixer
{
    /// <summary>The number of frames per second. Each has a left and a right sample.</summary>
    public const int Rate = 48000;

    /// <summary>More sounds would only be noise, and too much work for slow machines.</summary>
    const int MaxVoices = 256;

    /// <summary>The number of samples after which new sounds and volumes are applied. Equals 5 ms.</summary>
    const int BlockSamples = 480;

    /// <summary>Samples up to this value stay unchanged. Louder ones are compressed to stay below 1.</summary>
    const float LinearLimit = 0.8f;

    readonly ConcurrentQueue<Voice> starting = new();
    readonly Voice?[] voices = new Voice?[MaxVoices];
    int count;

    /// <summary>Writes the next frames to the buffer.</summary>
    public void Mix(Span<float> output)
    {
        output.Clear();
        while (!output.IsEmpty)
        {
            var block = output[..Math.Min(BlockSamples, output.Length)];
            AddStartingVoices();
            for (int i = count - 1; i >= 0; i--)
            {
                voices[i]!.AddTo(block);
                if (voices[i]!.Ended)
                    Remove(i);
            }
            Limit(block);
            output = output[block.Length..];
        }
    }

    internal void Add(Voice voice) => starting.Enqueue(voice);

    void AddStartingVoices()
    {
        while (starting.TryDequeue(out var voice))
        {
            if (count < MaxVoices)
                voices[count++] = voice;
            else
                voice.Skip();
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
            float magnitude = Math.Abs(sample);
            if (magnitude <= LinearLimit)
                continue;
            float excess = (magnitude - LinearLimit) / (1 - LinearLimit);
            sample = MathF.CopySign(LinearLimit + (1 - LinearLimit) * excess / (1 + excess), sample);
        }
    }
}
