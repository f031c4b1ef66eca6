using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>The items that players carry, and those on the ground. Each change is saved, and sent to the players who see it.</summary>
public sealed class Inventory(Room room) : RoomSystem
{
    /// <summary>How often food gets older, in seconds.</summary>
    const double FoodInterval = 10;

    /// <summary>How many seconds players have to make room for an item at their feet before others can take it.</summary>
    internal const double TimeToMakeRoom = 180;

    /// <summary>A text id in the client's tables.</summary>
    internal const int BagIsFull = 85017;

    /// <inheritdoc cref="BagIsFull"/>
    const int RestIsOnTheGround = 85026;

    static readonly EquipSlot[] clothes = [EquipSlot.Armor, EquipSlot.Hat];

    /// <summary>The parts of the figure that show a worn item. With "swap_hat", clients hide the hat that the player has chosen.</summary>
    static readonly Dictionary<EquipSlot, string[]> visibleParts = new()
    {
        [EquipSlot.Weapon] = ["held"], [EquipSlot.Armor] = ["torso", "arm", "leg"], [EquipSlot.Hat] = ["hat", "swap_hat"],
    };

    readonly Dictionary<Player, PlayerBags> playerBags = [];
    readonly List<DroppedItemRecord> ground = room.Record.Part<List<DroppedItemRecord>>("dropped");
    readonly List<DroppedItem> reservedItems = [];
    readonly IntervalTimer foodTimer = new(FoodInterval);

    public override void Start()
    {
        ground.ForEach(AddToRoom);
    }

    /// <summary>A player has got a number of new items, which nobody had before.</summary>
    public event Action<Player, string, int>? Received;

    /// <summary>A player has taken an item from another player, a chest or a letter.</summary>
    internal event Action<Player, string>? Transferred;

    /// <summary>The items of a player have changed in any way.</summary>
    internal event Action<Player>? Changed;

    /// <returns>How many items fit into the bags.</returns>
    public int Give(Player player, string prefab, int count) => Give(player, new Stack { Kind = prefab, Count = count }, isNew: true);

    /// <summary>Items that don't fit are dropped at the player's feet.</summary>
    public void GiveOrDrop(Player player, string prefab, int count)
    {
        foreach (var rest in CreateStacks(prefab, count - Give(player, prefab, count)))
            DropReserved(player, rest);
    }

    public void GiveOrDrop(Player player, Dictionary<string, int> items)
    {
        foreach (var (item, count) in items)
            GiveOrDrop(player, item, count);
    }

    /// <summary>Takes the given number of items, or none if there are fewer. Worn items don't count.</summary>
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

    /// <summary>How many items of a kind the player carries. Worn items don't count.</summary>
    public int Count(Player player, string prefab) => playerBags[player].Spendable.Sum(bag => bag.Count(prefab));

    internal int CountWithWorn(Player player, string prefab) => Count(player, prefab) + playerBags[player].Worn.Count(prefab);

    /// <summary>Counts the items that a player carries by kind, without worn ones.</summary>
    public Dictionary<string, int> CountAll(Player player) => CountByKind(playerBags[player].Carried.SelectMany(bag => bag.Stacks));

    /// <summary>Counts all items of a character, who may be offline.</summary>
    internal static Dictionary<string, int> CountEverything(RoleRecord role)
    {
        var record = role.Part<InventoryRecord>("belongings");
        return CountByKind([.. record.Bag, .. record.Worn, .. record.Backpack]);
    }

    static Dictionary<string, int> CountByKind(IEnumerable<Stack> stacks) =>
        stacks.AggregateBy(stack => stack.Kind, 0, (count, stack) => count + stack.Count).ToDictionary();

    /// <returns>Null if nothing is worn there.</returns>
    internal Stack? Worn(Player player, EquipSlot slot) => playerBags[player].Worn.At((int)slot);

    /// <summary>The radius of the light in a player's hand; 0 if there is none.</summary>
    internal static float LightOf(Player player) => LightOf(RecordOf(player).Worn) / 100f;

    /// <summary>Reduces the condition of a worn item, which breaks in the end.</summary>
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

    /// <summary>Clothes absorb a part of the damage, and wear out.</summary>
    /// <returns>The remaining damage.</returns>
    public int ReduceDamage(Player player, int damage)
    {
        const int wear = 2;
        int protection = 0;
        foreach (var slot in clothes)
        {
            protection += Worn(player, slot)?.Guard ?? 0;
            Wear(player, slot, wear);
        }
        return damage * (Stack.FullCondition - protection) / Stack.FullCondition;
    }

