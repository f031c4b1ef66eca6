using Engine;

namespace Game;

/// <summary>Logs an error when the system is low on memory.</summary>
public static class LowMemoryManager
{
    public static bool ForceLowMemory { get; private set; }

    /// <param name="target">If not negative, the game always saves memory.</param>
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
