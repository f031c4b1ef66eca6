using Tovrin;

namespace Servers;

/// <summary>Places in which things lie. It knows what those who see it were told, and so what they have to be told.</summary>
/// <param name="stacks">Kept by somebody else; what changes in the bag changes there.</param>
sealed class Bag(Thing owner, bag_type type, int size, List<Stack> stacks)
{
    /// <summary>What may change of a stack.</summary>
    static readonly (int Key, Func<Common_Item, int> Value)[] values =
    [
        (Common_Item.IndexFieldNumber, static item => item.Index),
        (Common_Item.NumFieldNumber, static item => item.Num),
        (Common_Item.UseleftFieldNumber, static item => item.Useleft),
    ];

    Dictionary<int, Common_Item> told = [];

    public List<Stack> Stacks => stacks;

    /// <summary>Who sees what is in it.</summary>
    public List<Player> Viewers { get; } = [];

    public int Count(string kind) => stacks.Where(stack => stack.Kind == kind).Sum(stack => stack.Count);

    /// <summary>Puts as many in as find room, onto others of their kind first.</summary>
    /// <returns>How many did.</returns>
    public int Put(string kind, int count, Func<int> number)
    {
        int most = Good.Of(kind).Stack;
        int rest = count;
        foreach (var stack in stacks)
        {
            if (stack.Kind != kind)
                continue;
            int added = Math.Min(rest, most - stack.Count);
            stack.Count += added;
            rest -= added;
        }
        for (int place = 1; place <= size && rest > 0; place++)
        {
            if (stacks.Exists(stack => stack.Place == place))
                continue;
            int added = Math.Min(rest, most);
            stacks.Add(new Stack { Kind = kind, Place = place, Count = added, Number = number() });
            rest -= added;
        }
        return count - rest;
    }

    /// <summary>Takes out so many, if they are there.</summary>
    public bool Take(string kind, int count)
    {
        if (Count(kind) < count)
            return false;
        for (int i = stacks.Count - 1; i >= 0 && count > 0; i--)
        {
            if (stacks[i].Kind != kind)
                continue;
            int taken = Math.Min(count, stacks[i].Count);
            count -= taken;
            stacks[i].Count -= taken;
            if (stacks[i].Count == 0)
                stacks.RemoveAt(i);
        }
        return true;
    }

    /// <summary>Everything that is in it.</summary>
    public Server_All_Bag_Ntf Describe() => new()
    {
        Type = type, OwnerObjid = (int)owner.Number, Maxsize = size, Info = { stacks.Select(stack => stack.Describe(type)) },
    };

    /// <summary>What has changed since the last time. Clients want to hear what is gone before what has come.</summary>
    public (List<Server_Update_Bag> Gone, List<Server_Update_Bag> Others) Changes()
    {
        List<Server_Update_Bag> gone = [], others = [];
        var now = stacks.ToDictionary(stack => stack.Number, stack => stack.Describe(type));
        foreach (int number in told.Keys.Except(now.Keys))
            gone.Add(new Server_Update_Bag { OwnerObjid = (int)owner.Number, DelObj = number });
        foreach (var (number, item) in now)
        {
            if (!told.TryGetValue(number, out var before))
            {
                others.Add(new Server_Update_Bag { OwnerObjid = (int)owner.Number, Additem = item });
                continue;
            }
            foreach (var (key, value) in values)
            {
                if (value(item) != value(before))
                    others.Add(new() { OwnerObjid = (int)owner.Number, Itemobjid = number, Key = key, Valint = value(item) });
            }
        }
        told = now;
        return (gone, others);
    }
}
