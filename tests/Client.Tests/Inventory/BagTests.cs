/*
 * Checks the client's bags, item actions and recipes by handing it server messages through
 * UnitStage.Receive, without a running server. The results are read through Bags, the player's own
 * view, and Store, the lookup that also knows other owners such as a chest. Both belong to the
 * game's shared state, so each test runs inside FreshClient.Run and calls UnitStage.Start before
 * it sends anything. A bag is normally announced with a complete list, after which updates add,
 * remove or change single items.
 */
using Engine.Scenes;
using Inventorys;
using PallixResource;
using Tovrin;

namespace Game.Tests;

/// <summary>The client's bags match the server's after any sequence of changes.</summary>
public sealed class BagTests
{
    const int Player = (int)UnitStage.PlayerId;
    /// <summary>
    /// Serves both as the id of the creature that stands for the chest and as the owner of its bag.
    /// </summary>
    const int Chest = 9;

    /// <summary>The server stores the pet's items in the last slots of the player's bag.</summary>
    static readonly Common_bagtypesize[] sections =
    [
        new() { Baytype = mainbag_type.TypeMain, Minidx = 1, Maxidx = 20 },
        new() { Baytype = mainbag_type.TypePet, Minidx = 21, Maxidx = 24 },
    ];

    /// <summary>
    /// Looked up on each use and not kept in a field, so a test doesn't hold on to an instance from
    /// before its own start.
    /// </summary>
    static InventoryLookup Store => InventoryLookup.Instance;

    static PlayerSelfBagManager Bags => GameApp.Instance.GameData.Self.BagData;

    /// <summary>The test changes items in the bag, in the backpack and among the worn items.</summary>
    [Fact]
    public void BagUpdates_HaveTheSameResultAsACompleteList() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The test's model of what the server holds. It is changed along with each message and
        // sent as a complete list at the end.
        var server = new Dictionary<int, Common_Item>();
        // The empty lists come first, so that both bags and the sections are known before the
        // first update arrives.
        SendBag(bag_type.Inventorybag);
        SendBag(bag_type.Equipbag);
        // The fixed seed gives the same sequence of changes in each run, so a failure can be
        // repeated.
        var chance = new Random(4);
        for (int i = 0, last = 0; i < 3000; i++)
        {
            var list = new Server_Update_BagList();
            for (int changes = chance.Next(1, 4); changes > 0; changes--)
            {
                // Picks from the model as the previous change left it, so one message can add an
                // item and then move or remove it.
                var item = server.Count > 0 ? server.Values.ElementAt(chance.Next(server.Count)) : null;
                var change = new Server_Update_Bag { OwnerObjid = Player };
                // An empty model leads to case 0, and its limit of 15 is then met, so item is
                // never null in the other cases.
                switch (item == null ? 0 : chance.Next(5))
                {
                    // With 15 items the guard fails and 0 and 1 fall to the default case, which
                    // changes a count. The limit also ensures that Free finds one of the 24 slots.
                    case 0 or 1 when server.Count < 15:
                        var bag = chance.Next(4) == 0 ? bag_type.Equipbag : bag_type.Inventorybag;
                        change.Additem = new Common_Item
                        {
                            ItemObjid = ++last, Type = bag, Index = Free(bag), Num = chance.Next(1, 20), PrefabName = $"thing{last % 5}",
                            EquipSlot = last % 4, Acions = { Com_Actions.Eat }, Useleft = 100, ShowName = "x", IconName = "y",
                        };
                        // The model needs its own copy. If a later change in the same list altered
                        // the shared object, the message would already contain the new value when
                        // it is sent.
                        server.Add(last, change.Additem.Clone());
                        break;
                    case 2:
                        change.DelObj = item!.ItemObjid;
                        server.Remove(item.ItemObjid);
                        break;
                    case 3:
                        (change.Itemobjid, change.Key) = (item!.ItemObjid, Common_Item.IndexFieldNumber);
                        // Free runs before Index is assigned, so the item's present slot still
                        // counts as taken and the item really moves. Key names the field by its
                        // number in the message, and Valint holds the new value.
                        item.Index = change.Valint = Free(item.Type);
                        break;
                    default:
                        (change.Itemobjid, change.Key) = (item!.ItemObjid, Common_Item.NumFieldNumber);
                        // The count is between 1 and 99, so an update never empties a stack.
                        // Removal is left to case 2.
                        item.Num = change.Valint = chance.Next(1, 100);
                        break;
                }
                list.Updatelist.Add(change);
            }
            UnitStage.Receive(ServerMessageID.ServerUpdateBagList, list);
        }
        // Taken before the complete lists are sent, because these build the bags anew from the
        // model.
        var changed = Contents();
        SendBag(bag_type.Inventorybag);
        SendBag(bag_type.Equipbag);
        // Comparing the two texts alone would miss an item that the client leaves out both times,
        // so the number is checked against the model first.
        Assert.Equal(server.Count, changed.Count);
        Assert.Equal(Contents(), changed);

