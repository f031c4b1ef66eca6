using Engine.Scenes;
using Inventorys;
using Tovrin;

namespace Game.Tests;

/// <summary>The client's bags are those of the server, whatever changed in which order.</summary>
public sealed class BagTests
{
    const int Player = (int)UnitStage.PlayerId;
    const int Chest = 9;

    static readonly Common_bagtypesize[] parts =
    [
        new() { Baytype = mainbag_type.TypeMain, Minidx = 1, Maxidx = 20 },
        new() { Baytype = mainbag_type.TypePet, Minidx = 21, Maxidx = 24 },
    ];

    static InventoryLookup Store => InventoryLookup.Instance;

    static PlayerSelfBagManager Bags => GameApp.Instance.GameData.Self.BagData;

    /// <summary>A bag in two parts, and the one that is worn.</summary>
    [Fact]
    public void ChangesLeadWhereAFreshNoticeWould() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var server = new Dictionary<int, Common_Item>();
        Tell(bag_type.Inventorybag);
        Tell(bag_type.Equipbag);
        var chance = new Random(4);
        for (int i = 0, last = 0; i < 3000; i++)
        {
            var list = new Server_Update_BagList();
            for (int changes = chance.Next(1, 4); changes > 0; changes--)
            {
                var item = server.Count > 0 ? server.Values.ElementAt(chance.Next(server.Count)) : null;
                var change = new Server_Update_Bag { OwnerObjid = Player };
                switch (item == null ? 0 : chance.Next(5))
                {
                    case 0 or 1 when server.Count < 15:
                        var bag = chance.Next(4) == 0 ? bag_type.Equipbag : bag_type.Inventorybag;
                        change.Additem = new Common_Item
                        {
                            ItemObjid = ++last, Type = bag, Index = Free(bag), Num = chance.Next(1, 20), PrefabName = $"thing{last % 5}",
                            EquipSlot = last % 4, Acions = { Com_Actions.Eat }, Useleft = 100, ShowName = "x", IconName = "y",
                        };
                        server.Add(last, change.Additem.Clone());
                        break;
                    case 2:
                        change.DelObj = item!.ItemObjid;
                        server.Remove(item.ItemObjid);
                        break;
                    case 3:
                        (change.Itemobjid, change.Key) = (item!.ItemObjid, Common_Item.IndexFieldNumber);
                        item.Index = change.Valint = Free(item.Type);
                        break;
                    default:
                        (change.Itemobjid, change.Key) = (item!.ItemObjid, Common_Item.NumFieldNumber);
                        item.Num = change.Valint = chance.Next(1, 100);
                        break;
                }
                list.Updatelist.Add(change);
            }
            UnitStage.Receive(ServerMessageID.ServerUpdateBagList, list);
        }
        var changed = Contents();
        Tell(bag_type.Inventorybag);
        Tell(bag_type.Equipbag);
        Assert.Equal(server.Count, changed.Count);
        Assert.Equal(Contents(), changed);

        // Each slot of the server's leads to one of the client's and back.
        for (int slot = 1; slot <= 24; slot++)
        {
            Store.GetClientItemBagMsg(Player, bag_type.Inventorybag, slot, out var type, out int index);
            Assert.Equal(slot <= 20 ? (bag_type.Inventorybag, slot) : (bag_type.PetBag, slot - 20), (type, index));
            Store.GetWebItemBagMsg(Player, type, index, out var web, out int back);
            Assert.Equal((bag_type.Inventorybag, slot), (web, back));
        }

        int Free(bag_type bag) => Enumerable.Range(1, 24).OrderBy(_ => chance.Next())
            .First(slot => !server.Values.Any(item => item.Type == bag && item.Index == slot));

        void Tell(bag_type type)
        {
            var notice = new Server_All_Bag_Ntf { OwnerObjid = Player, Type = type, Maxsize = 24 };
            notice.Info.Add(server.Values.Where(item => item.Type == type));
            if (type == bag_type.Inventorybag)
                notice.Bagtypelist.Add(parts);
            UnitStage.Receive(ServerMessageID.ServerAllBagNtf, notice);
        }

        static List<string> Contents() => [.. Bags.GetItemList().OrderBy(item => item.ItemObjId)
            .Select(item => $"{item.ItemObjId}: {item.Num} {item.Prefab} in {item.BagType} {item.Index}, {item.WebIndex}")];
    });

    /// <summary>What the server says wrong is left out, and the rest of the bag is there.</summary>
    [Fact]
    public void WhatHasNoSlotDoesNotKeepOthersOut() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var notice = new Server_All_Bag_Ntf { OwnerObjid = Player, Type = bag_type.Inventorybag };
        notice.Bagtypelist.Add(parts);
        foreach (int index in new[] { 1, 30, 2 })
            notice.Info.Add(new Common_Item { ItemObjid = index, Type = bag_type.Inventorybag, Index = index, Num = 1, PrefabName = "log" });
        UnitStage.Receive(ServerMessageID.ServerAllBagNtf, notice);
        Assert.Equal([1, 2], Bags.GetItemList().Select(item => item.ItemObjId));
        Assert.Throws<InvalidOperationException>(
            () => Store.GetClientItemBagMsg(Player, bag_type.Inventorybag, 30, out _, out _));
    });

    [Fact]
    public void ChestsOpenAndWeaponsAreHeard() => FreshClient.Run(static () =>
    {
        _ = new SceneObject("Stage Camera");
        UnitStage.Start();
        Headless.Until(() => SoundManager.Instance.m_StageCamera != null);
        UnitStage.Create(new Common_Creature { UserObjId = Chest, Prefab = "dockhare", Prop = new() { ObjId = Chest } });
        var heard = new List<string>();
        string[] events = [GameMessage.LevelMsg_OnOpenContainer, GameMessage.LevelMsg_OnCloseContainer, GameMessage.LevelMsg_WeaponChanged];
        foreach (string name in events)
            GameApp.Instance.AddEventListener(name, e => heard.Add($"{e.Type} {e.Data}"));
        foreach (int size in new[] { 0, 12, 12, 0 })
            UnitStage.Receive(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { OwnerObjid = Chest, Type = bag_type.Inventorybag, Maxsize = size });
        Assert.Equal([$"{events[0]} {Chest}", $"{events[1]} {Chest}"], heard);

        // The first look counts as a change, too.
        heard.Clear();
        UnitStage.Receive(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { OwnerObjid = Player, Type = bag_type.Equipbag, Maxsize = 4 });
        var axe = new Common_Item { ItemObjid = 5, Type = bag_type.Equipbag, Index = 1, EquipSlot = 1, PrefabName = "goldenaxe" };
        Change(new Server_Update_Bag { Additem = axe });
        Change(new Server_Update_Bag { DelObj = 5 });
        Assert.Equal([$"{events[2]} ", $"{events[2]} ", $"{events[2]} "], heard);
        Assert.Equal((1, 2), (Played("halvek/equip_item_gold"), Played("new_QZ/UI/ui_drop_generic")));

        static int? Played(string sound) =>
            SoundManager.Instance.GetEventInstanceLst(SoundManager.Instance.m_StageCamera, sound, createNew: false)?.Count;

        static void Change(Server_Update_Bag change)
        {
            change.OwnerObjid = Player;
            UnitStage.Receive(ServerMessageID.ServerUpdateBagList, new Server_Update_BagList { Updatelist = { change } });
        }
    });
}
