namespace GKMap;

/// <summary>An event and the module that raises it.</summary>
public record struct EventKey(string eventType, int moduleId)
{
    // Fields, because properties aren't saved.
    public string eventType = eventType;
    public int moduleId = moduleId;
}

/// <summary>Passes the events of a map's modules to the listeners.</summary>
public static class EventCenter
{
    static readonly Dictionary<EventKey, Action<EventKey>> listeners = [];

    public static void AddListener(EventKey eventKey, Action<EventKey> callBack) =>
        listeners[eventKey] = listeners.GetValueOrDefault(eventKey) + callBack;

    public static void RemoveListener(EventKey eventKey, Action<EventKey> callBack)
    {
        if (listeners.GetValueOrDefault(eventKey) - callBack is { } rest)
            listeners[eventKey] = rest;
        else
            listeners.Remove(eventKey);
    }

    /// <summary>Calls the current listeners in the order in which they were added.</summary>
    public static void Broadcast(EventKey eventKey) => listeners.GetValueOrDefault(eventKey)?.Invoke(eventKey);
}
