using Tovrin;

namespace Servers;

/// <summary>Places in which things lie. It knows what those who see it were told, and so what they have to be told.</summary>
/// <param name="stacks">Kept by somebody else; what changes in the bag changes there.</param>
sealed class Bag(Entity owner, bag_type type, int size, List<Stack> stacks)
{
    /// <summary>What may change of a stack.</summary>
    static readonly (int Key, Func<Common_Item, int> Value)[] values =
    [
        (Common_Item.IndexFieldNumber, static item => item.Index),
        (Common_Item.NumFieldNumber, static item => item.Num),
        (Common_Item.UseleftFieldNumber, static item => item.Useleft),
        (Common_Item.FreshFieldNumber, static item => item.Fresh),
    ];

    Dictionary<int, Common_Item> sent = [];

    public Entity Owner => owner;

    public bag_type Type => type;

    /// <summary>So many places it has.</summary>
    public int Size { get; set; } = size;

    /// <summary>Things can only be taken out.</summary>
    public bool IsTakeOnly { get; init; }

    public IReadOnlyList<Stack> Stacks => stacks;

    /// <summary>Who sees what is in it.</summary>
    public List<Player> Viewers { get; } = [];

    /// <summary>The first one; 0 when there is none.</summary>
    public int FreeSlot => Enumerable.Range(1, Size).FirstOrDefault(place => At(place) == null);

    public Stack? At(int place) => stacks.Find(stack => stack.Place == place);

    /// <summary>
    /// Each worn thing has its own place, no backpack goes into itself, and there is a limit to what an account has of each kind; else
    /// everything fits everywhere.
    /// </summary>
    public bool Fits(Stack stack, int place) => place >= 1 && place <= Size && !IsTakeOnly && type switch
    {
        bag_type.Equipbag => (int)stack.ItemKind.Slot == place,
        bag_type.Extrabag => stack.ItemKind.Slot != EquipSlot.Backpack,
        bag_type.HomeDepository => Count(stack.Kind) == 0,
        _ => true,
    };

    public int Count(string kind) => stacks.Where(stack => stack.Kind == kind).Sum(stack => stack.Count);

    public void Add(Stack stack, int place)
    {
        stack.Place = place;
        stacks.Add(stack);
    }

    public void Remove(Stack stack) => stacks.Remove(stack);

    /// <summary>Takes in as much as finds room, onto others of its kind first. The rest stays in the stack.</summary>
    /// <param name="nextId">Numbers new stacks.</param>
    public void Fill(Stack rest, Func<int> nextId)
    {
        if (IsTakeOnly)
            return;
        foreach (var stack in stacks)
            rest.MergeInto(stack);
        while (rest.Count > 0 && FreeSlot is var place && Fits(rest, place))
        {
            int moved = Math.Min(rest.Count, rest.ItemKind.Stack);
            Add(rest with { Count = moved, Id = nextId() }, place);
            rest.Count -= moved;
        }
    }

    /// <summary>Takes out so many, or all that are there.</summary>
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

    /// <summary>Everything that is in it.</summary>
    public Server_All_Bag_Ntf Describe() => new()
    {
        Type = type, OwnerObjid = (int)owner.Id, Maxsize = Size, Info = { Size > 0 ? stacks.Select(stack => stack.Describe(type)) : [] },
    };

    /// <summary>What has changed since the last time. Clients have to hear what is gone before what has come.</summary>
    public (List<Server_Update_Bag> Gone, List<Server_Update_Bag> Others) Changes()
    {
        List<Server_Update_Bag> gone = [], others = [];
        var now = stacks.ToDictionary(stack => stack.Id, stack => stack.Describe(type));
        foreach (int id in sent.Keys.Except(now.Keys))
            gone.Add(new Server_Update_Bag { OwnerObjid = (int)owner.Id, DelObj = id });
        foreach (var (id, item) in now)
        {
            if (!sent.TryGetValue(id, out var before))
            {
                others.Add(new Server_Update_Bag { OwnerObjid = (int)owner.Id, Additem = item });
                continue;
            }
            foreach (var (key, value) in values)
            {
                if (value(item) != value(before))
                    others.Add(new() { OwnerObjid = (int)owner.Id, Itemobjid = id, Key = key, Valint = value(item) });
            }
        }
        sent = now;
        return (gone, others);
    }
}
