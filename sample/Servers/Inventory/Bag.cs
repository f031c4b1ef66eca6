using Tovrin;

namespace Servers;

/// <summary>The slots of a bag, chest or pot. It remembers what clients know, so that only changes are sent.</summary>
/// <param name="stacks">The list in the saved record, which the bag changes directly.</param>
sealed class Bag(Entity owner, bag_type type, int size, List<Stack> stacks)
{
    /// <summary>The values of a stack that can change.</summary>
    static readonly (int Key, Func<Common_Item, int> Value)[] values =
    [
        (Common_Item.IndexFieldNumber, static item => item.Index),
        (Common_Item.NumFieldNumber, static item => item.Num),
        (Common_Item.UseleftFieldNumber, static item => item.Useleft),
        (Common_Item.FreshFieldNumber, static item => item.Fresh),
    ];

    /// <summary>The items as clients know them, by id.</summary>
    Dictionary<int, Common_Item> sent = [];

    public Entity Owner => owner;

    public bag_type Type => type;

    /// <summary>The number of slots.</summary>
    public int Size { get; set; } = size;

    /// <summary>Whether players can only take items out.</summary>
    public bool IsTakeOnly { get; init; }

    public IReadOnlyList<Stack> Stacks => stacks;

    /// <summary>Players who see its contents.</summary>
    public List<Player> Viewers { get; } = [];

    /// <summary>The first free slot; 0 if there is none.</summary>
    public int FreeSlot => Enumerable.Range(1, Size).FirstOrDefault(slot => At(slot) == null);

    public Stack? At(int slot) => stacks.Find(stack => stack.Place == slot);

    /// <summary>
    /// Worn items have a fixed slot, a backpack doesn't fit into a backpack, and the account's items have one stack for each kind.
    /// </summary>
    public bool Fits(Stack stack, int slot) => slot >= 1 && slot <= Size && !IsTakeOnly && type switch
    {
        bag_type.Equipbag => (int)stack.ItemKind.Slot == slot,
        bag_type.Extrabag => stack.ItemKind.Slot != EquipSlot.Backpack,
        bag_type.HomeDepository => Count(stack.Kind) == 0,
        _ => true,
    };

    public int Count(string kind) => stacks.Where(stack => stack.Kind == kind).Sum(stack => stack.Count);

    public void Add(Stack stack, int slot)
    {
        stack.Place = slot;
        stacks.Add(stack);
    }

    public void Remove(Stack stack) => stacks.Remove(stack);

    /// <summary>Adds as many items as fit, first to existing stacks. The rest stays in the given stack.</summary>
    /// <param name="nextId">Creates the ids of new stacks.</param>
    public void Fill(Stack rest, Func<int> nextId)
    {
        if (IsTakeOnly)
            return;
        foreach (var stack in stacks)
            rest.MergeInto(stack);
        while (rest.Count > 0 && FreeSlot is var slot && Fits(rest, slot))
        {
            int moved = Math.Min(rest.Count, rest.ItemKind.Stack);
            Add(rest with { Count = moved, Id = nextId() }, slot);
            rest.Count -= moved;
        }
    }

    /// <summary>Removes a number of items, or all if there are fewer.</summary>
    /// <returns>How many were missing.</returns>
    public int Take(string kind, int count)
    {
        foreach (var stack in stacks.Where(stack => stack.Kind == kind).Reverse().ToArray())
        {
            int taken = Math.Min(count, stack.Count);
            count -= taken;
            stack.Count -= taken;
            if (stack.Count == 0)
                Remove(stack);
        }
        return count;
    }

    public Server_All_Bag_Ntf Describe() => new()
    {
        Type = type, OwnerObjid = (int)owner.Id, Maxsize = Size, Info = { Size > 0 ? stacks.Select(stack => stack.Describe(type)) : [] },
    };

    /// <summary>The changes since the last call. Clients must receive removed items first.</summary>
    public (List<Server_Update_Bag> Removed, List<Server_Update_Bag> Updates) Changes()
    {
        List<Server_Update_Bag> removed = [], updates = [];
        var now = stacks.ToDictionary(stack => stack.Id, stack => stack.Describe(type));
        foreach (int id in sent.Keys.Except(now.Keys))
            removed.Add(new Server_Update_Bag { OwnerObjid = (int)owner.Id, DelObj = id });
        foreach (var (id, item) in now)
        {
            if (!sent.TryGetValue(id, out var before))
            {
                updates.Add(new Server_Update_Bag { OwnerObjid = (int)owner.Id, Additem = item });
                continue;
            }
            foreach (var (key, value) in values)
            {
                if (value(item) != value(before))
                    updates.Add(new() { OwnerObjid = (int)owner.Id, Itemobjid = id, Key = key, Valint = value(item) });
            }
        }
        sent = now;
        return (removed, updates);
    }
}
