using System.Collections;

namespace Game;

/// <summary>Stepwise tasks that live on the core host, so that they survive the change of scenes.</summary>
[NotReplaceable]
public class CoroutinePool : IGCoreModule
{
    readonly List<CoroutineItem> items = [];

    /// <summary>The task's first step runs inside the call.</summary>
    public CoroutineItem StartCoroutine(Func<IEnumerator> func) => Start(CoroutineItem.New(func, null, null));

    public CoroutineItem StartCoroutine(Func<object?, IEnumerator> func, object? parameter) =>
        Start(CoroutineItem.New(null, func, parameter));

    /// <summary>Stops the first listed task that the same method of the same object made.</summary>
    public void StopCoroutine(Func<IEnumerator> func) => items.Find(item => func.Equals(item.Func))?.Stop();

    public virtual void Initial() => Forget();

    public virtual void Destroy() => Forget();

    /// <summary>Drops what has ended.</summary>
    public virtual void Update()
    {
        for (int i = 0; i < items.Count; i++)
        {
            if (!items[i].BDied)
                continue;
            CoroutineItem.Delete(items[i]);
            items.RemoveAt(i--);
        }
    }

    CoroutineItem Start(CoroutineItem item)
    {
        items.Add(item);
        item.Start();
        return item;
    }

    /// <summary>The record of a task that still runs stays with it: reused, it would serve two tasks.</summary>
    void Forget()
    {
        Update();
        items.Clear();
    }
}
