namespace Game;

/// <summary>
/// Holds all singletons by class name. Replacing <see cref="Current"/> resets them all.
/// </summary>
[NotReplaceable]
public sealed class Singletons
{
    static readonly Lock storeLock = new();

    /// <summary>Actions that clear <see cref="Cache{T}"/>, by class name.</summary>
    static readonly Dictionary<string, Action> clearActions = [];

    static volatile Singletons current = new();

    /// <summary>Exists before the game, because the launcher needs some singletons.</summary>
    public static Singletons Current
    {
        get => current;
        set
        {
            lock (storeLock)
            {
                current = value;
                foreach (var forgetInstance in clearActions.Values)
                    forgetInstance();
            }
        }
    }

    /// <summary>Singletons that exist as long as the game.</summary>
    public Dictionary<string, object> Permanent { get; } = [];

    /// <summary>Singletons that are dropped when the player logs out.</summary>
    public Dictionary<string, object> PerPlayer { get; } = [];

    /// <summary>
    /// Returns a singleton that exists as long as the game, and creates it on the first call. Later calls are as fast as reading a
    /// static field.
    /// </summary>
    public static T Get<T>() where T : class => Cache<T>.Instance ?? Create<T>(perPlayer: false);

    /// <summary>Returns a singleton that is recreated for the next player.</summary>
    public static T GetPerPlayer<T>() where T : class => Cache<T>.Instance ?? Create<T>(perPlayer: true);

    /// <returns>Null if it wasn't created yet.</returns>
    public static T? Find<T>() where T : class
    {
        if (Cache<T>.Instance is { } existing)
            return existing;
        lock (storeLock)
            return (T?)current.Permanent.GetValueOrDefault(typeof(T).FullName!);
    }

    /// <summary>Returns the existing singletons that implement an interface, except for those that are recreated for each player.</summary>
    public T[] All<T>() where T : class
    {
        lock (storeLock)
            return [.. Permanent.Values.OfType<T>()];
    }

    /// <summary>Sets a singleton that was created elsewhere.</summary>
    public static T Put<T>(T instance) where T : class
    {
        lock (storeLock)
        {
            current.Permanent[typeof(T).FullName!] = instance;
            AddToCache(instance);
        }
        return instance;
    }

    /// <summary>The next call of <see cref="Get{T}()"/> creates a new one.</summary>
    public static void Drop<T>() where T : class => Remove(current.Permanent, typeof(T).FullName!);

    internal static object Get(Dictionary<string, object> list, string name, Type? type = null)
    {
        lock (storeLock)
        {
            if (list.TryGetValue(name, out object? instance))
                return instance;
        }

        // Don't hold the lock: the constructor may wait for threads that need singletons too.
        object created = Activator.CreateInstance(type ?? ApplicationManager.FindType(name), nonPublic: true)!;
        lock (storeLock)
            return list.TryAdd(name, created) ? created : list[name];
    }

    internal static void Remove(Dictionary<string, object> list, string name)
    {
        lock (storeLock)
        {
            list.Remove(name);
            clearActions.GetValueOrDefault(name)?.Invoke();
        }
    }

    static T Create<T>(bool perPlayer) where T : class
    {
        lock (Cache<T>.CreationLock)
        {
            var store = current;
            var instance = (T)Get(perPlayer ? store.PerPlayer : store.Permanent, typeof(T).FullName!, typeof(T));
            lock (storeLock)
            {
                // The store may have been replaced meanwhile.
                if (store == current)
                    AddToCache(instance);
            }
            return instance;
        }
    }

    static void AddToCache<T>(T instance) where T : class
    {
        Cache<T>.Instance = instance;
        clearActions[typeof(T).FullName!] = static () => Cache<T>.Instance = null;
    }

    /// <summary>Caches the singleton of the current store.</summary>
    static class Cache<T> where T : class
    {
        public static readonly Lock CreationLock = new();
        public static T? Instance;
    }
}
