namespace Servers;

/// <summary>How far down the players are, as their room keeps it.</summary>
sealed record DungeonRunRecord
{
    /// <summary>Rooms are furnished in up to four ways, and two neighbouring seeds never in the same one.</summary>
    const int FurnitureVariants = 12;
    const int Seeds = FurnitureVariants * 80_000;

    public int Seed { get; set; } = Random.Shared.Next(Seeds);

    public int Floor { get; set; } = 1;

    /// <summary>The way by which they came: see <see cref="Dungeons"/>.</summary>
    public int Dungeon { get; set; } = 1;

    /// <summary>How hard it is, from 1.</summary>
    public int Level { get; set; } = 1;

    /// <summary>Where they are.</summary>
    public int Chamber { get; set; } = 1;

    /// <summary>Chambers of the floor in which somebody has been.</summary>
    public HashSet<int> Seen { get; init; } = [];

    /// <summary>Where all foes have fallen.</summary>
    public HashSet<int> Done { get; init; } = [];

    /// <summary>What stands in those that somebody has left.</summary>
    public Dictionary<int, List<StructureRecord>> Things { get; init; } = [];

    /// <summary>What lies there.</summary>
    public Dictionary<int, List<DroppedItemRecord>> Lying { get; init; } = [];

    /// <summary>What lies for sale on the floor; none until somebody has come there.</summary>
    public List<ShopItemRecord>? Wares { get; set; }

    /// <summary>The last one.</summary>
    public CampRecord Camp { get; set; } = new();

    /// <summary>By role.</summary>
    public Dictionary<ulong, List<string>> Talents { get; init; } = [];

    /// <summary>By role, how many foes somebody has beaten since the top.</summary>
    public Dictionary<ulong, int> Fallen { get; init; } = [];

    /// <summary>Roles that lost their lines before the boss fell against whom they fought. They hear of it when they are back.</summary>
    public HashSet<ulong> Victors { get; init; } = [];

    /// <summary>How many bosses have fallen since the top.</summary>
    public int Bosses { get; set; }

    /// <summary>What all that was worth.</summary>
    public int Experience { get; set; }

    /// <summary>As the room counts; so is when the floor began.</summary>
    public double Began { get; set; }

    public double FloorBegan { get; set; }

    /// <summary>Floors that are done, by their numbers.</summary>
    public Dictionary<int, DungeonFloorRecord> Floors { get; init; } = [];

    /// <summary>By role, how much more of each kind somebody has had when he left than when he came, since the top.</summary>
    public Dictionary<ulong, Dictionary<string, int>> Won { get; init; } = [];

    /// <summary>Its owner has had enough: when he comes again, he begins at the top.</summary>
    public bool IsOver { get; set; }

    /// <summary>The next way down is another one.</summary>
    /// <returns>As <see cref="ClearFloor"/>.</returns>
    public (ulong Role, Stack What)[] StartOver(double now)
    {
        var left = ClearFloor();
        Seed = (Seed + 1 + FurnitureVariants * Random.Shared.Next(Seeds)) % Seeds;
        (Floor, Chamber, Began, FloorBegan) = (Dungeons.Find(Dungeon).Floor, 1, now, now);
        (Bosses, Experience, IsOver) = (0, 0, false);
        Fallen.Clear();
        Victors.Clear();
        Floors.Clear();
        Won.Clear();
        Talents.Clear();
        return left;
    }

    /// <returns>As <see cref="ClearFloor"/>.</returns>
    public (ulong Role, Stack What)[] FinishFloor(double now)
    {
        Floors[Floor] = new DungeonFloorRecord((int)(now - FloorBegan));
        FloorBegan = now;
        Floor++;
        Camp = new CampRecord();
        return ClearFloor();
    }

    /// <summary>The camp stays as it is: somebody may have left things there.</summary>
    /// <returns>
    /// What players have left on the floor, and who: it lay there, was in a chest or crate, or their share of a prize.
    /// </returns>
    public (ulong Role, Stack What)[] ClearFloor()
    {
        Wares = null;
        Seen.Clear();
        Done.Clear();
        var left = new List<(ulong, Stack)>();
        foreach (int room in Things.Keys.Union(Lying.Keys).Where(room => room != Servers.DungeonRoom.Camp.Id).ToArray())
        {
            if (Things.Remove(room, out var things))
                left.AddRange(things.SelectMany(static structure => structure.ItemsToReturn));
            if (Lying.Remove(room, out var dropped))
                left.AddRange(dropped.Where(one => one.By != 0).Select(one => (one.By, one.What)));
        }
        return [.. left];
    }
}

/// <summary>A floor that is done.</summary>
/// <param name="Seconds">It took so many.</param>
sealed record DungeonFloorRecord(int Seconds)
{
    /// <summary>Roles that have had something for it, or have come later.</summary>
    public HashSet<ulong> Rewarded { get; init; } = [];
}

/// <summary>What players did in a camp.</summary>
sealed record CampRecord
{
    /// <summary>As the table numbers them; none until somebody comes.</summary>
    public int[] Offers { get; set; } = [];

    /// <summary>By their places there.</summary>
    public HashSet<int> Taken { get; init; } = [];

    /// <summary>So often players can still ask for others.</summary>
    public int Renewals { get; set; } = 2;

    /// <summary>Roles that have chosen a talent.</summary>
    public HashSet<ulong> Tasted { get; init; } = [];
}
