using System.Diagnostics;

namespace Engine;

/// <summary>Where the clock gets its time from: the machine, or a test.</summary>
public abstract class TimeSource
{
    /// <summary>Seconds since this source was made; never goes back.</summary>
    public abstract double Seconds { get; }

    public abstract DateTime UtcNow { get; }

    public virtual TimeZoneInfo Zone => TimeZoneInfo.Local;

    /// <summary>Lets the rest of a frame pass.</summary>
    public abstract void Wait(double seconds);

    /// <summary>Holds the frame until a task has ended, but for so long at most.</summary>
    public virtual void Await(Task task, double milliseconds)
    {
        if (milliseconds >= 1)
            task.Wait((int)milliseconds);
    }
}

/// <summary>The machine's own time.</summary>
public sealed class SystemTime : TimeSource
{
    readonly long start = Stopwatch.GetTimestamp();

    public override double Seconds => Stopwatch.GetElapsedTime(start).TotalSeconds;

    public override DateTime UtcNow => DateTime.UtcNow;

    public override void Wait(double seconds) => Thread.Sleep((int)(seconds * 1000));
}

/// <summary>Time that stands still until somebody moves it, as the frame loop does by a frame.</summary>
public sealed class ManualTime(DateTime utcStart, TimeZoneInfo? zone = null) : TimeSource
{
    double seconds;

    public override double Seconds => seconds;

    public override DateTime UtcNow => utcStart.AddSeconds(seconds);

    public override TimeZoneInfo Zone { get; } = zone ?? TimeZoneInfo.Utc;

    public void Advance(double by) => seconds += by;

    public override void Wait(double seconds) => Advance(seconds);
}
