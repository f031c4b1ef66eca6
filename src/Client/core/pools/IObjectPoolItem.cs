namespace Game;

/// <summary>An object that <see cref="ObjectPool"/> reuses.</summary>
public interface IObjectPoolItem
{
    /// <summary>Called each time the object is taken from the pool, even if it is new.</summary>
    void poolInitial();

    /// <summary>Called when the object returns to the pool. It must clear all references.</summary>
    void poolRecycle();
}

/// <summary>Lets pools detect objects that are returned twice.</summary>
interface IPoolStatus
{
    bool InPool { get; }
}
