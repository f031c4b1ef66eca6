namespace Game;

/// <summary>The free records of one type.</summary>
public static class SimplePool<T> where T : SimplePoolItem, new()
{
    const int UsualCapacity = 500;

    static readonly Queue<T> mPool = new();
    static int mCapacity = UsualCapacity;

    public static int Count => mPool.Count;

    /// <param name="fill">Makes as many records at once.</param>
    public static void SetCapacity(int capacity, bool fill = true)
    {
        mCapacity = capacity;
        while (fill && mPool.Count < capacity)
            mPool.Enqueue(new T());
    }

    public static T New() => mPool.TryDequeue(out var item) ? item : new T();

    public static void Delete(T? obj)
    {
        if (obj == null)
            return;
        if (mPool.Count >= mCapacity)
        {
            obj.Destroy();
            return;
        }
        obj.Reset();
        mPool.Enqueue(obj);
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
        while (mPool.TryDequeue(out var item))
            item.Destroy();
    }
}
