using System.Threading.Tasks.Sources;

namespace Game;

/// <summary>Wakes a waiting loop. If none is waiting, the next wait returns at once. Allocates nothing.</summary>
[NotReplaceable]
sealed class Signal : IValueTaskSource
{
    const int Idle = 0;
    const int Raised = 1;
    const int Waiting = 2;

    ManualResetValueTaskSourceCore<bool> waiter = new() { RunContinuationsAsynchronously = true };
    int state;

    /// <summary>Can be called from any thread.</summary>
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

    /// <summary>Only one loop may wait. Check the condition again afterwards, because a wait can end early.</summary>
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
