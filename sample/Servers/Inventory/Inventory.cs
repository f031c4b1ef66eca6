using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>What players have, and what lies around. Every change is told to those who see it, and kept at once.</summary>
public sealed class Inventory : RoomSystem
{
    /// <summary>Food is looked after so often, in seconds.</summary>
    const double FoodInterval = 10;

    /// <summary>So many seconds somebody has to make room for what is his.</summary>
    internal const double TimeToMakeRoom = 180;

    /// <summary>So much may lie around for longer than a day: everybody's game has to show what lies near.</summary>
    const int MaxOnGround = 500;

    /// <summary>The same for what one guest has put down in somebody's home, who would have to pick it all up.</summary>
    const int MaxPerGuest = 20;

    static readonly EquipSlot[] clothes = [EquipSlot.Armor, EquipSlot.Hat];

    readonly Room room;
    readonly Dictionary<Player, PlayerBags> playerBags = [];
    readonly List<DroppedItemRecord> ground;
    double sinceFood;
    int lastId;

    public Inventory(Room room)
    {
        this.room = room;
        ground = room.Record.Part<List<DroppedItemRecord>>("dropped");
        foreach (var record in ground)
            room.Add(new DroppedItem(record, room));
    }

    /// <summary>A player has so much more of something, which nobody had before.</summary>
    public event Action<Player, string, int>? Received;

    /// <summary>A player took something over: from somebody, out of a chest or a letter.</summary>
    internal event Action<Player, string>? Transferred;

    /// <summary>A player has eaten something, and is so much better off.</summary>
    public event Action<Player, Meal>? Eaten;

    /// <returns>How many found room.</returns>
    public int Give(Player player, string prefab, int count)
    {
        int given = AddToBags(player, new Stack { Kind = prefab, Count = count });
        if (given > 0)
            Received?.Invoke(player, prefab, given);
        return given;
    }

    /// <summary>What finds no room lies at the player's feet.</summary>
    public void GiveOrDrop(Player player, string prefab, int count)
    {
        foreach (var rest in CreateStacks(prefab, count - Give(player, prefab, count)))
            DropReserved(player, rest, isNew: true);
    }

    /// <summary>Takes all of them, or none. What is worn isn't taken.</summary>
    public bool Take(Player player, string prefab, int count)
    {
        if (Count(player, prefab) < count)
            return false;
        foreach (var bag in playerBags[player].Spendable)
            count = bag.Take(prefab, count);
        SendChanges(playerBags[player].Spendable);
        return true;
    }

    /// <summary>Takes the whole price, or nothing.</summary>
    public bool Take(Player player, Dictionary<string, int> price)
    {
        if (!Has(player, price))
            return false;
        foreach (var (item, count) in price)
            Take(player, item, count);
        return true;
    }

    public bool Has(Player player, Dictionary<string, int> price) => price.All(item => Count(player, item.Key) >= item.Value);

    /// <summary>Without what is worn.</summary>
    public int Count(Player player, string prefab) => playerBags[player].Spendable.Sum(bag => bag.Count(prefab));

    /// <summary>With what is worn.</summary>
    internal int CountWithWorn(Player player, string prefab) => Count(player, prefab) + playerBags[player].Worn.Count(prefab);

    /// <summary>How many of each kind somebody carries, without what is worn.</summary>
    public Dictionary<string, int> CountAll(Player player) => playerBags[player].Carried.SelectMany(bag => bag.Stacks)
        .GroupBy(stack => stack.Kind).ToDictionary(kind => kind.Key, kind => kind.Sum(stack => stack.Count));

    /// <summary>The same with all that is worn or put away, also of a role that isn't there.</summary>
    internal static Dictionary<string, int> CountEverything(RoleRecord role)
    {
        var record = role.Part<InventoryRecord>("belongings");
        return record.Bag.Concat(record.Worn).Concat(record.Backpack)
            .GroupBy(stack => stack.Kind).ToDictionary(kind => kind.Key, kind => kind.Sum(stack => stack.Count));
    }

    /// <returns>None when there is nothing.</returns>
    internal Stack? Worn(Player player, EquipSlot slot) => playerBags[player].Worn.At((int)slot);

