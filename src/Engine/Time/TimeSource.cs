using System.Diagnostics;
using System.Runtime.InteropServices;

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

    /// <summary>Called on the main thread with each background task whose result the game needs.</summary>
    public virtual void OnTaskStarted(Task task) { }
}

/// <summary>The system's time. It continues while the computer is in standby.</summary>
public sealed unsafe class SystemTime : TimeSource
{
    readonly double start = GetSeconds();

    public override double Seconds => GetSeconds() - start;

    public override DateTime UtcNow => DateTime.UtcNow;

    public override void Wait(double seconds) => Thread.Sleep((int)(seconds * 1000));

    [DllImport("libc"), SuppressGCTransition]
    static extern int clock_gettime(int clock, long* time);

    static double GetSeconds()
    {
        // On Linux, .NET's own timer stops during standby, so the game's time would lag behind that of the servers.
        const int includingStandby = 7;
        if (!OperatingSystem.IsLinux())
            return Stopwatch.GetElapsedTime(0).TotalSeconds;
        long* time = stackalloc long[2];
        _ = clock_gettime(includingStandby, time);
        return time[0] + time[1] / 1e9;
    }
}

/// <summary>
/// A clock that only advances when a test or the frame loop advances it. Everything that is loading is finished first. Otherwise, the
/// game could give up on it, because this time can pass much faster than real time.
/// </summary>
public class ManualTime(DateTime utcStart, TimeZoneInfo? zone = null) : TimeSource
{
    readonly List<Task> loading = [];
    double seconds;

    public override double Seconds => Volatile.Read(ref seconds);

    public override DateTime UtcNow => utcStart.AddSeconds(Seconds);

    public override TimeZoneInfo Zone { get; } = zone ?? TimeZoneInfo.Utc;

    public void Advance(double by)
    {
        if (by > 0)
            AwaitLoading();
        Volatile.Write(ref seconds, seconds + by);
    }

    public override void Wait(double seconds) => Advance(seconds);

    public override void OnTaskStarted(Task task) => loading.Add(task);

    void AwaitLoading()
    {
        // WaitAny doesn't throw. Exceptions reach the code that needs the result.
        foreach (var task in loading)
            Task.WaitAny(task);
        loading.Clear();
    }
}
