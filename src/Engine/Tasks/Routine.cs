using System.Collections;

namespace Engine;

/// <summary>
/// A task that runs in steps on the main thread. It yields an <see cref="IWait"/>, another enumerator to run first,
/// or anything else to go on in the next frame.
/// </summary>
public sealed class Routine : IWait
{
    readonly Stack<IEnumerator> steps = new();
    IWait? waiting;
    bool stepping;

    internal Routine(IEnumerator first) => steps.Push(first);

    /// <summary>Ended by itself, by <see cref="Stop"/> or by an exception.</summary>
    public bool Done { get; private set; }

    /// <summary>The exception that ended it, if one did.</summary>
    public Exception? Error { get; private set; }

    public void Stop()
    {
        if (Done)
            return;
        Done = true;
        waiting = null;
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
            if (waiting is { Done: false })
                return;
            waiting = null;
            while (!Done && waiting == null && steps.TryPeek(out var step))
            {
                if (!step.MoveNext())
                {
                    steps.Pop();
                    continue;
                }
                if (step.Current is IEnumerator inner)
                    steps.Push(inner);
                else if (step.Current is IWait wait)
                    waiting = wait.Done ? null : wait;
                else
                    return;
            }
            Done |= steps.Count == 0;
        }
        catch (Exception e)
        {
            Error = e;
            Stop();
            Log.Error("A stepwise task failed", e);
        }
        finally
        {
            // A step may have stopped its own task; its clean-up code must not run while it does.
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
