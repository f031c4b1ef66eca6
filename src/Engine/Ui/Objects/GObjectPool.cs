using Engine.Scenes;

namespace Engine.Ui;

/// <summary>Keeps UI objects that are out of use, to be shown again instead of new ones.</summary>
/// <param name="container">The scene objects of those kept stand under it.</param>
[ForScripts]
public sealed class GObjectPool(SceneObject? container = null)
{
    readonly Dictionary<string, Queue<GObject>> idle = [];

    public int Count => idle.Values.Sum(queue => queue.Count);

    /// <summary>An unused one, or a new one; null when no package has the address.</summary>
    public GObject? GetObject(string url)
    {
        if (UIPackage.GetItemByUrl(url) is not { } item)
            return null;
        if (idle.TryGetValue(item.Url, out var queue))
        {
            while (queue.TryDequeue(out var unused))
            {
                // Whoever made it may have ended it meanwhile.
                if (!unused.Disposed)
                    return unused;
            }
        }
        return UIObjectFactory.New(item);
    }

    /// <returns>False when the object came from no package: dispose of it.</returns>
    public bool ReturnObject(GObject returned)
    {
        if (returned.Disposed || returned.ResourceUrl is not { } url)
            return false;
        returned.RemoveFromParent();
        if (container != null)
            returned.DisplayObject.ParkUnder(container);
        if (!idle.TryGetValue(url, out var queue))
            idle[url] = queue = new Queue<GObject>();
        if (!queue.Contains(returned))
            queue.Enqueue(returned);
        return true;
    }

    /// <summary>Disposes of all but those that are to be kept.</summary>
    public void Clear()
    {
        foreach (var (url, queue) in idle.ToArray())
        {
            var kept = queue.Where(unused => unused is { KeptByPool: true, Disposed: false }).ToArray();
            foreach (var unused in queue.Except(kept).ToArray())
                unused.Dispose();
            if (kept.Length == 0)
                idle.Remove(url);
            else
                idle[url] = new Queue<GObject>(kept);
        }
    }
}
