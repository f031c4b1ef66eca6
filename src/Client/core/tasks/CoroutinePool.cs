using System.Collections;

namespace Game;

/// <summary>Stepwise tasks that live on the core host, so that they survive the change of scenes.</summary>
[NotReplaceable]
public class CoroutinePool : IGCoreModule
{
    readonly List<CoroutineItem> mItemLst = [];

    /// <summary>The task's first step runs inside the call.</summary>
    public CoroutineItem StartCoroutine(Func<IEnumerator> func) => Start(CoroutineItem.New(func, null, null));

    public CoroutineItem StartCoroutine(Func<object?, IEnumerator> func, object? parameter) =>
        Start(CoroutineItem.New(null, func, parameter));

    /// <summary>Stops the first listed task that the same method of the same object made.</summary>
    public void StopCoroutine(Func<IEnumerator> func) => mItemLst.Find(item => func.Equals(item.Func))?.Stop();

    public virtual void Initial() => Forget();

    public virtual void Destroy() => Forget();

    /// <summary>Drops what has ended.</summary>
    public virtual void Update()
    {
        for (int i = 0; i < mItemLst.Count; i++)
        {
            if (!mItemLst[i].BDied)
                continue;
            CoroutineItem.Delete(mItemLst[i]);
            mItemLst.RemoveAt(i--);
        }
    }

    CoroutineItem Start(CoroutineItem item)
    {
        mItemLst.Add(item);
        item.Start();
        return item;
    }

    /// <summary>The record of a task that still runs stays with it: reused, it would serve two tasks.</summary>
    void Forget()
    {
        Update();
        mItemLst.Clear();
    }
}
