/*
 * Plays a settler named Ann against a Realm in the same process and checks how her plants,
 * workbenches and loom change. These tests start Headless, then the realm, then a Settler, which
 * sends requests with Say or Tell and is checked through what it has heard, built or seen. The
 * helpers below share that pattern: IdOf finds an item, Do sends an action and returns the error
 * code, and Until moves the time on between checks. The speed-up test has no realm and hands
 * messages straight to the client through UnitStage.
 */
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What stands at home grows, works and gets better.</summary>
public sealed class WorkshopTests
{
    const uint Carrots = 52;
    const uint Workbench = 38;
    const uint Scarecrow = 51;
    const uint Loom = 42;

    /// <summary>
    /// The closing brace must stay the last character, because the hammer test cuts it off with
    /// [..^1] to add worn items.
    /// </summary>
    const string Things = """
        {
          "bag": [
            { "kind": "seeds", "place": 1, "count": 2 }, { "kind": "log", "place": 2, "count": 6 }, { "kind": "rope", "place": 3 },
            { "kind": "stone", "place": 4, "count": 8 }, { "kind": "plank", "place": 5, "count": 8 }, { "kind": "flint", "place": 6, "count": 4 },
            { "kind": "bone", "place": 7, "count": 2 }, { "kind": "cutgrass", "place": 8, "count": 8 }
          ]
        }
        """;

    [Fact]
    public void PlantsGrowWhileNobodyIsThere() => FreshClient.Run(static () =>
    {
        Headless.Start();
        // The tests that move the time with Headless.Time.Advance pass this clock, and the
        // workbench test, which doesn't, leaves it out.
        using var realm = new Realm(Folders.Persistent, clock: new ClientsTime());
        realm.Start();
        using (var ann = new Settler(realm, Things))
        {
            Assert.Equal([0, 0], ann.Build((Carrots, 100, 100), (Scarecrow, -100, -100)));
            // The second plant comes from seeds in the bag and not from Build, so three things
            // stand afterwards: two plants and the scarecrow.
            Assert.Equal("carrot_plant", ann.Tell(ClientMessageID.ClientManufactureInstanceReq,
                new Client_Manufacture_Instance_Req { InstanceId = (uint)IdOf(ann, "seeds") },
                ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser).RecipeName);
            Headless.Until(() => ann.Built().Length == 3);
            // Relies on the order in which things were put up: index 1 is the scarecrow, so 0 and
            // 2 are the plants.
            var (fed, other) = (ann.Standing()[0], ann.Standing()[2]);
            // Nothing has ripened yet, so the harvest is refused with 1 instead of 0.
            Assert.Equal(1, Do(ann, Com_Actions.Harvest, fed.Id));

            // With food a plant grows twice as fast for five minutes, but not twice at the same time.
            Assert.Equal(0, Do(ann, Com_Actions.Fertilize, fed.Id, IdOf(ann, "bone")));
            // The answer to the action comes before its effect, so time has to go on until the
            // speed-up is announced.
            Until(ann, () => ann.Heard.Exists(heard => heard.Id == ServerMessageID.ServerBuildingSpeedbuff));
            var help = ann.Await(ServerMessageID.ServerBuildingSpeedbuff, Server_Building_Speedbuff.Parser);
            // The 300 are the five minutes in seconds, and this is the first of two uses.
            Assert.Equal((fed.Id, Carrots, 300u, 1u, 2u), (help.ObjId, help.BuildingId, help.Duration, help.Usetimes, help.Alltimes));
            // This is 10 seconds past the end of the help. The fed plant has then grown as if for
            // 300 * 2 + 10 = 610 seconds, the other for 310, so one bears something and the other
            // nothing.
            Headless.Time.Advance(310);
            Headless.Until(() => ann.Standing().Any(one => one.Id == fed.Id && one.Res == 1));
            Assert.Equal(0u, ann.Standing().First(one => one.Id == other.Id).Res);
        }

        // With her there, the server would tell her of what grows.
        Headless.Until(() => realm.Find(realm.Players.RolesOf("Ann")[0].Room)!.Peers.Count == 0);
        // The time may jump only after the room has lost its last peer, or the plants would grow
        // while she is still there.
        Headless.Time.Advance(1500);
        using (var ann = new Settler(realm, realm.Players.RolesOf("Ann")[0]))
        {
            // That day carrots are plentiful.
            Assert.Equal("118,2", Assert.Single(ann.Await(ServerMessageID.ServerHomeActivity, Server_Home_Activity.Parser).Activities).ActivityConfig);
            Headless.Until(() => ann.Standing().Sum(one => one.Res) == 8);
            Assert.Equal("scarecrow", ann.Await(ServerMessageID.ServerHomebuildingFullNtf, Server_HomebuildingFullNtf.Parser).Name);
            // Standing is asked once for the loop and again in each check, so the condition sees
            // the newest state of the building.
            foreach (var one in ann.Standing())
            {
                // All is also true when no building has this id any more, so a plant that
                // disappears with its harvest ends the wait just like one with nothing left on it.
                Until(ann, () =>
                {
                    // Who is still at something else begins later.
                    Do(ann, Com_Actions.Harvest, one.Id);
                    return ann.Standing().All(left => left.Id != one.Id || left.Res == 0);
                });
            }
            Assert.Equal(["scarecrow"], ann.Built().Select(one => one.Kind));
            // Adds up the goods by name over the bag notices heard, however many messages they
            // were spread over. Order sorts by name, so the order of harvesting doesn't matter.
            Assert.Equal([("carrot", 12), ("feather", 6), ("seeds", 2)], ann.Heard.Where(heard => heard.Id == ServerMessageID.ServerBagNtf)
                .SelectMany(heard => Server_Bag_Ntf.Parser.ParseFrom(heard.Body).Addinfo).GroupBy(item => item.PrefabName)
                .Select(kind => (kind.Key, kind.Sum(item => item.Num))).Order());
        }
        // She comes a third time to show that the day's totals outlast her leaving. They match the
        // harvest: 6 feathers, 2 seeds and 12 carrots, whose id 118 is also the one in the
        // activity.
        using (var ann = new Settler(realm, realm.Players.RolesOf("Ann")[0]))
        {
            Assert.Equal([(111u, 6u), (114u, 2u), (118u, 12u)],
                ann.Await(ServerMessageID.ServerTodayHomeResCount, Server_Today_Home_Res_Count.Parser).HomeRes
                    .Select(good => (good.Itemid, good.Num)).Order());
        }
    });

