using System.Diagnostics;
using Engine;

namespace Game;

/// <summary>
/// A clock that advances by the same time in each frame, however long the frame really takes. Loading is always finished within a
/// frame. That way, a replay needs as many frames as the recording.
/// </summary>
public sealed class FrameClock : TimeSource
{
    /// <summary>
    /// After a long frame, shorter ones catch up at most this many seconds. If they caught up more, the game would run too fast for a
    /// while, and requests to servers would time out.
    /// </summary>
    const double MaxCatchUp = 0.1;

    readonly long start = Stopwatch.GetTimestamp();
    readonly List<Task> loading = [];
    readonly DateTime utcStart;
    readonly bool hurried;
    double seconds;

    /// <summary>The delay that isn't caught up, in seconds.</summary>
    double lost;

    /// <param name="hurried">Whether frames follow each other as fast as possible, for replays without a window.</param>
    public FrameClock(DateTime utcStart, bool hurried = false)
    {
        (this.utcStart, this.hurried) = (utcStart, hurried);
        MainThread.TaskStarted = loading.Add;
    }

    public override double Seconds => Volatile.Read(ref seconds);

    public override DateTime UtcNow => utcStart.AddSeconds(Seconds);

    /// <summary>Waits until the task is done, because the number of frames must not depend on the computer's speed.</summary>
    public override void Await(Task task, double milliseconds) => Task.WaitAny(task);

    public override void Wait(double seconds)
    {
        // WaitAny doesn't throw. Exceptions reach the code that needs the result.
        foreach (var task in loading)
            Task.WaitAny(task);
        loading.Clear();
        Volatile.Write(ref this.seconds, this.seconds + seconds);
        double late = Stopwatch.GetElapsedTime(start).TotalSeconds - this.seconds;
        lost = Math.Max(lost, late - MaxCatchUp);
        double early = lost - late;
        if (early > 0 && !hurried)
            Thread.Sleep((int)(early * 1000));
    }
}
