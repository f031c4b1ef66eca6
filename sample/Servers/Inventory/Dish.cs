namespace Servers;

/// <summary>What comes out of a pot.</summary>
sealed record Dish
{
    /// <summary>The first that can be made of what is in a pot is cooked.</summary>
    static readonly Dictionary<string, Dish> all = Json.Table<Dictionary<string, Dish>>("cookbook");

    /// <summary>In the client's cookbook.</summary>
    public int Number { get; init; }

    public required Dictionary<string, int> Needs { get; init; }

    public double Seconds { get; init; }

    /// <returns>No name when nothing can be cooked of it.</returns>
    public static (string? Name, Dish? Dish) Of(Bag pot) => all.Where(dish => dish.Value.PortionsIn(pot) > 0)
        .Select(dish => (dish.Key, dish.Value)).FirstOrDefault();

    public int PortionsIn(Bag pot) => Needs.Min(need => pot.Count(need.Key) / need.Value);
}
