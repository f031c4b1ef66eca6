namespace Game;

public static class ListExtensions
{
    /// <summary>Appends all items of another list.</summary>
    public static void CopyFrom<T>(this List<T> list, List<T> other) => list.AddRange(other);
}
