namespace Game;

/// <summary>Frees memory.</summary>
public delegate void LowMemoryHandler();

/// <summary>Holds callbacks that free memory.</summary>
public static class LowMemoryRegistry
{
    static readonly HashSet<LowMemoryHandler> callbacks = [];

    public static void Register(LowMemoryHandler handler) => callbacks.Add(handler);

    public static void UnRegister(LowMemoryHandler handler) => callbacks.Remove(handler);

    /// <summary>Return the list to its <see cref="ListPool{T}"/> after use.</summary>
    public static List<LowMemoryHandler> GetCallbacks()
    {
        var list = ListPool<LowMemoryHandler>.Get();
        list.AddRange(callbacks);
        return list;
    }

    public static void ClearCallbacks() => callbacks.Clear();
}
