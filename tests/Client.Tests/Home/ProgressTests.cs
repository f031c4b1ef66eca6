/*
 * Checks how a home develops: a quest that ends there, home levels with the plans they allow, and
 * plots that speed up plants. The tests with a PlayerAtHome send requests to a TestRealm and look
 * at the results, while NewHomeLevel_IsCelebrated drives the real client with made-up server
 * messages. The constants at the top are shared, but Learn returns codes of its own, of which only
 * 0 means the same as in build results. RequestHomeLevelUp and Learn each send one request and
 * wait for its response.
 */
using Tovrin;

namespace Game.Tests;

public sealed class ProgressTests
{
    const uint Cabin = 2;
    const uint Forge = 43;
    const uint Plot = 54;
    const uint StonePlot = 55;
    const uint Carrots = 52;

    /// <summary>
    /// These are results of build requests. TooEarly covers both a home level that is too low and a
    /// plan that hasn't been learned.
    /// </summary>
    const int Done = 0;
    const int TooEarly = 5;

    /// <summary>
    /// The two pieces of gold are just enough for one plan, which
    /// HigherHomeLevel_AllowsMoreStructures relies on.
    /// </summary>
    const string Items = """
        {
          "bag": [
            { "kind": "log", "place": 1, "count": 40 }, { "kind": "stone", "place": 2, "count": 40 }, { "kind": "plank", "place": 3, "count": 8 },
            { "kind": "rope", "place": 4, "count": 2 }, { "kind": "gold", "place": 5, "count": 2 }, { "kind": "bone", "place": 6, "count": 2 },
            { "kind": "cutgrass", "place": 7, "count": 8 }, { "kind": "seeds", "place": 8, "count": 3 }
          ]
        }
        """;

