using Engine.Scripting;

namespace Game;

/// <summary>
/// The game-wide events as C# raises and hears them: each says what it carries. Every subject declares its own here, and
/// scripts know them by their names in <see cref="GameMessage"/>.
/// </summary>
public static partial class GameEvents;

/// <summary>A game-wide event that carries nothing.</summary>
[NotReplaceable]
public sealed class GameEvent(string name)
{
    readonly Dictionary<Action, Action<GEvent>> listeners = [];

    /// <summary>A scene without a game has nobody to tell.</summary>
    public void Raise() => GameApp.Instance?.DispatchEvent(name);

    public void Add(Action listener)
    {
        if (!listeners.TryGetValue(listener, out var heard))
            listeners[listener] = heard = _ => listener();
        AddListener(heard);
    }

    public void Remove(Action listener)
    {
        if (listeners.Remove(listener, out var heard))
            RemoveListener(heard);
    }

    /// <summary>For methods that scripts may replace, which are given the event itself.</summary>
    public void AddListener(Action<GEvent> listener) => GameApp.Instance.AddEventListener(name, listener);

    public void RemoveListener(Action<GEvent> listener) => GameApp.Instance.RemoveEventListener(name, listener);
}

/// <summary>A game-wide event that carries a <typeparamref name="T"/>.</summary>
[NotReplaceable]
public sealed class GameEvent<T>(string name)
{
    /// <summary>Each an <see cref="Action{T}"/>. Called that here, .NET would load twenty more types for every kind of event.</summary>
    readonly Dictionary<Delegate, Action<GEvent>> listeners = [];

    /// <summary>A scene without a game has nobody to tell.</summary>
    public void Raise(T data) => GameApp.Instance?.DispatchEvent(name, data);

    public void Add(Action<T> listener)
    {
        if (!listeners.TryGetValue(listener, out var heard))
            listeners[listener] = heard = e => listener(DataOf(e));
        AddListener(heard);
    }

    public void Remove(Action<T> listener)
    {
        if (listeners.Remove(listener, out var heard))
            RemoveListener(heard);
    }

    /// <summary>For methods that scripts may replace, which are given the event itself.</summary>
    public void AddListener(Action<GEvent> listener) => GameApp.Instance.AddEventListener(name, listener);

    public void RemoveListener(Action<GEvent> listener) => GameApp.Instance.RemoveEventListener(name, listener);

    public T DataOf(GEvent e) => e.Data is T data ? data : LuaEnv.FromScript<T>(e.Data)!;
}
