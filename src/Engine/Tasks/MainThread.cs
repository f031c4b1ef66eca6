using System.Collections.Concurrent;

namespace Engine;

/// <summary>Hands the results of pool threads over to the main thread, which owns game, scene and scripts.</summary>
public static class MainThread
{
    static readonly ConcurrentQueue<Action> queue = new();

    /// <summary>
    /// Told on the main thread of everything that it will need from the pool. A recorder lets no frame begin before that is
    /// there, so that a game takes the same course again.
    /// </summary>
    public static Action<Task>? Awaited { get; set; }

    /// <summary>Runs the action at the start of the next frame; callable from any thread.</summary>
    public static void Post(Action action) => queue.Enqueue(action);

    /// <summary>Called by the frame loop alone. What is posted meanwhile waits for the next frame.</summary>
    public static void Run()
    {
        for (int left = queue.Count; left > 0 && queue.TryDequeue(out var action); left--)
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
