using Engine;
using Engine.Ui;

namespace Game;

/// <summary>The callback of a timer, with its window.</summary>
public delegate void LuaTimerCallback(GComponent owner, object? param);

/// <summary>Timers for scripts. They use real time, pause with the game, and end when their window is closed.</summary>
[ForScripts]
public sealed class LuaTimers
{
    /// <summary>How many seconds may be carried over to the next interval. After a longer frame, the extra time is dropped.</summary>
    const float MaxCarriedOver = 0.03f;

    readonly LuaCallbackDicUtil<LuaTimerCallback, Lua_Anymous_T> itemsInLua = new();

    /// <summary>New timers, which start after the next update.</summary>
    readonly LuaCallbackDicUtil<LuaTimerCallback, Lua_Anymous_T> toAddInLua = new();

    readonly List<(GComponent Owner, LuaTimerCallback Callback)> toRemoveInLua = [];
    readonly Action<GComponent, LuaTimerCallback, Lua_Anymous_T, float> advance;
    readonly Action<GComponent, LuaTimerCallback, Lua_Anymous_T, float> begin;

    LuaTimers() => (advance, begin) = (Advance, Begin);

    public static LuaTimers inst { get; } = new();

    /// <summary>The number of remaining calls of the current timer.</summary>
    public static int repeat { get; private set; }

    /// <summary>This and the next property are free for scripts to use.</summary>
    public static float time { get; set; }

    public static bool sDisable { get; set; }

    /// <summary>Adds a timer, or restarts it if the window already has one with this callback.</summary>
    /// <param name="interval">In seconds.</param>
    /// <param name="repeat">The number of calls. Unlimited if 0.</param>
    public void Add(GComponent owner, float interval, int repeat, LuaTimerCallback? callback, object? callbackParam = null)
    {
        if (callback == null)
            return;
        var timer = itemsInLua.GetOneCallback(owner, callback) ?? toAddInLua.AddOneCallback(owner, callback);
        timer.set(interval, repeat, callbackParam);
        timer.deleted = false;
    }

    public void Remove(GComponent owner, LuaTimerCallback callback)
    {
        toAddInLua.RemoveOneCallback(owner, callback);
        if (itemsInLua.GetOneCallback(owner, callback) is { } timer)
            timer.deleted = true;
    }

    public void RemoveAll(GComponent owner)
    {
        toAddInLua.ClearCallback(owner);
        itemsInLua.ClearCallback(owner);
    }

    /// <summary>Call this each frame.</summary>
    public void Update()
    {
        if (Stage.Paused)
            return;
        itemsInLua.Foreach(advance, Clock.UnscaledFrameTime);
        foreach (var (owner, callback) in toRemoveInLua)
        {
            if (itemsInLua.GetOneCallback(owner, callback) is { deleted: true })
                itemsInLua.RemoveOneCallback(owner, callback);
        }
        toRemoveInLua.Clear();
        toAddInLua.Foreach(begin, 0);
        toAddInLua.ClearCallback();
    }

    void Advance(GComponent owner, LuaTimerCallback callback, Lua_Anymous_T timer, float dt)
    {
        if (!IsRunning(owner, callback, timer))
            return;
        if (timer.deleted)
        {
            toRemoveInLua.Add((owner, callback));
            return;
        }
        timer.elapsed += dt;
        if (timer.elapsed < timer.interval)
            return;
        timer.elapsed -= timer.interval;
        if (timer.elapsed is < 0 or > MaxCarriedOver)
            timer.elapsed = 0;
        if (timer.repeat > 0 && --timer.repeat == 0)
            End(owner, callback, timer);
        Call(owner, callback, timer);
    }

    void Call(GComponent owner, LuaTimerCallback callback, Lua_Anymous_T timer)
    {
        var (interval, remaining) = (timer.interval, timer.repeat);
        repeat = remaining;
        try
        {
            callback(owner, timer.param);
        }
        catch (Exception e)
        {
            if (IsRunning(owner, callback, timer))
                End(owner, callback, timer);
            Log.Error($"Engine.Ui: timer(internal={interval}, repeat={remaining}) callback error > {e.Message}");
        }
    }

    /// <summary>Returns false if the timer's window was closed during this update. Then the timer object may already be reused.</summary>
    bool IsRunning(GComponent owner, LuaTimerCallback callback, Lua_Anymous_T timer) =>
        itemsInLua.GetOneCallback(owner, callback) == timer;

    void End(GComponent owner, LuaTimerCallback callback, Lua_Anymous_T timer)
    {
        timer.deleted = true;
        toRemoveInLua.Add((owner, callback));
    }

    void Begin(GComponent owner, LuaTimerCallback callback, Lua_Anymous_T waiting, float dt) =>
        itemsInLua.AddOneCallback(owner, callback).set(waiting.interval, waiting.repeat, waiting.param);
}
