/*
 * Keeps one pooled EventListener per event, in one dictionary for names and another for pairs of
 * numbers, and passes raised events to it. The overloads that take a name wrap the data in a
 * pooled GEvent, and Dispatch sets its sender before the list calls the listeners. Removing the
 * last listener gives the list back to the pool, so the next add starts with another one.
 * Listeners that used up their calls leave without that step, so an empty list can stay in a
 * dictionary.
 */
namespace Game;

/// <summary>
/// Raises events, identified by a name or by two numbers. Main thread only.
/// </summary>
[NotReplaceable]
[ForScripts]
public class Dispatcher : IDispatcher
{
    readonly Dictionary<string, EventListener> listenersByType = [];
    readonly Dictionary<PropKey, EventListener> propKeyListener = [];

    public Dispatcher(IDispatcher? sender = null) => Sender = sender;

    /// <summary>The sender that listeners get. If null, this dispatcher is the sender.</summary>
    public IDispatcher? Sender { get; private set; }

    /// <summary>Does nothing if the listener was already added, with or without data.</summary>
    public virtual void AddEventListener(string type, Action<GEvent>? listener, int count = -1)
    {
        // Any entry with an equal delegate blocks the add, and its count stays as it was. After an
        // add with count 1, a second add with -1 still leaves a single call.
        var list = ListOf(type);
        if (!list.HasEventListener(listener))
            list.Add(listener, null, count);
    }

    /// <summary>Adds a listener that gets the data in <see cref="GEvent.ListenerData"/>. It can be added several times with different data.</summary>
    public virtual void AddEventListenerWithData(string type, Action<GEvent>? listener, object? listenerData, int count = -1) =>
        AddWithData(ListOf(type), listener, listenerData, count);

    /// <summary>
    /// If the listener is already there without a limit, this changes nothing and it goes on being
    /// called.
    /// </summary>
    public virtual void AddEventOnce(string type, Action<GEvent>? listener) => AddEventListener(type, listener, count: 1);

    /// <summary>All overloads call this one, so subclasses can intercept all named events here.</summary>
    public virtual bool DispatchEvent(GEvent? e)
    {
        if (e == null)
            return false;
        // The name must not be null, since a dictionary throws on a null key. Events identified by
        // two numbers have no name and go through DispatchPropEvent.
        if (listenersByType.TryGetValue(e.Type!, out var list))
            Dispatch(list, e);
        // True means only that there was an event to raise, even if nobody listened.
        // DispatchPropEvent differs: it returns false without a list.
        return true;
    }

    /// <summary>
    /// The sender is swapped in the property, not passed along, so that overrides of DispatchEvent
    /// see it too. Until it's restored, events that listeners raise here carry it as well. With
    /// null, listeners get this dispatcher, even if the constructor was given another sender.
    /// </summary>
    public virtual bool DispatchEvent(IDispatcher? sender, GEvent? e)
    {
        var own = Sender;
        Sender = sender;
        try
        {
            return DispatchEvent(e);
        }
        finally
        {
            Sender = own;
        }
    }

    public virtual bool DispatchEvent(string type, object? data = null)
    {
        var e = GEvent.New(type, data);
        try
        {
            return DispatchEvent(e);
        }
        finally
        {
            // The event goes back to the pool even if an override throws. Listeners that need the
            // data later must copy the reference to it during the call.
            GEvent.Delete(e);
        }
    }

    public virtual bool DispatchEvent(IDispatcher? sender, string type, object? data = null)
    {
        var own = Sender;
        Sender = sender;
        try
        {
            return DispatchEvent(type, data);
        }
        finally
        {
            Sender = own;
        }
    }

    /// <summary>
    /// The count matters because a list can outlive its listeners, for example after its only
    /// one-time listener was called.
    /// </summary>
    public virtual bool HasEventListener(string type) => listenersByType.TryGetValue(type, out var list) && list.Count > 0;

    public virtual void RemoveEventListener(string type, Action<GEvent>? listener)
    {
        if (listener == null || !listenersByType.TryGetValue(type, out var list))
            return;
        // Removes every entry with an equal delegate, whatever its data. With f added for data 1
        // and 2, both go.
        list.Remove(listener);
        DropEmpty(listenersByType, type, list);
    }

    /// <summary>Removes only this delegate object, not equal ones for the same method.</summary>
    public virtual void RemoveEventListenerStrict(string type, Action<GEvent>? listener)
    {
        if (listener == null || !listenersByType.TryGetValue(type, out var list))
            return;
        list.RemoveStrict(listener);
        DropEmpty(listenersByType, type, list);
    }

