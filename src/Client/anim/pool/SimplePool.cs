namespace Game;

/// <summary>A pool of unused objects of one type.</summary>
public static class SimplePool<T> where T : SimplePoolItem, new()
{
    const int DefaultCapacity = 500;

    static readonly Queue<T> pool = new();
    static int maxSize = DefaultCapacity;

    public static int Count => pool.Count;

    /// <summary>Sets the maximum size. Objects are only created when they are needed.</summary>
    public static void SetCapacity(int capacity) => maxSize = capacity;

    public static T New() => pool.TryDequeue(out var item) ? item : new T();

    public static void Delete(T? obj)
    {
        if (obj == null)
            return;
        if (pool.Count >= maxSize)
        {
            obj.Destroy();
            return;
        }
        obj.Reset();
        pool.Enqueue(obj);
    }

    /// <summary>Returns all objects of a list and clears it.</summary>
    public static void DeleteAll(List<T> list)
    {
        foreach (var item in list)
            Delete(item);
        list.Clear();
    }

    public static void Clear()
    {
        while (pool.TryDequeue(out var item))
            item.Destroy();
    }
}