    public bool NeedsRepair(Player player) => ItemsToRepair(player).Any();

    public void RepairAll(Player player)
    {
        foreach (var item in ItemsToRepair(player))
            item.Left = Stack.FullCondition;
        SendChanges([.. playerBags[player].Carried, playerBags[player].Worn]);
    }

    /// <summary>Puts items on the ground.</summary>
    /// <param name="by">The owner; 0 if they are for everybody.</param>
    public void Drop(string prefab, int count, Vector2 position, ulong by = 0)
    {
        foreach (var stack in CreateStacks(prefab, count))
            Drop(stack, position, isNew: true, by);
    }

    /// <summary>
    /// Drops the items of each kind in one heap, in front of a position as seen by the player. The heaps are close to it, because obstacles may
    /// be around. Players can't pick up anything on locked land, so nothing lands there.
    /// </summary>
    public void Scatter(Dictionary<string, int> items, Vector2 position)
    {
        const float distance = 0.3f;
        foreach (var (item, count) in items)
        {
            var before = position + Walk.Direction(room.CameraRotation + Random.Shared.Next(180)) * distance;
            Drop(item, count, room.Contains(before) ? before : position);
        }
    }

    /// <summary>Worn items are visible to everybody.</summary>
    public override void Describe(Player player, Common_Creature figure)
    {
        var worn = RecordOf(player).Worn;
        foreach (var kind in worn.Select(item => item.ItemKind).Where(kind => kind.Look != ""))
        {
            figure.Animupdate.Overridesymbol.Add(
                visibleParts.GetValueOrDefault(kind.Slot, []).Select(part => new AnimState_OverrideSymbol { S1 = part, S2 = kind.Look, S3 = part }));
        }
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
        if (foodTimer.IsDue(seconds))
            room.ForEach(playerBags.Values.SelectMany(static bags => bags.All).Distinct().Where(HasFood), Spoil);
        reservedItems.RemoveAll(static item =>
        {
            if (!item.IsReserved)
                item.SendActions();
            return !item.IsReserved;
        });
    }

    internal PlayerBags BagsOf(Player player) => playerBags[player];

    /// <summary>The id of a new stack.</summary>
    internal int NextId() => ++room.Realm.LastItemId;

    /// <summary>
    /// Gives ids to the items of a saved bag that have none yet. The others keep theirs: players may have chosen an item just before their
    /// team moved on.
    /// </summary>
    internal void AssignIds(Bag bag)
    {
        foreach (var stack in bag.Stacks.Where(static stack => stack.Id == 0))
            stack.Id = NextId();
        bag.Changes(); // Discard the changes, because clients get the whole bag.
    }

