namespace Servers;

/// <summary>What comes out of a pot, or of what else is filled and then works by itself.</summary>
sealed record Dish
{
    /// <summary>The first that can be made of what is in it is made.</summary>
    static readonly Dictionary<string, Dish> all = Json.Table<Dictionary<string, Dish>>("cookbook");

    /// <summary>In the client's cookbook.</summary>
    public int Number { get; init; }

    /// <summary>The kind of structure that makes it.</summary>
    public string In { get; init; } = "pot";

    public required Dictionary<string, int> Needs { get; init; }

    public double Seconds { get; init; }

    /// <returns>No name when nothing can be made of what is in it.</returns>
    public static (string? Name, Dish? Dish) Of(Structure pot) => all
        .Where(dish => (dish.Value.In == pot.Record.Kind || pot.Kind.Cooks.Contains(dish.Key)) && dish.Value.PortionsIn(pot.Bag) > 0)
        .Select(dish => (dish.Key, dish.Value)).FirstOrDefault();

    public int PortionsIn(Bag pot) => Needs.Min(need => pot.Count(need.Key) / need.Value);
}
