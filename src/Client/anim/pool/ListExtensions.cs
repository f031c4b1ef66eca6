namespace Game;

/// <summary>Copies lists.</summary>
public static class ListExtensions
{
    public static void CopyFrom<T>(this List<T> dict, List<T> other) => dict.AddRange(other);
}
