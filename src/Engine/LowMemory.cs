namespace Engine;

/// <summary>Reports that the system is running out of memory.</summary>
public static class LowMemory
{
    public static event Action? Reported;

    /// <summary>Called by the window on the main thread.</summary>
    public static void Report() => Reported?.Invoke();
}
