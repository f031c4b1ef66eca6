namespace Engine.Ui;

/// <summary>The callbacks for one event of one object.</summary>
[ForScripts]
public sealed class EventListener
{
    // Replaced on each change, so that callbacks can add and remove callbacks while they are being called.
    Action<EventContext>[] callbacks = [];

    internal EventListener(string type, EventListener? next)
    {
        Type = type;
        Next = next;
    }

    public string Type { get; }

    public int Count => callbacks.Length;

    public bool Empty => callbacks.Length == 0;

    internal EventListener? Next { get; }

    /// <summary>Ignored if the callback was already added.</summary>
    public void Add(Action<EventContext> callback)
    {
        if (!callbacks.Contains(callback))
            callbacks = [.. callbacks, callback];
    }

    public void Remove(Action<EventContext> callback)
    {
        int at = Array.IndexOf(callbacks, callback);
        if (at >= 0)
            callbacks = [.. callbacks.AsSpan(0, at), .. callbacks.AsSpan(at + 1)];
    }

    /// <summary>Replaces all callbacks. Null removes them.</summary>
    public void Set(Action<EventContext>? callback) => callbacks = callback == null ? [] : [callback];

    public void Clear() => callbacks = [];

    internal void Call(EventContext context)
    {
        foreach (var callback in callbacks)
        {
            try
            {
                callback(context);
            }
            catch (Exception e)
            {
                Log.Error($"A listener of {Type} failed", e);
            }
        }
    }
}