    /// <summary>Ann gets the quest when she crafts the last planks for the previous one at home.</summary>
    [Fact]
    public void QuestThatLeadsHome_EndsForPlayersWhoAreThere() => FreshClient.Run(static () =>
    {
        const int GoHome = 2013;
        const int HandedIn = 4;
        // The bag holds a single log, so the quest has to advance with one craft.
        using var world = new TestRealm(("roles/7001", """
            {
              "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "home 7001", "recipes": ["plank"],
              "errands": { "open": { "2009": { "plank": 6 } }, "done": [2000, 2001, 2002, 2003, 2005, 2006] },
              "belongings": { "bag": [{ "kind": "log", "place": 1 }] }
            }
            """));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        Headless.Time.Advance(10);
        ann.Sync(); // her arrival no longer counts
        ann.Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "plank" });
        // Ann doesn't move or leave, so the quest must notice by itself that she is at home
        // already. The clock advances in half seconds, because the server may check this only from
        // time to time.
        ann.Until(() =>
        {
            Headless.Time.Advance(0.5);
            return ann.All(ServerMessageID.ServerTaskScheduleNtf, Server_TaskSchedule_Ntf.Parser)
                .Any(static news => news.Tasks.Any(static task => task is { TaskId: GoHome, Status: HandedIn }));
        });
    });

    /// <summary>
    /// The steps build on each other: a cabin allows level 2, level 2 allows learning the plan, and
    /// the plan allows the plot.
    /// </summary>
    [Fact]
    public void HigherHomeLevel_AllowsMoreStructures() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using (var ann = new PlayerAtHome(world.Realm, Items))
        {
            // Without a house, the request is answered, but the level stays at 1.
            Assert.Equal((1, 0), RequestHomeLevelUp(ann));
            // The cabin comes last and doesn't help the other two pieces of the same request.
            Assert.Equal([TooEarly, TooEarly, Done], ann.Build((StonePlot, 800, 800), (Forge, 800, 800), (Cabin, 300, 300)));
            Assert.Equal((2, (int)Cabin), RequestHomeLevelUp(ann));
            // Asking again must not raise the level a second time for the same cabin.
            Assert.Equal((2, (int)Cabin), RequestHomeLevelUp(ann));
            // The level is sufficient now, but the plan is still missing.
            Assert.Equal([TooEarly], ann.Build((StonePlot, 800, 800)));
            // The cabin has no plan to learn. Ann pays only once for the plot's plan, and then has no gold left for the forge's.
            const int NotFound = 1;
            const int NotEnough = 2;
            // The plans are learned from left to right, and the results depend on this order,
            // because the gold is spent on the way.
            Assert.Equal([NotFound, Done, Done, NotEnough],
                new[] { "cabin", "fast_farmplot", "fast_farmplot", "forge" }.Select(plan => Learn(ann, plan)));
            Assert.Equal([Done], ann.Build((StonePlot, 800, 800)));
        }
        using (var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find("Ann")!))
        {
            // A new visit shows that level and plans were stored. The plan is listed once,
            // although Ann asked for it twice.
            Assert.Equal(2, ann.Await(ServerMessageID.ServerHomeLevel, Server_Home_Level.Parser).Homelv);
            Assert.Equal(["fast_farmplot"],
                ann.Await(ServerMessageID.ServerAllHomeUnlockRecipe, Server_ALL_Home_Unlock_Recipe.Parser).RecipeName);
        }
    });

    [Fact]
    public void NewHomeLevel_IsCelebrated() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var screen = GameApp.Instance.LevelManager!.CameraCtrl!.CameraEffect!;
        client.SendFromServer((ServerMessageID.ServerHomeLevel, new Server_Home_Level { Homelv = 1 }));
        // A player may click the offer twice in a row. Both clicks happen at level 1, before the
        // server announces the next level.
        for (int click = 0; click < 2; click++)
            LuaInstance.luaEnv.Run("require 'Building'.HomeLevelOffer().act()");
        client.SendFromServer((ServerMessageID.ServerHomeLevel, new Server_Home_Level { Homelv = 2 }));
        Headless.Until(() => screen.HomeLevelupEffect);
        // Runs frames of 0.2 seconds until the effect has ended by itself.
        Headless.Until(() =>
        {
            Headless.Frame(0.2);
            return !screen.HomeLevelupEffect;
        });
        Headless.Until(() => client.SentMessages.Requests(ClientMessageID.ClientHomeLvUp, Client_Home_LvUp.Parser).Length > 0);
        // The two clicks together must lead to only one request.
        Assert.Single(client.SentMessages.Requests(ClientMessageID.ClientHomeLvUp, Client_Home_LvUp.Parser));
    });

    /// <summary>
    /// One plant stands on the plot, 50 from its center, and the other one far away from it, so
    /// both grow for the same time under different conditions.
    /// </summary>
    [Fact]
    public void PlantOnAPlot_GrowsFaster() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, Items);

        // A plot appears with seven sticks around it, which don't block building.
        Assert.Equal([Done, Done, Done], ann.Build((Plot, 800, 800), (Carrots, 850, 800), (Carrots, 300, 300)));
        Headless.Until(() => ann.Entities.Values.Count(creature => creature.Prefab.StartsWith("stick")) == 7);

        // Carrots ripen in 600 seconds, or in 400 on a plot. Res is the number of ripe portions.
        Headless.Time.Advance(410);
        Headless.Until(() => ann.ListBuildings().Any(building => building is { Name: "carrot_plant", Res: 1 }));
        // After 410 seconds, only the plant on the plot has passed its 400, while the other one is
        // still short of 600. The tuples are sorted by X, so the one at 300 comes first.
        Assert.Equal([(300, 0u), (850, 1u)],
            ann.ListBuildings().Where(building => building.Name == "carrot_plant").Select(building => (building.X, building.Res)).Order());
        // Recycling needs the id of the entity, not that of the plan, so the plot is looked up by
        // its kind. Single fails if there isn't exactly one.
        ann.Build(new Client_Home_Build_Req
        {
            Recycle =
            {
                new Client_Home_Build_Req.Types.recycleinfo { ObjId = ann.VisibleStructures().Single(building => building.Kind == "slow_farmplot").Id },
            },
        });
        // The sticks belong to the plot and must vanish with it.
        Headless.Until(() => ann.Entities.Values.All(creature => !creature.Prefab.StartsWith("stick")));
    });

    /// <summary>
    /// House is the id of the building that the level is based on, or 0 if there is none yet.
    /// </summary>
    static (int Level, int House) RequestHomeLevelUp(PlayerAtHome ann)
    {
        var home = ann.Request(ClientMessageID.ClientHomeLvUp, new Client_Home_LvUp(), ServerMessageID.ServerHomeLevel, Server_Home_Level.Parser);
        return (home.Homelv, home.CorebuildingId);
    }

    /// <summary>
    /// Plans are named by the kind of structure, not by a number. The result is 0 for a plan that
    /// Ann knows already, too.
    /// </summary>
    static int Learn(PlayerAtHome ann, string plan) => ann.Request(
        ClientMessageID.ClientUnLockHomeRecipeReq, new Client_UnLock_Home_Recipe_Req { Blueprint = plan },
        ServerMessageID.ServerUnLockHomeRecipeRsp, Server_UnLock_Home_Recipe_Rsp.Parser).Ret;
}
