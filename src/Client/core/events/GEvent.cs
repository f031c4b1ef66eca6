namespace Game;

/// <summary>An event. Listeners may keep its data, but not the event itself, which returns to its pool.</summary>
[NotReplaceable]
[ForScripts]
public sealed class GEvent : ObjectPoolItem<GEvent>
{
    public const string EVENT_COMPLETE = "event_complete";
    public const string EVENT_FAILED = "event_failed";
    public const string EVENT_PROGRESS = "event_progress";
    public const string EVENT_GCORE_INITIALBEGIN = "event_GCore_initialBegin";
    public const string EVENT_GCORE_INITIALEND = "event_GCore_initialEnd";
    public const string EVENT_TIMER_UPDATETICK = "event_timer_updateTick";

    /// <summary>The name. Null for events that are identified by two numbers.</summary>
    public string? Type { get; private set; }

    public object? Data { get; private set; }

    public IDispatcher? Sender { get; private set; }

    /// <summary>The data with which the current listener was added.</summary>
    public object? ListenerData { get; set; }

    public static GEvent New(string? type, object? data = null)
    {
        var e = ObjectPool<GEvent>.New();
        e.Initial(type, data);
        return e;
    }

    public static void Delete(GEvent? e) => ObjectPool<GEvent>.Delete(e);

    /// <summary>Adds a listener for the end of a task, whether it succeeds or fails.</summary>
    public static void AddCompleteAndFail(IDispatcher dispatcher, Action<GEvent> handle)
    {
        dispatcher.AddEventListener(EVENT_COMPLETE, handle, count: 1);
        dispatcher.AddEventListener(EVENT_FAILED, handle, count: 1);
    }

    public static void RemoveCompleteAndFail(IDispatcher dispatcher, Action<GEvent> handle)
    {
        dispatcher.RemoveEventListener(EVENT_COMPLETE, handle);
        dispatcher.RemoveEventListener(EVENT_FAILED, handle);
    }

    public void Initial(string? type, object? data)
    {
        Type = type;
        Data = data;
        ListenerData = null;
    }

    public void SetSender(IDispatcher? sender) => Sender = sender;

    public override void poolRecycle()
    {
        base.poolRecycle();
        Initial(null, null);
        Sender = null;
    }
}
