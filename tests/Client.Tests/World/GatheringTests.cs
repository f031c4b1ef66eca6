/*
 * Plays gathering, giving and dropping from the client through to the server and back. Each test
 * describes the player's belongings, and sometimes the room, as JSON, enters a PopulatedValley and
 * performs actions there. An action's immediate answer only tells whether it was accepted. Its
 * effects on the bag and the entities come later, so the tests pass game time until they appear.
 * Where two players are needed, the second one is saved to disk before the valley is created and
 * then joins as a RemotePlayer.
 */
using System.Numerics;
using Tovrin;
using static Game.Tests.Headless;
using static Game.Tests.PopulatedValley;

namespace Game.Tests;

public sealed class GatheringTests
{
    /// <summary>
    /// DoAction returns one of these codes. Done means that the action may begin, not that it has
    /// finished.
    /// </summary>
    const int Done = 0;
    const int Rejected = 1;

    [Fact]
    public void FelledTreeAndPickedBush_GrowBack() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(
            new Vector2(3, 12.8f),
            """ "belongings": { "worn": [{ "kind": "axe", "place": 1 }] } """,
            """
            {
                "seconds": 100,
                "worked": [
                    { "was": "fir-2", "x": 0, "z": 13, "is": "fir-stump", "returns": 101 },
                    { "was": "oak-1", "x": -10, "z": 8, "is": "oak-stump", "returns": 100000 }
                ]
            }
            """);
        valley.Player.Enter();

        // In the saved room, the fir grows back after one second, but the oak only much later.
        PassTimeUntil(() => valley.EntityAt("fir", 0, 13) != 0);
        Assert.NotEqual(0u, valley.EntityAt("oak-stump", -10, 8));

        // The ID is kept because the stump is a new entity at the same place: the tree is only
        // gone when this ID is.
        uint tree = valley.EntityAt("fir", 3, 14);
        // Trees can't be picked, and distant ones can't be felled.
        Assert.Equal(Rejected, valley.DoAction(Com_Actions.Pick, tree));
        // This fir is almost 13 units from the player, whereas the other one is 1.2 units away.
        Assert.Equal(Rejected, valley.DoAction(Com_Actions.Chop, valley.EntityAt("fir", 13, 5)));
        Assert.Equal(Done, valley.DoAction(Com_Actions.Chop, tree));
        PassTimeUntil(() => GameApp.Instance.UnitManager.Self!.Skin!.WexaAnimRender!.AnimName.StartsWith("chop"));
        PassTimeUntil(() => valley.EntityAt("fir-stump", 3, 14) != 0);
        PassTimeUntil(() => !valley.Entities.ContainsKey(tree));
        // There is no waiting here, so the logs must have arrived by the time the tree disappears.
        Assert.Equal(3, GameApp.Instance.GameData.Self.BagData.FindItem("log"));
        // The stump must also be in the saved room, or the tree would be back after a restart.
        Assert.Contains("fir-stump", RoomRecord);

