using Engine;

namespace Game;

/// <summary>Notes when the machine runs out of memory, for as long as the game runs.</summary>
public static class LowMemoryManager
{
    public static bool ForceLowMemory { get; private set; }

    /// <param name="target">Below 0 the game does without its low-memory ways.</param>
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

/// <summary>What happens when the machine reports low memory.</summary>
public static class LowMemoryExcutes
{
    public static void OnLowMemory() => Log.Error("Low Memory");
}
