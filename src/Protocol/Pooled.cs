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

    /// <summary>Empties all fields. A message that this one contains is replaced by an empty one: others may still use the old one.</summary>
    public virtual void Clear() => MakeNew();

    /// <summary>Makes this equal to a new message, which contains no others.</summary>
    internal abstract void MakeNew();
}
