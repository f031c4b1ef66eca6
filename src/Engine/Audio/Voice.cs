namespace Engine.Audio;

/// <summary>
/// Plays a clip. The main thread sets its volume and speed, and the mixer's thread plays it and reports its end. Volatile
/// fields make this safe without a lock.
/// </summary>
sealed class Voice(Clip clip, EventText settings, double startTime = 0)
{
    /// <summary>Limits for values from sound banks, so that they can't cause exceptions on the mixer's thread.</summary>
    const float MinSpeed = 0.01f;
    const float MaxSpeed = 100;
    const float MaxVolume = 10;

    volatile float targetLeft;
    volatile float targetRight;
    volatile float speed = 1;
    volatile Command command;
    volatile bool ended;
    volatile bool paused;
    volatile bool fadingSuspended;

    readonly Clip clip = clip.Begin();
    double position = startTime * clip.Rate;
    /// <summary>The volume at the end of the previous block, or -1 before the first block.</summary>
    float left = -1;
    float right;
    float fade = settings.FadeIn > 0 ? 0 : 1;

    enum Command
    {
        Play,
        Fade,
        Cut,
    }

    public bool Ended => ended;

    public bool Paused { set => paused = value; }

    /// <summary>Whether a stopped sound keeps its volume for now, because the next loop is still loading.</summary>
    public bool FadingSuspended { set => fadingSuspended = value; }

    public void Set(float left, float right, float speed)
    {
        targetLeft = Clamp(left, 0, MaxVolume);
        targetRight = Clamp(right, 0, MaxVolume);
        this.speed = Clamp(speed, MinSpeed, MaxSpeed);
    }

    public void Stop(StopMode mode) =>
        command = mode == StopMode.AllowFadeout && settings.FadeOut > 0 ? Command.Fade : Command.Cut;

    /// <summary>Ends the sound before it is played, because too many others are playing.</summary>
    public void Skip() => ended = true;

    /// <summary>Mixes the next samples into the output. Volume changes are gradual to avoid clicks.</summary>
    public void AddTo(Span<float> output)
    {
        // Pause only after fading out, to avoid a click.
        bool silent = paused && command == Command.Play;
        if (silent && left == 0 && right == 0)
            return;
        int frames = output.Length / 2;
        float seconds = (float)frames / Mixer.Rate;
        fade = command switch
        {
            Command.Cut => 0,
            Command.Fade when fadingSuspended => fade,
            Command.Fade => Math.Max(fade - seconds / settings.FadeOut, 0),
            _ => fade < 1 ? Math.Min(fade + seconds / settings.FadeIn, 1) : 1,
        };
        var (leftEnd, rightEnd) = silent ? (0, 0) : (targetLeft * fade, targetRight * fade);
        if (left < 0)
            (left, right) = (leftEnd, rightEnd);
        Play(output, (leftEnd - left) / frames, (rightEnd - right) / frames);
        (left, right) = (leftEnd, rightEnd);
        if (fade <= 0)
            ended = true;
    }

    /// <returns>The value within the limits, or the minimum if it is NaN.</returns>
    static float Clamp(float value, float min, float max) => value >= min ? Math.Min(value, max) : min;

    void Play(Span<float> output, float leftSlope, float rightSlope)
    {
        const float Unit = 1f / short.MaxValue;
        short[] samples = clip.Samples;
        int length = clip.Frames;
        int channels = clip.Channels;
        // Music that is generated while it plays has an additional frame, to interpolate between two blocks.
        int frameCount = samples.Length / channels;
        double step = (double)speed * clip.Rate / Mixer.Rate;
        var (leftNow, rightNow) = (left * Unit, right * Unit);
        for (int i = 0; i + 1 < output.Length; i += 2)
        {
            while (position >= length)
            {
                if (!clip.TryContinue(settings.Loop))
                {
                    ended = true;
                    return;
                }
                position -= length;
            }
            int at = (int)position;
            float fraction = (float)(position - at);
            int next = at + 1 < frameCount ? at + 1 : settings.Loop ? 0 : at;
            var (from, to) = (at * channels, next * channels);
            output[i] += leftNow * float.Lerp(samples[from], samples[to], fraction);
            output[i + 1] += rightNow * float.Lerp(samples[from + channels - 1], samples[to + channels - 1], fraction);
            leftNow += leftSlope * Unit;
            rightNow += rightSlope * Unit;
            position += step;
        }
    }
}
