using Engine;

namespace Game;

/// <summary>
/// Caches objects by name. Objects that haven't been used for a while become spare: they can still be found by name, until
/// <see cref="New"/> reuses them for something else.
/// </summary>
/// <param name="keepTime">After how many seconds without use an object becomes spare; 0 for never.</param>
/// <param name="capacity">The maximum number of spare objects. Further ones are destroyed.</param>
public sealed class CachePool<T>(int keepTime, int capacity) where T : ObjectLifeCycle, new()
{
    readonly Dictionary<string, T> cacheDict = [];

    /// <summary>Objects in use, in the order in which they were added.</summary>
    readonly LinkedList<T> inUse = new();

    /// <summary>Spare objects, the oldest first.</summary>
    readonly LinkedList<T> spare = new();

    float lastUpdateTime;

    /// <summary>Returns an empty object, reusing a spare one if possible. Add it with <see cref="Put"/>.</summary>
    public T New()
    {
        if (spare.First is not { } link)
            return new T();
        var obj = link.Value;
        Remove(obj);
        obj.name = null; // Lets code that still holds the object notice that it is empty, even if it is never put back.
        obj.Reset();
        obj.UpdateLife();
        return obj;
    }

    /// <summary>Null if it doesn't exist. Otherwise, the object counts as used now.</summary>
    public T? Get(string name)
    {
        if (!cacheDict.TryGetValue(name, out var obj))
            return null;
        obj.UpdateLife();
        if (obj.Link is LinkedListNode<T> link && link.List == spare)
        {
            spare.Remove(link);
            inUse.AddLast(link);
        }
        return obj;
    }

    /// <summary>Replaces another object with the same name. Does nothing if this one is already in the cache.</summary>
    public void Put(string name, T obj)
    {
        if (obj.Link != null)
            return;
        if (cacheDict.TryGetValue(name, out var former))
            Remove(former);
        obj.name = name;
        obj.Link = inUse.AddLast(obj);
        obj.UpdateLife();
        cacheDict[name] = obj;
    }

    /// <summary>Called each frame, but only checks the objects every <c>keepTime</c> seconds.</summary>
    public void UpdateLife()
    {
        float now = (float)Clock.GameTime;
        if (keepTime == 0)
            return;
        if (lastUpdateTime == 0)
            lastUpdateTime = now;
        if (now - lastUpdateTime < keepTime)
            return;
        lastUpdateTime = now;
        for (var link = inUse.First; link != null;)
        {
            var next = link.Next;
            if (link.Value.GetUpdateLife() is > 0 and var lastUse && lastUse < now - keepTime)
                MakeSpare(link);
            link = next;
        }
    }

    public void Clear()
    {
        foreach (var obj in cacheDict.Values)
        {
            obj.Link = null;
            obj.Destroy();
        }
        cacheDict.Clear();
        inUse.Clear();
        spare.Clear();
    }

    void MakeSpare(LinkedListNode<T> link)
    {
        if (spare.Count < capacity)
        {
            inUse.Remove(link);
            spare.AddLast(link);
            return;
        }
        Remove(link.Value);
        link.Value.Destroy();
    }

    void Remove(T obj)
    {
        var link = (LinkedListNode<T>)obj.Link!;
        link.List!.Remove(link);
        obj.Link = null;
        cacheDict.Remove(obj.name!);
    }
}
