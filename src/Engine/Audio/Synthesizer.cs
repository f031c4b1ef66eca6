namespace Engine.Audio;

/// <summary>Synthesizes a <see cref="Score"/> in an endless loop.</summary>
sealed class Synthesizer(Score score)
{
    /// <summary>The target for the loudest tenth of a second.</summary>
    const float Loudness = 0.12f;
    const float MaxPeak = 0.9f;

    /// <summary>The loudness is measured over two windows, which are a tenth of a second.</summary>
    const int WindowFrames = Score.Rate / 20;

    readonly List<Note> activeNotes = [];
    readonly Reverb? reverb = score.Room > 0 ? new Reverb(Score.Rate, score.Room) : null;

    /// <summary>The next frame of the score.</summary>
    int at;

    int nextNote;

    /// <summary>Returns the volume at which the score has the target loudness.</summary>
    public static float FindVolume(Score score)
    {
        var (leftFilter, rightFilter) = (new LoudnessFilter(Score.Rate), new LoudnessFilter(Score.Rate));
        float loudest = 0;
        float previousSum = 0;
        float peak = 0;
        PlayAll(CreateAfterFirstLoops(score), score.Frames, (left, right) =>
        {
            float sum = 0;
            for (int i = 0; i < left.Length; i++)
            {
                var (filteredLeft, filteredRight) = (leftFilter.Next(left[i]), rightFilter.Next(right[i]));
                sum += (filteredLeft * filteredLeft + filteredRight * filteredRight) / 2;
                peak = Math.Max(peak, Math.Max(Math.Abs(left[i]), Math.Abs(right[i])));
            }
            loudest = Math.Max(loudest, MathF.Sqrt((previousSum + sum) / (2 * WindowFrames)));
            previousSum = sum;
        });
        return peak > 0 ? Math.Min(Loudness / loudest, MaxPeak / peak) : 0;
    }

    /// <summary>Synthesizes the whole score. Loops have no audible transition.</summary>
    public static Clip CreateClip(Score score, float volume)
    {
        int channels = score.Stereo ? 2 : 1;
        var samples = new short[score.Frames * channels];
        int at = 0;
        PlayAll(CreateAfterFirstLoops(score), score.Frames, (left, right) =>
        {
            for (int i = 0; i < left.Length; i++, at += channels)
            {
                samples[at] = Clip.ToSample(left[i] * volume);
                samples[at + channels - 1] = Clip.ToSample(right[i] * volume);
            }
        });
        return new Clip(samples, channels, Score.Rate);
    }

    /// <summary>Writes the next frames without changing their volume.</summary>
    public void Play(Span<float> left, Span<float> right)
    {
        left.Clear();
        right.Clear();
        for (int written = 0; written < left.Length;)
        {
            int frames = Math.Min(left.Length - written, score.Frames - at);
            PlayNotes(left.Slice(written, frames), right.Slice(written, frames));
            written += frames;
            at += frames;
            if (at == score.Frames)
                (at, nextNote) = (0, 0);
        }
        reverb?.AddTo(left, right);
    }

    /// <summary>
    /// Returns a synthesizer that has already played the first loops, so that their last notes can be heard at the start.
    /// </summary>
    static Synthesizer CreateAfterFirstLoops(Score score)
    {
        var synthesizer = new Synthesizer(score);
        PlayAll(synthesizer, score.LoopsToFill * score.Frames, static (_, _) => { });
        return synthesizer;
    }

    static void PlayAll(Synthesizer synthesizer, int frames, Action<ReadOnlySpan<float>, ReadOnlySpan<float>> process)
    {
        var (left, right) = (new float[WindowFrames], new float[WindowFrames]);
        for (int start = 0; start < frames; start += WindowFrames)
        {
            int length = Math.Min(WindowFrames, frames - start);
            synthesizer.Play(left.AsSpan(0, length), right.AsSpan(0, length));
            process(left.AsSpan(0, length), right.AsSpan(0, length));
        }
    }

    void PlayNotes(Span<float> left, Span<float> right)
    {
        for (int i = activeNotes.Count - 1; i >= 0; i--)
        {
            if (!activeNotes[i].AddTo(left, right))
                activeNotes.RemoveAt(i);
        }
        for (; nextNote < score.Notes.Length && score.Notes[nextNote].Start < at + left.Length; nextNote++)
        {
            int start = score.Notes[nextNote].Start - at;
            var note = new Note(score.Notes[nextNote], Score.Rate, seed: nextNote + 1);
            if (note.AddTo(left[start..], right[start..]))
                activeNotes.Add(note);
        }
    }
}