        // Each slot on the server corresponds to exactly one slot on the client.
        for (int slot = 1; slot <= 24; slot++)
        {
            Store.GetClientItemBagMsg(Player, bag_type.Inventorybag, slot, out var type, out int index);
            // The pet's slots are counted from 1 again on the client: slot 20 stays 20 in the main
            // bag, while 21 becomes slot 1 of the pet's bag. The way back must give 21 again.
            Assert.Equal(slot <= 20 ? (bag_type.Inventorybag, slot) : (bag_type.PetBag, slot - 20), (type, index));
            Store.GetWebItemBagMsg(Player, type, index, out var serverBag, out int serverSlot);
            Assert.Equal((bag_type.Inventorybag, slot), (serverBag, serverSlot));
        }

        // Tries the slots in random order and takes the first free one. Only items in the same bag
        // block a slot, so a worn item and one in the inventory may share a number.
        int Free(bag_type bag) => Enumerable.Range(1, 24).OrderBy(_ => chance.Next())
            .First(slot => !server.Values.Any(item => item.Type == bag && item.Index == slot));

        void SendBag(bag_type type)
        {
            var notice = new Server_All_Bag_Ntf { OwnerObjid = Player, Type = type, Maxsize = 24 };
            notice.Info.Add(server.Values.Where(item => item.Type == type));
            // Only the inventory is divided into sections, so the list of worn items goes without
            // them.
            if (type == bag_type.Inventorybag)
                notice.Bagtypelist.Add(sections);
            UnitStage.Receive(ServerMessageID.ServerAllBagNtf, notice);
        }

