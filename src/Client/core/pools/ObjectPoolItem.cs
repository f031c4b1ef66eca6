namespace Game;

/// <summary>The base of most pooled objects.</summary>
/// <typeparam name="T">The derived class.</typeparam>
[NotReplaceable]
public abstract class ObjectPoolItem<T> : IObjectPoolItem, IPoolStatus
{
    bool isInPool;

    bool IPoolStatus.InPool => isInPool;

    public virtual void poolInitial() => isInPool = false;

    public virtual void poolRecycle() => isInPool = true;

    /// <summary>Whether this object is in the pool.</summary>
    public virtual bool poolDestroyed() => isInPool;
}
