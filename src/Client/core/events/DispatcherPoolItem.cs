/*
 * Lets pooled objects raise named events through an inner Dispatcher, which reports the object
 * itself as the sender and is cleared on both pool callbacks.
 */
namespace Game;

/// <summary>A pooled object that raises events. Its listeners are removed when it returns to the pool.</summary>
[NotReplaceable]
public abstract class DispatcherPoolItem : ObjectPoolItem<DispatcherPoolItem>, IDispatcher
{
    protected readonly Dispatcher mDispatcher;

    protected DispatcherPoolItem() => mDispatcher = new Dispatcher(this);

    public virtual void AddEventListener(string type, Action<GEvent>? listener, int count = -1) =>
        mDispatcher.AddEventListener(type, listener, count);

    public virtual void RemoveEventListener(string type, Action<GEvent>? listener) =>
        mDispatcher.RemoveEventListener(type, listener);

    public override void poolInitial()
    {
        base.poolInitial();
        // Also drops listeners that were added while the object lay in the pool. Overrides must
        // call the base method to keep this.
        mDispatcher.ClearEvent();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        mDispatcher.ClearEvent();
    }
}
