using Engine;

namespace Game;

/// <summary>
/// Records by name. Those that nobody has used for a while are kept aside: whoever still asks for one by its name gets it
/// back, and others take one over to fill it anew.
/// </summary>
/// <param name="keepTime">Seconds without use until a record is set aside; 0 keeps all.</param>
/// <param name="capacity">So many are kept aside; further ones are destroyed.</param>
public sealed class CachePool<T>(int keepTime, int capacity) where T : ObjectLifeCycle, new()
{
    readonly Dictionary<string, T> cacheDict = [];

    /// <summary>In use, in the order in which they came.</summary>
    readonly LinkedList<T> cache = new();

    /// <summary>Set aside, from the oldest to the newest.</summary>
    readonly LinkedList<T> pool = new();

    float lastUpdateTime;

    /// <summary>One that was set aside, emptied, or a new one. It belongs to no name yet.</summary>
    public T New()
    {
        if (pool.First is not { } link)
            return new T();
        var obj = link.Value;
        Forget(obj);
        obj.Reset();
        obj.UpdateLife();
        return obj;
    }

    /// <summary>Finding it counts as use.</summary>
    public T? Get(string name)
    {
        if (!cacheDict.TryGetValue(name, out var obj))
            return null;
        obj.UpdateLife();
        if (obj.Link is LinkedListNode<T> link && link.List == pool)
        {
            pool.Remove(link);
            cache.AddLast(link);
        }
        return obj;
    }

    /// <summary>A record that is in the cache already stays as it is; another one of that name is replaced.</summary>
    public void Put(string name, T obj)
    {
        if (obj.Link != null)
            return;
        if (cacheDict.TryGetValue(name, out var former))
            Forget(former);
        obj.name = name;
        obj.Link = cache.AddLast(obj);
        obj.UpdateLife();
        cacheDict[name] = obj;
    }

    /// <summary>Called each frame; looks through the records once in <c>keepTime</c> seconds.</summary>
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
        for (var link = cache.First; link != null;)
        {
            var next = link.Next;
            if (link.Value.GetUpdateLife() is > 0 and var used && used < now - keepTime)
                SetAside(link);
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
        cache.Clear();
        pool.Clear();
    }

    void SetAside(LinkedListNode<T> link)
    {
        if (pool.Count < capacity)
        {
            cache.Remove(link);
            pool.AddLast(link);
            return;
        }
        Forget(link.Value);
        link.Value.Destroy();
    }

    void Forget(T obj)
    {
        var link = (LinkedListNode<T>)obj.Link!;
        link.List!.Remove(link);
        obj.Link = null;
        cacheDict.Remove(obj.name!);
    }
}
