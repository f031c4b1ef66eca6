namespace Protocol;

/// <summary>What can be given back the state it had when it was new.</summary>
public interface IClear
{
    void Clear();
}

/// <summary>What can be given back to the pool of its type.</summary>
public interface IPoolElement<T>
{
    void PushToPool();
}

/// <summary>The base of all message classes: each type has a pool that its parser takes instances from.</summary>
/// <remarks>The build adds it to the classes that protoc makes, and writes their <see cref="Clear"/>.</remarks>
public abstract class Pooled<T> : IClear, IPoolElement<T> where T : Pooled<T>, new()
{
    /// <summary>False keeps this instance out of the pool.</summary>
    public bool AllowCache = true;

    public static MessagePool<T> s_Pool { get; } = new();

    public static double PoolCount => s_Pool.Count;

    internal bool IsSpare { get; set; }

    /// <summary>An instance for a copy that is kept and given back later.</summary>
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
