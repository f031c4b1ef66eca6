using System.Collections;

namespace Game;

/// <summary>A request for an asset.</summary>
public abstract class LoadTask : PooledTask
{
    /// <summary>Does nothing, because the loader handles requests itself.</summary>
    public override IEnumerator ExecuteTask()
    {
        yield break;
    }

    public override void FinishTask<TARGET>(TARGET? obj) where TARGET : class
    {
        UtilFunc.RestoreMaterial(obj); // Does nothing, unless scripts replace it.
        InvokeCallback(obj);
    }

    public override void Reset()
    {
        IdentifiedKey = "";
        Forget();
    }

    /// <summary>Calls the callback with the asset, or with null if it has another type.</summary>
    protected abstract void InvokeCallback(object? asset);

    /// <summary>Clears the callback and its parameters.</summary>
    protected abstract void Forget();
}
