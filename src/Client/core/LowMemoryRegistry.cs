namespace Game;

/// <summary>A way to give memory back, offered by whoever holds much of it.</summary>
public delegate void LowMemoryHandler();

/// <summary>The ways to give memory back; whoever needs memory asks for them and runs them.</summary>
public static class LowMemoryRegistry
{
    static readonly HashSet<LowMemoryHandler> callbacks = [];

    public static void Register(LowMemoryHandler handler) => callbacks.Add(handler);

    public static void UnRegister(LowMemoryHandler handler) => callbacks.Remove(handler);

    /// <summary>The caller gives the list back to its <see cref="ListPool{T}"/>.</summary>
    public static List<LowMemoryHandler> GetCallbacks()
    {
        var list = ListPool<LowMemoryHandler>.Get();
        list.AddRange(callbacks);
        return list;
    }

    public static void ClearCallbacks() => callbacks.Clear();
}
