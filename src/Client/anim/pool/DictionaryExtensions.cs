namespace Game;

public static class DictionaryExtensions
{
    /// <summary>Null if the key is missing.</summary>
    public static TValue? Get<TKey, TValue>(this Dictionary<TKey, TValue> dict, TKey key)
        where TKey : notnull where TValue : class => dict.GetValueOrDefault(key);

    /// <summary>Adds all entries of another dictionary. Throws if both have the same key.</summary>
    public static void CopyFrom<TKey, TValue>(this Dictionary<TKey, TValue> dict, Dictionary<TKey, TValue> other)
        where TKey : notnull
    {
        foreach (var (key, value) in other)
            dict.Add(key, value);
    }

    /// <summary>Copies the lists too, so that the two dictionaries are independent.</summary>
    public static void CopyFrom<TKey, TValue>(this Dictionary<TKey, List<TValue>> dict, Dictionary<TKey, List<TValue>> other)
        where TKey : notnull
    {
        foreach (var (key, value) in other)
            dict.Add(key, [.. value]);
    }
}
