/*
 * Holds a bag and the worn things of each player in the room, and the list of what lies on the
 * ground. Enter builds both bags from the player's saved record and has to come first, because the
 * other methods look the player up in owners and throw if there is no entry. Give, Take and Wear
 * change a bag and then call Changed, which marks the player for saving and sends the differences
 * to the viewers. Live and Leave call Save, which writes the marked players and, after a Drop, the
 * room.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What players have. Every change is told to those who see it, and kept within a second.</summary>
public sealed class Belongings : Subject
{
    const int BagSize = 35;
    const int WornSize = 4;

    readonly Room room;
    readonly Dictionary<Player, (Bag Bag, Bag Worn)> owners = [];

    readonly List<DroppedRecord> ground;

    /// <summary>Whose records aren't what they should be.</summary>
    readonly HashSet<Player> changed = [];
    bool groundChanged;
    /// <summary>
    /// The number given out last. All players in the room share the counter, and stacks get new
    /// numbers at each Enter.
    /// </summary>
    int last;

    public Belongings(Room room)
    {
        this.room = room;
        ground = room.Record.Part<List<DroppedRecord>>("dropped");
        foreach (var record in ground)
            room.Add(new Dropped(record));
    }

    /// <returns>How many found room.</returns>
    public int Give(Player player, string prefab, int count)
    {
        // Put may place fewer than count; the callback numbers the stacks it makes.
        int given = owners[player].Bag.Put(prefab, count, () => ++last);
        if (given == 0)
            return 0;
        Changed(player);
        player.Send(ServerMessageID.ServerBagNtf, new Server_Bag_Ntf
        {
            ReasonType = item_reason_type.PickUp,
            Addinfo = { (new Stack { Kind = prefab, Count = given }).Describe(bag_type.Inventorybag) },
        });
        return given;
    }

    /// <summary>Takes all of them, or none. What is worn isn't taken.</summary>
    public bool Take(Player player, string prefab, int count)
    {
        if (!owners[player].Bag.Take(prefab, count))
            return false;
        Changed(player);
        return true;
    }

    /// <summary>Without what is worn.</summary>
    public int Count(Player player, string prefab) => owners[player].Bag.Count(prefab);

    /// <returns>None when there is nothing.</returns>
    public string? Worn(Player player, EquipSlot slot) => StackAt(player, slot)?.Kind;

    /// <summary>The worn thing loses so much. In the end it is gone.</summary>
    public void Wear(Player player, EquipSlot slot, int percent)
    {
        if (StackAt(player, slot) is not { } worn)
            return;
        // With 3 left and a loss of 5, this becomes -2 and the thing is removed.
        worn.Left -= percent;
        if (worn.Left <= 0)
            owners[player].Worn.Stacks.Remove(worn);
        Changed(player);
    }

    /// <summary>Lies there until somebody picks it up.</summary>
    public void Drop(string prefab, int count, Vector2 place)
    {
        // Records keep whole hundredths: 12.346 becomes 1235. The Y of the vector is the Z of the
        // room.
        var (x, z) = ((int)MathF.Round(place.X * 100), (int)MathF.Round(place.Y * 100));
        // One record for each full stack, and one for the rest: 45 things that stack to 20 lie as
        // 20, 20 and 5.
        for (int rest = count; rest > 0; rest -= Good.Of(prefab).Stack)
        {
            var record = new DroppedRecord(new Stack { Kind = prefab, Count = Math.Min(rest, Good.Of(prefab).Stack) }, x, z);
            ground.Add(record);
            room.Add(new Dropped(record));
        }
        groundChanged = true;
    }

    public override void Enter(Player player)
    {
        var pockets = player.Role.Part<Pockets>("belongings");
        var own = (Bag: Make(bag_type.Inventorybag, BagSize, pockets.Bag), Worn: Make(bag_type.Equipbag, WornSize, pockets.Worn));
        owners[player] = own;
        player.Send(ServerMessageID.ServerAllBagNtf, own.Bag.Describe());
        player.Send(ServerMessageID.ServerAllBagNtf, own.Worn.Describe());

        Bag Make(bag_type type, int size, List<Stack> stacks)
        {
            foreach (var stack in stacks)
                stack.Number = ++last;
            var bag = new Bag(player, type, size, stacks) { Viewers = { player } };
            // Throws away the changes noted so far, because the client gets the whole bag right
            // after this.
            bag.Changes();
            return bag;
        }
    }

    public override void Leave(Player player)
    {
        // Saves everybody who is marked, not just the one who leaves, so that both sides of a gift
        // are written together.
        Save();
        owners.Remove(player);
    }

    public override void Live(double seconds) => Save();

    /// <summary>
    /// The place of a worn stack is the number of its slot, such as 3 for a hat.
    /// </summary>
    Stack? StackAt(Player player, EquipSlot slot) => owners[player].Worn.Stacks.Find(stack => stack.Place == (int)slot);

    void Changed(Player player)
    {
        changed.Add(player);
        Tell(owners[player].Bag, owners[player].Worn);
    }

    static void Tell(params Bag[] bags)
    {
        // Changes are fetched once per bag, before the loop: fetching resets them, so a second
        // viewer would get nothing.
        var changes = Array.ConvertAll(bags, bag => (bag.Viewers, What: bag.Changes()));
        foreach (var viewer in changes.SelectMany(change => change.Viewers).Distinct())
        {
            var seen = changes.Where(change => change.Viewers.Contains(viewer)).Select(change => change.What).ToArray();
            var list = new Server_Update_BagList();
            list.Updatelist.Add(seen.SelectMany(what => what.Gone));
            list.Updatelist.Add(seen.SelectMany(what => what.Others));
            if (list.Updatelist.Count > 0)
                viewer.Send(ServerMessageID.ServerUpdateBagList, list);
        }
    }

    /// <summary>All at once: what somebody has given another is never with both, nor with neither.</summary>
    void Save()
    {
        foreach (var player in changed)
            player.Save();
        // Cleared after the loop, so that all marks remain for the next call if a save throws.
        changed.Clear();
        if (groundChanged)
            room.Save();
        groundChanged = false;
    }
}
