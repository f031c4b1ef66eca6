namespace Game;

/// <summary>Something whose events can be listened to.</summary>
public interface IDispatcher
{
    /// <param name="count">The number of calls. Unlimited if 0 or less.</param>
    void AddEventListener(string type, Action<GEvent>? listener, int count = -1);

    void RemoveEventListener(string type, Action<GEvent>? listener);
}

/// <summary>The listeners of one event, see <see cref="Dispatcher.GetEventListener"/>.</summary>
public interface IEventListener;
