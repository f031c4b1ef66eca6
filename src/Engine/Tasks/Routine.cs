using System.Collections;

namespace Engine;

/// <summary>
/// A coroutine on the main thread. It can yield an <see cref="IWait"/>, an enumerator to run first, or anything else to
/// continue in the next frame.
/// </summary>
public sealed class Routine : IWait
{
    readonly Stack<IEnumerator> steps = new();
    IWait? currentWait;
    bool stepping;

    internal Routine(IEnumerator first) => steps.Push(first);

    /// <summary>Whether the coroutine has ended, was stopped or has failed.</summary>
    public bool Done { get; private set; }

    /// <summary>The exception that ended the coroutine, or null.</summary>
    public Exception? Error { get; private set; }

    public void Stop()
    {
        if (Done)
            return;
        Done = true;
        currentWait = null;
        if (!stepping)
            CleanUp();
    }

    internal void Step()
    {
        if (Done)
            return;
        stepping = true;
        try
        {
            if (currentWait is { Done: false })
                return;
            currentWait = null;
            while (!Done && currentWait == null && steps.TryPeek(out var step))
            {
                if (!step.MoveNext())
                {
                    steps.Pop();
                    continue;
                }
                if (step.Current is IEnumerator inner)
                    steps.Push(inner);
                else if (step.Current is IWait wait)
                    currentWait = wait.Done ? null : wait;
                else
                    return;
            }
            Done |= steps.Count == 0;
        }
        catch (Exception e)
        {
            Error = e;
            Stop();
            Log.Error("A coroutine failed", e);
        }
        finally
        {
            // A step may have stopped its own coroutine, whose finally blocks can only run after the step.
            stepping = false;
            if (Done)
                CleanUp();
        }
    }

    void CleanUp()
    {
        while (steps.TryPop(out var step))
            (step as IDisposable)?.Dispose();
    }
}
