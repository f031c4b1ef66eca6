namespace Game;

/// <summary>The free records of one type.</summary>
public static class SimplePool<T> where T : SimplePoolItem, new()
{
    const int UsualCapacity = 500;

    static readonly Queue<T> pool = new();
    static int mostKept = UsualCapacity;

    public static int Count => pool.Count;

    /// <summary>How many it keeps; they are made as they are needed, so that the start is quick.</summary>
    public static void SetCapacity(int capacity) => mostKept = capacity;

    public static T New() => pool.TryDequeue(out var item) ? item : new T();

    public static void Delete(T? obj)
    {
        if (obj == null)
            return;
        if (pool.Count >= mostKept)
        {
            obj.Destroy();
            return;
        }
        obj.Reset();
        pool.Enqueue(obj);
    }

    /// <summary>Gives back all of a list and empties it.</summary>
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
