namespace Servers;

/// <summary>How far down the players are, as their room keeps it.</summary>
sealed record CellarRecord
{
    public int Seed { get; set; } = Random.Shared.Next(1_000_000);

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

    /// <summary>What lies for sale on the floor; none until somebody has come there.</summary>
    public List<WareRecord>? Wares { get; set; }

    /// <summary>The last one.</summary>
    public CampRecord Camp { get; set; } = new();

    /// <summary>By role.</summary>
    public Dictionary<ulong, List<string>> Talents { get; init; } = [];

    /// <summary>By role, how many foes somebody has beaten since the top.</summary>
    public Dictionary<ulong, int> Fallen { get; init; } = [];

    /// <summary>How many bosses have fallen since the top.</summary>
    public int Bosses { get; set; }

    /// <summary>What all that was worth.</summary>
    public int Experience { get; set; }

    /// <summary>As the room counts.</summary>
    public double Began { get; set; }

    /// <summary>By role, what somebody carried at the top.</summary>
    public Dictionary<ulong, Dictionary<string, int>> Brought { get; init; } = [];

    /// <summary>The next way down is another one.</summary>
    /// <returns>As <see cref="EndFloor"/>.</returns>
    public Stack[] BeginAnew(double now)
    {
        var left = EndFloor();
        (Seed, Floor, Chamber, Began) = (Random.Shared.Next(1_000_000), Dungeons.Find(Dungeon).Floor, 1, now);
        (Bosses, Experience) = (0, 0);
        Fallen.Clear();
        Brought.Clear();
        Talents.Clear();
        return left;
    }

    /// <summary>The camp stays as it is: somebody may have left things there.</summary>
    /// <returns>What players have put into what they had set up on the floor.</returns>
    public Stack[] EndFloor()
    {
        Floor++;
        Wares = null;
        Camp = new CampRecord();
        Seen.Clear();
        Done.Clear();
        var left = new List<Stack>();
        foreach (int chamber in Things.Keys.Where(chamber => chamber != Servers.Chamber.Camp.Number).ToArray())
        {
            left.AddRange(Things[chamber].Where(thing => thing.By != 0).SelectMany(thing => thing.Contents));
            Things.Remove(chamber);
        }
        return [.. left];
    }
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
