namespace Engine.Ui;

/// <summary>
/// Calls back after a while, again and again, or each frame. Counts real time: pausing the game doesn't stop it.
/// </summary>
[ForScripts]
public static class Timers
{
    static readonly Dictionary<Action<object?>, Timer> timers = [];
    static readonly List<Timer> running = [];
    static readonly List<Timer> settling = [];

    /// <summary>Called right after the timers of each frame.</summary>
    public static event Action? Updated;

    public static int Count => timers.Count;

    /// <summary>A callback that has a timer already gets these values instead.</summary>
    /// <param name="repeat">How often it is called; 0 means until it is removed.</param>
    public static void Add(float interval, int repeat, Action<object?> callback, object? argument = null)
    {
        Remove(callback);
        timers[callback] = new Timer(callback, interval, repeat, argument);
    }

    public static void AddUpdate(Action<object?> callback, object? argument = null) => Add(0, 0, callback, argument);

    /// <summary>Calls once, before windows are drawn again.</summary>
    public static void CallLater(Action<object?> callback, object? argument = null) => Add(0, 1, callback, argument);

    public static bool Exists(Action<object?> callback) => timers.ContainsKey(callback);

    public static void Remove(Action<object?> callback)
    {
        if (timers.Remove(callback, out var timer))
            timer.Removed = true;
    }

    internal static void Update(float passed)
    {
        running.Clear();
        foreach (var timer in timers.Values)
            running.Add(timer);
        for (int i = 0; i < running.Count; i++)
            Advance(running[i], passed);
        Updated?.Invoke();
    }

    /// <summary>Calls what was put off, and what that puts off itself: lists don't show their new rows before these have places.</summary>
    internal static void Settle()
    {
        // One that puts itself off again and again has to wait for the next frame.
        const int MostRounds = 8;
        if (settling.Count > 0)
            return;
        for (int round = 0; round < MostRounds; round++)
        {
            foreach (var timer in timers.Values)
            {
                if (timer is { Interval: 0, Left: 1 })
                    settling.Add(timer);
            }
            if (settling.Count == 0)
                return;
            for (int i = 0; i < settling.Count; i++)
                Advance(settling[i], 0);
            settling.Clear();
        }
    }

    static void Advance(Timer timer, float passed)
    {
        timer.Elapsed += passed;
        if (timer.Removed || timer.Elapsed < timer.Interval)
            return;

        // After a long frame it is called once, not for each interval missed.
        timer.Elapsed = timer.Interval > 0 ? timer.Elapsed % timer.Interval : 0;
        if (timer.Left > 0 && --timer.Left == 0)
            Remove(timer.Callback);
        try
        {
            timer.Callback(timer.Argument);
        }
        catch (Exception e)
        {
            Log.Error("A timer's callback", e);
        }
    }

    sealed class Timer(Action<object?> callback, float interval, int repeat, object? argument)
    {
        public readonly Action<object?> Callback = callback;
        public readonly float Interval = interval;
        public readonly object? Argument = argument;
        public float Elapsed;
        public int Left = repeat;
        public bool Removed;
    }
}
