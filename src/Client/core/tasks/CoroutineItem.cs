using System.Collections;
using Engine;

namespace Game;

/// <summary>One stepwise task of the <see cref="CoroutinePool"/>.</summary>
[NotReplaceable]
public sealed class CoroutineItem : ObjectPoolItem<CoroutineItem>
{
    Routine? coroutine;
    bool stopped;

    public Func<IEnumerator>? Func { get; private set; }

    public Func<object?, IEnumerator>? FuncParam { get; private set; }

    public object? Parameter { get; private set; }

    /// <summary>Ended by itself, by a failure or by <see cref="Stop"/>.</summary>
    public bool BDied => stopped || coroutine is { Done: true };

    public static CoroutineItem New(Func<IEnumerator>? func, Func<object?, IEnumerator>? funcParam, object? parameter)
    {
        var item = ObjectPool<CoroutineItem>.New();
        (item.Func, item.FuncParam, item.Parameter) = (func, funcParam, parameter);
        return item;
    }

    public static void Delete(CoroutineItem item) => ObjectPool<CoroutineItem>.Delete(item);

    public void Destroy() => Delete(this);

    /// <summary>Starts it once; a second call gives the same task.</summary>
    public Routine Start()
    {
        if (coroutine != null)
            return coroutine;
        var host = GCore.Instance ?? throw new InvalidOperationException("The core host has ended; no task can start");
        coroutine = host.StartRoutine(Run());
        // Its own first step may have stopped it.
        if (stopped)
            coroutine.Stop();
        return coroutine;
    }

    public void Stop()
    {
        // Long ended: the record lies in its pool, and the next task must not find it stopped.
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

    /// <summary>Makes the steps inside the task, so that a factory that fails ends it as any other failure does.</summary>
    IEnumerator Run()
    {
        yield return Func != null ? Func() : FuncParam!(Parameter);
    }
}
