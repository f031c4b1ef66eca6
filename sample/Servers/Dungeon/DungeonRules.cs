namespace Servers;

/// <summary>The designers' settings for the dungeon.</summary>
/// <param name="Sizes">The size of each room template that clients can draw.</param>
/// <param name="Foes">The ordinary enemies.</param>
/// <param name="Lords">The bosses. Each dungeon names its own.</param>
/// <param name="Frozen">By structure: what replaces it in a frozen dungeon.</param>
/// <param name="Furniture">Several arrangements for each type of room. Types without arrangements use those of normal rooms.</param>
sealed record DungeonRules(
    DungeonRoomSize[] Sizes, Dictionary<string, CreatureKind> Foes, Dictionary<string, CreatureKind> Lords, Dictionary<string, string> Frozen,
    Dictionary<DungeonRoomKind, FurniturePiece[][]> Furniture)
{
    // Clients number the templates. These types of rooms have a template of their own.
    public const int Shop = 6;
    public const int Camp = 7;
    public const int Entry = 8;

    /// <summary>The templates up to this one are for all other rooms. This one is the largest.</summary>
    const int Ordinary = 5;

    public static DungeonRules Instance { get; } = Json.Table<DungeonRules>("dungeonrules");

    /// <param name="variant">Selects the arrangement. Consecutive numbers give different arrangements.</param>
    public FurniturePiece[] FurnitureOf(DungeonRoomKind kind, int variant)
    {
        var variants = Furniture.GetValueOrDefault(kind) ?? Furniture[DungeonRoomKind.Normal];
        return variants[variant % variants.Length];
    }

    public int TemplateFor(DungeonRoomKind kind, Random random) => kind switch
    {
        DungeonRoomKind.Entry => Entry,
        DungeonRoomKind.Shop => Shop,
        DungeonRoomKind.Boss => Ordinary,
        _ => random.Next(Ordinary) + 1,
    };
}

/// <summary>A structure in a room.</summary>
/// <param name="Is">The kind of structure.</param>
/// <param name="X">The distance from the centre: 0 is the centre, 1 the wall.</param>
sealed record FurniturePiece(string Is, float X, float Y);
