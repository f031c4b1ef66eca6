namespace Game;

/// <summary>Pools objects by the URL that they were created from.</summary>
public abstract class CommonPool<T> where T : class
{
    protected readonly Dictionary<string, List<T>> _pool = [];

    public virtual void Clear() => _pool.Clear();

    public abstract string GetUrl(T obj);

    public virtual bool ReturnObject(T obj)
    {
        string url = GetUrl(obj);
        if (!_pool.TryGetValue(url, out var idle))
            _pool.Add(url, idle = []);
        idle.Add(obj);
        return true;
    }

    /// <summary>The object that was returned last; null if there is none.</summary>
    protected T? Take(string url)
    {
        if (!_pool.TryGetValue(url, out var idle) || idle.Count == 0)
            return null;
        var last = idle[^1];
        idle.RemoveAt(idle.Count - 1);
        return last;
    }
}
