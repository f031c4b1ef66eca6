using System.Collections;

namespace Game;

/// <summary>Stepwise tasks that live on the core host, so that they survive the change of scenes.</summary>
public class CoroutinePool : IGCoreModule
{
    readonly List<CoroutineItem> mItemLst = [];

    /// <summary>The task's first step runs inside the call.</summary>
    public CoroutineItem StartCoroutine(Func<IEnumerator> func) => Start(CoroutineItem.New(func, null, null));

    public CoroutineItem StartCoroutine(Func<object?, IEnumerator> func, object? parameter) =>
        Start(CoroutineItem.New(null, func, parameter));

    /// <summary>Stops the first listed task that the same method of the same object made.</summary>
    public void StopCoroutine(Func<IEnumerator> func) => mItemLst.Find(item => func.Equals(item.Func))?.Stop();

    public virtual void Initial() => mItemLst.Clear();

    public virtual void Destroy() => mItemLst.Clear();

    /// <summary>
    /// Drops what has ended. Who started a task may still hold its record and stop it: reused, it would end somebody else's.
    /// </summary>
    public virtual void Update() => mItemLst.RemoveAll(static item => item.BDied);

    CoroutineItem Start(CoroutineItem item)
    {
        mItemLst.Add(item);
        item.Start();
        return item;
    }

}
