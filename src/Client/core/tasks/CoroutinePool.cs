using System.Collections;

namespace Game;

/// <summary>Runs coroutines that survive scene changes.</summary>
[NotReplaceable]
[ForScripts]
public class CoroutinePool : IGCoreModule
{
    readonly List<CoroutineItem> items = [];

    /// <summary>Runs the first step at once.</summary>
    public CoroutineItem StartCoroutine(Func<IEnumerator> func) => Start(CoroutineItem.New(func, funcParam: null, parameter: null));

    public CoroutineItem StartCoroutine(Func<object?, IEnumerator> func, object? parameter) =>
        Start(CoroutineItem.New(func: null, func, parameter));

    /// <summary>Stops the first coroutine that was started with the same function.</summary>
    public void StopCoroutine(Func<IEnumerator> func) => items.Find(item => func.Equals(item.Func))?.Stop();

    public virtual void Initial() => Forget();

    public virtual void Destroy() => Forget();

    /// <summary>Removes coroutines that have ended.</summary>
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

    /// <summary>Doesn't return items of running coroutines to their object pool. Otherwise, two coroutines could share an item.</summary>
    void Forget()
    {
        Update();
        items.Clear();
    }
}