        // Sorted by id, so that only the content counts and not the order in the bag. Both the
        // client's slot and the server's, WebIndex, are included.
        static List<string> Contents() => [.. Bags.GetItemList().OrderBy(item => item.ItemObjId)
            .Select(item => $"{item.ItemObjId}: {item.Num} {item.Prefab} in {item.BagType} {item.Index}, {item.WebIndex}")];
    });

    /// <summary>Scripts keep items as messages, which must change like the client's own items.</summary>
    [Fact]
    public void ItemMessages_ChangeLikeItems() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.Receive(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { OwnerObjid = Player, Type = bag_type.Extrabag, Maxsize = 99 });
        var sent = new Common_Item
        {
            ItemObjid = 5, Type = bag_type.Extrabag, Index = 2, Num = 3, PrefabName = "thing", Acions = { Com_Actions.Eat }, Beacions = { Com_Actions.Salt },
        };
        // The item in the store and the message below are filled from the same data and must stay
        // alike from here on.
        Store.Add(Player, bag_type.Extrabag, sent);
        var item = Store.Get(5)!;
        // Starts with values of another item, so that the first comparison fails if SetItemData
        // leaves any of them standing.
        var message = new Common_Item { Num = 9, ShowName = "old", Acions = { Com_Actions.Chop } };
        message.SetItemData(bag_type.Equipbag, Player, sent);
        var chance = new Random(3);
        // Each round first compares the two and then changes the same field in both, so a
        // difference shows up in the round after the change that caused it.
        for (int i = 0; i < 5000; i++)
        {
            Assert.Equal(
                (item.Name, item.IconName, item.OwnerObjId, item.BagType, item.Prefab, item.Actions.CanAction((int)Com_Actions.Eat)),
                (message.Name, message.IconName, message.OwnerObjId, message.BagType, message.PrefabName, message.Actions.CanAction((int)Com_Actions.Eat)));

            // Convert2Proto writes the displayed name, but not what other items can do to this one.
            var copy = message.Clone();
            copy.ShowName = message.Name;
            // Cleared on the clone only. The message itself keeps these actions for the following
            // rounds.
            copy.Beacions.Clear();
            Assert.Equal(item.Convert2Proto(), copy);
            // Small ranges make the same field come up again and again, with -1, 0 and the empty
            // text among the values.
            var (field, value, text) = (chance.Next(1, 30), chance.Next(-1, 4), new[] { "", "a", "b" }[chance.Next(3)]);
            item.RefreshField(field, value, text);
            message.RefreshField(field, value, text);
        }

        message.Type = bag_type.Equipbag;
        message.Acions.Add(Com_Actions.Cook);
        // Source and target are the same object here, so SetItemData must not empty its lists
        // before it has read them. The bag type given in the data, Equipbag, also wins over the
        // one in the argument.
        message.SetItemData(bag_type.Extrabag, Player, message);
        Assert.Equal((bag_type.Equipbag, true), (message.BagType, message.Actions.CanAction((int)Com_Actions.Cook)));

        // A cleared message is used again for another item, so it must keep nothing of the old one.
        message.Clear();
        Assert.Equal((null, 0, bag_type.Invalid, 0), (message.Name, message.OwnerObjId, message.BagType, message.Actions.GetNoFilterActionList().Count));

        var itemActions = new DebugInventoryItemActions(item);
        item.Actions = itemActions;
        item.GlobalItemID = 0;
        // Replaces the item's actions as a whole. The store must follow, which is why it finds the
        // item by Drop at the end, an action it wasn't sent with.
        item.SetActions([Com_Actions.Eat, Com_Actions.Drop], []);
        item.Actions.GetActionList();
        Assert.EndsWith("{Eat,Drop,}", $"{itemActions}");
        Assert.Equal(5, Assert.Single(Store.GetActionItemsLst(Com_Actions.Drop, isCanAction: true)).FirstItemObjId);
    });

    /// <summary>The other items of the bag must still appear.</summary>
    [Fact]
    public void ItemOutsideTheBag_IsIgnored() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var notice = new Server_All_Bag_Ntf { OwnerObjid = Player, Type = bag_type.Inventorybag };
        notice.Bagtypelist.Add(sections);
        // Slot 30 lies in neither section and stands between two valid ones, so giving up at the
        // bad item would lose item 2.
        foreach (int index in new[] { 1, 30, 2 })
            notice.Info.Add(new Common_Item { ItemObjid = index, Type = bag_type.Inventorybag, Index = index, Num = 1, PrefabName = "log" });
        UnitStage.Receive(ServerMessageID.ServerAllBagNtf, notice);
        Assert.Equal([1, 2], Bags.GetItemList().Select(item => item.ItemObjId));
        UnitStage.Receive(ServerMessageID.ServerUpdateBagList, new Server_Update_BagList
        {
            Updatelist =
            {
                new Server_Update_Bag { OwnerObjid = Player, Itemobjid = 1, Key = Common_Item.IndexFieldNumber, Valint = 30 },
                new Server_Update_Bag { OwnerObjid = Player, Itemobjid = 2, Key = Common_Item.NumFieldNumber, Valint = 4 },
            },
        });
        // The move of item 1 to slot 30 is dropped and it stays in slot 1, but the second change
        // in the same message still gives item 2 its count of 4.
        Assert.Equal([(1, 1), (2, 4)], Bags.GetItemList().Select(item => (item.Index, item.Num)));
        // The lookup itself throws for such a slot, so code that calls it directly has to expect
        // that, unlike senders of messages.
        Assert.Throws<InvalidOperationException>(
            () => Store.GetClientItemBagMsg(Player, bag_type.Inventorybag, 30, out _, out _));
    });

    [Fact]
    public void ChestAndWeaponChanges_RaiseEvents() => FreshClient.Run(static () =>
    {
        // Sounds are counted on this camera, so it has to exist and be known to the SoundManager
        // before an item is equipped.
        _ = new SceneObject("Stage Camera");
        UnitStage.Start();
        Headless.Until(() => SoundManager.Instance.m_StageCamera != null);
        UnitStage.Create(new Common_Creature { UserObjId = Chest, Prefab = "dockhare", Prop = new() { ObjId = Chest } });
        var received = new List<string>();
        string[] events = [GameMessage.LevelMsg_OnOpenContainer, GameMessage.LevelMsg_OnCloseContainer, GameMessage.LevelMsg_WeaponChanged];
        foreach (string name in events)
            GameApp.Instance.AddEventListener(name, e => received.Add($"{e.Type} {e.Data}"));
        // A closed chest has no slots.
        foreach (int size in new[] { 0, 12, 12, 0 })
            UnitStage.Receive(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { OwnerObjid = Chest, Type = bag_type.Inventorybag, Maxsize = size });
        // Four sizes give two events: the first 0 changes nothing, 12 opens the chest, the second
        // 12 is no change, and the last 0 closes it.
        Assert.Equal([$"{events[0]} {Chest}", $"{events[1]} {Chest}"], received);

        // The first update counts as a change, but plays no sound.
        received.Clear();
        UnitStage.Receive(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { OwnerObjid = Player, Type = bag_type.Equipbag, Maxsize = 4 });
        var axe = new Common_Item { ItemObjid = 5, Type = bag_type.Equipbag, Index = 1, EquipSlot = 1, PrefabName = "goldenaxe" };
        Change(new Server_Update_Bag { Additem = axe });
        Change(new Server_Update_Bag { DelObj = 5 });
        // One event each for the empty list, the axe put on and the axe taken off. They carry no
        // data, so each text ends with the space.
        Assert.Equal([$"{events[2]} ", $"{events[2]} ", $"{events[2]} "], received);
        Assert.Equal((1, 1), (Played("halvek/equip_item_gold"), Played("new_QZ/UI/ui_drop_generic")));

        // With createNew set to false, asking doesn't itself add an entry. Null means that there
        // is none, and it fails the comparison with 1.
        static int? Played(string sound) =>
            SoundManager.Instance.GetEventInstanceLst(SoundManager.Instance.m_StageCamera, sound, createNew: false)?.Count;

        static void Change(Server_Update_Bag change)
        {
            // Filled in here so that the callers state only what changes.
            change.OwnerObjid = Player;
            UnitStage.Receive(ServerMessageID.ServerUpdateBagList, new Server_Update_BagList { Updatelist = { change } });
        }
    });

    [Fact]
    public void InventoryLookup_CountsItems() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // Before the first bag arrives, the queries give 0, null and an empty list instead of
        // failing.
        Assert.Equal((0, null, 0), (Bags.FindItem("log"), Bags.GetCurrentWeapon(), Bags.GetItemList().Count));
        var weapons = DBManager.Getinstance().GetResweaponList();
        weapons.dictTable.Clear();
        weapons.FormatData();
        // With no weapons in the table, the attack time falls back to 0.4.
        Assert.Equal(0.4f, weapons.GetCurrentAttackTime());
        weapons.dictTable[1L] = new Resweapon { Name = "hand", HitDelayTime = 2 };
        weapons.dictTable[2L] = new Resweapon { Name = "log" };
        // FormatData has to follow each change of dictTable before the weapons are queried again.
        weapons.FormatData();
        // The player wears nothing yet, so the row named hand is used.
        Assert.Equal(("hand", 2), (Bags.GetWeaponExcelMsg()!.Name, weapons.GetCurrentAttackTime()));

        // Sums show which of these stacks were counted. The count of each is also its id.
        (bag_type Type, int Index, int Count, int Slot)[] logs =
        [
            (bag_type.Inventorybag, 3, 1, 0), (bag_type.Inventorybag, 1, 2, 0), (bag_type.Inventorybag, 22, 10, 0),
            (bag_type.Equipbag, 1, 100, 1), (bag_type.Extrabag, 1, 1000, 0), (bag_type.Taskbag, 1, 10_000, 0),
            (bag_type.HomeDepository, 1, 100_000, 0),
        ];
        // A notice describes a single bag, so the stacks are sent in groups by type.
        foreach (var bag in logs.GroupBy(log => log.Type))
        {
            var notice = new Server_All_Bag_Ntf { OwnerObjid = Player, Type = bag.Key, Maxsize = 6 };
            if (bag.Key == bag_type.Inventorybag)
                notice.Bagtypelist.Add(sections);
            notice.Info.Add(bag.Select(log => new Common_Item
            {
                ItemObjid = log.Count, Type = log.Type, Index = log.Index, Num = log.Count, EquipSlot = log.Slot, PrefabName = "log",
            }));
            UnitStage.Receive(ServerMessageID.ServerAllBagNtf, notice);
        }
        // The first method doesn't count worn items, the second one no quest items, and neither counts items in the home's store.
        Assert.Equal((11_013, 1113), (Bags.FindItem("log"), Bags.FindItemNum(" log ")));
        // The sums above are 1 + 2 + 10 + 1000 + 10,000 = 11,013 and 1 + 2 + 10 + 100 + 1000 =
        // 1113, and the spaces around the name are ignored. With a number, FindItem looks for an
        // id instead, but again not in the home's store.
        Assert.Equal((10_000, 0), (Bags.FindItem(10_000), Bags.FindItem(100_000)));
        Assert.Null(Bags.GetInventoryItemWithoutEquipBag(100));
        // The order is the main bag by slot, so 2 comes before 1, then the worn item, the extra
        // bag and last the pet's. Quest items and the home's store are not in the list.
        Assert.Equal([2, 1, 100, 1000, 10], Bags.GetItemList().Select(item => item.ItemObjId));

        // The bag manager has its own numbers for the slots. In messages, the weapon's slot is 1.
        const int WeaponSlot = 3;
        const int OtherSlot = 1;
        // Slot 1 of the message has become 3 here, so looking under 1 finds nothing.
        Assert.Equal((100, null), (Bags.GetEquip(WeaponSlot)!.ItemObjId, Bags.GetEquip(OtherSlot)));
        // The row for log has no HitDelayTime, so the time is 0 and no longer the 2 of the bare
        // hand.
        Assert.Equal((100, 0), (Bags.GetCurrentWeapon()!.ItemObjId, weapons.GetCurrentAttackTime()));

        // Scripts can redefine which bags count.
        var usual = InventoryLookup.FindItem_BagType;
        // The rule is a static field and applies to later counts as well, so it is kept in a
        // variable first and put back below.
        InventoryLookup.FindItem_BagType = static (_, _) => true;
        // With a rule that accepts everything, the seven stacks add up to 111,113, although the
        // question is put to the inventory alone.
        Assert.Equal(111_113, Bags.GetInventory(bag_type.Inventorybag).FindItemNum("log"));
        InventoryLookup.FindItem_BagType = usual;
        // With the usual rule back, only the main bag counts: 1 + 2 = 3, without the 10 of the
        // pet.
        Assert.Equal(3, Bags.GetInventory(bag_type.Inventorybag).FindItemNum("log"));
    });

    [Fact]
    public void Actions_FindTheirItems() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.Create(new Common_Creature { UserObjId = Chest, Prefab = "dockhare", Prop = new() { ObjId = Chest } });
        SendBag(Player, Item(1, "berries", 3, Com_Actions.Eat, Com_Actions.Cook), Item(2, "berries", 5, Com_Actions.Eat),
            Item(3, "axe", 1, Com_Actions.Chop, slot: 1), Item(4, "axe", 1, Com_Actions.Chop, slot: 1),
            Item(5, "stamp", 1, Com_Actions.Eat, global: 7));
        // The chest's 9 berries must not show up in the player's groups, which have 3 + 5 = 8.
        SendBag(Chest, Item(6, "berries", 9, Com_Actions.Eat));
        // An item is used for some actions, such as eating, and can be the target of others, such as salting.
        const bool ForAction = true;
        const bool TargetOfAction = false;

        // The method for several actions doesn't count items that can be worn.
        Assert.Equal(["berries 8 from 1", "axe 0 from 3, 60 left", "axe 0 from 4, 60 left"],
            Store.GetActionsItemsLst([Com_Actions.Light, Com_Actions.Eat, Com_Actions.Cook, Com_Actions.Chop], ForAction).Select(Text));
        // Berries are joined into one group under their first id, but each axe stays alone,
        // because it has its own use left. Asked for a single action, the store counts each axe as
        // 1 and not 0.
        Assert.Equal(["axe 1 from 3, 60 left", "axe 1 from 4, 60 left"], Store.GetActionItemsLst(Com_Actions.Chop, ForAction).Select(Text));

        // Afterwards, the server sends the available actions again.
        Store.ClearCanActionDataWhenSceneChanged();
        // Clearing removes only the actions and not the items, which is why item 2 can be found
        // again once its actions are sent.
        Assert.Empty(Store.GetActionItemsLst(Com_Actions.Eat, ForAction));
        UnitStage.Receive(ServerMessageID.ServerItemActionsChange, new Server_Item_Actions_Change
        {
            ItemObjid = 2, Actions = { Com_Actions.Eat }, Beactions = { Com_Actions.Salt },
        });
        // Only item 2 has got its actions back, so the group now holds its 5 berries and starts
        // from id 2.
        Assert.Equal("berries 5 from 2", Text(Assert.Single(Store.GetActionItemsLst(Com_Actions.Eat, ForAction))));
        Assert.Equal("berries 5 from 2", Text(Assert.Single(Store.GetActionItemsLst(Com_Actions.Salt, TargetOfAction))));

        static string Text(ActionItemMsg group) =>
            $"{group.PrefabName} {group.ItemCount} from {group.FirstItemObjId}" + (group.Percent > 0 ? $", {group.Percent} left" : "");

        static void SendBag(int owner, params Common_Item[] items) => UnitStage.Receive(ServerMessageID.ServerAllBagNtf,
            new Server_All_Bag_Ntf { OwnerObjid = owner, Type = bag_type.Inventorybag, Maxsize = 9, Info = { items } });

        // The id is also the slot, so ids have to fit into the bag's 9 slots. A slot for wearing
        // above 0 also gives the item a use left of 60.
        static Common_Item Item(int id, string kind, int count, Com_Actions action, Com_Actions other = 0, int slot = 0, int global = 0) =>
            new()
            {
                ItemObjid = id, Type = bag_type.Inventorybag, Index = id, PrefabName = kind, Num = count, Acions = { action, other },
                EquipSlot = slot, Isuseleft = slot > 0, Useleft = slot > 0 ? 60 : 0, GlobalitemTemplateid = global,
            };
    });

    /// <summary>The nearest workbench unlocks recipes while the player is near. Recipes that were crafted once stay unlocked.</summary>
    [Fact]
    public void NearbyWorkbench_UnlocksRecipes() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.Units.Self!.Data!.HasTechTree = true; // The player is nearest, but isn't a workbench.
        var recipes = GameApp.Instance.GameData.RecipeData;
        // Task 3 is sent twice on purpose: a repeated id must do no harm.
        UnitStage.Receive(ServerMessageID.ServerQueryRecipeStatusRsp,
            new Server_Query_Recipe_Status_Rsp { PermanentUnlockingStatus = { "rope" }, TaskId = { 3, 3, 4 } });
        // The level is at once the bench's id and its science value, so bench 1 offers the first
        // level and bench 2 the second.
        var benches = new uint[] { 1, 2 }.Select(level => UnitStage.Create(new Common_Creature
        {
            UserObjId = level, Prefab = "dockhare", Prop = new() { ObjId = level }, Tech = new TechTree { Science = level },
        })).ToArray();
        // At distance 5 both benches are out of reach, so nothing is available and the science
        // value is 0.
        Assert.Equal((false, true, false), TechAtDistances(5, 5));
        Assert.Equal((true, true, true), TechAtDistances(3, 5));
        // Both are in reach here, but the second is nearer by 0.1 and decides, which makes the
        // second level available.
        Assert.Equal((true, true, true), TechAtDistances(3.9f, 3.8f, VRKLuaTechType.SCIENCE_TWO));
        // Ret is left at 0, which means success, so axe becomes unlocked for good. The bow below
        // fails for lack of material and must stay locked.
        UnitStage.Receive(ServerMessageID.ServerManufactureRsp, new Server_Manufacture_Rsp { RecipeName = "axe" });
        UnitStage.Receive(ServerMessageID.ServerManufactureRsp,
            new Server_Manufacture_Rsp { RecipeName = "bow", Ret = (int)make_result.MakeMaterialLack });
        // Destroy ends what the nearby bench unlocked, but recipes made or sent as permanent and
        // completed tasks remain. The same recipes object is asked before and after.
        GameApp.Instance.GameData.Destroy();
        Assert.False(recipes.CanTempLockLight(VRKLuaTechType.SCIENCE_ONE));
        Assert.Equal([true, true, false], new[] { "rope", "axe", "bow" }.Select(recipes.IsUnLocked));
        Assert.Equal([true, true, false], new[] { 3, 4, 5 }.Select(recipes.CompeleteTask));

        (bool Available, bool AlmostAvailable, bool AnyScience) TechAtDistances(
            float first, float second, VRKLuaTechType tech = VRKLuaTechType.SCIENCE_ONE)
        {
            (benches[0].SqrLengthWithHost, benches[1].SqrLengthWithHost) = (first * first, second * second);
            // The distances are set by hand as squares, without moving the units, and take effect
            // only when the manager looks again. It must run before the recipes are asked.
            PlayerRangeTechMgr.Instance.OnUpdate();
            return (recipes.CanTempLockLight(tech), recipes.IsUpperLevel(tech), recipes.GetTechTreeValue(RoleTechTreeType.Science) > 0);
        }
    });
}
