using System.Collections;

namespace Game;

/// <summary>A request for an asset; the deriving records know whom to tell.</summary>
public abstract class LoadTask : PooledTask
{
    /// <summary>Nothing: the loader does the work.</summary>
    public override IEnumerator ExecuteTask()
    {
        yield break;
    }

    public override void FinishTask<TARGET>(TARGET? obj) where TARGET : class
    {
        UtilFunc.RestoreMaterial(obj);
        Tell(obj);
    }

    public override void Reset()
    {
        IdentifiedKey = "";
        Forget();
    }

    /// <summary>Calls back with the asset, or with none when it is of another type.</summary>
    protected abstract void Tell(object? asset);

    /// <summary>Lets go of the callback and what it was to be given.</summary>
    protected abstract void Forget();
}
