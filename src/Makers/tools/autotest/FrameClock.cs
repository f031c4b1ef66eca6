using System.Diagnostics;
using Engine;

namespace Game;

/// <summary>
/// Time in which a frame is as long as it should be, however long the machine takes for it, and in which nothing loads: what
/// took so many frames in one run takes as many in the next.
/// </summary>
public sealed class FrameClock : TimeSource
{
    /// <summary>Frames that are late by more seconds don't make the next ones hurry: servers would seem to give no answer.</summary>
    const double MostCaughtUp = 0.1;

    readonly long start = Stopwatch.GetTimestamp();
    readonly List<Task> loading = [];
    readonly DateTime utcStart;
    readonly bool hurried;
    double seconds;

    /// <summary>So many seconds more than this clock shows have really passed, and are given up.</summary>
    double lost;

    /// <param name="hurried">Frames follow each other as fast as they can, for runs that nobody watches.</param>
    public FrameClock(DateTime utcStart, bool hurried = false)
    {
        (this.utcStart, this.hurried) = (utcStart, hurried);
        MainThread.Awaited = loading.Add;
    }

    public override double Seconds => Volatile.Read(ref seconds);

    public override DateTime UtcNow => utcStart.AddSeconds(Seconds);

    /// <summary>However long it takes: how much fits into a frame would be chance.</summary>
    public override void Await(Task task, double milliseconds) => Task.WaitAny(task);

    public override void Wait(double seconds)
    {
        // Whoever needs the result hears what went wrong.
        foreach (var task in loading)
            Task.WaitAny(task);
        loading.Clear();
        Volatile.Write(ref this.seconds, this.seconds + seconds);
        double late = Stopwatch.GetElapsedTime(start).TotalSeconds - this.seconds;
        lost = Math.Max(lost, late - MostCaughtUp);
        double early = lost - late;
        if (early > 0 && !hurried)
            Thread.Sleep((int)(early * 1000));
    }
}
