namespace Game;

/// <summary>Short ways to read and copy maps.</summary>
public static class DictionaryExtensions
{
    /// <summary>None when the key is absent.</summary>
    public static TValue? Get<TKey, TValue>(this Dictionary<TKey, TValue> dict, TKey key)
        where TKey : notnull where TValue : class => dict.GetValueOrDefault(key);

    /// <summary>Adds all entries of another map. A key that both have is an error.</summary>
    public static void CopyFrom<TKey, TValue>(this Dictionary<TKey, TValue> dict, Dictionary<TKey, TValue> other)
        where TKey : notnull
    {
        foreach (var (key, value) in other)
            dict.Add(key, value);
    }

    /// <summary>The same with a new list for each key, so that changes to one aren't seen in the other.</summary>
    public static void CopyFrom<TKey, TValue>(this Dictionary<TKey, List<TValue>> dict, Dictionary<TKey, List<TValue>> other)
        where TKey : notnull
    {
        foreach (var (key, value) in other)
            dict.Add(key, [.. value]);
    }
}
