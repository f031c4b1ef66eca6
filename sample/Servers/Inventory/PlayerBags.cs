using Tovrin;

namespace Servers;

/// <summary>What stands in a role's record.</summary>
sealed record InventoryRecord
{
    public List<Stack> Bag { get; init; } = [];

    public List<Stack> Worn { get; init; } = [];

    /// <summary>Stays there while no backpack is worn.</summary>
    public List<Stack> Backpack { get; init; } = [];
}

/// <summary>The bags of a player who is in the room, and the one that he has opened.</summary>
sealed class PlayerBags(Player player, InventoryRecord record)
{
    const int BagSize = 35;
    const int WornSize = 4;
    const int BackpackSize = 14;
    const int SharedSize = 20;

    public Bag Bag { get; } = new(player, bag_type.Inventorybag, BagSize, record.Bag) { Viewers = { player } };

    public Bag Worn { get; } = new(player, bag_type.Equipbag, WornSize, record.Worn) { Viewers = { player } };

    /// <summary>Has places only while one is worn.</summary>
    public Bag Backpack { get; } = new(player, bag_type.Extrabag, 0, record.Backpack) { Viewers = { player } };

    /// <summary>What the player's other roles have, too.</summary>
    public Bag Shared { get; } =
        new(player, bag_type.HomeDepository, SharedSize, player.Role.Shared.Part<List<Stack>>("belongings")) { Viewers = { player } };

    /// <summary>A chest, say. There is one at most.</summary>
    public Bag? Opened { get; set; }

    /// <summary>All that he can reach into.</summary>
    public IEnumerable<Bag> All => Opened == null ? [.. Carried, Worn] : [.. Carried, Worn, Opened];

    /// <summary>Where things go that he gets, and come from when he needs them.</summary>
    public Bag[] Carried => Backpack.Size > 0 ? [Bag, Backpack] : [Bag];

    /// <summary>All that he can give away: coins are in none of his own bags.</summary>
    public Bag[] Spendable => [.. Carried, Shared];

    /// <summary>The bag that a client means.</summary>
    public Bag? BagOf(bag_type type) => type switch
    {
        bag_type.Inventorybag => Bag,
        bag_type.Equipbag => Worn,
        bag_type.Extrabag => Backpack,
        bag_type.Container => Opened,
        _ => null,
    };

    /// <returns>Whether a backpack was put on or taken off.</returns>
    public bool UpdateBackpackSize()
    {
        int size = Worn.At((int)EquipSlot.Backpack) == null ? 0 : BackpackSize;
        bool changed = size != Backpack.Size;
        Backpack.Size = size;
        return changed;
    }

    /// <summary>Something that he can reach, and where it is.</summary>
    public (Bag? Bag, Stack? Stack) Find(int id)
    {
        foreach (var bag in All)
        {
            if (bag.Stacks.FirstOrDefault(stack => stack.Id == id) is { } stack)
                return (bag, stack);
        }
        return default;
    }
}
