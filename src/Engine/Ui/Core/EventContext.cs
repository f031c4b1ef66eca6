namespace Engine.Ui;

/// <summary>What a listener learns of an event, and how it answers. Valid only during the call.</summary>
[ForScripts]
public sealed class EventContext
{
    static readonly Stack<EventContext> idle = new();

    bool stopped;
    bool prevented;

    public string Type { get; private set; } = "";

    /// <summary>Whose listeners are being called.</summary>
    public EventDispatcher? Sender { get; internal set; }

    /// <summary>Where the event began.</summary>
    public EventDispatcher? Initiator { get; private set; }

    public object? Data { get; private set; }

    /// <summary>The data of pointer and key events.</summary>
    public InputEvent InputEvent => Data as InputEvent ?? Stage.Instance.LastInput;

    internal List<EventDispatcher> Chain { get; } = [];

    /// <summary>Nobody further up hears of it.</summary>
    public void StopPropagation() => stopped = true;

    /// <summary>What usually follows doesn't: a character isn't typed, a drag doesn't begin.</summary>
    public void PreventDefault() => prevented = true;

    /// <summary>The sender hears of all moves of this pointer, and of its end, wherever it is.</summary>
    public void CaptureTouch()
    {
        if (Sender != null)
            Stage.Instance.Pointer.AddMonitor(Sender);
    }

    internal static EventContext Take(string type, EventDispatcher initiator, object? data)
    {
        var context = idle.Count > 0 ? idle.Pop() : new EventContext();
        context.Type = type;
        context.Initiator = initiator;
        context.Data = data;
        return context;
    }

    /// <summary>Calls the listeners along the chain, then gives itself back.</summary>
    internal bool Pass()
    {
        for (int i = 0; i < Chain.Count && !stopped; i++)
        {
            Sender = Chain[i];
            Sender.Find(Type)?.Call(this);
        }
        return GiveBack();
    }

    internal bool GiveBack()
    {
        bool goesOn = !prevented;
        stopped = prevented = false;
        (Sender, Initiator, Data) = (null, null, null);
        Chain.Clear();
        idle.Push(this);
        return goesOn;
    }
}