    [Fact]
    public void WorkbenchesGetBetterForTheirPrice() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        using var ann = new Settler(realm, Things);
        const uint better = 44;
        // The better bench can't be built directly and is refused with 3, so just the plain one
        // stands afterwards.
        Assert.Equal([3, 0], ann.Build((better, 500, 500), (Workbench, 200, 200)));
        Headless.Until(() => ann.Built().Length == 1);
        // The second layout is made before the bench is improved, so the check at the end shows
        // that the improvement reaches a layout that already existed.
        ann.Say(ClientMessageID.ClientCreateNewLayoutReq, new Client_Create_New_Layout_Req { Name = "Market" });
        Assert.Equal((0, "workbench", "workbench2"), Improve(ann));
        // The list pattern matches exactly one building, so a leftover old bench beside the new
        // one would keep this waiting.
        Headless.Until(() => ann.Built() is [{ Kind: "workbench2" }]);
        Assert.Equal(2u, ann.Seen[ann.Built()[0].Number].Tech.Science);
        // The second improvement is refused with 2. The answer still names the next step, but the
        // bench stays a workbench2, as the last check finds.
        Assert.Equal((2, "workbench2", "workbench3"), Improve(ann));

        // It is as good however she arranges her home.
        Assert.Equal(2u, ann.Tell(ClientMessageID.ClientChangeHomeLayoutReq, new Client_Change_Home_Layout_Req { LayoutId = 2 },
            ServerMessageID.ServerChangeHomeLayoutRsp, Server_Change_Home_Layout_Rsp.Parser).CurrLayoutId);
        Assert.Equal("workbench2", Assert.Single(ann.Standing()).Name);

