using System.Text.Json.Serialization;

namespace Servers;

/// <summary>The progress of a run, as the room saves it.</summary>
sealed record DungeonRunRecord
{
    public int Seed { get; set; } = NewSeed();

    public int Floor { get; set; } = 1;

    /// <summary>The chosen dungeon; see <see cref="Dungeons"/>.</summary>
    public int Dungeon { get; set; } = 1;

    /// <summary>The difficulty, from 1.</summary>
    public int Level { get; set; } = 1;

    /// <summary>The id of the room that the players are in.</summary>
    public int Chamber { get; set; } = 1;

    [JsonIgnore]
    public bool IsInCamp => Chamber == DungeonRoom.Camp.Id;

    /// <summary>Rooms of the floor that players have entered.</summary>
    public HashSet<int> Seen { get; init; } = [];

    /// <summary>Rooms without enemies.</summary>
    public HashSet<int> Done { get; init; } = [];

    /// <summary>The living enemies in the current room. While the dungeon is running, this is a query, so each save lists them anew.</summary>
    public IEnumerable<EnemyRecord> Enemies { get; set; } = [];

    /// <summary>Characters that have hit an enemy in the current room. They share the loot.</summary>
    public HashSet<ulong> Fighters { get; init; } = [];

    /// <summary>By room: the structures in the rooms that players have left.</summary>
    public Dictionary<int, List<StructureRecord>> Things { get; init; } = [];

    /// <summary>By room: the items on the ground in these rooms.</summary>
    public Dictionary<int, List<DroppedItemRecord>> Lying { get; init; } = [];

    /// <summary>What the floor's shop still has; null before anyone has entered it.</summary>
    public List<ShopItemRecord>? Wares { get; set; }

    /// <summary>The latest camp.</summary>
    public CampRecord Camp { get; set; } = new();

    /// <summary>By character.</summary>
    public Dictionary<ulong, List<string>> Talents { get; init; } = [];

    /// <summary>By character: how many enemies it has killed during this run.</summary>
    public Dictionary<ulong, int> Fallen { get; init; } = [];

    /// <summary>By character: the level of its pet that its client knows.</summary>
    public Dictionary<ulong, int> PetLevels { get; init; } = [];

    /// <summary>How many bosses have died during this run.</summary>
    public int Bosses { get; set; }

    /// <summary>The experience earned during this run.</summary>
    public int Experience { get; set; }

    /// <summary>When the run began, see <see cref="Room.Now"/>.</summary>
    public double Began { get; set; }

    /// <summary>Finished floors, by number.</summary>
    public Dictionary<int, DungeonFloorRecord> Floors { get; init; } = [];

    /// <summary>By character: the items gained or lost on earlier visits during this run.</summary>
    public Dictionary<ulong, Dictionary<string, int>> Won { get; init; } = [];

    /// <summary>Whether the owner has finished the run. The next visit starts a new one.</summary>
    public bool IsOver { get; set; }

    /// <summary>Each level of difficulty above the first adds half of the original value.</summary>
    public int Scale(int value) => value * (Level + 1) / 2;

    /// <summary>Starts a new run with other floors. Call <see cref="ClearFloor"/> before.</summary>
    public void StartOver(double now)
    {
        (Seed, Floor, Began) = (NewSeed(), Dungeons.Find(Dungeon).Floor, now);
        (Bosses, Experience, IsOver) = (0, 0, false);
        Fallen.Clear();
        Floors.Clear();
        Won.Clear();
        Talents.Clear();
    }

    /// <summary>Goes on to the next floor. Call <see cref="ClearFloor"/> before.</summary>
    public void FinishFloor(double now)
    {
        Floors[Floor] = new DungeonFloorRecord((int)(now - Began) - Floors.Values.Sum(static floor => floor.Seconds));
        Floor++;
        Camp = new CampRecord();
    }

    /// <summary>Removes everything from the floor. Only the camp stays, because players may have left items there.</summary>
    /// <returns>The items that belong to players, and their owners: from the ground, chests and crates, and unclaimed rewards.</returns>
    public (ulong Role, Stack What)[] ClearFloor()
    {
        Wares = null;
        Seen.Clear();
        Done.Clear();
        var ownedItems = new List<(ulong, Stack)>();
        foreach (int room in Things.Keys.Union(Lying.Keys).Where(room => room != DungeonRoom.Camp.Id).ToArray())
        {
            if (Things.Remove(room, out var structures))
                ownedItems.AddRange(structures.SelectMany(static structure => structure.ItemsToReturn));
            if (Lying.Remove(room, out var droppedItems))
                ownedItems.AddRange(droppedItems.Where(item => item.By != 0).Select(item => (item.By, item.What)));
        }
        return [.. ownedItems];
    }

    static int NewSeed() => Random.Shared.Next(1_000_000);
}

/// <param name="X">The position of its home.</param>
sealed record EnemyRecord(string Prefab, float X, float Z, int Health);

/// <summary>A finished floor.</summary>
/// <param name="Seconds">How long it took.</param>
sealed record DungeonFloorRecord(int Seconds)
{
    /// <summary>Characters that have claimed the reward, or came too late for it.</summary>
    public HashSet<ulong> Rewarded { get; init; } = [];
}

/// <summary>What players did in a camp.</summary>
sealed record CampRecord
{
    /// <summary>What the stall offers to each character.</summary>
    public Dictionary<ulong, OffersRecord> Stall { get; init; } = [];

    /// <summary>Characters that have chosen a talent here.</summary>
    public HashSet<ulong> Tasted { get; init; } = [];
}

sealed record OffersRecord
{
    /// <summary>Indexes in the designers' table.</summary>
    public int[] Offers { get; set; } = [];

    /// <summary>Indexes of the accepted offers.</summary>
    public HashSet<int> Taken { get; init; } = [];

    /// <summary>How often the player can still request other offers.</summary>
    public int Renewals { get; set; } = 2;
}
