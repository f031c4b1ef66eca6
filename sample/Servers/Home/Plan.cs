namespace Servers;

/// <summary>What it takes to build a structure or floor at home.</summary>
sealed record Plan
{
    static readonly Dictionary<string, Plan> byKind = Json.Table<Dictionary<string, Plan>>("structures")
        .Concat(Json.Table<Dictionary<string, Plan>>("floors")).Where(plan => plan.Value.Id != 0).ToDictionary();
    static readonly Dictionary<uint, string> kinds = byKind.ToDictionary(plan => plan.Value.Id, plan => plan.Key);

    /// <summary>The id in the client's tables; 0 if it can't be built at home.</summary>
    public uint Id { get; init; }

    /// <summary>How much room it needs to each side, in hundredths of a unit.</summary>
    public int Space { get; init; }

    /// <summary>The kind of ground, if it is a floor; 0 if it is a structure.</summary>
    public int Ground { get; init; }

    /// <summary>Empty if it can't be built, only upgraded from another one.</summary>
    public Dictionary<string, int> Needs { get; init; } = [];

    /// <summary>The level of the home that it requires.</summary>
    public int Level { get; init; } = 1;

    /// <summary>How much gold it costs to learn it; 0 if everybody knows it.</summary>
    public int Lesson { get; init; }

    /// <summary>The kind to which it can be upgraded; empty if there is none.</summary>
    public string Next { get; init; } = "";

    /// <summary>The price of the upgrade.</summary>
    public Dictionary<string, int> Price { get; init; } = [];

    /// <returns>Null if it can't be built at home.</returns>
    public static Plan? Of(string kind) => byKind.GetValueOrDefault(kind);

    /// <returns>How much room a structure needs to each side, in units. Clients have the same rule for their preview.</returns>
    public static float SpaceOf(string kind)
    {
        const int minimum = 50;
        return (Of(kind)?.Space ?? Math.Max(minimum, StructureKind.Of(kind).Room)) / 100f;
    }

    /// <returns>The kind of structure with an id; empty if there is none.</returns>
    public static string KindOf(uint id) => kinds.GetValueOrDefault(id, "");

    /// <summary>Whether a structure of the first kind is one of the second kind, or an upgrade of it.</summary>
    public static bool IsVersionOf(string kind, string original) =>
        kind == original || byKind.Any(plan => plan.Value.Next == kind && IsVersionOf(plan.Key, original));

    /// <returns>Everything that was paid for a structure, including upgrades.</returns>
    public static IEnumerable<KeyValuePair<string, int>> CostOf(string kind) => byKind
        .Where(plan => plan.Value.Next == kind)
        .SelectMany(static plan => CostOf(plan.Key).Concat(plan.Value.Price))
        .Concat(Of(kind)?.Needs ?? []);

    /// <returns>The number of items that were paid for a structure.</returns>
    public static int WorthOf(string kind) => CostOf(kind).Sum(static item => item.Value);
}
