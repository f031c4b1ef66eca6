namespace Engine.Audio;

/// <summary>
/// One clip that is being heard. The main thread says how it should sound, the mixer's thread plays it and tells when it
/// has ended; no lock lies between them.
/// </summary>
sealed class Voice(Clip clip, EventText text, double from = 0)
{
    /// <summary>Banks may ask for anything, but nothing may break the mixer's thread.</summary>
    const float Slowest = 0.01f;
    const float Fastest = 100;
    const float Loudest = 10;

    volatile float leftWanted;
    volatile float rightWanted;
    volatile float speed = 1;
    volatile Order order;
    volatile bool ended;
    volatile bool paused;
    volatile bool lingers;

    readonly Clip clip = clip.Begin();
    double position = from * clip.Rate;
    float left = -1;
    float right;
    float fade = text.FadeIn > 0 ? 0 : 1;

    enum Order
    {
        Play,
        Fade,
        Cut,
    }

    public bool Ended => ended;

    public bool Paused { set => paused = value; }

    /// <summary>While it does, it fades no further.</summary>
    public bool Lingers { set => lingers = value; }

    public void Set(float left, float right, float speed)
    {
        leftWanted = Within(left, 0, Loudest);
        rightWanted = Within(right, 0, Loudest);
        this.speed = Within(speed, Slowest, Fastest);
    }

    public void Stop(StopMode mode) => order = mode == StopMode.AllowFadeout && text.FadeOut > 0 ? Order.Fade : Order.Cut;

    /// <summary>Ends it without being heard.</summary>
    public void Refuse() => ended = true;

    /// <summary>Adds its next moment to the frames of left and right; its volume changes in a slope, never in a step.</summary>
    public void AddTo(Span<float> output)
    {
        // Only once it has faded, or one would hear it break off.
        bool silent = paused && order == Order.Play;
        if (silent && left == 0 && right == 0)
            return;
        int frames = output.Length / 2;
        float seconds = (float)frames / Mixer.Rate;
        fade = order switch
        {
            Order.Cut => 0,
            Order.Fade when lingers => fade,
            Order.Fade => Math.Max(fade - seconds / text.FadeOut, 0),
            _ => fade < 1 ? Math.Min(fade + seconds / text.FadeIn, 1) : 1,
        };
        var (leftEnd, rightEnd) = silent ? (0, 0) : (leftWanted * fade, rightWanted * fade);
        if (left < 0)
            (left, right) = (leftEnd, rightEnd);
        Play(output, (leftEnd - left) / frames, (rightEnd - right) / frames);
        (left, right) = (leftEnd, rightEnd);
        if (fade <= 0)
            ended = true;
    }

    /// <returns>The least for what is no number.</returns>
    static float Within(float value, float least, float most) => value >= least ? Math.Min(value, most) : least;

    void Play(Span<float> output, float leftSlope, float rightSlope)
    {
        const float Unit = 1f / short.MaxValue;
        short[] samples = clip.Samples;
        int length = clip.Frames;
        int channels = clip.Channels;
        int held = samples.Length / channels;
        double step = (double)speed * clip.Rate / Mixer.Rate;
        var (leftNow, rightNow) = (left * Unit, right * Unit);
        for (int i = 0; i + 1 < output.Length; i += 2)
        {
            while (position >= length)
            {
                if (!clip.GoOn(text.Loop))
                {
                    ended = true;
                    return;
                }
                position -= length;
            }
            int at = (int)position;
            float part = (float)(position - at);
            int next = at + 1 < held ? at + 1 : text.Loop ? 0 : at;
            var (from, to) = (at * channels, next * channels);
            output[i] += leftNow * float.Lerp(samples[from], samples[to], part);
            output[i + 1] += rightNow * float.Lerp(samples[from + channels - 1], samples[to + channels - 1], part);
            leftNow += leftSlope * Unit;
            rightNow += rightSlope * Unit;
            position += step;
        }
    }
}