        // Reads the bench's number anew on each call, so it doesn't matter whether an improvement
        // gives the building another number.
        static (int, string, string) Improve(Settler settler)
        {
            var answer = settler.Tell(ClientMessageID.ClientUpgradeBuildingReq, new Client_Upgrade_Building_Req { ObjId = settler.Built()[0].Number },
                ServerMessageID.ServerUpgradeBuildingRsp, Server_Upgrade_Building_Rsp.Parser);
            return (answer.Ret, answer.CurrPrefab, answer.NextPrefab);
        }
    });

    [Fact]
    public void WhatWasMadeByHandAndImprovedGivesHalfOfItAllBack() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent, clock: new ClientsTime());
        realm.Start();
        // Things without its last brace is continued with the worn hammer and closed again, which
        // gives one valid JSON object.
        using var ann = new Settler(realm, Things[..^1] + """, "worn": [ { "kind": "hammer", "place": 1 } ] }""");
        // Here the bench is made by recipe at a given place and not with Build, because the test
        // is about things made by hand.
        ann.Say(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "workbench", X = 100, Z = 100 });
        Until(ann, () => ann.Built().Length == 1);
        ann.Say(ClientMessageID.ClientUpgradeBuildingReq, new Client_Upgrade_Building_Req { ObjId = ann.Built()[0].Number });
        Until(ann, () => ann.Built() is [{ Kind: "workbench2" }]);
        uint bench = ann.Built()[0].Number;
        // One blow isn't relied on to be enough: the hammer is swung again on each check until the
        // bench is no longer seen.
        Until(ann, () =>
        {
            Do(ann, Com_Actions.Hammer, bench);
            return !ann.Seen.ContainsKey(bench);
        });
        // Counts the things that are seen, not how many pieces each of them holds.
        Headless.Until(() => ann.Seen.Values.Count(thing => thing.Prefab is "plank" or "flint" or "log") == 3);
    });

    /// <summary>Who puts something in is told what would become of it.</summary>
    [Fact]
    public void LoomsWeaveWhatIsInThem() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent, clock: new ClientsTime());
        realm.Start();
        using var ann = new Settler(realm, """
            { "bag": [ { "kind": "plank", "place": 1, "count": 6 }, { "kind": "thread", "place": 2, "count": 9 } ] }
            """);
        Assert.Equal([0], ann.Build((Loom, 200, 200)));
        Headless.Until(() => ann.Built().Length == 1);
        uint loom = ann.Built()[0].Number;
        // The loom is opened first, because the click on the thread names just the item and not
        // where it should go.
        Assert.Equal(0, Do(ann, Com_Actions.Rummage, loom));
        ann.Say(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = IdOf(ann, "thread") });
        Assert.Equal("cloth", ann.Await(ServerMessageID.ServerCookForecast, Server_Cook_Forecast.Parser).Food);
        // A recipe id other than 0 means that the loom has found something to make from its
        // contents.
        Assert.NotEqual(0, ann.Tell(ClientMessageID.ClientAddIngredientsReq, new Client_Add_Ingredients_Req { PotId = (int)loom },
            ServerMessageID.ServerAddIngredientsRsp, Server_Add_Ingredients_Rsp.Parser).RecipeId);

        // Whoever opens it sees how long that takes yet.
        Until(ann, () => SecondsLeft().Any(left => left > 0));
        // Updates that add nothing have no Additem, and the pattern passes over them because it
        // doesn't match null.
        Until(ann, () => ann.Heard.Where(heard => heard.Id == ServerMessageID.ServerUpdateBagList)
            .SelectMany(heard => Server_Update_BagList.Parser.ParseFrom(heard.Body).Updatelist)
            .Any(change => change.Additem is { PrefabName: "cloth", Num: 2 }));
        // Last would throw on an empty sequence, but the first wait has already seen at least one
        // such message.
        Until(ann, () => SecondsLeft().Last() == 0);

        // The query runs anew over Heard each time it is enumerated, so repeated checks see
        // messages that came in meanwhile.
        IEnumerable<int> SecondsLeft() => ann.Heard.Where(heard => heard.Id == ServerMessageID.ServerPropChange)
            .Select(heard => Server_Prop_Change.Parser.ParseFrom(heard.Body).Prop)
            .Where(prop => prop.ObjId == loom && prop.PropertyInt.Any(one => one.Type == Tovrin.ValueType.PropSullbeckCookCurrent))
            .Select(prop => prop.PropertyInt[0].Value);
    });

    [Fact]
    public void EachKindOfBuildingHasASpeedUpOfItsOwn() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var buffs = GameApp.Instance.GameData.BuffData;
        foreach (var (building, used) in new[] { (52u, 1u), (53u, 1u), (52u, 4u) })
        {
            UnitStage.Receive(ServerMessageID.ServerBuildingSpeedbuff, new Server_Building_Speedbuff
            {
                ObjId = building, BuildingId = building, Duration = 100 * used, Usetimes = used, Alltimes = 3,
            });
        }
        // The later message for 52 replaces the first, so its time is 400 and not 500. Times is
        // what remains of 3 uses: 3 - 1 = 2 for 53, and 0 for 52, where 4 uses are more than there
        // are.
        Assert.Equal([(52u, 400f, 0u), (53u, 100f, 2u)], buffs.GetHomeBuffs().Select(buff => (buff.Id, buff.CurrentTime, buff.Times)));
    });

    /// <summary>Of what the player had when he came.</summary>
    static int IdOf(Settler settler, string kind) => settler.Heard.Where(heard => heard.Id == ServerMessageID.ServerAllBagNtf)
        .SelectMany(heard => Server_All_Bag_Ntf.Parser.ParseFrom(heard.Body).Info).First(item => item.PrefabName == kind).ItemObjid;

    /// <returns>0 when the server does it.</returns>
    static int Do(Settler settler, Com_Actions action, uint target, int with = 0) =>
        settler.Tell(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = action, TargetObjId = (int)target, CondItemObjId = with },
            ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode;

    /// <summary>What players do takes its time, which goes on no faster than the server can follow.</summary>
    static void Until(Settler settler, Func<bool> condition) => Headless.Until(() =>
    {
        Headless.Time.Advance(0.1);
        // The result is dropped. The call stands between two steps of time so that the server
        // keeps up with one before the next.
        settler.Standing();
        return condition();
    });
}