    /// <summary>How far what somebody has in hand shines; 0: he has no light.</summary>
    internal static float LightOf(Player player) => LightOf(RecordOf(player).Worn) / 100f;

    /// <summary>The worn thing loses so much. In the end it is gone.</summary>
    public void Wear(Player player, EquipSlot slot, int percent)
    {
        var worn = playerBags[player].Worn;
        if (worn.At((int)slot) is not { } item)
            return;
        item.Left -= percent;
        if (item.Left <= 0)
            worn.Remove(item);
        SendChanges(worn);
    }

    /// <summary>What somebody wears keeps off a part of a blow, and suffers from it.</summary>
    /// <returns>The rest, which he feels.</returns>
    public int ReduceDamage(Player player, int damage)
    {
        const int wear = 2;
        int guard = 0;
        foreach (var slot in clothes)
        {
            guard += Worn(player, slot)?.Guard ?? 0;
            Wear(player, slot, wear);
        }
        return damage * (Stack.Whole - guard) / Stack.Whole;
    }

    /// <summary>Whether use has left its mark on anything that somebody has.</summary>
    public bool NeedsRepair(Player player) => WornOutItems(player).Any();

    /// <summary>All of it is as new.</summary>
    public void RepairAll(Player player)
    {
        foreach (var item in WornOutItems(player))
            item.Left = Stack.Whole;
        SendChanges([.. playerBags[player].Carried, playerBags[player].Worn]);
    }

    /// <summary>Lies there until somebody picks it up.</summary>
    /// <param name="by">The role whose work it comes from; 0: it is for all.</param>
    public void Drop(string prefab, int count, Vector2 place, ulong by = 0)
    {
        foreach (var stack in CreateStacks(prefab, count))
            Drop(stack, place, isNew: true, by);
    }

    /// <summary>Each piece lies by itself, so far from the place.</summary>
    public void Scatter(Dictionary<string, int> items, Vector2 place, float distance)
    {
        foreach (var (item, count) in items)
        {
            for (int i = 0; i < count; i++)
                Drop(item, 1, place + Walk.Direction(Random.Shared.Next(360)) * distance);
        }
    }

    /// <summary>Everybody sees what somebody wears.</summary>
    public override void Describe(Player player, Common_Creature figure)
    {
        var worn = RecordOf(player).Worn;
        figure.Animupdate.OverrideBuilds.Add(worn.Select(item => item.ItemKind.Look).Where(look => look != ""));
        figure.Prop.PropertyInt.Add(ValuesOf(worn));
    }

    public override void Enter(Player player)
    {
        var bags = playerBags[player] = new PlayerBags(player, RecordOf(player));
        bags.UpdateBackpackSize();
        foreach (var bag in new[] { bags.Bag, bags.Worn, bags.Backpack, bags.Shared })
        {
            AssignIds(bag);
            player.Send(ServerMessageID.ServerAllBagNtf, bag.Describe());
        }
    }

    public override void Leave(Player player)
    {
        if (playerBags.Remove(player, out var bags))
            bags.Opened?.Viewers.Remove(player);
    }

    public override void Tick(double seconds)
    {
        sinceFood += seconds;
        if (sinceFood <= FoodInterval)
            return;
        room.ForEach(playerBags.Values.SelectMany(static bags => bags.All).Distinct().Where(HasFood), bag => Spoil(bag, sinceFood));
        sinceFood = 0;
    }

    internal PlayerBags BagsOf(Player player) => playerBags[player];

    /// <summary>For a new stack.</summary>
    internal int NextId() => ++lastId;

    /// <summary>Lets clients know by numbers what is in a bag that was kept.</summary>
    internal void AssignIds(Bag bag)
    {
        foreach (var stack in bag.Stacks)
            stack.Id = NextId();
        bag.Changes();
    }

    /// <summary>What somebody had before, or what waited for the player. What finds no room stays in the stack.</summary>
    /// <returns>How many did.</returns>
    internal int Give(Player player, Stack stack)
    {
        int given = AddToBags(player, stack);
        if (given > 0)
            ReportTransfer(player, stack.Kind);
        return given;
    }

