using Tovrin;

namespace Servers;

/// <summary>The items in a character's record.</summary>
sealed record InventoryRecord
{
    public List<Stack> Bag { get; init; } = [];

    public List<Stack> Worn { get; init; } = [];

    /// <summary>The items in the backpack. They are kept while no backpack is worn.</summary>
    public List<Stack> Backpack { get; init; } = [];
}

/// <summary>The bags of a player in the room, and the chest that the player has opened.</summary>
sealed class PlayerBags(Player player, InventoryRecord record)
{
    const int BagSize = 35;
    const int WornSize = 4;
    const int SharedSize = 20;

    public Bag Bag { get; } = new(player, bag_type.Inventorybag, BagSize, record.Bag) { Viewers = { player } };

    public Bag Worn { get; } = new(player, bag_type.Equipbag, WornSize, record.Worn) { Viewers = { player } };

    /// <summary>It has slots only while a backpack is worn.</summary>
    public Bag Backpack { get; } = new(player, bag_type.Extrabag, 0, record.Backpack) { Viewers = { player } };

    /// <summary>The items of the account, which all its characters share.</summary>
    public Bag Shared { get; } =
        new(player, bag_type.HomeDepository, SharedSize, player.Role.Shared.Part<List<Stack>>("belongings")) { Viewers = { player } };

    /// <summary>The open chest or pot; null if there is none.</summary>
    public Bag? Opened { get; set; }

    /// <summary>All bags that the player can reach.</summary>
    public IEnumerable<Bag> All => Opened == null ? [.. Carried, Worn] : [.. Carried, Worn, Opened];

    /// <summary>The bags for new items.</summary>
    public Bag[] Carried => Backpack.Size > 0 ? [Bag, Backpack] : [Bag];

    /// <summary>The bags from which prices are paid. Coins are in the shared one.</summary>
    public Bag[] Spendable => [.. Carried, Shared];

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
        int size = Worn.At((int)EquipSlot.Backpack) == null ? 0 : Limits.Instance.BackpackSlots;
        bool changed = size != Backpack.Size;
        Backpack.Size = size;
        return changed;
    }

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
