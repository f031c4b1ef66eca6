namespace Game;

/// <summary>The base of the many small objects that animations consist of. They are pooled.</summary>
public abstract class SimplePoolItem
{
    /// <summary>Called when the object returns to its pool.</summary>
    public virtual void Reset() { }

    /// <summary>Called instead of <see cref="Reset"/> if the pool is full.</summary>
    public virtual void Destroy() { }
}
