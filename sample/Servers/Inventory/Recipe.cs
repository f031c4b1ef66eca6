namespace Servers;

/// <summary>What it takes to craft an item or structure, which has the same name as the recipe.</summary>
sealed record Recipe
{
    public Dictionary<string, int> Needs { get; init; } = [];

    /// <summary>How many items it makes.</summary>
    public int Makes { get; init; } = 1;

    /// <summary>The level of workbench at which it is learned; 0 if everybody knows it.</summary>
    public int Science { get; init; }

    /// <returns>Null if there is no such recipe.</returns>
    public static Recipe? Of(string name) =>
        ItemKind.All.TryGetValue(name, out var item) ? item.Craft : StructureKind.Exists(name) ? StructureKind.Of(name).Craft : null;
}