    /// <summary>Gives a player items. What doesn't fit stays in the stack.</summary>
    /// <param name="isNew">Whether no player has had them yet.</param>
    /// <returns>How many items fit.</returns>
    internal int Give(Player player, Stack stack, bool isNew = false)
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
        if (isNew)
            Received?.Invoke(player, stack.Kind, count - stack.Count);
        else
            ReportTransfer(player, stack.Kind);
        return count - stack.Count;
    }

    /// <summary>Puts items into a chest or pot. What doesn't fit is dropped beside it.</summary>
    internal void Fill(Bag bag, Stack stack)
    {
        bag.Fill(stack, NextId);
        SendChanges(bag);
        if (stack.Count > 0)
            Drop(stack, bag.Owner.PositionAt(room.Now), by: stack.By);
    }

    /// <param name="isNew">Whether no player has had the items yet.</param>
    /// <param name="by">The character who drops them.</param>
    internal void Drop(Stack stack, Vector2 position, bool isNew = false, ulong by = 0) =>
        PlaceOnGround(DroppedItemRecord.At(position, stack, isNew, by));

    /// <summary>Drops new items that a player has no room for. Others can't take them before the player had time to make room.</summary>
    void DropReserved(Player player, Stack stack)
    {
        PlaceOnGround(DroppedItemRecord.At(player.PositionAt(room.Now), stack, isNew: true, player.RoleId)
            with { KeptUntil = room.UnixTime + TimeToMakeRoom });
        player.ShowMessage(RestIsOnTheGround);
    }

    /// <summary>
    /// Removes the items from the ground that are reserved for a player. If the owner of the room was deleted, this includes all other
    /// items of the player, because nobody can come back for them.
    /// </summary>
    /// <returns>The removed items.</returns>
    internal List<Stack> CollectReserved(Player player)
    {
        bool isOwnerDeleted = room.Realm.Players.Find(room.Owner) == null;
        return [.. Collect(item => item.By == player.RoleId && (isOwnerDeleted || item.KeptUntil > room.UnixTime))
            .Select(static item => item.What)];
    }

    /// <summary>Removes items from the ground.</summary>
    /// <returns>The removed items.</returns>
    internal DroppedItemRecord[] Collect(Func<DroppedItemRecord, bool> match)
    {
        var all = room.Entities.OfType<DroppedItem>().Where(dropped => match(dropped.Record)).ToArray();
        foreach (var dropped in all)
        {
            ground.Remove(dropped.Record);
            room.Remove(dropped);
        }
        return Array.ConvertAll(all, static dropped => dropped.Record);
    }

    internal void PlaceOnGround(DroppedItemRecord record)
    {
        ground.Add(record);
        AddToRoom(record);
        room.Save();
    }

    void AddToRoom(DroppedItemRecord record)
    {
        var dropped = new DroppedItem(record, room);
        room.Add(dropped);
        if (dropped.IsReserved)
            reservedItems.Add(dropped);
    }

    internal void ReportTransfer(Player player, string kind) => Transferred?.Invoke(player, kind);

    /// <summary>What doesn't fit stays on the ground.</summary>
    internal void PickUp(Player player, DroppedItem dropped)
    {
        Give(player, dropped.Record.What, dropped.Record.IsNew);
        room.Save();
        if (dropped.Record.What.Count > 0)
        {
            player.ShowMessage(BagIsFull);
            return;
        }
        ground.Remove(dropped.Record);
        room.Remove(dropped);
    }

    /// <summary>Saves what has changed in these bags, and sends it to everybody who sees them.</summary>
    internal void SendChanges(params Bag[] bags)
    {
        var changes = Array.ConvertAll(bags, bag => (bag.Viewers, What: bag.Changes()));
        foreach (var viewer in changes.SelectMany(change => change.Viewers).Distinct())
        {
            var seen = changes.Where(change => change.Viewers.Contains(viewer)).Select(change => change.What).ToArray();
            var list = new Server_Update_BagList();
            list.Updatelist.Add(seen.SelectMany(change => change.Removed));
            list.Updatelist.Add(seen.SelectMany(change => change.Updates));
            if (list.Updatelist.Count > 0)
                viewer.Send(ServerMessageID.ServerUpdateBagList, list);
        }
        for (int i = 0; i < bags.Length; i++)
        {
            var (removed, updates) = changes[i].What;
            if (removed.Count + updates.Count == 0)
                continue;
            if (bags[i].Owner is Player player)
            {
                if (bags[i] == playerBags[player].Shared)
                    room.Realm.Players.Save(player.Role.Shared);
                Changed?.Invoke(player);
                player.Save();
            }
            else
            {
                room.Save();
            }
            if (bags[i].Type == bag_type.Equipbag && (removed.Count > 0 || updates.Exists(update => update.Additem != null)))
                SendWornItems((Player)bags[i].Owner);
        }
    }

    /// <summary>Splits new items into stacks of the allowed size.</summary>
    static IEnumerable<Stack> CreateStacks(string prefab, int count)
    {
        for (int rest = count; rest > 0; rest -= ItemKind.Of(prefab).Stack)
            yield return new Stack { Kind = prefab, Count = Math.Min(rest, ItemKind.Of(prefab).Stack) };
    }

    static InventoryRecord RecordOf(Player player) => player.Role.Part<InventoryRecord>("belongings");

    static int LightOf(List<Stack> worn) => worn.Select(item => item.ItemKind.Light).DefaultIfEmpty().Max();

    /// <summary>The radius of the light and the range of the weapon in a player's hand.</summary>
    static IEnumerable<Property_Info_int> ValuesOf(List<Stack> worn) =>
    [
        .. CharacterAppearance.Light(new Lamp(LightOf(worn))),
        CharacterAppearance.Value(Property.PropAttackRange, (int)(worn.Select(item => item.ItemKind.Reach).DefaultIfEmpty().Max() * 100)),
    ];

    IEnumerable<Stack> ItemsToRepair(Player player) =>
        playerBags[player].Carried.Append(playerBags[player].Worn).SelectMany(bag => bag.Stacks).Where(item => item.Left < Stack.FullCondition);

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

    void Spoil(Bag bag)
    {
        foreach (var food in bag.Stacks.Where(stack => stack.ItemKind.Keeps > 0))
            food.Fresh = Math.Max(0, food.Fresh - Stack.FullCondition * FoodInterval / food.ItemKind.Keeps);
        SendChanges(bag);
    }
}
