using Engine;

namespace Game;

/// <summary>
/// The listeners of an event, in the order in which they were added. During an event, listeners can be added and removed, and the event
/// can be raised again. New listeners are called from the next event on; removed ones aren't called any more.
/// </summary>
[NotReplaceable]
[ForScripts]
public sealed class EventListener : ObjectPoolItem<EventListener>, IEventListener
{
    public readonly List<EventCBItem> mCBItemList = [];

    /// <summary>
    /// Reused copies of the list of listeners, one for each nested event. If an item's <see cref="EventCBItem.Life"/> has changed since,
    /// the listener was removed.
    /// </summary>
    readonly Stack<List<(EventCBItem Item, int Life)>> snapshots = new();

    public int Count => mCBItemList.Count;

    public override void poolInitial()
    {
        base.poolInitial();
        Clear();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        Clear();
    }

    public bool HasEventListener(Action<GEvent>? listener)
    {
        foreach (var item in mCBItemList)
        {
            if (Equals(item.CBFunc, listener))
                return true;
        }
        return false;
    }

    internal bool HasEventListener(Action<GEvent>? listener, object? listenerData)
    {
        foreach (var item in mCBItemList)
        {
            if (Equals(item.CBFunc, listener) && Equals(item.ListenerData, listenerData))
                return true;
        }
        return false;
    }

    internal void Add(Action<GEvent>? listener, object? listenerData, int count) =>
        mCBItemList.Add(EventCBItem.New(listener, count, listenerData));

    internal void Remove(Action<GEvent> listener) =>
        RemoveWhere(listener, null, static (item, callback, _) => callback.Equals(item.CBFunc));

    internal void RemoveStrict(Action<GEvent> listener) =>
        RemoveWhere(listener, null, static (item, callback, _) => ReferenceEquals(item.CBFunc, callback));

    internal void RemoveWithData(Action<GEvent> listener, object? data) => RemoveWhere(listener, data,
        static (item, callback, data) => callback.Equals(item.CBFunc) && Equals(item.ListenerData, data));

    internal void DispatchEvent(GEvent e)
    {
        var snapshot = TakeSnapshot();
        bool spent = false;
        try
        {
            foreach (var (item, life) in snapshot)
            {
                if (item.Life != life || item.Spent)
                    continue;
                // Mark the listener before its last call, because it could raise the same event.
                spent |= item.Spent = item.mCount == 1;
                e.ListenerData = item.ListenerData;
                item.CBFunc!(e);
                if (item.Life == life && item.mCount > 1)
                    item.mCount--;
            }
            if (spent)
                RemoveSpent(snapshot);
        }
        catch (Exception exception)
        {
            Log.Error($"A listener of \"{e.Type}\" failed", exception);
            // Not all listeners were called, so those with a single call left stay for the next event.
            foreach (var (item, life) in snapshot)
            {
                if (item.Life == life)
                    item.Spent = false;
            }
        }
        e.ListenerData = null;
        snapshot.Clear();
        snapshots.Push(snapshot);
    }

    List<(EventCBItem, int)> TakeSnapshot()
    {
        if (!snapshots.TryPop(out var snapshot))
            snapshot = [];
        for (int i = 0; i < mCBItemList.Count; i++)
        {
            var item = mCBItemList[i];
            if (item.CBFunc == null)
                RemoveAt(i--);
            else if (!item.Spent)
                snapshot.Add((item, item.Life));
        }
        return snapshot;
    }

    void RemoveSpent(List<(EventCBItem Item, int Life)> snapshot)
    {
        foreach (var (item, life) in snapshot)
        {
            if (item.Life == life && item.Spent)
                RemoveAt(mCBItemList.IndexOf(item));
        }
    }

    void RemoveWhere(Action<GEvent> listener, object? data, Func<EventCBItem, Action<GEvent>, object?, bool> matches)
    {
        for (int i = mCBItemList.Count - 1; i >= 0; i--)
        {
            if (mCBItemList[i].CBFunc == null || matches(mCBItemList[i], listener, data))
                RemoveAt(i);
        }
    }

    void RemoveAt(int index)
    {
        var item = mCBItemList[index];
        mCBItemList.RemoveAt(index);
        EventCBItem.Delete(item);
    }

    void Clear()
    {
        foreach (var item in mCBItemList)
            EventCBItem.Delete(item);
        mCBItemList.Clear();
    }

    public sealed class EventCBItem : ObjectPoolItem<EventCBItem>
    {
        /// <summary>The number of calls left. Unlimited if 0 or less.</summary>
        internal int mCount = 1;

        public Action<GEvent>? CBFunc { get; private set; }

        public object? ListenerData { get; private set; }

        /// <summary>Whether its last call has started.</summary>
        internal bool Spent { get; set; }

        /// <summary>Incremented each time the object returns to the pool. This way, a running event notices that the object was reused.</summary>
        internal int Life { get; private set; }

        public static EventCBItem New(Action<GEvent>? cb, int count, object? listenerData)
        {
            var item = ObjectPool<EventCBItem>.New();
            (item.CBFunc, item.mCount, item.ListenerData) = (cb, count, listenerData);
            return item;
        }

        public static void Delete(EventCBItem item) => ObjectPool<EventCBItem>.Delete(item);

        public override void poolRecycle()
        {
            base.poolRecycle();
            (CBFunc, mCount, ListenerData, Spent) = (null, 1, null, false);
            Life++;
        }
    }
}
