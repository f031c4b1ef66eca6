namespace Game;

/// <summary>Reuses objects. The owner decides how they are created and cleared.</summary>
[NotReplaceable]
public sealed class Pool<T>
{
    readonly Stack<T> caches = new();
    readonly CreateHandler create;
    readonly ReleaseHandler? release;

    public Pool(CreateHandler creater, ReleaseHandler? releaseCallback = null)
    {
        // "A function that creates objects is required"
        create = creater ?? throw new ArgumentNullException(nameof(creater), "创建器是必须的,不负责创建的责任事宜!");
        release = releaseCallback;
    }

    public delegate T CreateHandler();

    public delegate void ReleaseHandler(T item);

    public T Get() => caches.TryPop(out var held) ? held : create();

    public void Release(T item)
    {
        release?.Invoke(item);
        if (item != null)
            caches.Push(item);
    }
}

/// <summary>Reuses lists. They are cleared when they are released.</summary>
[NotReplaceable]
public static class ListPool<T>
{
    static readonly Pool<List<T>> pool = new(static () => [], static list => list.Clear());

    public static List<T> Get() => pool.Get();

    public static void Release(List<T> list) => pool.Release(list);
}
