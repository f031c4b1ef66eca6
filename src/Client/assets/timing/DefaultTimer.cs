/*
 * Runs delayed and repeated calls from one list of timers, which OnUpdate walks. The Invoke and
 * InvokeRepeating overloads reduce their arguments to an interval, a delay and a tick limit and
 * pass them to AddTimer, which takes a TimerInfo from the pool. Timers that finish or are
 * cancelled go back to the pool. Nothing is called unless OnUpdate runs regularly.
 */
using System.Reflection;
using Engine;

namespace Game;

/// <summary>Calls functions after a delay or repeatedly. In each update, every timer calls its function at most once.</summary>
public class DefaultTimer : ITimer
{
    const int PoolStep = 50;

    readonly IPool<TimerInfo> timerInfoPool = new StackPool<TimerInfo>(0);
    readonly List<TimerInfo> timerList = [];
    /// <summary>
    /// Set by AddTimer and Cancel and cleared when OnUpdate starts, so within its loop the flag
    /// tells whether a called function changed the list.
    /// </summary>
    bool mbTimerListChanged;

    public static DefaultTimer Instance => Singletons.Get<DefaultTimer>();

    public virtual void CancelInvoke(object target) => CancelInvoke(target, null);

    /// <summary>
    /// Delegates are equal if their target and method are, so a new delegate for the same method
    /// finds the timer too.
    /// </summary>
    public virtual void CancelInvoke(Action action) => Cancel(timer => action.Equals(timer.CurrentAction));

    public virtual void CancelInvoke(object target, string? functionName) =>
        Cancel(timer => IsFor(timer, target, functionName));

    public virtual void EnlargePool() => timerInfoPool.Enlarge(PoolStep);

    public virtual TimerInfo? FindInvoke(object target, string? functionName) =>
        timerList.Find(timer => IsFor(timer, target, functionName));

    public virtual void Invoke(Action? action, float delay)
    {
        if (action != null)
            AddTimer(
                interval: 0, delay, target: null, functionName: null, maxTickCount: 1, param: null, action);
    }

    public virtual void Invoke(object? target, string functionName, float delay) => Invoke(target, functionName, delay, null);

    public virtual void Invoke(object? target, string functionName, float delay, object[]? param)
    {
        if (target != null && functionName != "")
            AddTimer(interval: 0, delay, target, functionName, maxTickCount: 1, param, action: null);
    }

    /// <summary>
    /// Turns a point in time into a delay: due at 100 with the clock at 40 means 60 seconds. A time
    /// in the past gives a negative delay, so the call is due at the next update.
    /// </summary>
    public virtual void InvokeApplicationPause(object? target, string functionName, float dueTime, object[]? param) =>
        Invoke(target, functionName, dueTime - (float)Clock.RealTime, param);

    public virtual void InvokeRepeating(Action? action, float duration, float interval) =>
        InvokeRepeating(action, duration, interval, 0);

    public virtual void InvokeRepeating(object? target, string functionName, float duration, float interval) =>
        InvokeRepeating(target, functionName, duration, interval, null, 0);

    public virtual void InvokeRepeating(Action? action, float duration, float interval, float delay)
    {
        if (action != null)
            AddTimer(
                interval, delay, target: null, functionName: null, Ticks(duration, interval), param: null, action);
    }

    public virtual void InvokeRepeating(object? target, string functionName, float duration, float interval, object[]? param) =>
        InvokeRepeating(target, functionName, duration, interval, param, 0);

    public virtual void InvokeRepeating(
        object? target, string functionName, float duration, float interval, object[]? param, float delay)
    {
        if (target != null && functionName != "")
            AddTimer(interval, delay, target, functionName, Ticks(duration, interval), param, action: null);
    }

    /// <summary>Does nothing if the target has no method with that name.</summary>
    public void AddTimer(
        float interval, float delay, object? target, string? functionName, long maxTickCount, object[]? param, Action? action)
    {
        MethodInfo? function = null;
        if (!string.IsNullOrEmpty(functionName))
        {
            const BindingFlags all = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
            // Finds private methods as well, but not static ones or private ones of a base class.
            // The name must not be overloaded, or GetMethod throws. A name also needs a target
            // that isn't null.
            function = target!.GetType().GetMethod(functionName, all);
            if (function == null)
                return;
        }
        var timer = timerInfoPool.Fetch();
        timer.ReInit(interval, target, functionName, function, maxTickCount, param, action);
        timer.LastTickTime = (float)Clock.RealTime + delay;
        timerList.Add(timer);
        mbTimerListChanged = true;
    }

    /// <summary>
    /// Only stores the timer. It must leave timerList as well, or Fetch could hand out a timer that
    /// OnUpdate still runs.
    /// </summary>
    public void RecycleTimer(TimerInfo timer) => timerInfoPool.Store(timer);

    public virtual void OnUpdate()
    {
        float now = (float)Clock.RealTime;
        mbTimerListChanged = false;
        for (int i = 0; i < timerList.Count; i++)
        {
            var timer = timerList[i];
            // Due times are counted from the first one, so late updates don't add up: with
            // LastTickTime 10 and interval 5, tick counts 0, 1 and 2 are due at 10, 15 and 20. A
            // timer that fell behind catches up by one call per update.
            if (now < timer.LastTickTime + timer.Interval * timer.NowTickCount)
                continue;

            // Count the call first. If the function adds or cancels timers, this update ends, and the next one must not repeat the call.
            timer.NowTickCount++;
            // A limit below 1 means that the timer runs until it is cancelled.
            bool last = timer.MaxTickCount >= 1 && timer.NowTickCount >= timer.MaxTickCount;
            // Copied before the call because recycling resets the timer, and the called function
            // may then get the same object for a new one.
            var (action, target, function, param) = (timer.CurrentAction, timer.ClassObject, timer.Function, timer.Param);
            if (last)
            {
                // The next timer moves into this place, so the index steps back. As the timer is
                // gone before its last call, a function that cancels itself can't store it twice.
                timerList.RemoveAt(i--);
                RecycleTimer(timer);
            }
            if (action != null)
                action();
            else
                function?.Invoke(target, param);
            // The index may no longer fit the list. Timers that weren't reached keep their tick
            // counts and stay due for the next update.
            if (mbTimerListChanged)
                return;
        }
    }

    /// <summary>
    /// Rounds down: 10 seconds at an interval of 3 give 3 calls, while 2 seconds at 5 give 0, which
    /// OnUpdate takes as no limit.
    /// </summary>
    static int Ticks(float duration, float interval) => (int)(duration / interval);

    static bool IsFor(TimerInfo timer, object target, string? functionName) =>
        timer.ClassObject == target && (functionName == null || timer.StrFunctionName == functionName);

    void Cancel(Predicate<TimerInfo> chosen)
    {
        for (int i = 0; i < timerList.Count; i++)
        {
            if (!chosen(timerList[i]))
                continue;
            RecycleTimer(timerList[i]);
            timerList.RemoveAt(i--);
            mbTimerListChanged = true;
        }
    }
}
