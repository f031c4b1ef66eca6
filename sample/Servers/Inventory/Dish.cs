namespace Servers;

/// <summary>Something that is made in a pot, loom, forge or drying rack.</summary>
sealed record Dish
{
    /// <summary>If the ingredients make several dishes, the first one is made.</summary>
    static readonly Dictionary<string, Dish> all = Json.Table<Dictionary<string, Dish>>("cookbook");

    /// <summary>The id in the client's cookbook.</summary>
    public int Number { get; init; }

    /// <summary>The kind of structure that makes it.</summary>
    public string In { get; init; } = "pot";

    public required Dictionary<string, int> Needs { get; init; }

    public double Seconds { get; init; }

    /// <returns>Nulls if the ingredients don't make a dish.</returns>
    public static (string? Name, Dish? Dish) Of(Structure pot) => all
        .Where(dish => (dish.Value.In == pot.Record.Kind || pot.Kind.Cooks.Contains(dish.Key)) && dish.Value.PortionsIn(pot.Bag) > 0)
        .Select(dish => (dish.Key, dish.Value)).FirstOrDefault();

    /// <returns>0 if there is no longer such a dish.</returns>
    public static int NumberOf(string name) => all.GetValueOrDefault(name)?.Number ?? 0;

    public int PortionsIn(Bag pot) => Needs.Min(need => pot.Count(need.Key) / need.Value);
}
