namespace Servers;

/// <summary>Something to be proud of. The client's table has its texts by number.</summary>
/// <param name="What">As errands call it.</param>
/// <param name="Count">How often it must have happened.</param>
sealed record Achievement(string What, int Count, Dictionary<string, int> Gifts)
{
    public static Dictionary<int, Achievement> All { get; } = Json.Table<Dictionary<int, Achievement>>("achievements");
}
