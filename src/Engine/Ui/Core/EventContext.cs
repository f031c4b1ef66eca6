namespace Engine.Ui;

/// <summary>Describes an event to its listeners. Only valid during the callback, because contexts are reused.</summary>
[ForScripts]
public sealed class EventContext
{
    static readonly Stack<EventContext> pool = new();

    bool stopped;

    public string Type { get; private set; } = "";

    /// <summary>The object whose listeners are being called.</summary>
    public EventDispatcher? Sender { get; internal set; }

    /// <summary>The object that raised the event.</summary>
    public EventDispatcher? Initiator { get; private set; }

    public object? Data { get; private set; }

    /// <summary>The pointer or key data of this event, or the latest input for other events.</summary>
    public InputEvent InputEvent => Data as InputEvent ?? Stage.Instance.LastInput;

    /// <summary>A listener has called <see cref="PreventDefault"/>.</summary>
    public bool IsPrevented { get; private set; }

    /// <summary>The objects that receive a bubbling event, in this order.</summary>
    internal List<EventDispatcher> Chain { get; } = [];

    /// <summary>Skips the listeners of the remaining ancestors.</summary>
    public void StopPropagation() => stopped = true;

    /// <summary>Cancels the default action, such as typing the character, starting the drag, or the click after a press.</summary>
    public void PreventDefault() => IsPrevented = true;

    /// <summary>
    /// Sends all further moves of this pointer, and its release, to <see cref="Sender"/>, even outside of it.
    /// </summary>
    public void CaptureTouch()
    {
        if (Sender != null)
            Stage.Instance.Pointer.AddMonitor(Sender);
    }

    internal static EventContext Rent(string type, EventDispatcher initiator, object? data)
    {
        var context = pool.Count > 0 ? pool.Pop() : new EventContext();
        context.Type = type;
        context.Initiator = initiator;
        context.Data = data;
        return context;
    }

    /// <summary>Calls the listeners along the chain and returns the context to the pool.</summary>
    internal bool CallChain()
    {
        for (int i = 0; i < Chain.Count && !stopped; i++)
        {
            Sender = Chain[i];
            Sender.Find(Type)?.Call(this);
        }
        return Return();
    }

    /// <summary>Returns the context to the pool.</summary>
    /// <returns>False if a listener called <see cref="PreventDefault"/>.</returns>
    internal bool Return()
    {
        bool proceed = !IsPrevented;
        stopped = IsPrevented = false;
        (Sender, Initiator, Data) = (null, null, null);
        Chain.Clear();
        pool.Push(this);
        return proceed;
    }
}
