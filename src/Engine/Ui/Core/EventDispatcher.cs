namespace Engine.Ui;

/// <summary>An object with events. Listeners subscribe by the event's name.</summary>
[ForScripts]
public class EventDispatcher
{
    EventListener? listeners;

    /// <summary>
    /// Receives every bubbling event, and focus and hover events that have listeners. For recording what a player does.
    /// </summary>
    public static Action<EventDispatcher, string, object?, EventRoute>? Recorder { get; set; }

    /// <summary>The object that receives a bubbling event after this one.</summary>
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

    /// <summary>Calls only the listeners of this object.</summary>
    /// <returns>False if a listener called <see cref="EventContext.PreventDefault"/>.</returns>
    public bool Dispatch(string type, object? data = null)
    {
        if (Find(type) is not { Empty: false } listener)
            return true;
        if (Recorder != null && UIEvent.IsRecordedDirectly(type))
            Recorder(this, type, data, EventRoute.Direct);
        var context = EventContext.Rent(type, this, data);
        context.Sender = this;
        listener.Call(context);
        return context.Return();
    }

    /// <summary>Calls the listeners of this object and its ancestors, until one stops the propagation.</summary>
    /// <returns>False if a listener called <see cref="EventContext.PreventDefault"/>.</returns>
    public bool Bubble(string type, object? data = null)
    {
        Recorder?.Invoke(this, type, data, EventRoute.Bubbled);
        var context = EventContext.Rent(type, this, data);
        for (var next = this; next != null; next = next.BubblesTo)
            context.Chain.Add(next);
        return context.CallChain();
    }

    /// <summary>Bubbles along the given chain instead of the ancestors.</summary>
    public bool Bubble(string type, object? data, IReadOnlyList<EventDispatcher> chain)
    {
        Recorder?.Invoke(this, type, data, EventRoute.Bubbled);
        var context = EventContext.Rent(type, this, data);
        for (int i = 0; i < chain.Count; i++)
            context.Chain.Add(chain[i]);
        return context.CallChain();
    }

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

/// <summary>How an event reached its listeners. Recordings contain these numbers, so they must not change.</summary>
[ForScripts]
public enum EventRoute
{
    Bubbled = 1,
    Direct = 2,
}
