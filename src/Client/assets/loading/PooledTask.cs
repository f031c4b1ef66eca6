/*
 * Holds the values that a task container and a loader keep about a queued task, and clears them
 * when the task is recycled.
 */
using System.Collections;

namespace Game;

/// <summary>The base of pooled tasks.</summary>
public abstract class PooledTask : ObjectPoolItem<PooledTask>, ITask, IReset
{
    public uint BatchID { get; set; }

    public int Priority { get; set; }

    public int CreataTime { get; set; }

    public TaskStatus Status { get; set; }

    public virtual string IdentifiedKey { get; set; } = "";

    public int RefCount { get; set; }

    public abstract IEnumerator ExecuteTask();

    public abstract void FinishTask<TARGET>(TARGET? obj) where TARGET : class;

    public abstract void Reset();

    public override void poolRecycle()
    {
        base.poolRecycle();
        // Reset clears what a subclass adds, such as a callback; the shared values are cleared
        // right after it.
        Reset();
        (BatchID, RefCount, CreataTime, Priority, Status) = (0, 0, 0, 0, TaskStatus.UNDEFINE);
    }
}
