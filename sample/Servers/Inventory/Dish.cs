namespace Servers;

/// <summary>How an item is made in a pot, loom, forge or drying rack.</summary>
sealed record Dish
{
    /// <summary>If the ingredients make several dishes, the one that needs the most is made.</summary>
    static readonly ItemKind[] all =
        [.. ItemKind.All.Values.Where(item => item.Cook != null).OrderByDescending(item => item.Cook!.Needs.Values.Sum())];

    /// <summary>The kind of structure that makes it.</summary>
    public string In { get; init; } = "pot";

    public required Dictionary<string, int> Needs { get; init; }

    public double Seconds { get; init; }

    /// <returns>The item that the ingredients make; null if they don't make any.</returns>
    public static ItemKind? Of(Structure pot) => Array.Find(all, item =>
        (item.Cook!.In == pot.Record.Kind || pot.Kind.Cooks.Contains(item.Name)) && item.Cook.PortionsIn(pot.Bag) > 0);

    public int PortionsIn(Bag pot) => Needs.Min(need => pot.Count(need.Key) / need.Value);
}
