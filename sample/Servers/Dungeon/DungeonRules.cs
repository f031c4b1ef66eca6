namespace Servers;

/// <summary>The designers' settings for the dungeon.</summary>
/// <param name="Sizes">The size of each room template that clients can draw.</param>
/// <param name="Foes">The ordinary enemies.</param>
/// <param name="Lords">The bosses. Each dungeon names its own, see <see cref="Dungeon"/>.</param>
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

    /// <summary>All other rooms use the templates from 1 to this number. The last of them is the largest room.</summary>
    const int LargestOrdinary = 5;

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
        DungeonRoomKind.Boss => LargestOrdinary,
        _ => random.Next(LargestOrdinary) + 1,
    };
}

/// <summary>A structure in a room.</summary>
/// <param name="Is">The kind of structure.</param>
/// <param name="X">The position: 0 is the centre of the room, and 1 the wall. At the homes of NPCs, it is in world units.</param>
sealed record FurniturePiece(string Is, float X, float Y);
