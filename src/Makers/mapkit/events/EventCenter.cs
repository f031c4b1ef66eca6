namespace GKMap;

/// <summary>What has happened, and to which module.</summary>
public record struct EventKey(string eventType, int moduleId)
{
    // Only fields are saved.
    public string eventType = eventType;
    public int moduleId = moduleId;
}

/// <summary>Through which the modules of a map hear of each other.</summary>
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

    /// <summary>Tells those who listen now, in the order of their coming.</summary>
    public static void Broadcast(EventKey eventKey) => listeners.GetValueOrDefault(eventKey)?.Invoke(eventKey);
}
