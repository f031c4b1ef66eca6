using System.Collections;

namespace Game;

/// <summary>A request for an asset; the deriving records know whom to tell.</summary>
public abstract class LoadTask : ObjectPoolItem<LoadTask>, ITask, IReset
{
    public uint BatchID { get; set; }

    public int Priority { get; set; }

    public int CreataTime { get; set; }

    public TaskStatus Status { get; set; }

    public string IdentifiedKey { get; set; } = "";

    /// <summary>How many users the load adds to the asset's bundle.</summary>
    public int RefCount { get; set; }

    /// <summary>Nothing: the loader does the work.</summary>
    public virtual IEnumerator ExecuteTask()
    {
        yield break;
    }

    public virtual void FinishTask<TARGET>(TARGET? obj) where TARGET : class
    {
        UtilFunc.RestoreMaterial(obj);
        Tell(obj);
    }

    public virtual void Reset()
    {
        IdentifiedKey = "";
        Status = TaskStatus.UNDEFINE;
        Forget();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        Reset();
        (BatchID, RefCount, CreataTime, Priority) = (0, 0, 0, 0);
    }

    /// <summary>Calls back with the asset, or with none when it is of another type.</summary>
    protected abstract void Tell(object? asset);

    /// <summary>Lets go of the callback and what it was to be given.</summary>
    protected abstract void Forget();
}
