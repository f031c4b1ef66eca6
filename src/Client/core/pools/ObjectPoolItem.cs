namespace Game;

/// <summary>Base of most pooled records; it knows whether the record lies in its pool.</summary>
/// <typeparam name="T">The deriving record itself.</typeparam>
[NotReplaceable]
public abstract class ObjectPoolItem<T> : IObjectPoolItem, IPooledOnce
{
    bool isInPool;

    bool IPooledOnce.InPool => isInPool;

    public virtual void poolInitial() => isInPool = false;

    public virtual void poolRecycle() => isInPool = true;

    /// <summary>True from being given back until being handed out again.</summary>
    public virtual bool poolDestroyed() => isInPool;
}
