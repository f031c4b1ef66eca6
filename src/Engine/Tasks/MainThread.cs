using System.Collections.Concurrent;

namespace Engine;

/// <summary>Runs actions on the main thread, which owns the game, the scene and the scripts.</summary>
public static class MainThread
{
    static readonly ConcurrentQueue<Action> queue = new();

    /// <summary>Runs the action at the start of the next frame. Can be called on any thread.</summary>
    public static void Post(Action action) => queue.Enqueue(action);

    /// <summary>Called once per frame. Actions that are added during the call run in the next frame.</summary>
    public static void Run()
    {
        for (int remaining = queue.Count; remaining > 0 && queue.TryDequeue(out var action); remaining--)
        {
            try
            {
                action();
            }
            catch (Exception e)
            {
                Log.Error("An action posted to the main thread failed", e);
            }
        }
    }
}
