namespace Servers;

/// <summary>What it takes to make something, which is named as the recipe: a thing to carry, or one that stands in the world.</summary>
sealed record Recipe
{
    static readonly Dictionary<string, Recipe> all = Json.Table<Dictionary<string, Recipe>>("recipes");

    public Dictionary<string, int> Needs { get; init; } = [];

    /// <summary>So many come out.</summary>
    public int Makes { get; init; } = 1;

    /// <summary>How good the workbench must be at which it is learnt; 0: it is known from the first on.</summary>
    public int Science { get; init; }

    /// <returns>None when there is no such recipe.</returns>
    public static Recipe? Of(string name) => all.GetValueOrDefault(name);
}
