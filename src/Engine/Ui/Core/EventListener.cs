namespace Engine.Ui;

/// <summary>Those who want to hear of one kind of event on one object.</summary>
[ForScripts]
public sealed class EventListener
{
    // Replaced rather than changed, so that callbacks may add and remove others while they are called.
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

    /// <summary>Adding the same callback again changes nothing.</summary>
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

    /// <summary>Makes it the only callback; null removes all.</summary>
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
                Log.Error($"A listener of {Type}", e);
            }
        }
    }
}
