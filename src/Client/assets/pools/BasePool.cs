namespace Game;

/// <summary>The base of the asset module's pools. Subclasses choose the order in which objects are reused.</summary>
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

    /// <summary>Removes the next object, regardless of the argument.</summary>
    public void Remove(T item) => Take();

    public void Dispose() => Reset();

    public override string ToString() => $"Current _poolCount:{poolCount} _outPoolCount:{outPoolCount}";

    protected abstract void Put(T item);

    protected abstract T Take();
}
