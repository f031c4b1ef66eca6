namespace Game;

public static class ListExtensions
{
    public static void CopyFrom<T>(this List<T> dict, List<T> other) => dict.AddRange(other);
}
