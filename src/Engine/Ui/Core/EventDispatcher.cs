namespace Engine.Ui;

/// <summary>Something that events happen to. Others listen to it by the event's name.</summary>
[ForScripts]
public class EventDispatcher
{
    EventListener? listeners;

    /// <summary>
    /// Hears every bubbled event, and those of focus and rolling that are dispatched directly to somebody who listens.
    /// </summary>
    public static Action<EventDispatcher, string, object?, EventRoute>? Recorder { get; set; }

    /// <summary>Where an event goes after this one.</summary>
    public virtual EventDispatcher? BubblesTo => null;

    public EventListener On(string type)
    {
        for (var listener = listeners; listener != null; listener = listener.Next)
        {
            if (listener.Type == type)
                return listener;
        }
        return listeners = new EventListener(type, listeners);
    }

    /// <summary>Tells this one's own listeners alone.</summary>
    /// <returns>False when one of them prevented what usually follows.</returns>
    public bool Dispatch(string type, object? data = null)
    {
        if (Find(type) is not { Empty: false } listener)
            return true;
        if (Recorder != null && UIEvent.IsRecordedDirectly(type))
            Recorder(this, type, data, EventRoute.Direct);
        var context = EventContext.Take(type, this, data);
        context.Sender = this;
        listener.Call(context);
        return context.GiveBack();
    }

    /// <summary>Tells this one's listeners, then those of everybody above, until one stops it.</summary>
    /// <returns>False when one of them prevented what usually follows.</returns>
    public bool Bubble(string type, object? data = null)
    {
        Recorder?.Invoke(this, type, data, EventRoute.Bubbled);
        var context = EventContext.Take(type, this, data);
        for (var next = this; next != null; next = next.BubblesTo)
            context.Chain.Add(next);
        return context.Pass();
    }

    /// <summary>Bubbles along a given chain instead of everybody above.</summary>
    public bool Bubble(string type, object? data, IReadOnlyList<EventDispatcher> chain)
    {
        Recorder?.Invoke(this, type, data, EventRoute.Bubbled);
        var context = EventContext.Take(type, this, data);
        for (int i = 0; i < chain.Count; i++)
            context.Chain.Add(chain[i]);
        return context.Pass();
    }

    /// <summary>Forgets all listeners.</summary>
    public void RemoveListeners() => listeners = null;

    internal EventListener? Find(string type)
    {
        for (var listener = listeners; listener != null; listener = listener.Next)
        {
            if (listener.Type == type)
                return listener;
        }
        return null;
    }
}

/// <summary>How an event came to its listeners. The numbers stand in recordings.</summary>
[ForScripts]
public enum EventRoute
{
    Bubbled = 1,
    Direct = 2,
}
