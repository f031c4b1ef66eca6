namespace Game;

/// <summary>Reuses objects by name. For scripts.</summary>
[ForScripts]
public static class XUIPoolHelper
{
    static readonly Dictionary<string, List<object?>> pool = [];
    static readonly Dictionary<string, Func<object>> makers = [];

    public static void SetCreateCall(string key, Func<object> create) => makers[key] = create;

    /// <summary>Returns the oldest pooled object, or creates a new one.</summary>
    public static object GetObject(string key)
    {
        if (!makers.TryGetValue(key, out var create))
            throw new InvalidOperationException("error pool init");
        var held = ListOf(key);
        held.RemoveAll(static item => item == null);
        if (held.Count == 0)
            return create();
        object first = held[0]!;
        held.RemoveAt(0);
        return first;
    }

    /// <summary>Does nothing if <see cref="SetCreateCall"/> wasn't called for the name.</summary>
    public static void Recycle(string key, object? item)
    {
        if (makers.ContainsKey(key))
            ListOf(key).Add(item);
    }

    static List<object?> ListOf(string key)
    {
        if (!pool.TryGetValue(key, out var list))
            pool[key] = list = [];
        return list;
    }
}
