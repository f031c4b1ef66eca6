namespace Servers;

/// <summary>An achievement. Its texts are in the client's table.</summary>
/// <param name="What">What to do, as in <see cref="Quest.Goals"/>.</param>
/// <param name="Count">How often to do it.</param>
sealed record Achievement(string What, int Count, Dictionary<string, int> Gifts)
{
    public static Dictionary<int, Achievement> All { get; } = Json.Table<Dictionary<int, Achievement>>("achievements");
}
