using Engine.Scripting;

namespace Game;

/// <summary>
/// The game's global events, with the types of their data. Each folder declares its own events. Scripts refer to events by the names
/// in <see cref="GameMessage"/>.
/// </summary>
public static partial class GameEvents;

/// <summary>A global event without data.</summary>
[NotReplaceable]
public sealed class GameEvent(string name)
{
    readonly Dictionary<Action, Action<GEvent>> listeners = [];

    /// <summary>Does nothing if there is no game, as in test scenes.</summary>
    public void Raise() => GameApp.Instance?.DispatchEvent(name);

    public void Add(Action listener)
    {
        if (!listeners.TryGetValue(listener, out var handler))
            listeners[listener] = handler = _ => listener();
        AddListener(handler);
    }

    public void Remove(Action listener)
    {
        if (listeners.Remove(listener, out var handler))
            RemoveListener(handler);
    }

    /// <summary>Adds a listener that gets the event itself, for methods that scripts may replace.</summary>
    public void AddListener(Action<GEvent> listener) => GameApp.Instance.AddEventListener(name, listener);

    public void RemoveListener(Action<GEvent> listener) => GameApp.Instance.RemoveEventListener(name, listener);
}

/// <summary>A global event with data.</summary>
[NotReplaceable]
public sealed class GameEvent<T>(string name)
{
    /// <summary>The keys are <see cref="Action{T}"/>. With that type here, .NET would load 20 more types for each type of event.</summary>
    readonly Dictionary<Delegate, Action<GEvent>> listeners = [];

    /// <summary>Does nothing if there is no game, as in test scenes.</summary>
    public void Raise(T data) => GameApp.Instance?.DispatchEvent(name, data);

    public void Add(Action<T> listener)
    {
        if (!listeners.TryGetValue(listener, out var handler))
            listeners[listener] = handler = e => listener(DataOf(e));
        AddListener(handler);
    }

    public void Remove(Action<T> listener)
    {
        if (listeners.Remove(listener, out var handler))
            RemoveListener(handler);
    }

    /// <summary>Adds a listener that gets the event itself, for methods that scripts may replace.</summary>
    public void AddListener(Action<GEvent> listener) => GameApp.Instance.AddEventListener(name, listener);

    public void RemoveListener(Action<GEvent> listener) => GameApp.Instance.RemoveEventListener(name, listener);

    public T DataOf(GEvent e) => e.Data is T data ? data : LuaEnv.FromScript<T>(e.Data)!;
}
