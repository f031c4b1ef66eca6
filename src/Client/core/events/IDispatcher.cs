namespace Game;

/// <summary>Something whose events can be listened to.</summary>
public interface IDispatcher
{
    /// <param name="count">How many events the listener gets; 0 or less: all until it is removed.</param>
    void AddEventListener(string type, Action<GEvent>? listener, int count = -1);

    void RemoveEventListener(string type, Action<GEvent>? listener);
}

/// <summary>The listeners of one event, as a dispatcher shows them to the outside.</summary>
public interface IEventListener;
