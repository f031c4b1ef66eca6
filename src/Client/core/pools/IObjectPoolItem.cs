namespace Game;

/// <summary>A record that is handed out and taken back by <see cref="ObjectPool"/> instead of being made anew.</summary>
public interface IObjectPoolItem
{
    /// <summary>Each time it is handed out, new or used before.</summary>
    void poolInitial();

    /// <summary>Each time it is given back: it lets go of everything it refers to.</summary>
    void poolRecycle();
}

/// <summary>Lets the pools notice a record that is given back twice.</summary>
interface IPooledOnce
{
    bool InPool { get; }
}
