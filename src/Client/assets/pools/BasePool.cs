namespace Game;

/// <summary>What the asset module's pools have in common; a deriving pool decides who is handed out first.</summary>
public abstract class BasePool<T> : IPool<T>, IReset, IDisposable where T : class, IReset, new()
{
    int poolCount;
    int outPoolCount;

    protected BasePool(int length) => Enlarge(length);

    public abstract int Count { get; }

    public abstract void Reset();

    public void Enlarge(int length)
    {
        poolCount += length;
        for (int i = 0; i < length; i++)
            Put(new T());
    }

    /// <summary>Gives one that is held, or a new one.</summary>
    public T Fetch()
    {
        outPoolCount++;
        if (Count > 0)
            return Take();
        poolCount++;
        return new T();
    }

    public void Store(T item)
    {
        if (item == null)
            return;
        item.Reset();
        Put(item);
        poolCount++;
    }

    /// <summary>Drops the one that would be handed out next, whichever is given.</summary>
    public void Remove(T item) => Take();

    public void Dispose() => Reset();

    public override string ToString() => $"Current _poolCount:{poolCount} _outPoolCount:{outPoolCount}";

    protected abstract void Put(T item);

    protected abstract T Take();
}
