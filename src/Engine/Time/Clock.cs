namespace Engine;

/// <summary>The one clock of the program. Nothing else reads the system's time, so that tests can drive everything.</summary>
[ForScripts]
public static class Clock
{
    /// <summary>A longer pause (a stopped debugger, a slept laptop) counts as this much game time.</summary>
    const double LongestFrame = 1.0 / 3;

    static TimeSource source = new SystemTime();
    static double frameStart;
    static DateTime utcStart = source.UtcNow;

    /// <summary>Replaced by tests; a new source starts all times from nought.</summary>
    public static TimeSource Source
    {
        get => source;
        set
        {
            source = value;
            frameStart = value.Seconds;
            utcStart = value.UtcNow.AddSeconds(-frameStart);
            (GameTime, UnscaledTime, Scale, Frame) = (0, 0, 1, 0);
            (FrameTime, UnscaledFrameTime) = (0, 0);
        }
    }

    /// <summary>Seconds of game time at the start of this frame; runs at <see cref="Scale"/>.</summary>
    public static double GameTime { get; private set; }

    /// <summary>Seconds of game time between the last two frames.</summary>
    public static float FrameTime { get; private set; }

    public static double UnscaledTime { get; private set; }

    public static float UnscaledFrameTime { get; private set; }

    /// <summary>How fast game time runs; 0 stops it.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>Number of the current frame, from 1.</summary>
    public static int Frame { get; private set; }

    /// <summary>Seconds since the program started, now rather than at the start of the frame.</summary>
    public static double RealTime => source.Seconds;

    public static DateTime UtcNow => source.UtcNow;

    public static DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(source.UtcNow, source.Zone);

    public static TimeZoneInfo Zone => source.Zone;

    /// <summary>
    /// UTC as it was at the program's start plus the time since then: setting the machine's clock does not move it.
    /// </summary>
    public static DateTime SteadyUtcNow => utcStart.AddSeconds(source.Seconds);

    /// <summary>The same in local time.</summary>
    public static DateTime SteadyNow => TimeZoneInfo.ConvertTimeFromUtc(SteadyUtcNow, source.Zone);

    /// <summary>Called by the frame loop alone.</summary>
    public static void NextFrame()
    {
        double now = source.Seconds;
        double passed = now - frameStart;
        frameStart = now;
        Frame++;
        UnscaledFrameTime = (float)passed;
        UnscaledTime += passed;
        double game = Math.Min(passed, LongestFrame) * Scale;
        FrameTime = (float)game;
        GameTime += game;
    }
}
