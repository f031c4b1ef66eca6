/*
 * Hands out one shared pool for each element type. The shorter FetchPool overloads fill in a
 * length of 0 and LIFO order and end in the overload with both settings, which looks the type up
 * and builds a pool on the first request.
 */
namespace Game;

/// <summary>Whether a pool returns the newest or the oldest object first.</summary>
public enum AccessModel
{
    LIFO,
    FIFO,
}

/// <summary>A pool for each type. The first call for a type determines its settings.</summary>
public interface IPoolChache
{
    IPool<T> FetchPool<T>() where T : class, IReset, new();

    IPool<T> FetchPool<T>(int defaultLength, AccessModel model) where T : class, IReset, new();

    IPool<T> FetchPool<T>(AccessModel model) where T : class, IReset, new();

    IPool<T> FetchPool<T>(int defaultLength) where T : class, IReset, new();
}

public class DefaultPoolChache : IPoolChache
{
    readonly Dictionary<Type, object> pools = [];

    public virtual IPool<T> FetchPool<T>() where T : class, IReset, new() => FetchPool<T>(0, AccessModel.LIFO);

    public virtual IPool<T> FetchPool<T>(int defaultLength, AccessModel model) where T : class, IReset, new()
    {
        if (!pools.TryGetValue(typeof(T), out object? pool))
        {
            // The pool's constructor creates defaultLength objects at once; with 0, the first
            // Fetch creates one.
            pool = model == AccessModel.FIFO ? new QueuePool<T>(defaultLength) : new StackPool<T>(defaultLength);
            pools[typeof(T)] = pool;
        }
        // The cast holds because a pool is stored only under the type it was built for.
        return (IPool<T>)pool;
    }

    public virtual IPool<T> FetchPool<T>(AccessModel model) where T : class, IReset, new() => FetchPool<T>(0, model);

    public virtual IPool<T> FetchPool<T>(int defaultLength) where T : class, IReset, new() =>
        FetchPool<T>(defaultLength, AccessModel.LIFO);
}
