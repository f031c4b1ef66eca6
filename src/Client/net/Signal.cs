using System.Threading.Tasks.Sources;

namespace Game;

/// <summary>Wakes one waiting loop; set before anybody waits, it lets the next wait pass at once. Allocates nothing.</summary>
[NotReplaceable]
sealed class Signal : IValueTaskSource
{
    const int Idle = 0;
    const int Raised = 1;
    const int Waiting = 2;

    ManualResetValueTaskSourceCore<bool> waiter = new() { RunContinuationsAsynchronously = true };
    int state;

    /// <summary>Callable from any thread.</summary>
    public void Raise()
    {
        while (true)
        {
            int before = Interlocked.CompareExchange(ref state, Raised, Idle);
            if (before != Waiting)
                return;
            if (Interlocked.CompareExchange(ref state, Idle, Waiting) == Waiting)
            {
                waiter.SetResult(true);
                return;
            }
        }
    }

    /// <summary>Only one loop may wait, and it looks again at what it waits for: a wait may end early.</summary>
    public ValueTask Wait()
    {
        waiter.Reset();
        if (Interlocked.CompareExchange(ref state, Waiting, Idle) == Idle)
            return new ValueTask(this, waiter.Version);
        Interlocked.Exchange(ref state, Idle);
        return default;
    }

    void IValueTaskSource.GetResult(short token) => waiter.GetResult(token);

    ValueTaskSourceStatus IValueTaskSource.GetStatus(short token) => waiter.GetStatus(token);

    void IValueTaskSource.OnCompleted(
        Action<object?> continuation, object? state, short token, ValueTaskSourceOnCompletedFlags flags) =>
        waiter.OnCompleted(continuation, state, token, flags);
}
