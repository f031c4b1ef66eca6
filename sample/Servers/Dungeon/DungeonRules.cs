namespace Servers;

/// <summary>What designers say about the cellar.</summary>
/// <param name="Sizes">Of the rooms that clients can draw, by their numbers.</param>
/// <param name="Foes">Kinds by their names.</param>
/// <param name="Lords">Those who guard the way out; each dungeon names its own.</param>
/// <param name="Frozen">What stands where the cellar is frozen, by what stands there elsewhere.</param>
/// <param name="Furniture">
/// What can stand in each kind of room, in several ways; those without furniture of their own have that of usual ones.
/// </param>
sealed record DungeonRules(
    DungeonRoomSize[] Sizes, Dictionary<string, CreatureKind> Foes, Dictionary<string, CreatureKind> Lords, Dictionary<string, string> Frozen,
    Dictionary<DungeonRoomKind, FurniturePiece[][]> Furniture)
{
    // As clients number the rooms that always look the same.
    public const int Shop = 6;
    public const int Camp = 7;
    public const int Entry = 8;

    /// <summary>The rooms before these are for all others; the last of them is the largest.</summary>
    const int Ordinary = 5;

    public static DungeonRules Instance { get; } = Json.Table<DungeonRules>("dungeonrules");

    /// <param name="way">Neighbouring numbers lead to different ones.</param>
    public FurniturePiece[] FurnitureOf(DungeonRoomKind kind, int way)
    {
        var ways = Furniture.GetValueOrDefault(kind) ?? Furniture[DungeonRoomKind.Normal];
        return ways[way % ways.Length];
    }

    public int TemplateFor(DungeonRoomKind kind, Random random) => kind switch
    {
        DungeonRoomKind.Entry => Entry,
        DungeonRoomKind.Shop => Shop,
        DungeonRoomKind.Boss => Ordinary,
        _ => random.Next(Ordinary) + 1,
    };
}

/// <summary>Something that stands in a room.</summary>
/// <param name="Is">A kind of structure.</param>
/// <param name="X">From the middle, as a part of the way to the wall.</param>
sealed record FurniturePiece(string Is, float X, float Y);
