using System.Collections.Concurrent;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>What all things of one kind have in common.</summary>
sealed record ItemKind
{
    static readonly Dictionary<string, ItemKind> all = Json.Table<Dictionary<string, ItemKind>>("items")
        .ToDictionary(row => row.Key, row => row.Value with { Name = row.Key });

    static readonly ConcurrentDictionary<string, ItemKind> gone = [];

    /// <summary>The client knows its kind by it, too.</summary>
    [JsonIgnore]
    public string Name { get; private init; } = "";

    /// <summary>The client's number for its kind.</summary>
    public uint Id { get; init; }

    /// <summary>The client's picture, where that has another name.</summary>
    public string Icon { get; init; } = "";

    /// <summary>So many lie in one place.</summary>
    public int Stack { get; init; } = 1;

    /// <summary>Where it is worn, if it is; such a thing wears out.</summary>
    public EquipSlot Slot { get; init; }

    /// <summary>The build that the client lays over the figure of who wears it.</summary>
    public string Look { get; init; } = "";

    /// <summary>How far its light reaches in somebody's hand, in hundredths.</summary>
    public int Light { get; init; }

    /// <summary>What eating it does; none can't be eaten.</summary>
    public Meal? Meal { get; init; }

    /// <summary>It is drunk, which sounds otherwise than eating.</summary>
    public bool IsDrink { get; init; }

    /// <summary>In seconds, until it is spoiled; 0: for ever.</summary>
    public int Keeps { get; init; }

    /// <summary>It belongs to the account: all roles have it, and none can put it anywhere.</summary>
    public bool IsShared { get; init; }

    /// <summary>What a box may hold: one of these comes out. Other things hold nothing.</summary>
    public Dictionary<string, int>[] Holds { get; init; } = [];

    /// <summary>Who opens the box chooses what comes out, all of one kind; else nobody knows before.</summary>
    public bool IsChosen { get; init; }

    /// <summary>What can be done with it, the most usual first.</summary>
    [JsonIgnore]
    public IEnumerable<Com_Actions> Actions
    {
        get
        {
            if (Meal != null)
                yield return Com_Actions.Eat;
            if (Slot != EquipSlot.None)
                yield return Com_Actions.Equip;
            if (!IsShared)
            {
                yield return Com_Actions.Drop;
                yield return Com_Actions.Givealltoplayer;
            }
            foreach (var action in Does)
                yield return action;
        }
    }

    /// <summary>What other things can do to it.</summary>
    [JsonIgnore]
    public Com_Actions[] Suffers => Slot is EquipSlot.Armor or EquipSlot.Hat or EquipSlot.Backpack ? [Com_Actions.Sew] : [];

    /// <summary>What can be done with it in hand.</summary>
    public Com_Actions[] Does { get; init; } = [];

    /// <summary>The plant that grows out of it.</summary>
    public string Grows { get; init; } = "";

    /// <summary>So many strokes each of its own is worth.</summary>
    public int Strength { get; init; } = 1;

    /// <summary>Of a blow with it; 0: no more than that of a fist.</summary>
    public int Damage { get; init; }

    /// <summary>So much of each blow it keeps off who wears it, in hundredths.</summary>
    public int Guard { get; init; }

    /// <summary>How much farther than an arm it strikes.</summary>
    public float Reach { get; init; }

    /// <summary>What it shoots; empty: it strikes.</summary>
    public string Shoots { get; init; } = "";

    /// <summary>What whoever has it in hand can do now and then; 0: what he could do without it.</summary>
    public int Skill { get; init; }

    /// <exception cref="KeyNotFoundException">There is no such kind.</exception>
    public static ItemKind Of(string name) => all[name];

    /// <summary>For what stands in records: a thing of a kind that is no more is good for nothing, but nobody loses it.</summary>
    public static ItemKind OfSaved(string name) => all.GetValueOrDefault(name) ?? gone.GetOrAdd(name, static name =>
    {
        Console.Error.WriteLine($"There is no \"{name}\" any more; who has one keeps it");
        return new ItemKind { Name = name, Stack = int.MaxValue };
    });

    /// <returns>None when there is no such kind.</returns>
    public static ItemKind? Of(uint id) => all.Values.FirstOrDefault(kind => kind.Id == id);
}

/// <summary>By so much somebody is better off who eats it fresh.</summary>
public sealed record Meal(int Hunger = 0, int Health = 0, int Mind = 0)
{
    /// <summary>Spoiled food fills nobody, but harms as much as ever.</summary>
    /// <param name="fresh">In hundredths.</param>
    internal Meal AtFreshness(double fresh)
    {
        return new Meal(Left(Hunger), Left(Health), Left(Mind));

        int Left(int value) => value > 0 ? (int)Math.Round(value * fresh / Stack.Whole) : value;
    }
}

/// <summary>Where players wear things.</summary>
public enum EquipSlot
{
    None, Weapon, Armor, Hat, Backpack,
}
