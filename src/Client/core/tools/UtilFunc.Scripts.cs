using System.Numerics;

namespace Game;

public static partial class UtilFunc
{
    static uint nextInstanceId = 1_000_000_000;

    /// <summary>Returns an id for something that exists only in this client.</summary>
    public static uint GetInstanceID() => nextInstanceId++;

    public static List<Vector3> ToVector3List(Vector3 position) => [position];

    /// <summary>Runs the callback and sets <paramref name="handled"/> to true, unless it already is.</summary>
    public static void HandleFunctionOnce(Action callback, ref bool handled)
    {
        if (handled)
            return;
        handled = true;
        callback();
    }

    /// <summary>Always false. Scripts may replace it.</summary>
    public static bool GMExit() => false;

    /// <summary>Called for each loaded asset. Scripts that want to change assets can replace this function.</summary>
    public static void RestoreMaterial(object? asset) { }
}
