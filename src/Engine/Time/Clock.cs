namespace Engine;

/// <summary>
/// The clock of the program. All code uses it instead of the system's clock, so that tests can control the time.
/// </summary>
[ForScripts]
public static class Clock
{
    /// <summary>Longer frames, for example after a breakpoint or standby, count as this much game time.</summary>
    const double MaxFrameTime = 1.0 / 3;

    static TimeSource source = new SystemTime();
    static double frameStart;
    static DateTime utcStart = source.UtcNow;

    /// <summary>Replaced by tests. This resets all times to zero.</summary>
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

    /// <summary>The game time at the start of the frame, in seconds. Affected by <see cref="Scale"/>.</summary>
    public static double GameTime { get; private set; }

    /// <summary>The game time since the previous frame, in seconds.</summary>
    public static float FrameTime { get; private set; }

    /// <summary>The time since the start in seconds, without <see cref="Scale"/>. Doesn't change during a frame.</summary>
    public static double UnscaledTime { get; private set; }

    public static float UnscaledFrameTime { get; private set; }

    /// <summary>The speed of the game time. 0 pauses it.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>The number of the current frame, starting with 1.</summary>
    public static int Frame { get; private set; }

    /// <summary>The time since the start of the program in seconds. It also advances during a frame.</summary>
    public static double RealTime => source.Seconds;

    public static DateTime UtcNow => source.UtcNow;

    public static DateTime Now => TimeZoneInfo.ConvertTimeFromUtc(source.UtcNow, source.Zone);

    public static TimeZoneInfo Zone => source.Zone;

    /// <summary>
    /// UTC at the start of the program plus the time since then. Not affected by changes of the system clock.
    /// </summary>
    public static DateTime SteadyUtcNow => utcStart.AddSeconds(source.Seconds);

    /// <summary>The same as <see cref="SteadyUtcNow"/>, but in local time.</summary>
    public static DateTime SteadyNow => TimeZoneInfo.ConvertTimeFromUtc(SteadyUtcNow, source.Zone);

    /// <summary>Called once per frame.</summary>
    public static void NextFrame()
    {
        double now = source.Seconds;
        double elapsed = now - frameStart;
        frameStart = now;
        Frame++;
        UnscaledFrameTime = (float)elapsed;
        UnscaledTime += elapsed;
        double game = Math.Min(elapsed, MaxFrameTime) * Scale;
        FrameTime = (float)game;
        GameTime += game;
    }
}
