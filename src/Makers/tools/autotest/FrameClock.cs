using System.Diagnostics;
using Engine;

namespace Game;

/// <summary>
/// A clock that advances by the same time in each frame, however long the frame really takes. Loading is always finished within a
/// frame. That way, a replay needs as many frames as the recording.
/// </summary>
/// <param name="hurried">Whether frames follow each other as fast as possible, for replays without a window.</param>
public sealed class FrameClock(DateTime utcStart, bool hurried = false) : ManualTime(utcStart, TimeZoneInfo.Local)
{
    /// <summary>
    /// After a long frame, shorter ones catch up at most this many seconds. If they caught up more, the game would run too fast for a
    /// while, and requests to servers would time out.
    /// </summary>
    const double MaxCatchUp = 0.1;

    readonly long start = Stopwatch.GetTimestamp();

    /// <summary>The delay that isn't caught up, in seconds.</summary>
    double lost;

    /// <summary>Waits until the task is done, because the number of frames must not depend on the computer's speed.</summary>
    public override void Await(Task task, double milliseconds) => Task.WaitAny(task);

    public override void Wait(double seconds)
    {
        base.Wait(seconds);
        double late = Stopwatch.GetElapsedTime(start).TotalSeconds - Seconds;
        lost = Math.Max(lost, late - MaxCatchUp);
        double early = lost - late;
        if (early > 0 && !hurried)
            Thread.Sleep((int)(early * 1000));
    }
}
