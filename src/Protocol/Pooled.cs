namespace Protocol;

public interface IClear
{
    void Clear();
}

public interface IPoolElement<T>
{
    void PushToPool();
}

/// <summary>The base of all message classes. Parsers take messages from the pool of their type.</summary>
/// <remarks>The build adds this base to the classes that protoc generates.</remarks>
public abstract class Pooled<T> : IClear, IPoolElement<T> where T : Pooled<T>, new()
{
    /// <summary>If false, this message never returns to the pool.</summary>
    public bool AllowCache = true;

    public static MessagePool<T> s_Pool { get; } = new();

    public static double PoolCount => s_Pool.Count;

    internal bool IsSpare { get; set; }

    /// <summary>Takes a message from the pool.</summary>
    public static T ZGet() => s_Pool.Get();

    public T GetFromPool() => AllowCache ? s_Pool.Get() : new T();

    public void PushToPool()
    {
        if (AllowCache)
            s_Pool.Push((T)this);
    }

    /// <summary>
    /// Empties all fields. Messages in this one are replaced by empty ones instead of being cleared, because they may still be in
    /// use.
    /// </summary>
    public virtual void Clear() => ResetFields();

    /// <summary>Creates an empty message that contains an empty one wherever this one contains any, at all levels.</summary>
    internal virtual T CreateEmpty() => new();

    /// <summary>Gives all fields the values that they have in a new message. Fields for other messages become null.</summary>
    internal abstract void ResetFields();
}