    public virtual void RemoveEventListenerWithData(string type, Action<GEvent>? listener, object? data)
    {
        if (listener == null || !listenersByType.TryGetValue(type, out var list))
            return;
        // Both delegate and data must be equal. Null data matches the entries that were added
        // without data.
        list.RemoveWithData(listener, data);
        DropEmpty(listenersByType, type, list);
    }

    public virtual void ClearEvent()
    {
        Clear(listenersByType);
        ClearPropEvent();
    }

    /// <summary>
    /// Creates the list if there is none. Don't keep the result: once a removal empties the list or
    /// the events are cleared, the object is back in the pool and may serve another event.
    /// </summary>
    public IEventListener GetEventListener(string type) => ListOf(type);

    /// <param name="IsAddAction">Create the list if there is none yet.</param>
    public IEventListener? GetPropEventListener(int key1, int key2, bool IsAddAction = false) =>
        IsAddAction ? ListOf(new PropKey(key1, key2)) : propKeyListener.GetValueOrDefault(new PropKey(key1, key2));

    public void AddEventPropListenerWithData(
        int key1, int key2, Action<GEvent>? listener, object? listenerData, int count = -1) =>
        AddWithData(ListOf(new PropKey(key1, key2)), listener, listenerData, count);

    /// <summary>Returns false if the event never had listeners.</summary>
    public bool DispatchPropEvent(int key1, int key2, GEvent? e)
    {
        if (e == null || !propKeyListener.TryGetValue(new PropKey(key1, key2), out var list))
            return false;
        Dispatch(list, e);
        return true;
    }

    public bool DispatchPropEvent(int key1, int key2, object? data = null)
    {
        // Looking up the list first avoids taking an event from the pool when nobody ever
        // listened.
        if (!propKeyListener.TryGetValue(new PropKey(key1, key2), out var list))
            return false;
        var e = GEvent.New(null, data);
        Dispatch(list, e);
        GEvent.Delete(e);
        return true;
    }

    public void RemovePropEventListener(int key1, int key2, Action<GEvent>? listener)
    {
        var key = new PropKey(key1, key2);
        if (listener == null || !propKeyListener.TryGetValue(key, out var list))
            return;
        list.Remove(listener);
        DropEmpty(propKeyListener, key, list);
    }

    /// <inheritdoc cref="RemoveEventListenerStrict"/>
    public void RemovePropEventListenerStrict(int key1, int key2, Action<GEvent>? listener)
    {
        var key = new PropKey(key1, key2);
        if (listener == null || !propKeyListener.TryGetValue(key, out var list))
            return;
        list.RemoveStrict(listener);
        DropEmpty(propKeyListener, key, list);
    }

    public void RemovePropEventListenerWithData(int key1, int key2, Action<GEvent>? listener, object? data)
    {
        var key = new PropKey(key1, key2);
        if (listener == null || !propKeyListener.TryGetValue(key, out var list))
            return;
        list.RemoveWithData(listener, data);
        DropEmpty(propKeyListener, key, list);
    }

    public void ClearPropEvent() => Clear(propKeyListener);

    EventListener ListOf(string type) => ListOf(listenersByType, type);

    EventListener ListOf(PropKey key) => ListOf(propKeyListener, key);

    void Dispatch(EventListener list, GEvent e)
    {
        // A listener may raise the same event object again on another dispatcher. Putting the old
        // sender back keeps it right for the outer listeners still to be called. No finally is
        // used here, as the list logs what a listener throws and doesn't pass it on.
        var before = e.Sender;
        e.SetSender(Sender ?? this);
        list.DispatchEvent(e);
        e.SetSender(before);
    }

    static EventListener ListOf<TKey>(Dictionary<TKey, EventListener> lists, TKey key) where TKey : notnull
    {
        if (!lists.TryGetValue(key, out var list))
            lists[key] = list = ObjectPool<EventListener>.New();
        return list;
    }

    static void AddWithData(EventListener list, Action<GEvent>? listener, object? listenerData, int count)
    {
        // Compares delegate and data together. After f was added with 5, adding f with 6 makes a
        // second entry, but f with 5 again does nothing.
        if (!list.HasEventListener(listener, listenerData))
            list.Add(listener, listenerData, count);
    }

    static void DropEmpty<TKey>(Dictionary<TKey, EventListener> lists, TKey key, EventListener list) where TKey : notnull
    {
        if (list.Count > 0)
            return;
        lists.Remove(key);
        // The key is removed first, so no dictionary entry points to a list that the pool can hand
        // out again.
        ObjectPool<EventListener>.Delete(list);
    }

    static void Clear<TKey>(Dictionary<TKey, EventListener> lists) where TKey : notnull
    {
        foreach (var list in lists.Values)
            ObjectPool<EventListener>.Delete(list);
        lists.Clear();
    }
}
