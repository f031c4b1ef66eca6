/*
 * Plays through what plants, a scarecrow, workbenches and a loom do in a player's home. With one
 * exception, each test creates a TestRealm, lets a PlayerAtHome send requests, and compares the
 * server's responses and later messages with expected values; SpeedUp_IsTrackedForEachStructure
 * feeds messages straight to the client instead. Headless.Time.Advance skips long waits, and the
 * Until calls then run until the effect shows, so conditions are polled after a jump in time. A
 * visit ends when its player is disposed, and tests that need an empty home wait until the room
 * has no peers before they advance the clock. DoAction and Upgrade wrap requests that several
 * tests share.
 */
using Tovrin;

namespace Game.Tests;

public sealed class ProductionTests
{
    /// <summary>
    /// The first five ids are those of structures, which build requests and buffs contain. The last
    /// three are those of items, which the harvest of the day and the event refer to. The two kinds
    /// must not be mixed.
    /// </summary>
    const uint CarrotPlant = 52;
    const uint WheatPlant = 53;
    const uint Workbench = 38;
    const uint Scarecrow = 51;
    const uint Loom = 42;
    const uint Feather = 111;
    const uint Seeds = 114;
    const uint Carrot = 118;

    /// <summary>
    /// This must end with the closing brace, because
    /// DismantlingAnUpgradedWorkbench_ReturnsHalfOfAllMaterials cuts off the last character to
    /// append worn items. The amounts matter, too: Workbench_IsUpgradedForAPrice needs enough for
    /// one workbench and one upgrade, but not for a second upgrade.
    /// </summary>
    const string Items = """
        {
          "bag": [
            { "kind": "seeds", "place": 1, "count": 2 }, { "kind": "log", "place": 2, "count": 6 }, { "kind": "rope", "place": 3 },
            { "kind": "stone", "place": 4, "count": 8 }, { "kind": "plank", "place": 5, "count": 8 }, { "kind": "flint", "place": 6, "count": 4 },
            { "kind": "bone", "place": 7, "count": 2 }, { "kind": "cutgrass", "place": 8, "count": 8 }
          ]
        }
        """;

    /// <summary>
    /// Ann visits her home three times: to plant and fertilize, to harvest after an absence, and to
    /// see that the harvest of the day was stored.
    /// </summary>
    [Fact]
    public void Plants_GrowWhileNobodyIsHome() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using (var ann = new PlayerAtHome(world.Realm, Items))
        {
            // Only the build part of the request is filled, so the two results belong to the two
            // pieces, in their order.
            Assert.Equal([0, 0], ann.Build((CarrotPlant, 100, 100), (Scarecrow, -100, -100)));
            // Seeds from the bag become a plant through a request of their own, not through build
            // mode. Without X and Z in the request, both are 0, which is clear of the two
            // structures at 100 and -100.
            Assert.Equal("carrot_plant", ann.Request(ClientMessageID.ClientManufactureInstanceReq,
                new Client_Manufacture_Instance_Req { InstanceId = (uint)ann.IdOf("seeds") },
                ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser).RecipeName);
            // The two built structures and the plant from the seeds must all be there before the
            // list is read by index.
            Headless.Until(() => ann.VisibleStructures().Length == 3);
            // The list is in the order of creation here: carrot plant, scarecrow, plant from the
            // seeds. Index 1 is skipped because the scarecrow can't serve as the unfertilized
            // plant for comparison.
            var (fertilized, other) = (ann.ListBuildings()[0], ann.ListBuildings()[2]);
            // Nothing is ripe yet, so the server must reject the harvest with a result other than
            // 0.
            Assert.Equal(1, DoAction(ann, Com_Actions.Harvest, fertilized.Id));

            // With fertilizer, a plant grows twice as fast for five minutes.
            Assert.Equal(0, DoAction(ann, Com_Actions.Fertilize, fertilized.Id, ann.IdOf("bone")));
            ann.Until(() => ann.Has(ServerMessageID.ServerBuildingSpeedbuff));
            var buff = ann.Await(ServerMessageID.ServerBuildingSpeedbuff, Server_Building_Speedbuff.Parser);
            // The buff lasts 300 seconds, and this was the first of two uses.
            Assert.Equal((fertilized.Id, CarrotPlant, 300u, 1u, 2u),
                (buff.ObjId, buff.BuildingId, buff.Duration, buff.Usetimes, buff.Alltimes));
            // Carrots need 600 seconds. The fertilized plant gets 300 seconds at double speed and
            // 10 at normal speed, so 2 * 300 + 10 = 610, which is enough. The other one has only
            // about 310 and must still be unripe.
            Headless.Time.Advance(310);
            Headless.Until(() => ann.ListBuildings().Any(building => building.Id == fertilized.Id && building.Res == 1));
            Assert.Equal(0u, ann.ListBuildings().First(building => building.Id == other.Id).Res);
        }