    int AddToBags(Player player, Stack stack)
    {
        stack.By = 0;
        int count = stack.Count;
        var bags = stack.ItemKind.IsShared ? [playerBags[player].Shared] : playerBags[player].Carried;
        foreach (var bag in bags)
            bag.Fill(stack, NextId);
        if (stack.Count == count)
            return 0;
        SendChanges(bags);
        player.Send(ServerMessageID.ServerBagNtf, new Server_Bag_Ntf
        {
            ReasonType = item_reason_type.PickUp,
            Addinfo = { (stack with { Count = count - stack.Count }).Describe(bags[0].Type) },
        });
        return count - stack.Count;
    }

    /// <summary>One of a stack.</summary>
    internal void Eat(Player player, Bag bag, Stack food)
    {
        Eaten?.Invoke(player, food.ItemKind.Meal!.AtFreshness(food.Fresh));
        if (--food.Count == 0)
            bag.Remove(food);
        SendChanges(bag);
    }

    /// <summary>Puts something into a chest or pot. What finds no room lies beside it.</summary>
    internal void Fill(Bag bag, Stack stack)
    {
        bag.Fill(stack, NextId);
        SendChanges(bag);
        if (stack.Count > 0)
            Drop(stack, bag.Owner.PositionAt(room.Now), by: stack.By);
    }

    /// <param name="isNew">Nobody has had it yet.</param>
    /// <param name="by">The role that puts it down.</param>
    internal void Drop(Stack stack, Vector2 place, bool isNew = false, ulong by = 0) => PlaceOnGround(DroppedItemRecord.At(place, stack, isNew, by));

    /// <summary>What a player has no room for lies at his feet. Whoever stands beside him can't take it before he has made some.</summary>
    internal void DropReserved(Player player, Stack stack, bool isNew = false) => PlaceOnGround(
        DroppedItemRecord.At(player.PositionAt(room.Now), stack, isNew, player.Role.Card.RoleId) with { KeptUntil = room.UnixTime + TimeToMakeRoom });

    /// <returns>
    /// What still lies there only for the player, and now does no more. Where nobody can come any more, as the owner is deleted, it is all
    /// that he has put down.
    /// </returns>
    internal List<Stack> CollectReserved(Player player)
    {
        bool isForsaken = room.Realm.Players.Find(room.Owner) == null;
        return [.. Collect(lying => lying.By == player.Role.Card.RoleId && (isForsaken || lying.KeptUntil > room.UnixTime))
            .Select(static lying => lying.What)];
    }

    /// <summary>In old records there are things of which nobody knows any more whose they were. They stay.</summary>
    /// <returns>As much as a parcel holds of what has lain there for the longest time, if there is too much, and now does no more.</returns>
    internal DroppedItemRecord[] CollectOld()
    {
        DroppedItemRecord[] old = [.. (room.Owner == 0 ? OldItems() : LeftByGuests()).Take(MailBox.MaxItems)];
        return old.Length == 0 ? old : Collect(old.Contains);
    }

    IEnumerable<DroppedItemRecord> OldItems()
    {
        double yesterday = room.UnixTime - TimeSpan.SecondsPerDay;
        return ground.Count <= MaxOnGround ? [] : ground.Where(lying => lying.Since < yesterday && (lying.IsNew || lying.By != 0));
    }

    /// <summary>In the cellar all that friends have put down is sent after them in the end.</summary>
    IEnumerable<DroppedItemRecord> LeftByGuests() =>
        ground.Count <= MaxPerGuest || room.Type is WorldType.WorldRoguelikeServer or WorldType.WorldCamp ? []
            : ground.Where(lying => lying.BelongsToGuest(room.Owner)).GroupBy(static lying => lying.By)
                .SelectMany(static own => own.SkipLast(MaxPerGuest));

    /// <returns>What lay there, and now does no more.</returns>
    internal DroppedItemRecord[] Collect(Func<DroppedItemRecord, bool> which)
    {
        var all = room.Entities.OfType<DroppedItem>().Where(dropped => which(dropped.Record)).ToArray();
        foreach (var dropped in all)
        {
            ground.Remove(dropped.Record);
            room.Remove(dropped);
        }
        return Array.ConvertAll(all, static dropped => dropped.Record);
    }

