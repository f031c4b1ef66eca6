/*
 * Drives DefaultTimer with a clock that moves only when a test advances it, and compares which
 * functions each OnUpdate calls and in which order. The timer functions append to one static list.
 * Either test can run first, because DelayedCalls_AreOnTime clears the list before each step and
 * leaves it empty.
 */
using Engine;

namespace Game.Tests;

public sealed class DefaultTimerTests
{
    static readonly List<string> calls = [];

    [Fact]
    public void DelayedCalls_AreOnTime() => FreshClient.Run(static () =>
    {
        var time = new ManualTime(DateTime.UnixEpoch);
        Clock.Source = time;
        var timer = new DefaultTimer();
        var target = new DefaultTimerTests();
        timer.Invoke(() => calls.Add("soon"), 0);
        timer.Invoke(target, nameof(Record), 2, ["later"]);
        // Called at 0, 1 and 2 seconds, but no longer at 3, when the duration is over.
        timer.InvokeRepeating(() => calls.Add("thrice"), duration: 3, interval: 1);

        // A duration that is shorter than the interval means forever.
        timer.InvokeRepeating(target, nameof(Record), duration: 0.5f, interval: 1, ["ever"]);
        // Due at 4.5 seconds, but updates come at whole seconds, so the one at 5 calls it.
        timer.InvokeApplicationPause(target, nameof(Record), dueTime: 4.5f, ["at"]);
        // The target has no such method; this must neither throw nor disturb the other timers.
        timer.Invoke(target, "Missing", 0);
        Assert.Equal("soon thrice ever", CallsAfter(seconds: 0));
        Assert.Equal("thrice ever", CallsAfter(seconds: 1));
        Assert.Equal("later thrice ever", CallsAfter(seconds: 1));
        Assert.Equal("ever", CallsAfter(seconds: 1));
        Assert.Equal("ever", CallsAfter(seconds: 1));
        Assert.Equal("ever at", CallsAfter(seconds: 1));

        // With null as the name, any timer of the target matches; the endless one is still
        // running.
        Assert.NotNull(timer.FindInvoke(target, null));
        timer.CancelInvoke(target);
        Assert.Null(timer.FindInvoke(target, nameof(Record)));
        Assert.Equal("", CallsAfter(seconds: 1));

        string CallsAfter(float seconds)
        {
            calls.Clear();
            time.Advance(seconds);
            timer.OnUpdate();
            return string.Join(' ', calls);
        }
    });

    /// <summary>A function that adds a timer must not make the update endless, or cause functions to be skipped or called twice.</summary>
    [Fact]
    public void TimerFunction_CanChangeTheTimers() => FreshClient.Run(static () =>
    {
        Clock.Source = new ManualTime(DateTime.UnixEpoch);
        var timer = new DefaultTimer();
        timer.Invoke(() => timer.Invoke(() => calls.Add("new"), 0), 0);
        timer.Invoke(() => calls.Add("next"), 0);
        timer.OnUpdate();
        // "next" was due as well, yet it waits for a later update, since the timers changed during
        // this one.
        Assert.Empty(calls);
        timer.OnUpdate();
        timer.OnUpdate();
        Assert.Equal(["next", "new"], calls);
    });

    void Record(string call) => calls.Add(call);
}
