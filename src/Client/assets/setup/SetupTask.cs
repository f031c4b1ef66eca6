using System.Collections;
using Engine;

namespace Game;

/// <summary>Base of the set-up tasks, which tell how far they are.</summary>
public abstract class SetupTask : ObjectPoolItem<SetupTask>, ITask, IReset
{
    public uint BatchID { get; set; }

    public int Priority { get; set; }

    public int CreataTime { get; set; }

    public TaskStatus Status { get; set; }

    public int RefCount { get; set; }

    /// <summary>Always the task's own name.</summary>
    public string IdentifiedKey
    {
        get => GetType().Name;
        set { }
    }

    /// <summary>Gets the progress in per cent.</summary>
    public Action<int>? Callback { get; set; }

    public abstract IEnumerator ExecuteTask();

    public virtual void FinishTask<TARGET>(TARGET? obj) where TARGET : class { }

    public virtual void Reset() { }

    public override void poolRecycle()
    {
        base.poolRecycle();
        Reset();
        (Callback, BatchID, Priority, CreataTime, Status) = (null, 0, 0, 0, TaskStatus.UNDEFINE);
    }

    protected static void LogFailure(string task, string? error, string path) => Log.Error($"{task} error :{error} Path:{path}");
}
