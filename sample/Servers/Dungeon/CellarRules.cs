namespace Servers;

/// <summary>What designers say about the cellar.</summary>
/// <param name="Sizes">Of the rooms that clients can draw, by their numbers.</param>
/// <param name="Foes">Kinds by their names.</param>
/// <param name="Lords">Those who guard the way out; each dungeon names its own.</param>
/// <param name="Frozen">What stands where the cellar is frozen, by what stands there elsewhere.</param>
/// <param name="Furniture">
/// What can stand in each kind of room, in several ways; those without furniture of their own have that of usual ones.
/// </param>
sealed record CellarRules(
    ChamberSize[] Sizes, Dictionary<string, Kind> Foes, Dictionary<string, Kind> Lords, Dictionary<string, string> Frozen,
    Dictionary<ChamberKind, Furnishing[][]> Furniture)
{
    // As clients number the rooms that always look the same.
    public const int Shop = 6;
    public const int Camp = 7;
    public const int Entry = 8;

    /// <summary>The rooms before these are for all others; the last of them is the largest.</summary>
    const int Ordinary = 5;

    public static CellarRules Instance { get; } = Json.Table<CellarRules>("cellar");

    /// <param name="way">Neighbouring numbers lead to different ones.</param>
    public Furnishing[] FurnitureOf(ChamberKind kind, int way)
    {
        var ways = Furniture.GetValueOrDefault(kind) ?? Furniture[ChamberKind.Normal];
        return ways[way % ways.Length];
    }

    public int TemplateFor(ChamberKind kind, Random random) => kind switch
    {
        ChamberKind.Entry => Entry,
        ChamberKind.Shop => Shop,
        ChamberKind.Boss => Ordinary,
        _ => random.Next(Ordinary) + 1,
    };
}

/// <summary>Something that stands in a room.</summary>
/// <param name="Is">A kind of structure.</param>
/// <param name="X">From the middle, as a part of the way to the wall.</param>
sealed record Furnishing(string Is, float X, float Y);
