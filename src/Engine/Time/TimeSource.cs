using System.Diagnostics;

namespace Engine;

/// <summary>The source of time for the clock.</summary>
public abstract class TimeSource
{
    /// <summary>The time since this source was created, in seconds. Never decreases.</summary>
    public abstract double Seconds { get; }

    public abstract DateTime UtcNow { get; }

    public virtual TimeZoneInfo Zone => TimeZoneInfo.Local;

    /// <summary>Waits between two frames.</summary>
    public abstract void Wait(double seconds);

    /// <summary>Waits for a task, up to the given time.</summary>
    public virtual void Await(Task task, double milliseconds)
    {
        if (milliseconds >= 1)
            task.Wait((int)milliseconds);
    }
}

/// <summary>The system's time.</summary>
public sealed class SystemTime : TimeSource
{
    readonly long start = Stopwatch.GetTimestamp();

    public override double Seconds => Stopwatch.GetElapsedTime(start).TotalSeconds;

    public override DateTime UtcNow => DateTime.UtcNow;

    public override void Wait(double seconds) => Thread.Sleep((int)(seconds * 1000));
}

/// <summary>A clock for tests, which only advances when the test or the frame loop advances it.</summary>
public sealed class ManualTime(DateTime utcStart, TimeZoneInfo? zone = null) : TimeSource
{
    double seconds;

    public override double Seconds => seconds;

    public override DateTime UtcNow => utcStart.AddSeconds(seconds);

    public override TimeZoneInfo Zone { get; } = zone ?? TimeZoneInfo.Utc;

    public void Advance(double by) => seconds += by;

    public override void Wait(double seconds) => Advance(seconds);
}
