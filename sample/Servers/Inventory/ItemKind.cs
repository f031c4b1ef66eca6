using System.Collections.Concurrent;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>The rules for a kind of item.</summary>
sealed record ItemKind
{
    /// <summary>By name.</summary>
    public static IReadOnlyDictionary<string, ItemKind> All { get; } = Json.Table<Dictionary<string, ItemKind>>("items")
        .ToDictionary(
            row => row.Key, row => row.Value with { Name = row.Key, Icon = row.Value.Icon.Length > 0 ? row.Value.Icon : row.Key });

    /// <summary>Kinds in saved records that the rules no longer have.</summary>
    static readonly ConcurrentDictionary<string, ItemKind> removedKinds = [];

    /// <summary>Clients use the same name.</summary>
    [JsonIgnore]
    public string Name { get; private init; } = "";

    /// <summary>The id in the client's tables.</summary>
    public uint Id { get; init; }

    /// <summary>The client's icon. By default, it has the same name.</summary>
    public string Icon { get; init; } = "";

    /// <summary>The maximum size of a stack.</summary>
    public int Stack { get; init; } = 1;

    /// <summary>Where it is worn. Items that can be worn also wear out.</summary>
    public EquipSlot Slot { get; init; }

    /// <summary>The set of images that the client puts on the figure of the player who wears it.</summary>
    public string Look { get; init; } = "";

    /// <summary>The radius of its light in a player's hand, in hundredths of a unit.</summary>
    public int Light { get; init; }

    /// <summary>The effects of eating it; null if it can't be eaten.</summary>
    public Meal? Meal { get; init; }

    /// <summary>Whether clients play the sound of drinking.</summary>
    public bool IsDrink { get; init; }

    /// <summary>Seconds until it is spoiled; 0 if it never is.</summary>
    public int Keeps { get; init; }

    /// <summary>Null if players can't craft it.</summary>
    public Recipe? Craft { get; init; }

    /// <summary>How it is made in a pot or another structure; null if it isn't.</summary>
    public Dish? Cook { get; init; }

    /// <summary>Whether it belongs to the account: all characters have it, and can't drop it or put it anywhere.</summary>
    public bool IsShared { get; init; }

    /// <summary>The possible contents of a box. Players get one of these sets of items.</summary>
    public Dictionary<string, int>[] Holds { get; init; } = [];

    /// <summary>Whether players choose the contents of the box. Otherwise, they are random.</summary>
    public bool IsChosen { get; init; }

    /// <summary>What players can do with it. Clients offer the first one most prominently.</summary>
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

    /// <summary>What other items can do to it.</summary>
    [JsonIgnore]
    public Com_Actions[] ActionsOfOthers => Slot is EquipSlot.Armor or EquipSlot.Hat or EquipSlot.Backpack ? [Com_Actions.Sew] : [];

    /// <summary>What players can do with it in hand.</summary>
    public Com_Actions[] Does { get; init; } = [];

    /// <summary>The plant that grows from it.</summary>
    public string Grows { get; init; } = "";

    /// <summary>The number of strokes with bare hands that this tool replaces with one.</summary>
    public int Strength { get; init; } = 1;

    /// <summary>The simpler item that it replaces: quests that need that one accept this one, too. Empty if there is none.</summary>
    public string Replaces { get; init; } = "";

    /// <summary>0 if it does no more damage than bare hands.</summary>
    public int Damage { get; init; }

    /// <summary>How much damage it absorbs, in percent.</summary>
    public int Guard { get; init; }

    /// <summary>How much it extends the player's range.</summary>
    public float Reach { get; init; }

    /// <summary>The items that it shoots; empty if it isn't a ranged weapon.</summary>
    public string Shoots { get; init; } = "";

    /// <summary>The skill that players have with it in hand; empty for the usual one.</summary>
    public string Skill { get; init; } = "";

    [JsonIgnore]
    public int SkillId => Skill == "" ? 0 : SkillKind.All[Skill].Id;

    /// <exception cref="KeyNotFoundException">There is no such kind.</exception>
    public static ItemKind Of(string name) => All[name];

    /// <summary>For items in saved records. If a newer version has removed their kind, they are useless, but players keep them.</summary>
    public static ItemKind OfSaved(string name) => All.GetValueOrDefault(name) ?? removedKinds.GetOrAdd(name, static name =>
    {
        Console.Error.WriteLine($"The rules have no item \"{name}\" any more. Players keep theirs, but can't use them");
        return new ItemKind { Name = name, Icon = "backpack", Stack = int.MaxValue };
    });

    /// <returns>Null if there is no such kind.</returns>
    public static ItemKind? Of(uint id) => All.Values.FirstOrDefault(kind => kind.Id == id);
}

/// <summary>The effects of eating something fresh.</summary>
public sealed record Meal(int Hunger = 0, int Health = 0, int Mind = 0)
{
    /// <summary>Spoiled food loses its good effects, but not the bad ones.</summary>
    /// <param name="fresh">In percent.</param>
    internal Meal AtFreshness(double fresh)
    {
        return new Meal(Reduce(Hunger), Reduce(Health), Reduce(Mind));

        int Reduce(int value) => value > 0 ? (int)Math.Round(value * fresh / Stack.FullCondition) : value;
    }
}

public enum EquipSlot
{
    None, Weapon, Armor, Hat, Backpack,
}
