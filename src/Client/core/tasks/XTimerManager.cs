using Engine;

namespace Game;

/// <summary>
/// Timers and per-frame callbacks, grouped by owner, so that a single call removes them all. They use real time. A repeating timer that
/// has missed calls makes up for one of them per frame.
/// </summary>
[ForScripts]
public sealed class XTimerManager
{
    readonly Dictionary<object, List<TimerInfo>> timersByOwner = [];
    readonly Dictionary<object, Action<object>> updateCall = [];

    /// <summary>A copy for iterating, because callbacks may add and remove owners.</summary>
    readonly List<object> owners = [];

    XTimerManager() { }

    public static XTimerManager Instance => Singletons.Get<XTimerManager>();

    /// <summary>Milliseconds since 1970 UTC. Changes of the system clock don't affect it.</summary>
    public long NowUtc => (Clock.SteadyUtcNow - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerMillisecond;

    /// <summary>Seconds since 1970 UTC.</summary>
    public long NowScends => (Clock.SteadyUtcNow - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerSecond;

    /// <param name="waitTime">In seconds.</param>
    public void AddTimer(object obj, Action? call, float waitTime) =>
        Add(obj, new TimerInfo { Call = call, StartTime = NowUtc, WaitTime = (int)(waitTime * 1000) });

    /// <param name="gapTime">The interval in seconds.</param>
    /// <param name="times">The number of calls. Unlimited if 0.</param>
    public void AddTimer(object obj, Action? call, float gapTime, int times) => Add(obj,
        new TimerInfo { Call = call, StartTime = NowUtc, WaitTime = (int)(gapTime * 1000), Repeats = true, MaxTimes = times });

    /// <summary>Stops the owner's first timer with that callback.</summary>
    public void Remove(object obj, Action call)
    {
        if (timersByOwner.TryGetValue(obj, out var timers) && timers.Find(timer => call.Equals(timer.Call)) is { } found)
            found.IsStop = true;
    }

    public void Clear(object obj)
    {
        if (!timersByOwner.TryGetValue(obj, out var timers))
            return;
        foreach (var timer in timers)
            timer.IsStop = true;
    }

    public void AddUpdate(object obj, Action<object> call) => updateCall[obj] = updateCall.GetValueOrDefault(obj) + call;

    public void RemoveUpdate(object obj, Action<object> call)
    {
        if (!updateCall.TryGetValue(obj, out var calls))
            return;
        if (calls - call is { } remaining)
            updateCall[obj] = remaining;
        else
            updateCall.Remove(obj);
    }

    /// <summary>Called once per frame by the game.</summary>
    public void Update()
    {
        owners.Clear();
        owners.AddRange(updateCall.Keys);
        foreach (object owner in owners)
        {
            if (updateCall.TryGetValue(owner, out var calls))
                Call(calls, owner);
        }

        long now = NowUtc;
        owners.Clear();
        owners.AddRange(timersByOwner.Keys);
        foreach (object owner in owners)
            Fire(owner, timersByOwner[owner], now);
    }

    /// <summary>A failing callback must not affect the others.</summary>
    static void Call(Action<object> calls, object owner)
    {
        foreach (var call in Delegate.EnumerateInvocationList(calls))
        {
            try
            {
                call(owner);
            }
            catch (Exception e)
            {
                Log.Error($"A per-frame callback of {owner} has failed", e);
            }
        }
    }

    void Add(object owner, TimerInfo timer)
    {
        if (!timersByOwner.TryGetValue(owner, out var timers))
            timersByOwner[owner] = timers = [];
        timers.Add(timer);
    }

    void Fire(object owner, List<TimerInfo> timers, long now)
    {
        // This includes timers that callbacks add to the same owner.
        for (int i = 0; i < timers.Count; i++)
        {
            try
            {
                timers[i].Fire(now);
            }
            catch (Exception e)
            {
                Log.Error($"A timer of {owner} has failed", e);
            }
        }
        timers.RemoveAll(static timer => timer.IsStop);
        if (timers.Count == 0)
            timersByOwner.Remove(owner);
    }

    sealed class TimerInfo
    {
        int timesRun;

        public Action? Call { get; init; }

        public long StartTime { get; set; }

        public long WaitTime { get; init; }

        public bool Repeats { get; init; }

        public int MaxTimes { get; init; }

        public bool IsStop { get; set; }

        public void Fire(long now)
        {
            if (IsStop || now - StartTime < WaitTime)
                return;
            // Update this before the call. Otherwise, a failing callback would be called again each frame.
            if (Repeats)
            {
                IsStop = ++timesRun >= MaxTimes && MaxTimes != 0;
                StartTime += WaitTime;
            }
            else
            {
                IsStop = true;
            }
            Call?.Invoke();
        }
    }
}
