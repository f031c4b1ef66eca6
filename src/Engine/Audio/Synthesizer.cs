namespace Engine.Audio;

/// <summary>Plays a <see cref="Score"/> moment by moment, again and again.</summary>
sealed class Synthesizer(Score score)
{
    /// <summary>How loud the loudest tenth of a second is.</summary>
    const float Loudness = 0.12f;
    const float HighestPeak = 0.9f;
    const int Window = Score.Rate / 20;

    readonly List<Note> sounding = [];
    readonly Reverb? reverb = score.Room > 0 ? new Reverb(Score.Rate, score.Room) : null;
    int at;
    int begun;

    /// <summary>By how much it has to be louder to be as loud as all others.</summary>
    public static float FindVolume(Score score)
    {
        var (leftFilter, rightFilter) = (new LoudnessFilter(Score.Rate), new LoudnessFilter(Score.Rate));
        float loudest = 0;
        float before = 0;
        float peak = 0;
        PlayAll(Filled(score), score.Frames, (left, right) =>
        {
            float sum = 0;
            for (int i = 0; i < left.Length; i++)
            {
                var (onLeft, onRight) = (leftFilter.Next(left[i]), rightFilter.Next(right[i]));
                sum += (onLeft * onLeft + onRight * onRight) / 2;
                peak = Math.Max(peak, Math.Max(Math.Abs(left[i]), Math.Abs(right[i])));
            }
            loudest = Math.Max(loudest, MathF.Sqrt((before + sum) / (2 * Window)));
            before = sum;
        });
        return peak > 0 ? Math.Min(Loudness / loudest, HighestPeak / peak) : 0;
    }

    /// <summary>All of it; repeated, it has no seam.</summary>
    public static Clip Make(Score score, float volume)
    {
        int channels = score.Stereo ? 2 : 1;
        var samples = new short[score.Frames * channels];
        int at = 0;
        PlayAll(Filled(score), score.Frames, (left, right) =>
        {
            for (int i = 0; i < left.Length; i++, at += channels)
            {
                samples[at] = Clip.ToSample(left[i] * volume);
                samples[at + channels - 1] = Clip.ToSample(right[i] * volume);
            }
        });
        return new Clip(samples, channels, Score.Rate);
    }

    /// <summary>Writes the next frames, as loud as the score has them.</summary>
    public void Play(Span<float> left, Span<float> right)
    {
        left.Clear();
        right.Clear();
        for (int done = 0; done < left.Length;)
        {
            int frames = Math.Min(left.Length - done, score.Frames - at);
            PlayNotes(left.Slice(done, frames), right.Slice(done, frames));
            done += frames;
            at += frames;
            if (at == score.Frames)
                (at, begun) = (0, 0);
        }
        reverb?.AddTo(left, right);
    }

    static Synthesizer Filled(Score score)
    {
        var player = new Synthesizer(score);
        PlayAll(player, score.RoundsToFill * score.Frames, static (_, _) => { });
        return player;
    }

    static void PlayAll(Synthesizer player, int frames, Action<ReadOnlySpan<float>, ReadOnlySpan<float>> hear)
    {
        var (left, right) = (new float[Window], new float[Window]);
        for (int start = 0; start < frames; start += Window)
        {
            int length = Math.Min(Window, frames - start);
            player.Play(left.AsSpan(0, length), right.AsSpan(0, length));
            hear(left.AsSpan(0, length), right.AsSpan(0, length));
        }
    }

    void PlayNotes(Span<float> left, Span<float> right)
    {
        for (int i = sounding.Count - 1; i >= 0; i--)
        {
            if (!sounding[i].AddTo(left, right))
                sounding.RemoveAt(i);
        }
        for (; begun < score.Notes.Length && score.Notes[begun].Start < at + left.Length; begun++)
        {
            int start = score.Notes[begun].Start - at;
            var note = new Note(score.Notes[begun], Score.Rate, seed: begun + 1);
            if (note.AddTo(left[start..], right[start..]))
                sounding.Add(note);
        }
    }
}
