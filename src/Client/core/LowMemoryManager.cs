using Engine;

namespace Game;

/// <summary>Logs an error when the system is low on memory. Doesn't call the functions in <see cref="LowMemoryRegistry"/>.</summary>
public static class LowMemoryManager
{
    /// <summary>The game itself doesn't use this.</summary>
    public static bool ForceLowMemory { get; private set; }

    /// <param name="target">If not negative, this sets <see cref="ForceLowMemory"/>. Otherwise, the value doesn't matter.</param>
    public static void Start(long target)
    {
        ForceLowMemory |= target >= 0;
        LowMemory.Reported += LowMemoryExcutes.OnLowMemory;
    }

    public static void OnDestory()
    {
        LowMemoryRegistry.ClearCallbacks();
        LowMemory.Reported -= LowMemoryExcutes.OnLowMemory;
    }
}

public static class LowMemoryExcutes
{
    public static void OnLowMemory() => Log.Error("Low Memory");
}
