namespace Engine.Ui;

/// <summary>
/// Calls callbacks after an interval, repeatedly, or in each frame. Timers use real time, so they also run while the game is
/// paused.
/// </summary>
[ForScripts]
public static class Timers
{
    static readonly Dictionary<Action<object?>, Timer> timers = [];
    static readonly List<Timer> running = [];
    static readonly List<Timer> pending = [];

    /// <summary>Raised in each frame after the timers.</summary>
    public static event Action? Updated;

    public static int Count => timers.Count;

    /// <summary>Adds a timer. If the callback already has one, it is replaced.</summary>
    /// <param name="repeat">The number of calls, or 0 for endless repetition.</param>
    public static void Add(float interval, int repeat, Action<object?> callback, object? argument = null)
    {
        Remove(callback);
        timers[callback] = new Timer(callback, interval, repeat, argument);
    }

    public static void AddUpdate(Action<object?> callback, object? argument = null) => Add(interval: 0, repeat: 0, callback, argument);

    /// <summary>Calls the callback once, before the UI is drawn again.</summary>
    public static void CallLater(Action<object?> callback, object? argument = null) => Add(interval: 0, repeat: 1, callback, argument);

    public static bool Exists(Action<object?> callback) => timers.ContainsKey(callback);

    public static void Remove(Action<object?> callback)
    {
        if (timers.Remove(callback, out var timer))
            timer.Removed = true;
    }

    internal static void Update(float deltaTime)
    {
        running.Clear();
        foreach (var timer in timers.Values)
            running.Add(timer);
        for (int i = 0; i < running.Count; i++)
            Advance(running[i], deltaTime);
        Updated?.Invoke();
    }

    /// <summary>
    /// Runs the callbacks of <see cref="CallLater"/>, including those that they add. Otherwise, lists would be drawn before
    /// their new items are arranged.
    /// </summary>
    internal static void RunPending()
    {
        // Limits callbacks that add themselves again. They continue in the next frame.
        const int MaxRounds = 8;
        // A callback may draw the UI, which calls this method again.
        if (pending.Count > 0)
            return;
        for (int round = 0; round < MaxRounds; round++)
        {
            foreach (var timer in timers.Values)
            {
                if (timer is { Interval: 0, CallsLeft: 1 })
                    pending.Add(timer);
            }
            if (pending.Count == 0)
                return;
            for (int i = 0; i < pending.Count; i++)
                Advance(pending[i], deltaTime: 0);
            pending.Clear();
        }
    }

    static void Advance(Timer timer, float deltaTime)
    {
        timer.Elapsed += deltaTime;
        if (timer.Removed || timer.Elapsed < timer.Interval)
            return;

        // After a long frame, the callback is called only once instead of for each missed interval.
        timer.Elapsed = timer.Interval > 0 ? timer.Elapsed % timer.Interval : 0;
        if (timer.CallsLeft > 0 && --timer.CallsLeft == 0)
            Remove(timer.Callback);
        try
        {
            timer.Callback(timer.Argument);
        }
        catch (Exception e)
        {
            Log.Error("A timer's callback failed", e);
        }
    }

    sealed class Timer(Action<object?> callback, float interval, int repeat, object? argument)
    {
        public readonly Action<object?> Callback = callback;
        public readonly float Interval = interval;
        public readonly object? Argument = argument;
        public float Elapsed;
        public int CallsLeft = repeat;
        public bool Removed;
    }
}
