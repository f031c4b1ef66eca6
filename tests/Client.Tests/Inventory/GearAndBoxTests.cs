/*
 * Checks what players can do with gear, loot boxes, full bags, gifts and prize chests. Most of the
 * tests start a TestRealm, describe the bags and the room as JSON, send requests through
 * PlayerWithBags and compare the item counts and notices afterwards. The two tests about tips and
 * reward windows use a PopulatedValley and look at the client's windows instead. Sync stands
 * between a request and the checks, because counts and ids are taken from what the server has
 * reported to the player so far.
 */
using System.Text.Json;
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class GearAndBoxTests
{
    [Fact]
    public void Workbench_UpgradesGear() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerWithBags(world.Realm, "Ann", """
            {
              "bag": [
                { "kind": "twigs", "place": 1, "count": 8 }, { "kind": "flint", "place": 2, "count": 4 },
                { "kind": "log", "place": 3, "count": 4 }, { "kind": "stone", "place": 4, "count": 2 },
                { "kind": "rope", "place": 5 }, { "kind": "axe", "place": 6, "left": 40 }, { "kind": "tunic", "place": 7 }
              ]
            }
            """);
        ann.Sync();
        // The axe can be upgraded and the materials are there, but no workbench stands nearby yet.
        Assert.Equal(EquipUpgradeErrCode.Fail, Upgrade("axe").ErrCode);
        ann.Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "workbench", X = 150 });
        // The workbench has to exist before the next upgrades, or they would fail for the same
        // reason as the first.
        ann.Until(() => ann.EntityIdOf("workbench") > 0);
        // Lack means that the item can be upgraded but materials are missing. Twigs are no gear,
        // so the next request gets Fail instead.
        Assert.Equal(EquipUpgradeErrCode.Lack, Upgrade("tunic").ErrCode);
        Assert.Equal(EquipUpgradeErrCode.Fail, Upgrade("twigs").ErrCode);
        // The three upgrades run one after another, as each starts from the level that the one
        // before has reached.
        int[] damage = [.. Enumerable.Range(0, 3).Select(_ => Upgrade("axe").NewProperty.Weapon.AttackValue)];
        Assert.Equal([12, 15, 17], damage);
        // The three upgrades have cost six of the eight twigs and three of the four flints.
        Assert.Equal((2, 1), (ann.Count("twigs"), ann.Count("flint")));
        // The axe has reached its highest level. That is reported as Fail, not as Lack, whatever
        // is left in the bag.
        Assert.Equal(EquipUpgradeErrCode.Fail, Upgrade("axe").ErrCode);

        // The upgrade is saved, and has repaired the item.
        ann.Reconnect();
        ann.Sync();
        // The axe started with 40 left. Only the end of the text is compared, since it begins with
        // the place of the item.
        Assert.Contains(ann.Contents(), item => item.EndsWith("1 axe, 100 left"));
        // No item has the id 12345. Single shows that the server leaves it out of the answer and
        // still reports the axe.
        var axe = Assert.Single(ann.Request(
            ClientMessageID.ClientEquipPropertyUpdateReq, new Client_Equip_Property_Update_Req { ObjIds = { ann.IdOf("axe"), 12345 } },
            ServerMessageID.ServerEquipPropertyUpdate, Server_Equip_Property_Update.Parser).Property);
        const int HighestLevel = 3;
        // AttackMechanism carries the level here: three upgrades from level 0 give 3, which is
        // also the full level.
        Assert.Equal((17, HighestLevel, true), (axe.Weapon.AttackValue, axe.Weapon.AttackMechanism, axe.Isfulllevel));

        // Sends one upgrade and returns the answer. The Sync after it lets the changed item and
        // the used materials arrive, so that the next IdOf or Count doesn't work with old data.
        Server_Equip_Upgrade_Rsp Upgrade(string kind)
        {
            var response = ann.Request(
                ClientMessageID.ClientEquipUpgradeReq, new Client_Equip_Upgrade_Req { ObjId = ann.IdOf(kind) },
                ServerMessageID.ServerEquipUpgradeRsp, Server_Equip_Upgrade_Rsp.Parser);
            ann.Sync();
            return response;
        }
    });

    [Fact]
    public void Thread_RepairsClothes() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerWithBags(world.Realm, "Ann", """
            {
              "bag": [
                { "kind": "thread", "place": 1, "count": 3 }, { "kind": "tunic", "place": 2, "left": 70 }, { "kind": "axe", "place": 3, "left": 40 }
              ]
            }
            """);
        ann.Sync();
        // The tunic goes from 70 to 100 with two threads, so one thread restores at least 15 but
        // less than 30. The ids are looked up anew in each round, after the Sync of the round
        // before.
        foreach (string kind in new[] { "axe", "tunic", "tunic", "tunic" })
        {
            ann.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
            {
                ActionType = Com_Actions.Sew, CondItemObjId = ann.IdOf("thread"), TargetObjId = ann.IdOf(kind),
            });
            ann.Sync();
        }

        // The axe can't be sewn. Two threads have repaired the tunic completely, so the third wasn't needed.
        Assert.Equal(["1 thread, 100 left", "1 tunic, 100 left", "1 axe, 40 left"], ann.Contents().Select(item => item.Split(": ")[1]));
    });

    [Fact]
    public void LootBox_GivesItsContentsToThePlayer() => FreshClient.Run(static () =>
    {
        const int gift = 147;
        const int casket = 148;
        const int OpenBox = 1;
        using var world = new TestRealm();

        // Boxes belong to the account, so another character of the account can already have them.
        world.Realm.Players.Create("Ann", new Role_Base_Info { Name = "Nan" })!.Shared.Parts["belongings"] = JsonDocument.Parse("""
            [ { "kind": "giftbox", "place": 1, "count": 2 }, { "kind": "casket", "place": 2, "count": 4 } ]
            """).RootElement;
        // Ann's own bag is empty, so the boxes can come only from the account that she shares with
        // Nan.
        using var ann = new PlayerWithBags(world.Realm, "Ann", "{}");

        // There are only two gift boxes, and a casket can't be opened without choosing its contents.
        Assert.Empty(Open(gift, 3));
        Assert.Empty(Open(casket, 1));
        var contents = Open(gift, 2);
        Assert.NotEmpty(contents);
        // This exact comparison works because the bag was empty before. It also requires that the
        // answer lists a kind just once, with the sum of both boxes.
        Assert.All(contents, item =>
            Assert.Equal(item.Count, ann.Count(DBManager.Getinstance().GetResitem_template(item.GlobaitemId)!.Name)));
        Assert.Equal(0, ann.Count("giftbox"));

        // Clients show what a casket can contain, and players choose one of these offers.
        var offers = DBManager.Getinstance().GetResitem_global_selfbox(casket)!.Drop.Trim('{', '}').Split("},{")
            .Select(offer => offer.Split(',').Select(int.Parse).ToArray()).ToArray();
        // Each offer is now a pair of item id and count. A text like "{11,2},{12,5}" loses its
        // outer braces, is split at "},{" and becomes [11, 2] and [12, 5].
        Assert.Equal(4, offers.Length);
        // One piece more than the offer is refused. This must not cost a casket, as the limit
        // below is still 4.
        Assert.NotEqual(0, Choose(offers[0][0], offers[0][1] + 1));

        // The limits are the number of caskets that the player has, and the size of a stack.
        Assert.Equal((4, 99), (Limit().CurrentLimit, Limit().MaxLimit));
        // There are as many caskets as offers, so each offer can be taken once, and the last one
        // uses up the last casket.
        foreach (int[] offer in offers)
        {
            string kind = DBManager.Getinstance().GetResitem_template(offer[0])!.Name;
            // The gift boxes or an earlier offer may have given the same kind, so only the
            // difference is checked.
            int before = ann.Count(kind);
            Assert.Equal(0, Choose(offer[0], offer[1]));
            Assert.Equal(before + offer[1], ann.Count(kind));
        }
        Assert.Equal(0, Limit().CurrentLimit);
        // The same choice was accepted in the loop, so it is refused now just because no casket is
        // left.
        Assert.NotEqual(0, Choose(offers[0][0], offers[0][1]));

        // Returns what the boxes contained, or an empty array if the server refused. The Sync
        // makes sure that the items have reached the bag before the caller counts them.
        GlobalItem_Info[] Open(int box, int count)
        {
            var response = ann.Request(
                ClientMessageID.ClientGlobalItemOperateReq,
                new Client_Global_Item_Operate_Req { GlobalitemId = box, Opcode = OpenBox, Count = count },
                ServerMessageID.ServerGlobalItemOperateRsp, Server_Global_Item_Operate_Rsp.Parser);
            ann.Sync();
            return [.. response.IsBoxInfos];
        }

        // Takes one offer out of one casket and returns the error code, which is 0 on success.
        int Choose(int kind, int count)
        {
            var response = ann.Request(
                ClientMessageID.ClientSelfBoxReq,
                new Client_SelfBox_Req { Boxitemid = casket, Itemlist = { new Select_Item_Info { Itemid = kind, SelectCount = count } } },
                ServerMessageID.ServerSelfBoxRsp, Server_SelfBox_Rsp.Parser);
            ann.Sync();
            return response.ErrorCode;
        }

        Server_Item_Limit_Rsp Limit() => ann.Request(
            ClientMessageID.ClientItemLimitReq, new Client_Item_Limit_Req { GlobalitemId = casket },
            ServerMessageID.ServerItemLimitRsp, Server_Item_Limit_Rsp.Parser);
    });

    /// <summary>The numbers are those of the rules. An upgrade improves them.</summary>
    [Fact]
    public void TipOfGear_SaysWhatItDoes() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(roleParts: """
            "belongings": { "bag": [ { "kind": "tunic", "place": 1 }, { "kind": "tunic", "place": 2, "level": 2 }, { "kind": "axe", "place": 3 } ] }
            """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('BagWnd')");
        var slots = (GList)((LuaWindow)GRoot.Instance.GetChild("BagWnd")!).ContentPane!.GetChild("bag")!;
        int guard = ItemKind.Of("tunic").Guard;
        // A tunic of level 2 protects half as much again as a new one. The division is one of
        // integers: 10 becomes 15, and 7 becomes 10. The order of the texts is that of the items
        // in the bag.
        string[] effects = [$"Damage reduction {guard} %", $"Damage reduction {guard * 3 / 2} %", $"Damage {ItemKind.Of("axe").Damage}"];
        foreach (var (slot, effect) in effects.Index())
        {
            slots.GetChildAt(slot).Dispatch(UIEvent.RollOver);
            // The tip is the topmost child of the root. The bracket must directly follow the
            // expected text, so "Damage 1" can't be mistaken for the start of "Damage 12".
            Headless.Until(() => ((GComponent)GRoot.Instance.Children[^1]).GetChild("text")?.Text.Contains($"{effect}[") == true);
            slots.GetChildAt(slot).Dispatch(UIEvent.RollOut);
        }
    });

    /// <summary>The windows cover the notices about received items.</summary>
    [Fact]
    public void GiftsAndRewards_AreShownAboveTheOpenWindow() => FreshClient.Run(static () =>
    {
        var goal = Achievement.All.Values.First();
        // The count is set to exactly what the first achievement demands, so its reward is waiting
        // when the player enters.
        using var valley = new PopulatedValley(roleParts: $$"""
            "errands": { "done": [2000] }, "achievements": { "counts": { "{{goal.What}}": {{goal.Count}} } }
            """);
        // The boxes are put into the account before the player enters, so that they are there from
        // the start.
        valley.Realm.Players.RolesOf("ann")[0].Shared.Parts["belongings"] = JsonDocument.Parse("""
            [ { "kind": "giftbox", "place": 1, "count": 1 }, { "kind": "casket", "place": 2, "count": 1 } ]
            """).RootElement;
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd') uiMgr:OpenWindow('BagWnd')");
        // The three scripts cover a box without a choice, a box with one, and the reward of an
        // achievement. Their order matters: the first uses up the gift box, so the casket is the
        // first box in the list of the second.
        foreach (string take in new[]
        {
            "local Items = require 'Items' for _, box in ipairs(Items.Boxes()) do if not box.hasChoice then Items.Open(box) end end",
            "require('Items').Open(require('Items').Boxes()[1]) uiMgr.open.ChoiceWnd:Child('take'):FireClick()",
            """
            local wnd = uiMgr:OpenWindow('TaskWnd')
            wnd.view:GetController('kind').SelectedPage = 'achieved'
            for index, task in ipairs(wnd.rows.tasks) do
              if task.take then wnd:Choose('tasks', index) end
            end
            wnd:Child('take'):FireClick()
            """,
        })
        {
            LuaInstance.luaEnv.Run(take);
            Headless.PassTimeUntil(static () => GRoot.Instance.Children[^1].Name == "GetItemWnd");
            // The window has to be closed here, or it would still be on top in the next round and
            // end that wait before anything was taken. A failed Lua assert raises an error and so
            // fails the test.
            LuaInstance.luaEnv.Run("assert(#uiMgr.open.GetItemWnd.rows.things > 0) uiMgr:CloseWindow('GetItemWnd', true, false)");
        }
    });

    [Fact]
    public void PlayerWithAFullBag_IsToldSo() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(("rooms/meadow", """
            { "structures": [ { "kind": "prize", "x": 100, "z": 0, "things": [ { "kind": "rope", "place": 1 } ] } ] }
            """));
        // All 35 places are taken. The stacks hold two logs each, so that one of them can be split
        // below.
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static slot => $$"""{ "kind": "log", "place": {{slot}}, "count": 2 }"""));
        using var ann = new PlayerWithBags(world.Realm, "Ann", $$"""{ "bag": [{{bag}}], "worn": [ { "kind": "strawhat", "place": 3 } ] }""");
        Headless.Until(() => ann.EntityIdOf("prize") > 0);
        ann.Open("prize");
        ann.Sync();
        // The three requests each need a free place in another way: taking the rope out of the
        // chest, taking off the hat, and splitting a stack.
        ann.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = ann.IdOf("rope") });
        AssertToldOnce();
        ann.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = ann.IdOf("strawhat") });
        AssertToldOnce();
        ann.Send(ClientMessageID.ClientItemSplitReq, new Client_Item_Split_Req { Type = bag_type.Inventorybag, Index = 1, Num = 1 });
        AssertToldOnce();

        // The comparison with a list of one element fails if the notice is missing, repeated or
        // joined by another. Clearing the notices afterwards lets the next call count from zero.
        void AssertToldOnce()
        {
            ann.Sync();
            Assert.Equal([85017], ann.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).Select(static notice => notice.ToastId));
            ann.Clear(ServerMessageID.ServerToastNtf);
        }
    });

    [Fact]
    public void SplitStack_UsesTheOtherBagIfOneIsFull() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static slot => $$"""{ "kind": "log", "place": {{slot}}, "count": 2 }"""));
        // The backpack adds a second bag, which is still empty.
        using var ann = new PlayerWithBags(world.Realm, "Ann", $$"""{ "bag": [{{bag}}], "worn": [ { "kind": "backpack", "place": 4 } ] }""");
        ann.Sync();
        var response = ann.Request(
            ClientMessageID.ClientItemSplitReq, new Client_Item_Split_Req { Type = bag_type.Inventorybag, Index = 3, Num = 1 },
            ServerMessageID.ServerItemSplitRsp, Server_Item_Split_Rsp.Parser);
        // The split log goes to the first place of the extra bag.
        Assert.Equal((0, bag_type.Extrabag, 1), (response.ErrorCode, response.Type, response.SplitIndex));
        ann.Sync();
        // 35 stacks of two logs are 70. Count covers both bags, so a split must neither lose nor
        // double a log.
        Assert.Equal(70, ann.Count("log"));
        Assert.False(ann.Has(ServerMessageID.ServerToastNtf));
    });

    [Fact]
    public void GiftForAFullBag_StaysWithTheGiver() => FreshClient.Run(static () =>
    {
        const int TheirBagIsFull = 85018;
        using var world = new TestRealm();
        // Bob's bag is full of axes, so there is no stack of rope to which the gift could be
        // added.
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static slot => $$"""{ "kind": "axe", "place": {{slot}} }"""));
        using var bob = new PlayerWithBags(world.Realm, "Bob", $$"""{ "bag": [{{bag}}] }""");
        using var ann = new PlayerWithBags(world.Realm, "Ann", """{ "bag": [ { "kind": "rope", "place": 1 } ] }""");
        ann.Sync();
        // Bob's entity is found by his name among those that Ann has been told about, which is why
        // she syncs first.
        ann.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Givealltoplayer, CondItemObjId = ann.IdOf("rope"),
            TargetObjId = (int)ann.Entities.Single(static entity => entity.Value.Name == "Bob").Key,
        });
        ann.Sync();
        var notice = Assert.Single(ann.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser));
        // The notice goes to the giver and names the player whose bag is full. Bob himself is told
        // nothing.
        Assert.Equal((TheirBagIsFull, "Bob"), (notice.ToastId, notice.Para[0].Value));
        Assert.Equal(1, ann.Count("rope"));
        Assert.False(bob.Has(ServerMessageID.ServerToastNtf));
    });

    [Fact]
    public void PartOfAStack_CanBeGivenWithAFullBag() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        // Range takes a start and a count: 34 axes fill the places 2 to 35, and the rope lies in
        // place 1, so no place is free.
        string bag = string.Join(", ", Enumerable.Range(2, 34).Select(static slot => $$"""{ "kind": "axe", "place": {{slot}} }"""));
        using var bob = new PlayerWithBags(world.Realm, "Bob", "{}");
        using var ann = new PlayerWithBags(world.Realm, "Ann", $$"""{ "bag": [ { "kind": "rope", "place": 1, "count": 7 }, {{bag}} ] }""");
        ann.Sync();
        // Extra is the number of pieces to give. Three of the seven ropes leave, and the other
        // four stay in their place, so Ann needs no free one.
        ann.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Givealltoplayer, CondItemObjId = ann.IdOf("rope"), Extra = 3,
            TargetObjId = (int)ann.Entities.Single(static entity => entity.Value.Name == "Bob").Key,
        });
        // The gift has to arrive on Bob's side as well, so the test waits for his count before it
        // looks at Ann's.
        Headless.Until(() => bob.Count("rope") == 3);
        ann.Sync();
        Assert.Equal(4, ann.Count("rope"));
        const int GiftFor = 85044;
        var notice = Assert.Single(ann.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser));
        Assert.Equal((GiftFor, "Bob"), (notice.ToastId, notice.Para[0].Value));
    });

    /// <summary>Otherwise, players who have seen the item all the time could never take it.</summary>
    [Fact]
    public void ReservedItem_IsOfferedToOthersLater() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(("rooms/meadow", $$"""
            { "dropped": [ { "what": { "kind": "rope" }, "x": 100, "z": 0, "by": 7001, "keptUntil": {{TestRealm.Now + 60}} } ] }
            """));
        using var bob = new PlayerWithBags(world.Realm, "Bob", "{}");
        Headless.Until(() => bob.EntityIdOf("rope") > 0);
        uint rope = (uint)bob.EntityIdOf("rope");
        // Bob sees the rope while it is reserved for player 7001, but he is offered no action for
        // it.
        Assert.Empty(bob.Entities[rope].Actions);
        // This reaches the end of the reservation exactly, as it was set to 60 seconds from the
        // start.
        Headless.Time.Advance(60);
        bob.Until(() => bob.All(ServerMessageID.ServerActionsChange, Server_Actions_Change.Parser)
            .Any(change => change.ObjId == rope && change.Actions.Contains(Com_Actions.Pickup)));
    });

    /// <summary>The chest disappears later, and items that players put into it would be lost.</summary>
    [Fact]
    public void PrizeChest_AcceptsNoItems() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(("rooms/meadow", """
            { "structures": [ { "kind": "prize", "x": 100, "z": 0, "things": [ { "kind": "rope", "place": 1, "count": 2 } ] } ] }
            """));
        using var ann = new PlayerWithBags(
            world.Realm, "Ann", """{ "bag": [ { "kind": "log", "place": 1, "count": 5 }, { "kind": "rope", "place": 2 } ] }""");
        Headless.Until(() => ann.EntityIdOf("prize") > 0);
        ann.Open("prize");
        ann.Sync();
        // Two ropes in the chest and one in the bag make three, as Count includes the open chest.
        Assert.Equal(3, ann.Count("rope"));
        int log = ann.IdOf("log");
        ann.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = log });
        // This tries the same as the click before, but names the empty second place of the chest
        // as the target.
        ann.Send(ClientMessageID.ClientItemSwapPosReq, new Client_Item_Swap_Pos_Req
        {
            SwapInfo =
            {
                new Item_Swap_Info { FrontType = bag_type.Inventorybag, IndexFront = 1, ObjidFront = log, AfterType = bag_type.Container, IndexAfter = 2 },
            },
        });
        var ropes = ann.IdsOf("rope");
        // The test doesn't depend on which of the two ropes is listed first, so it tries both
        // directions. One would move Ann's rope into the chest and must be refused. The other
        // moves the chest's ropes into her bag.
        foreach (var (merged, target) in new[] { (ropes[0], ropes[1]), (ropes[1], ropes[0]) })
        {
            ann.Send(ClientMessageID.ClientItemMergeReq, new Client_Item_Merge_Req { ItemObjId = merged, MergeItemObjId = target });
            ann.Sync();
        }

        // Of all these requests, only the merge from the chest into the bag was accepted.
        Assert.Equal(2, ann.Contents().Length);
        // The text of an item starts with the id of its container. What is left are the logs and
        // one stack of rope, neither of them in the chest.
        Assert.DoesNotContain(ann.Contents(), item => item.StartsWith($"({ann.EntityIdOf("prize")},"));
    });

    [Fact]
    public void PrizeChest_HasAShareForEachPlayer() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("rooms/meadow", """
            {
              "structures": [ { "kind": "prize", "x": 100, "z": 0, "shares": {
                "7001": [ { "kind": "rope", "place": 1, "count": 2 } ], "7002": [ { "kind": "rope", "place": 1, "count": 2 } ]
              } } ]
            }
            """));
        // Eve gets no share in the room file. She must be created before the players are looked up
        // by name below.
        world.Create("Eve");
        PlayerWithBags[] players = [.. new[] { "Ann", "Bob", "Eve" }.Select(name =>
            new PlayerWithBags(world.Realm, world.Realm.Players.Find(name)!))];
        foreach (var player in players)
        {
            Headless.Until(() => player.EntityIdOf("prize") > 0);
            Take(player);
        }

        // Only those with a share could open the chest, and now nobody can.
        Assert.Equal([1, 1, 0], players.Select(static player => player.Entities[(uint)player.EntityIdOf("prize")].Actions.Count));
        foreach (var player in players)
        {
            // Opening and closing are the same action; the flag makes it a closing. Eve sends it
            // too, although the chest never offered her anything.
            player.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
            {
                ActionType = Com_Actions.Rummage, TargetObjId = player.EntityIdOf("prize"), Flag = action_common_flag.ContainerClOse,
            });
            player.Sync();
        }
        // Last must find a message, so even Eve has to receive a change that leaves her without
        // actions.
        Assert.All(players, static player => Headless.Until(() =>
            player.Last(ServerMessageID.ServerActionsChange, Server_Actions_Change.Parser) is { Actions.Count: 0 }));

        // Players who reconnect don't get another share. Players without a share get nothing.
        players[0].Reconnect();
        // After a reconnection the bag is empty until the server has reported it, so counting at
        // once could give 0.
        Headless.Until(() => players[0].Contents().Length > 0);
        Take(players[0]);
        Assert.Equal([2, 2, 0], players.Select(player => player.Count("rope")));

        // Opens the chest and clicks on all ropes that the player knows of. The first Sync is
        // needed because the chest's contents are unknown before it. In Ann's second call, these
        // ropes are the ones she already has, and her count must stay at 2. For Eve the loop does
        // nothing.
        static void Take(PlayerWithBags player)
        {
            player.Open("prize");
            player.Sync();
            foreach (int rope in player.IdsOf("rope"))
                player.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = rope });
            player.Sync();
        }
    });
}