        // Wait until Ann has left, because plants must also grow while nobody is home.
        Headless.Until(() => world.Realm.Find(world.Realm.Players.Find("Ann")!.Room)!.Peers.Count == 0);
        // The unfertilized plant has then had at least 310 + 1500 = 1810 seconds, just over three
        // times the 600 that carrots need. A noticeably shorter absence could miss the total of 8
        // below.
        Headless.Time.Advance(1500);
        // The existing record is looked up by name instead of being created, so Ann returns to the
        // home she left.
        using (var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find("Ann")!))
        {
            // On this day, an event gives players more carrots.
            Headless.Until(() => ann.ListBuildings().Sum(building => building.Res) == 8);
            var activities = ann.All(ServerMessageID.ServerHomeActivity, Server_Home_Activity.Parser)[0].Activities;
            // The configuration is text that consists of the item's id and a number, here "118,2".
            Assert.Equal($"{Carrot},2", Assert.Single(activities).ActivityConfig);
            Assert.Equal("scarecrow", ann.Await(ServerMessageID.ServerHomebuildingFullNtf, Server_HomebuildingFullNtf.Parser).Name);
            // ListBuildings returns an array, so the loop goes through the structures as they were
            // before the first harvest, even though plants disappear on the way.
            foreach (var building in ann.ListBuildings())
            {
                ann.Until(() =>
                {
                    // The server rejects the request until the player has finished the previous action.
                    DoAction(ann, Com_Actions.Harvest, building.Id);
                    // Two outcomes count as harvested: a plant is gone from the list, while the
                    // scarecrow stays and has nothing left.
                    return ann.ListBuildings().All(current => current.Id != building.Id || current.Res == 0);
                });
            }
            Assert.Equal(["scarecrow"], ann.VisibleStructures().Select(building => building.Kind));
            // Adds up what all bag messages of this visit report as added, so it doesn't matter
            // how the items are spread over messages. The tuples are sorted by name first.
            Assert.Equal([("carrot", 12), ("feather", 6), ("seeds", 2)], ann.All(ServerMessageID.ServerBagNtf, Server_Bag_Ntf.Parser)
                .SelectMany(message => message.Addinfo).GroupBy(item => item.PrefabName)
                .Select(kind => (kind.Key, kind.Sum(item => item.Num))).Order());
        }
        // A third visit shows that the counts survive a new connection.
        using (var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find("Ann")!))
        {
            // The amounts are the same as above, but the order differs, because these tuples are
            // sorted by item id: 111, 114, 118.
            Assert.Equal([(Feather, 6u), (Seeds, 2u), (Carrot, 12u)],
                ann.Await(ServerMessageID.ServerTodayHomeResCount, Server_Today_Home_Res_Count.Parser).HomeRes
                    .Select(product => (product.Itemid, product.Num)).Order());
        }
    });

    /// <summary>Half a step farther west, the plant would stand on the border of the open land, where nobody can harvest it.</summary>
    [Fact]
    public void Seeds_GrowWhereThePreviewWas() => FreshClient.Run(static () =>
    {
        // Ann starts at x = -1350, so that the place for the plant, 200 farther west, is near her.
        using var world = new TestRealm(("roles/7001", """
            {
              "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "home 7001", "x": -1350, "z": 150,
              "belongings": { "bag": [ { "kind": "seeds", "place": 1 } ] }
            }
            """));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        ann.Sync();
        ann.Request(ClientMessageID.ClientManufactureInstanceReq,
            new Client_Manufacture_Instance_Req { InstanceId = (uint)ann.IdOf("seeds"), X = -1550, Z = 150 },
            ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser);
        var plant = Assert.Single(ann.ListBuildings());
        // The plant must stand exactly where the request put it, neither rounded nor moved away
        // from the border.
        Assert.Equal((-1550, 150), (plant.X, plant.Z));
    });

    /// <summary>The preview has the same rule for seeds from the bag as for plants in build mode.</summary>
    [Fact]
    public void SeedsFromTheBag_GrowAsCloselyAsInBuildMode() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, """{ "bag": [ { "kind": "seeds", "place": 1, "count": 9 } ] }""");
        // This plant takes the place at (100, 100), which the distances of the requests below
        // refer to.
        Assert.Equal([0], ann.Build((CarrotPlant, 100, 100)));
        (int X, int Z, make_result Result)[] requests =
        [
            (150, 100, make_result.MakeSuccess), (100, 150, make_result.MakeSuccess), (100, 100, make_result.MakePosInvalid),
            (175, 100, make_result.MakePosInvalid), (600, 100, make_result.MakePosInvalid),
        ];
        Assert.Equal(requests.Select(static request => request.Result), requests.Select(request => (make_result)ann.Request(
            ClientMessageID.ClientManufactureInstanceReq,
            new Client_Manufacture_Instance_Req { InstanceId = (uint)ann.IdOf("seeds"), X = request.X, Z = request.Z },
            ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser).Ret));
        // Refused requests must not leave a plant behind, so only the built one and the two
        // accepted ones are listed.
        Assert.Equal([(100, 100), (100, 150), (150, 100)], ann.ListBuildings().Select(static plant => (plant.X, plant.Z)).Order());
    });

    /// <summary>
    /// The schedule is tight: Ann arrives 400 seconds before midnight, harvests when about 100 are
    /// left, and must then be told that the count is empty.
    /// </summary>
    [Fact]
    public void HarvestOfToday_StartsAgainAtMidnight() => FreshClient.Run(static () =>
    {
        // The name of the record is escaped: "home%207001" stands for the room "home 7001".
        using var world = new TestRealm(TestRealm.Ann, ("rooms/home%207001", """{ "structures": [{ "kind": "scarecrow", "x": 100, "z": 100 }] }"""));
        var now = new TestClock().GetLocalNow();
        // Goes to 400 seconds before the next midnight. At 18:00, for example, 21600 seconds are
        // left, so the clock advances by 21200.
        Headless.Time.Advance((now.Date.AddDays(1) - now.DateTime).TotalSeconds - 400);
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        Headless.Time.Advance(300);
        // The scarecrow must have something by now, because a harvest after midnight would count
        // for the next day.
        ann.Until(() => ann.ListBuildings()[0].Res > 0);
        Assert.Equal(0, DoAction(ann, Com_Actions.Harvest, ann.ListBuildings()[0].Id));
        // The harvest must have been credited before midnight, or the empty count at the end would
        // prove nothing.
        ann.Until(() => ann.Has(ServerMessageID.ServerObtainHomeRes));
        // Counts received up to now are dropped, so that the wait below can only end with a
        // message sent later, at midnight.
        ann.Clear(ServerMessageID.ServerTodayHomeResCount);
        Headless.Time.Advance(100);
        ann.Until(() => ann.Has(ServerMessageID.ServerTodayHomeResCount));
        Assert.Empty(ann.Await(ServerMessageID.ServerTodayHomeResCount, Server_Today_Home_Res_Count.Parser).HomeRes);
    });

    /// <summary>Clients use the next bone on the nearest plant that offers this.</summary>
    [Fact]
    public void FertilizedPlant_OffersThisOnlyAfterAWhile() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, Items);
        Assert.Equal([0], ann.Build((WheatPlant, 100, 100)));
        uint plant = Assert.Single(ann.ListBuildings()).Id;
        Assert.Equal(0, DoAction(ann, Com_Actions.Fertilize, plant, ann.IdOf("bone")));
        // The pattern looks at the latest change only, and doesn't match as long as no change has
        // arrived.
        ann.Until(() => ChangedOffers() is [.., false]);
        const int Rejected = 1;
        // A second bone on the same plant is refused while the first one still works.
        Assert.Equal(Rejected, DoAction(ann, Com_Actions.Fertilize, plant, ann.IdOf("bone")));
        // Skips most of the time for which a bone works; the polling below runs until the plant
        // offers the action again.
        Headless.Time.Advance(280);
        ann.Until(() => ChangedOffers() is [.., true]);

        // One entry for each message about this plant, in order of arrival: whether fertilizing
        // was among the offered actions.
        bool[] ChangedOffers() => [.. ann.All(ServerMessageID.ServerActionsChange, Server_Actions_Change.Parser)
            .Where(message => message.ObjId == plant).Select(static message => message.Actions.Contains(Com_Actions.Fertilize))];
    });

    /// <summary>The system clock was two hours ahead when the player left, and was corrected since then.</summary>
    [Fact]
    public void PlantFromTheFuture_StillGrows() => FreshClient.Run(static () =>
    {
        // The crop's start is 7200 seconds ahead of the realm's clock.
        using var world = new TestRealm(TestRealm.Ann, ("rooms/home%207001", $$"""
            { "structures": [{ "kind": "carrot_plant", "x": 100, "z": 100, "crop": { "since": {{TestRealm.Now + 7200}} } }] }
            """));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        double start = Headless.Time.Seconds;
        // Small steps of 2 seconds keep the measured time close to the moment when the carrots
        // ripen.
        Headless.Until(() =>
        {
            Headless.Time.Advance(2);
            return ann.ListBuildings()[0].Res == 1;
        });
        // Growing can't take less than the usual 600 seconds. A server that waited for the
        // recorded start would need 7200 + 600 = 7800, which the upper limit of 7000 rules out.
        Assert.InRange(Headless.Time.Seconds - start, 600, 7000);
    });

    /// <summary>
    /// A better workbench can't be built directly; it only comes from an upgrade, which costs
    /// materials.
    /// </summary>
    [Fact]
    public void Workbench_IsUpgradedForAPrice() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, Items);
        const uint betterWorkbench = 44;
        const int NotFound = 3;
        Assert.Equal([NotFound, 0], ann.Build((betterWorkbench, 500, 500), (Workbench, 200, 200)));
        Headless.Until(() => ann.VisibleStructures().Length == 1);
        // The second layout is created before the upgrade, so that the end of the test can show
        // whether the upgrade reaches a layout that isn't in use.
        ann.Send(ClientMessageID.ClientCreateNewLayoutReq, new Client_Create_New_Layout_Req { Name = "Market" });
        Assert.Equal((0, "workbench", "workbench2"), Upgrade(ann));
        Headless.Until(() => ann.VisibleStructures() is [{ Kind: "workbench2" }]);
        Assert.Equal(2u, ann.Entities[ann.VisibleStructures()[0].Id].Tech.Science);
        const int NotEnough = 2;
        // The materials are used up. The response still names the current and the next stage,
        // although nothing changes.
        Assert.Equal((NotEnough, "workbench2", "workbench3"), Upgrade(ann));

        // The upgrade is the same in all layouts.
        Assert.Equal(2u, ann.Request(ClientMessageID.ClientChangeHomeLayoutReq, new Client_Change_Home_Layout_Req { LayoutId = 2 },
            ServerMessageID.ServerChangeHomeLayoutRsp, Server_Change_Home_Layout_Rsp.Parser).CurrLayoutId);
        Assert.Equal("workbench2", Assert.Single(ann.ListBuildings()).Name);
    });

    /// <summary>
    /// Unlike in the previous test, there are two workbenches of the same kind, so the server must
    /// tell them apart when it carries an upgrade over to another layout.
    /// </summary>
    [Fact]
    public void Upgrade_ChangesOnlyOneWorkbenchInACopiedLayout() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        // There is enough for two workbenches and an upgrade, which the shared Items couldn't pay
        // for.
        using var ann = new PlayerAtHome(world.Realm, """
            { "bag": [ { "kind": "log", "place": 1, "count": 20 }, { "kind": "stone", "place": 2, "count": 20 },
                { "kind": "plank", "place": 3, "count": 20 }, { "kind": "flint", "place": 4, "count": 20 },
                { "kind": "rope", "place": 5, "count": 2 } ] }
            """);
        Assert.Equal([0, 0], ann.Build((Workbench, 200, 200), (Workbench, 500, 500)));
        ann.Send(ClientMessageID.ClientCreateNewLayoutReq, new Client_Create_New_Layout_Req { Name = "Market" });
        // Layout 2 gets the arrangement of layout 1. This has to happen before the upgrade, or the
        // layout would not contain two plain workbenches.
        ann.Send(ClientMessageID.ClientHomeLayoutOverlayReq, new Client_Home_Layout_Overlay_Req { Id1 = 2, Id2 = 1 });
        Headless.Until(() => ann.VisibleStructures().Length == 2);
        Assert.Equal((0, "workbench", "workbench2"), Upgrade(ann));
        ann.Request(ClientMessageID.ClientChangeHomeLayoutReq, new Client_Change_Home_Layout_Req { LayoutId = 2 },
            ServerMessageID.ServerChangeHomeLayoutRsp, Server_Change_Home_Layout_Rsp.Parser);
        // Sorted, because it doesn't matter which of the two was upgraded, only that the other one
        // was not.
        Assert.Equal(["workbench", "workbench2"], ann.ListBuildings().Select(static building => building.Name).Order());
    });

    [Fact]
    public void DismantlingAnUpgradedWorkbench_ReturnsHalfOfAllMaterials() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        // Cuts the closing brace off the shared items, and adds a hammer in Ann's hand and a new
        // closing brace.
        using var ann = new PlayerAtHome(world.Realm, Items[..^1] + """, "worn": [ { "kind": "hammer", "place": 1 } ] }""");
        ann.Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "workbench", X = 100, Z = 100 });
        ann.Until(() => ann.VisibleStructures().Length == 1);
        ann.Send(ClientMessageID.ClientUpgradeBuildingReq, new Client_Upgrade_Building_Req { ObjId = ann.VisibleStructures()[0].Id });
        ann.Until(() => ann.VisibleStructures() is [{ Kind: "workbench2" }]);
        // The id is read after the upgrade, so that the hammer hits the structure that exists now.
        uint bench = ann.VisibleStructures()[0].Id;
        // Dismantling takes several blows, and a blow may be rejected while the previous one
        // lasts. The results are therefore ignored, and the loop ends when the workbench is gone.
        ann.Until(() =>
        {
            DoAction(ann, Com_Actions.Hammer, bench);
            return !ann.Entities.ContainsKey(bench);
        });
        // Counts the dropped entities, not the number of items in each.
        Headless.Until(() => ann.Entities.Values.Count(entity => entity.Prefab is "plank" or "flint" or "log") == 3);
    });

    /// <summary>Players see what their ingredients would make.</summary>
    [Fact]
    public void Loom_ProcessesItsContents() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, """
            { "bag": [ { "kind": "plank", "place": 1, "count": 6 }, { "kind": "thread", "place": 2, "count": 9 } ] }
            """);
        Assert.Equal([0], ann.Build((Loom, 200, 200)));
        Headless.Until(() => ann.VisibleStructures().Length == 1);
        uint loom = ann.VisibleStructures()[0].Id;
        // The loom must be open before the click, which moves the thread from the bag into it.
        Assert.Equal(0, DoAction(ann, Com_Actions.Rummage, loom));
        ann.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = ann.IdOf("thread") });
        Assert.Equal("cloth", ann.Await(ServerMessageID.ServerCookForecast, Server_Cook_Forecast.Parser).Food);

        // The player may click again while the loom is already working.
        for (int i = 0; i < 2; i++)
            Assert.NotEqual(0, ann.Request(ClientMessageID.ClientAddIngredientsReq, new Client_Add_Ingredients_Req { PotId = (int)loom },
                ServerMessageID.ServerAddIngredientsRsp, Server_Add_Ingredients_Rsp.Parser).RecipeId);

        // Players who open the loom see the remaining time.
        ann.Until(() => SecondsLeft().Any(left => left > 0));
        ann.Until(() => ann.All(ServerMessageID.ServerUpdateBagList, Server_Update_BagList.Parser).SelectMany(message => message.Updatelist)
            .Any(change => change.Additem is { PrefabName: "cloth", Num: 2 }));
        // Last would throw on an empty sequence, but the wait for a positive value above ensures
        // that there is one.
        ann.Until(() => SecondsLeft().Last() == 0);

        IEnumerable<int> SecondsLeft() => ann.All(ServerMessageID.ServerPropChange, Server_Prop_Change.Parser)
            .Select(message => message.Prop)
            .Where(prop => prop.ObjId == loom && prop.PropertyInt.Any(property => property.Type == Tovrin.ValueType.PropSullbeckCookCurrent))
            .Select(prop => prop.PropertyInt[0].Value);
    });

    /// <summary>Players don't want to wait beside their loom. They may be inside the house, for example.</summary>
    [Fact]
    public void Loom_WorksWhileNobodyIsThere() => FreshClient.Run(static () =>
    {
        // Bob stays connected while Ann is away, so her home is empty but the realm is not.
        using var world = new TestRealm(TestRealm.Bob);
        using var playerElsewhere = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!);
        using (var ann = new PlayerAtHome(world.Realm, """
            { "bag": [ { "kind": "plank", "place": 1, "count": 6 }, { "kind": "thread", "place": 2, "count": 6 } ] }
            """))
        {
            Assert.Equal([0], ann.Build((Loom, 200, 200)));
            ann.Until(() => ann.EntityIdOf("loom") != 0);
            ann.Open("loom");
            ann.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = ann.IdOf("thread") });
            Assert.NotEqual(0, ann.Request(
                ClientMessageID.ClientAddIngredientsReq, new Client_Add_Ingredients_Req { PotId = ann.EntityIdOf("loom") },
                ServerMessageID.ServerAddIngredientsRsp, Server_Add_Ingredients_Rsp.Parser).RecipeId);
        }
        // The 20 seconds must pass in an empty home, so Ann's departure has to be complete first.
        Headless.Until(() => world.Realm.Find(world.Realm.Players.Find("Ann")!.Room)!.Peers.Count == 0);
        Headless.Time.Advance(20);
        using (var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find("Ann")!))
        {
            // The clock is read before the loom is opened, so that the limit below covers the
            // whole visit up to the cloth.
            double start = Headless.Time.Seconds;
            ann.Until(() => ann.EntityIdOf("loom") != 0);
            ann.Open("loom");
            ann.Until(() => ann.Count("cloth") == 1);
            // Ann gets the cloth within 10 seconds of her return, because the work went on during
            // the 20 seconds of her absence.
            Assert.InRange(Headless.Time.Seconds - start, 0, 10);
        }
    });

    /// <summary>
    /// Tests the client's side alone: the messages are made up here, and no realm takes part.
    /// </summary>
    [Fact]
    public void SpeedUp_IsTrackedForEachStructure() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var buffs = GameApp.Instance.GameData.BuffData;
        // Structure 52 gets a second message, which must replace its first one and leave 53 alone.
        foreach (var (building, used) in new[] { (52u, 1u), (53u, 1u), (52u, 4u) })
        {
            UnitStage.Receive(ServerMessageID.ServerBuildingSpeedbuff, new Server_Building_Speedbuff
            {
                ObjId = building, BuildingId = building, Duration = 100 * used, Usetimes = used, Alltimes = 3,
            });
        }
        // The remaining uses are Alltimes - Usetimes: 3 - 1 = 2 for structure 53. For 52, 3 - 4
        // would be negative, so the expected value is 0 and not a wrapped unsigned number.
        Assert.Equal([(52u, 400f, 0u), (53u, 100f, 2u)], buffs.GetHomeBuffs().Select(buff => (buff.Id, buff.CurrentTime, buff.Times)));
    });

    /// <returns>0 if the server accepts the action.</returns>
    static int DoAction(PlayerAtHome player, Com_Actions action, uint target, int with = 0) =>
        player.Request(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = action, TargetObjId = (int)target, CondItemObjId = with },
            ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode;

    /// <summary>Upgrades the player's first structure.</summary>
    static (int Result, string Before, string After) Upgrade(PlayerAtHome player)
    {
        // Without this, the wait below would end at once with the response to an earlier upgrade.
        player.Clear(ServerMessageID.ServerUpgradeBuildingRsp);
        // At least one structure must be visible, or the index fails.
        player.Send(ClientMessageID.ClientUpgradeBuildingReq, new Client_Upgrade_Building_Req { ObjId = player.VisibleStructures()[0].Id });
        player.Until(() => player.Has(ServerMessageID.ServerUpgradeBuildingRsp));
        var response = player.Await(ServerMessageID.ServerUpgradeBuildingRsp, Server_Upgrade_Building_Rsp.Parser);
        return (response.Ret, response.CurrPrefab, response.NextPrefab);
    }
}
