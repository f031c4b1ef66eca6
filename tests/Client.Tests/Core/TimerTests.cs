/*
 * Checks the owner-based XTimerManager and the separate Timer class on a clock that moves only
 * when a test advances it. Frame plays one step of the game loop, and callbacks write to a list
 * whose order is compared. The manager is a shared instance, so Dispose clears this test's timers
 * and restores the system clock.
 */
using Engine;

namespace Game.Tests;

public sealed class TimerTests : IDisposable
{
    readonly ManualTime time = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));
    readonly XTimerManager timers = XTimerManager.Instance;
    readonly Timer host = new(); // Its callbacks have no owner.
    readonly List<string> calls = [];

    public TimerTests()
    {
        Clock.Source = time;
        host.Update();
    }

    public void Dispose()
    {
        timers.Clear(this);
        timers.Update();
        Clock.Source = new SystemTime();
    }

    [Fact]
    public void LateTimers_CatchUpOnlyIfTheyHaveAnOwner()
    {
        // These timers repeat without a limit.
        timers.AddTimer(this, () => calls.Add("owner"), 0.1f, times: 0);
        host.CallLater(() => calls.Add("host"), 0.1f, count: 0);
        // This frame spans three intervals, but each timer fires once. The owner's timer makes up
        // its two missed runs in the next two frames, one per frame, while the host's timer skips
        // them.
        Frame(0.3);
        Assert.Equal(["owner", "host"], calls);
        Frame(0.01);
        Frame(0.01);
        Frame(0.01);
        Assert.Equal(["owner", "host", "owner", "owner"], calls);
    }

    [Fact]
    public void ClearedOwner_LosesAllItsTimers()
    {
        object other = new();
        timers.AddTimer(this, () => calls.Add("once"), 0.05f);
        timers.AddTimer(this, () => calls.Add("again"), 0.05f, times: 0);
        timers.AddTimer(other, () => calls.Add("other"), 0.05f, times: 2);
        Frame(0.049);
        Assert.Empty(calls);
        timers.Clear(this);
        for (int i = 0; i < 4; i++)
            Frame(0.05);
        // Four intervals pass, but times: 2 ends the other owner's timer after two calls.
        Assert.Equal(["other", "other"], calls);
    }

    [Fact]
    public void TimerCallbacks_CanAddAndRemoveTimers()
    {
        void First(object owner)
        {
            calls.Add("first");
            timers.RemoveUpdate(this, First);
            timers.AddUpdate("new owner", owner => calls.Add((string)owner));
        }
        timers.AddUpdate(this, First);
        timers.AddUpdate(this, _ => calls.Add("second"));
        timers.AddTimer(this, () => timers.AddTimer(this, () => calls.Add("nested"), waitTime: 0), waitTime: 0);
        Frame(0.01);
        // An update callback added during a frame waits for the next one, whereas a timer without
        // delay, added by another timer, still runs in the same frame.
        Assert.Equal(["first", "second", "nested"], calls);
        calls.Clear();
        Frame(0.01);
        Assert.Equal(["second", "new owner"], calls);
    }

    void Frame(double seconds)
    {
        // Time has to move before the updates, which would otherwise see the previous frame. The
        // manager runs ahead of the host, and the expected order of calls relies on that.
        time.Advance(seconds);
        Clock.NextFrame();
        timers.Update();
        host.Update();
    }
}
