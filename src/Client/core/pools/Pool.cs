namespace Game;

/// <summary>Keeps objects for their next use; what is new and what is cleared its owner decides.</summary>
[NotReplaceable]
public sealed class Pool<T>
{
    readonly Stack<T> caches = new();
    readonly CreateHandler m_creater;
    readonly ReleaseHandler? m_releaseCallback;

    public Pool(CreateHandler creater, ReleaseHandler? releaseCallback = null)
    {
        m_creater = creater ?? throw new ArgumentNullException(nameof(creater), "创建器是必须的,不负责创建的责任事宜!");
        m_releaseCallback = releaseCallback;
    }

    public delegate T CreateHandler();

    public delegate void ReleaseHandler(T item);

    public T Get() => caches.TryPop(out var held) ? held : m_creater();

    public void Release(T item)
    {
        m_releaseCallback?.Invoke(item);
        if (item != null)
            caches.Push(item);
    }
}

/// <summary>Lists for short use; they come out empty.</summary>
[NotReplaceable]
public static class ListPool<T>
{
    static readonly Pool<List<T>> pool = new(static () => [], static list => list.Clear());

    public static List<T> Get() => pool.Get();

    public static void Release(List<T> list) => pool.Release(list);
}
