namespace Servers;

/// <summary>What it takes to build something at home.</summary>
sealed record Plan
{
    static readonly Dictionary<string, Plan> byKind = Json.Table<Dictionary<string, Plan>>("plans");
    static readonly Dictionary<uint, string> kinds = byKind.ToDictionary(plan => plan.Value.Id, plan => plan.Key);

    /// <summary>Clients know it by this number.</summary>
    public required uint Id { get; init; }

    /// <summary>So far from it nothing else begins, in hundredths.</summary>
    public required int Space { get; init; }

    /// <summary>A floor is no thing, but a ground, as clients number them.</summary>
    public int Ground { get; init; }

    /// <summary>Nothing: it isn't built, only made out of another.</summary>
    public Dictionary<string, int> Needs { get; init; } = [];

    /// <summary>Only homes of this level have room for it.</summary>
    public int Level { get; init; } = 1;

    /// <summary>It takes so much gold to learn it; 0: everybody knows it.</summary>
    public int Lesson { get; init; }

    /// <summary>The better kind that it can be made into; empty: there is none.</summary>
    public string Next { get; init; } = "";

    /// <summary>What that takes.</summary>
    public Dictionary<string, int> Price { get; init; } = [];

    /// <returns>None when such a thing can't be built at home.</returns>
    public static Plan? Of(string kind) => byKind.GetValueOrDefault(kind);

    /// <returns>The kind of structure that has the number; empty when none has.</returns>
    public static string KindOf(uint id) => kinds.GetValueOrDefault(id, "");

    /// <returns>What has gone into one, also into what it was made out of.</returns>
    public static IEnumerable<KeyValuePair<string, int>> CostOf(string kind) => byKind
        .Where(plan => plan.Value.Next == kind)
        .SelectMany(static plan => CostOf(plan.Key).Concat(plan.Value.Price))
        .Concat(Of(kind)?.Needs ?? []);

    public static int WorthOf(string kind) => CostOf(kind).Sum(static item => item.Value);
}
