namespace Game;

public static class HashSetExtensions
{
    /// <summary>Adds the items of another set, and keeps the existing ones.</summary>
    public static void CopyFrom<T>(this HashSet<T> items, HashSet<T> other) => items.UnionWith(other);
}
