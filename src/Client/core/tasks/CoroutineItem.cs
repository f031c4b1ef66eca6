using System.Collections;
using Engine;

namespace Game;

/// <summary>A coroutine of the <see cref="CoroutinePool"/>.</summary>
[NotReplaceable]
public sealed class CoroutineItem : ObjectPoolItem<CoroutineItem>
{
    Routine? coroutine;
    bool stopped;

    public Func<IEnumerator>? Func { get; private set; }

    public Func<object?, IEnumerator>? FuncParam { get; private set; }

    public object? Parameter { get; private set; }

    /// <summary>Whether it has finished, failed or been stopped.</summary>
    public bool BDied => stopped || coroutine is { Done: true };

    public static CoroutineItem New(Func<IEnumerator>? func, Func<object?, IEnumerator>? funcParam, object? parameter)
    {
        var item = ObjectPool<CoroutineItem>.New();
        (item.Func, item.FuncParam, item.Parameter) = (func, funcParam, parameter);
        return item;
    }

    public static void Delete(CoroutineItem item) => ObjectPool<CoroutineItem>.Delete(item);

    public void Destroy() => Delete(this);

    /// <summary>Returns the running coroutine if it was already started.</summary>
    public Routine Start()
    {
        if (coroutine != null)
            return coroutine;
        var host = GCore.Instance ?? throw new InvalidOperationException("The game has ended, so no coroutine can start");
        coroutine = host.StartRoutine(Run());
        // Its first step may have called Stop.
        if (stopped)
            coroutine.Stop();
        return coroutine;
    }

    public void Stop()
    {
        // The item may already be back in the pool. A new coroutine that gets it must not be stopped.
        if (poolDestroyed())
            return;
        stopped = true;
        coroutine?.Stop();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        (Func, FuncParam, Parameter, coroutine, stopped) = (null, null, null, null, false);
    }

    /// <summary>Calls the function inside the coroutine, so that its exceptions are handled like those of later steps.</summary>
    IEnumerator Run()
    {
        yield return Func != null ? Func() : FuncParam!(Parameter);
    }
}
