using System.Numerics;

namespace Game;

public static partial class UtilFunc
{
    static uint nextInstanceId = 1_000_000_000;

    /// <summary>An id for something that only this client knows.</summary>
    public static uint GetInstanceID() => nextInstanceId++;

    public static List<Vector3> ToVector3List(Vector3 position) => [position];

    /// <summary>Runs the callback unless it was handled before.</summary>
    public static void HandleFunctionOnce(Action callback, ref bool handled)
    {
        if (handled)
            return;
        handled = true;
        callback();
    }

    /// <summary>Whether the game master's tools are to end the game; they never are.</summary>
    public static bool GMExit() => false;

    /// <summary>Scripts replace it when they want to change assets as they are loaded.</summary>
    public static void RestoreMaterial(object? asset) { }
}