        // The bush is out of reach from the tree, so the player must walk there first.
        valley.WalkTo(new Vector3(-2, 0, 7.8f));
        uint bush = valley.EntityAt("berrybush-full", -2, 9);
        Assert.Equal(Rejected, valley.DoAction(Com_Actions.Chop, bush));
        Assert.Equal(Done, valley.DoAction(Com_Actions.Pick, bush));
        PassTimeUntil(() => GameApp.Instance.GameData.Self.BagData.FindItem("berries") == 3);
        Assert.NotEqual(0u, valley.EntityAt("berrybush-picked", -2, 9));
    });

    /// <summary>Bob has lost his connection for a moment since his stroke.</summary>
    [Fact]
    public void FriendsWhoFellATreeTogether_BothGetLogs() => FreshClient.Run(static () =>
    {
        // Both players get the same axe, and it is worn already, so they can strike at once.
        const string Axe = """ "belongings": { "worn": [{ "kind": "axe", "place": 1 }] } """;
        // Bob stands on the same spot as Ann, 1.2 units from the fir.
        SavedWorld.Write(PopulatedValley.Folder, ("Willowmere/roles/7002",
            $$"""{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow", "x": 300, "z": 1280, {{Axe}} }"""));
        using var valley = new PopulatedValley(new Vector2(3, 12.8f), Axe);
        valley.Player.Enter();
        PassTimeUntil(() => valley.EntityAt("fir", 3, 14) != 0);
        var messages = new ReceivedMessages();
        // The end of this block disconnects Bob. By then, he must have made a stroke, or he would
        // have no part in the tree.
        using (var bob = RemotePlayer.Enter(valley.Realm, valley.Realm.Players.Find(7002)!, messages))
        {
            bob.Send(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.Chop, TargetObjId = (int)valley.EntityAt("fir", 3, 14) });
            PassTimeUntil(() => messages.Has(ServerMessageID.ServerUpdateBagList)); // The first stroke has worn his axe.
        }
        // Bob comes back with the same role, but doesn't strike again. Ann finishes the work
        // alone.
        using var again = RemotePlayer.Enter(valley.Realm, valley.Realm.Players.Find(7002)!);
        Assert.Equal(Done, valley.DoAction(Com_Actions.Chop, valley.EntityAt("fir", 3, 14)));
        PassTimeUntil(() => valley.EntityAt("fir-stump", 3, 14) != 0);
        // The logs aren't divided: each player gets 3. Bob has no game client here, so his are
        // counted in the server's inventory, where a missing entry counts as 0.
        PassTimeUntil(() => GameApp.Instance.GameData.Self.BagData.FindItem("log") == 3
            && Servers.Inventory.CountEverything(valley.Realm.Players.Find(7002)!).GetValueOrDefault("log") == 3);
    });

    [Fact]
    public void GiftToAFriendFarAway_Arrives() => FreshClient.Run(static () =>
    {
        SavedWorld.Write(PopulatedValley.Folder, ("Willowmere/roles/7002",
            """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow", "x": 1500, "z": 200 }"""));
        using var valley = new PopulatedValley(new Vector2(0, 2), """ "belongings": { "bag": [{ "kind": "berries", "place": 1, "count": 2 }] } """);
        valley.Player.Enter();
        using var bob = RemotePlayer.Enter(valley.Realm, valley.Realm.Players.Find(7002)!);
        // The unit is looked up by name each time, because Bob only appears some time after he has
        // entered.
        static UnitBase? FindBob() => GameApp.Instance.UnitManager.UnitLst.Find(static unit => unit.Alive && unit.Data.Name == "Bob");
        PassTimeUntil(static () => FindBob() != null);
        var bag = GameApp.Instance.GameData.Self.BagData;
        // One of the two berries is given away, so one must be left. Bob stands 15 units from Ann.
        GameApp.Instance.UnitManager.Self!.DoBagAction(bag.GetItemList()[0], (int)Com_Actions.Givealltoplayer, 1, FindBob());
        PassTimeUntil(() => bag.FindItem("berries") == 1);
        Assert.True(GameApp.Instance.UnitManager.Self.Skin!.Position.X < 1); // Ann hasn't walked to him.
    });

    /// <summary>The first quest needs 4 twigs, and each sapling gives 2.</summary>
    [Fact]
    public void Camp_HasTwigsForTwoNewPlayers() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley();
        valley.Player.Enter();
        // Two players need 8 twigs, which takes 4 saplings. Only those less than 10 units from the
        // middle of the map count as part of the camp.
        PassTimeUntil(() => valley.Entities.Values.Count(static entity => entity.Prefab == "sapling" && entity.Place.Length() < 10) >= 4);
    });

    [Fact]
    public void Boulders_GiveStones() => FreshClient.Run(static () =>
    {
        // Both boulders are about 1.6 units from this place, so the player can mine one after the
        // other without walking.
        using var valley = new PopulatedValley(new Vector2(14, -0.8f), """ "belongings": { "worn": [{ "kind": "pickaxe", "place": 1 }] } """);
        bool hasStopped = false;
        // The receiver is added before the player enters, so that it can't miss the message that
        // ends the first action.
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerActionStop, _ => hasStopped = true);
        valley.Player.Enter();
        PassTimeUntil(() => valley.EntityAt("boulder", 15, -2) != 0);
        Assert.Equal(Done, valley.DoAction(Com_Actions.Mine, valley.EntityAt("boulder", 15, -2)));
        // The boulder's disappearance and the end of the action are separate messages, so both are
        // awaited.
        PassTimeUntil(() => valley.EntityAt("boulder", 15, -2) == 0 && hasStopped);

        // An impatient player's next action starts when the current one ends.
        Assert.Equal(Done, valley.DoAction(Com_Actions.Mine, valley.EntityAt("boulder-broken", 13, -2)));
        // The 7 stones are the sum from both boulders.
        PassTimeUntil(() => GameApp.Instance.GameData.Self.BagData.FindItem("stone") == 7);
    });

    [Fact]
    public void ClickOnATree_TakesTheAxeOutOfTheBagAndFellsIt() => FreshClient.Run(static () =>
    {
        // The axe is in the bag and not worn, and the tree is 3 units away. The single click has
        // to take care of both.
        using var valley = new PopulatedValley(new Vector2(3, 11), """ "belongings": { "bag": [{ "kind": "axe", "place": 1 }] } """);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        PassTimeUntil(() => valley.EntityAt("fir", 3, 14) != 0);
        var tree = GameApp.Instance.UnitManager.GetUnitByObjId(valley.EntityAt("fir", 3, 14))!;
        GameApp.Instance.InteractionManager.ClickUnit(tree.Data!.UserObjId);
        PassTimeUntil(() => valley.EntityAt("fir-stump", 3, 14) != 0);
    });

    /// <summary>Otherwise, players would lose the item, or couldn't drop it, because they can't walk into the water.</summary>
    [Fact]
    public void ItemDroppedIntoTheWater_CanBePickedUp() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(new Vector2(3.26f, -5.04f), """ "belongings": { "bag": [{ "kind": "axe", "place": 1 }] } """);
        valley.Player.Enter();
        var bag = GameApp.Instance.GameData.Self.BagData;
        // These are hundredths, so the axe lands at a z of -8.8 and then -11.8, while the player
        // starts at -5.04.
        foreach (int z in new[] { -880, -1180 })
        {
            GameApp.Instance.ConnectManager.SendNetMessage(new Client_Play_Action_Req
            {
                ActionType = Com_Actions.Drop, CondItemObjId = bag.GetItemList().Single().ItemObjId, Pos = new position32 { X = 326, Z = z },
            });
            // The axe must have left the bag and lie in the world before its entity can be looked
            // up.
            PassTimeUntil(() => bag.FindItem("axe") == 0 && valley.Entities.Values.Any(entity => entity.Prefab == "axe"));
            Assert.Equal(Done, valley.DoAction(Com_Actions.Pickup, valley.Entities.First(entity => entity.Value.Prefab == "axe").Key));
            // The next round needs the axe in the bag again, because it takes the only item there.
            PassTimeUntil(() => bag.FindItem("axe") == 1);
        }
    });

    [Fact]
    public void DroppedPartOfAStack_LeavesTheRestInTheBag() => FreshClient.Run(static () =>
    {
        using var valley = new PopulatedValley(roleParts: """ "belongings": { "bag": [{ "kind": "gold", "place": 1, "count": 5 }] } """);
        valley.Player.Enter();
        // Dropping a stack first opens a window that asks for the amount. Of the 5 pieces, 4 are
        // dropped, so 1 remains.
        LuaInstance.luaEnv.Run("""
            local Items = require 'Items'
            Items.Drop(Items.Own()[1])
            uiMgr.open.AmountWnd.amount = 4
            uiMgr.open.AmountWnd:Child 'yes':FireClick()
            """);
        PassTimeUntil(() => GameApp.Instance.GameData.Self.BagData.FindItem("gold") == 1
            && valley.Entities.Values.Any(static entity => entity.Prefab == "gold"));
    });
}