    internal void PlaceOnGround(DroppedItemRecord record)
    {
        record = record with { Since = room.UnixTime };
        ground.Add(record);
        room.Add(new DroppedItem(record, room));
        room.Save();
    }

    /// <summary>The room becomes another one.</summary>
    /// <returns>What lay there.</returns>
    internal List<DroppedItemRecord> ClearGround()
    {
        List<DroppedItemRecord> all = [.. ground];
        ground.Clear();
        foreach (var dropped in room.Entities.OfType<DroppedItem>().ToArray())
            room.Remove(dropped);
        return all;
    }

    /// <summary>A player has taken something out of a chest.</summary>
    internal void ReportTransfer(Player player, string kind) => Transferred?.Invoke(player, kind);

    /// <summary>What finds no room stays there.</summary>
    internal void PickUp(Player player, DroppedItem dropped)
    {
        if (dropped.Record.IsNew)
        {
            int given = AddToBags(player, dropped.Record.What);
            if (given > 0)
                Received?.Invoke(player, dropped.Record.What.Kind, given);
        }
        else
        {
            Give(player, dropped.Record.What);
        }
        room.Save();
        if (dropped.Record.What.Count > 0)
            return;
        ground.Remove(dropped.Record);
        room.Remove(dropped);
    }

    /// <summary>Tells everybody who sees one of them.</summary>
    internal void SendChanges(params Bag[] bags)
    {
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
        for (int i = 0; i < bags.Length; i++)
        {
            var (gone, others) = changes[i].What;
            if (gone.Count + others.Count == 0)
                continue;
            if (bags[i].Owner is Player player)
            {
                if (bags[i] == playerBags[player].Shared)
                    room.Realm.Players.Save(player.Role.Shared);
                player.Save();
            }
            else
            {
                room.Save();
            }
            if (bags[i].Type == bag_type.Equipbag && (gone.Count > 0 || others.Exists(other => other.Additem != null)))
                SendWornItems((Player)bags[i].Owner);
        }
    }

    /// <summary>New things, as many in each stack as lie in one place.</summary>
    static IEnumerable<Stack> CreateStacks(string prefab, int count)
    {
        for (int rest = count; rest > 0; rest -= ItemKind.Of(prefab).Stack)
            yield return new Stack { Kind = prefab, Count = Math.Min(rest, ItemKind.Of(prefab).Stack) };
    }

    static InventoryRecord RecordOf(Player player) => player.Role.Part<InventoryRecord>("belongings");

    static int LightOf(List<Stack> worn) => worn.Select(item => item.ItemKind.Light).DefaultIfEmpty().Max();

    /// <summary>How far it shines, and how far one reaches with it.</summary>
    static IEnumerable<Property_Info_int> ValuesOf(List<Stack> worn) =>
    [
        .. CharacterAppearance.Light(new Lamp(LightOf(worn))),
        CharacterAppearance.Value(Property.PropAttackRange, (int)(worn.Select(item => item.ItemKind.Reach).DefaultIfEmpty().Max() * 100)),
    ];

    IEnumerable<Stack> WornOutItems(Player player) =>
        playerBags[player].Carried.Append(playerBags[player].Worn).SelectMany(bag => bag.Stacks).Where(item => item.Left < Stack.Whole);

    static bool HasFood(Bag bag) => bag.Stacks.Any(stack => stack.ItemKind.Keeps > 0);

    void SendWornItems(Player player)
    {
        if (playerBags[player].UpdateBackpackSize())
            player.Send(ServerMessageID.ServerAllBagNtf, playerBags[player].Backpack.Describe());
        player.Broadcast(ServerMessageID.ServerAnimStateUpdate, room.Describe(player).Animupdate);
        player.Broadcast(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop { ObjId = player.Id, PropertyInt = { ValuesOf(RecordOf(player).Worn) } },
        });
    }

    void Spoil(Bag bag, double seconds)
    {
        foreach (var food in bag.Stacks.Where(stack => stack.ItemKind.Keeps > 0))
            food.Fresh = Math.Max(0, food.Fresh - Stack.Whole * seconds / food.ItemKind.Keeps);
        SendChanges(bag);
    }
}
