namespace Game;

public static class HashSetExtensions
{
    public static void CopyFrom<T>(this HashSet<T> dict, HashSet<T> other) => dict.UnionWith(other);
}
