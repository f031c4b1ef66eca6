namespace Game;

/// <summary>Base of the many small records of animations, which are used again instead of made anew.</summary>
public abstract class SimplePoolItem
{
    /// <summary>Called when it goes back to its pool.</summary>
    public virtual void Reset() { }

    /// <summary>Called instead when the pool is full; the record is gone then.</summary>
    public virtual void Destroy() { }
}
