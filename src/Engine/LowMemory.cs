namespace Engine;

/// <summary>The machine's word that memory is running out.</summary>
public static class LowMemory
{
    public static event Action? Reported;

    /// <summary>Called on the main thread by the window, which the system tells.</summary>
    public static void Report() => Reported?.Invoke();
}
