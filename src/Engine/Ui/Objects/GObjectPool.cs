using Engine.Scenes;

namespace Engine.Ui;

/// <summary>
/// Reuses UI objects, the latest first. So the rows of a list that is filled again keep their objects, and a menu stays beside its row.
/// </summary>
/// <param name="container">The parent for the scene objects of pooled UI objects.</param>
[ForScripts]
public sealed class GObjectPool(SceneObject? container = null)
{
    readonly Dictionary<string, Stack<GObject>> pool = [];

    public int Count => pool.Values.Sum(stack => stack.Count);

    /// <summary>Returns a pooled or new object, or null if the URL doesn't exist.</summary>
    public GObject? GetObject(string url)
    {
        if (UIPackage.GetItemByUrl(url) is not { } item)
            return null;
        if (pool.TryGetValue(item.Url, out var stack))
        {
            while (stack.TryPop(out var unused))
            {
                // Objects can be disposed while they are in the pool.
                if (!unused.Disposed)
                    return unused;
            }
        }
        return UIObjectFactory.New(item);
    }

    /// <returns>False if the object isn't from a package. The caller then has to dispose it.</returns>
    public bool ReturnObject(GObject returned)
    {
        if (returned.Disposed || returned.ResourceUrl is not { } url)
            return false;
        returned.RemoveFromParent();
        if (container != null)
            returned.DisplayObject.ParkUnder(container);
        if (!pool.TryGetValue(url, out var stack))
            pool[url] = stack = new Stack<GObject>();
        if (!stack.Contains(returned))
            stack.Push(returned);
        return true;
    }

    /// <summary>Disposes the pooled objects, except for those with <see cref="GObject.KeptByPool"/>.</summary>
    public void Clear()
    {
        foreach (var (url, stack) in pool.ToArray())
        {
            var kept = stack.Where(unused => unused is { KeptByPool: true, Disposed: false }).ToArray();
            foreach (var unused in stack.Except(kept).ToArray())
                unused.Dispose();
            if (kept.Length == 0)
                pool.Remove(url);
            else
                pool[url] = new Stack<GObject>(kept);
        }
    }
}
