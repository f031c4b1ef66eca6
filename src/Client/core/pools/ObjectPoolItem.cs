namespace Game;

/// <summary>Base of most pooled records; it knows whether the record lies in its pool.</summary>
/// <typeparam name="T">The deriving record itself.</typeparam>
[NotReplaceable]
public abstract class ObjectPoolItem<T> : IObjectPoolItem, IPooledOnce
{
    bool mPoolDestroyed;

    bool IPooledOnce.InPool => mPoolDestroyed;

    public virtual void poolInitial() => mPoolDestroyed = false;

    public virtual void poolRecycle() => mPoolDestroyed = true;

    /// <summary>True from being given back until being handed out again.</summary>
    public virtual bool poolDestroyed() => mPoolDestroyed;
}
