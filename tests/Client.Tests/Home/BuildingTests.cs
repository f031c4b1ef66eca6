/*
 * Checks over client messages what can be built, moved, stored, planted and unlocked at a player's
 * home. Tests run through FreshClient.Run with a TestRealm, which may be seeded with saved
 * records, and a PlayerAtHome connected to it. Requests give result codes directly, while other
 * effects reach the player as messages, so the tests wait for those with Headless.Until before
 * asserting. Persistence is tested by disposing the player and starting a second TestRealm from
 * the Records of the first. Request coordinates are a hundred times the map positions held in
 * Vector2.
 */
using System.Numerics;
using Play;
using Servers;
using Tovrin;
using BuildRequest = Tovrin.Client_Home_Build_Req.Types;

namespace Game.Tests;

public sealed class BuildingTests
{
    /// <summary>
    /// These codes are compared with what Build returns, one code per requested item and in the
    /// order of the request.
    /// </summary>
    const int Done = 0;
    const int NoRoom = 1;
    const int NotEnough = 2;
    const int NotFound = 3;

    /// <summary>
    /// The amounts matter: they pay for three fences and a crate but not for a farmhouse, and for
    /// two paths but not for tiles on top.
    /// </summary>
    const string Items = """
        { "bag": [
          { "kind": "log", "place": 1, "count": 16 }, { "kind": "stone", "place": 2, "count": 8 },
          { "kind": "cutgrass", "place": 3, "count": 2 }, { "kind": "rope", "place": 4, "count": 1 }
        ] }
        """;

    /// <summary>Otherwise, the player would have to pay for them again. The first quest begins after the arrival at home.</summary>
    [Fact]
    public void StructuresBuiltBeforeTheQuest_Count() => FreshClient.Run(static () =>
    {
        // Neither quest is in the "done" list below, so both still have to be finished from what
        // already stands.
        const int CabinQuest = 2014;
        const int FenceAndWorkbenchQuest = 2015;
        // The %20 in a record key is an escaped space, so this record belongs to the room "home
        // 7001" that the role names.
        using var world = new TestRealm(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "home 7001", "x": 600, "z": 600,
                    "errands": { "done": [2000, 2001, 2002, 2003, 2005, 2006, 2009, 2011, 2016, 2019] }
                }
                """),
            ("rooms/home%207001", """
                { "structures": [
                  { "kind": "cabin", "x": 200, "z": 100 }, { "kind": "workbench2", "x": 200, "z": 800 },
                  { "kind": "fence", "x": 800, "z": 0 }, { "kind": "fence", "x": 800, "z": 100 },
                  { "kind": "fence", "x": 800, "z": 200 }, { "kind": "fence", "x": 800, "z": 300 }
                ] }
                """));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        Headless.Time.Advance(4);
        foreach (int quest in new[] { CabinQuest, FenceAndWorkbenchQuest })
        {
            // The pattern matches only a message that carries exactly one task. All messages are
            // searched on each pass, so it doesn't matter which quest finishes first.
            Headless.Until(() => ann.All(ServerMessageID.ServerTaskScheduleNtf, Server_TaskSchedule_Ntf.Parser)
                .Any(change => change.Tasks is [{ Status: (int)TaskState.Finished } task] && task.TaskId == quest));
        }
    });

    /// <summary>The servers used to call it "stone_gate".</summary>
    [Fact]
    public void StoneGateOfAnOlderWorld_StillStands() => FreshClient.Run(static () =>
    {
        // The old name appears both as a standing structure and as a key in the store, because
        // each has to be recognised on loading.
        using var world = new TestRealm(TestRealm.Ann, ("rooms/home%207001", """
            { "structures": [ { "kind": "stone_gate", "x": 200, "z": 100 } ], "store": { "stone_gate": 2 } }
            """));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        Assert.Equal("stone_fence_gate", Assert.Single(ann.ListBuildings()).Name);
        // The stored gates must arrive as a single entry of building 14 with the saved count of 2.
        ann.Until(() => ann.All(ServerMessageID.ServerHomeBuildingBag, Server_Home_Building_Bag.Parser)
            .Any(static bag => bag.Allitems is [{ BuildingId: 14, Num: 2 }]));
    });

    [Fact]
    public void Structure_StandsUntilItIsStored() => FreshClient.Run(static () =>
    {
        const uint fence = 11;
        const uint crate = 35;
        const uint farmhouse = 1;
        const uint unknown = 999;
        using var world = new TestRealm();
        using (var ann = new PlayerAtHome(world.Realm, Items))
        {
            // The structures are checked in order. The rejected fences are too close to another, off the grid, or outside the land.
            Assert.Equal([Done, NoRoom, Done, NoRoom, NoRoom, NotFound, NotEnough], ann.Build(
                (fence, 100, 100), (fence, 150, 100), (fence, 200, 100), (fence, 225, 300), (fence, 1650, 100), (unknown, 500, 500),
                (farmhouse, 500, 500)));
            // Only the fences at x 100 and x 200 remain: a gap of 100 is enough, while 150 was
            // only 50 away from the first.
            Assert.Equal(["fence", "fence"], ann.VisibleStructures().Select(building => building.Kind));

            var moved = ann.VisibleStructures()[0].Id;
            // This spot is 50 away from the fence at 200, 100, so the refusal relies on the first
            // visible structure being the other fence.
            Assert.Equal([NoRoom], ann.Build(
                new Client_Home_Build_Req { Move = { new BuildRequest.moveinfo { ObjId = moved, X = 200, Z = 150 } } }));
            Assert.Equal([Done], ann.Build(
                new Client_Home_Build_Req { Move = { new BuildRequest.moveinfo { ObjId = moved, X = 150, Z = 200, Dir = 45 } } }));
            Assert.Equal([Done], ann.Build(
                new Client_Home_Build_Req { Recycle = { new BuildRequest.recycleinfo { ObjId = ann.VisibleStructures()[0].Id } } }));
            // Negative coordinates are valid land. The crate takes the spot that the next request
            // wants for a fence.
            Assert.Equal([Done], ann.Build((crate, -300, -300)));

            // Removals make room for what the same request builds.
            uint IdOf(string kind) => ann.VisibleStructures().Single(building => building.Kind == kind).Id;
            // Both ids are looked up before the request is sent, so "fence" means the one old
            // fence still standing, not the new one. Single would throw if two were visible.
            Assert.Equal([Done, Done, Done], ann.Build(new Client_Home_Build_Req
            {
                Build = { new BuildRequest.buildinfo { BuildingId = fence, X = -300, Z = -300 } },
                Move = { new BuildRequest.moveinfo { ObjId = IdOf("crate"), X = 150, Z = 200 } },
                Recycle = { new BuildRequest.recycleinfo { ObjId = IdOf("fence") } },
            }));
            // The tuples are sorted by name first, which makes the result independent of the order
            // in which the structures are listed.
            Assert.Equal(
                [("crate", 150, 200), ("fence", -300, -300)],
                ann.ListBuildings().Select(building => (building.Name, building.X, building.Z)).Order());
        }
        // The second realm starts from the saved records alone, so whatever is seen here has
        // survived a restart.
        using (var later = new TestRealm(world.Records))
        {
            using var ann = new PlayerAtHome(later.Realm, later.Realm.Players.Find("Ann")!);
            // Waits for the structures and the store together, as the asserts below read both.
            Headless.Until(() => ann.VisibleStructures().Length == 2 && ann.Store.Count > 0);
            Assert.Equal(["crate", "fence"], ann.VisibleStructures().Select(building => building.Kind).Order());
            // Two fences were recycled. The third was made with Build, which takes materials and
            // leaves the store alone.
            Assert.Equal([(fence, 2u)], ann.Store.Select(stored => (stored.Key, stored.Value)));

            // Stored structures can be placed for free, but only as often as they were removed.
            var request = new Client_Home_Build_Req { Place = { new BuildRequest.buildinfo { BuildingId = fence, X = 500, Z = 500 } } };
            Assert.Equal([Done], ann.Build(request));
            // The spot is now taken by the fence just placed. This refusal must not use up the
            // second stored fence, or the next placement would fail.
            Assert.Equal([NoRoom], ann.Build(request));
            request.Place[0].X = -500;
            Assert.Equal([Done], ann.Build(request));
            // The spot at -500 is occupied as well, yet the answer is NotEnough: an empty store is
            // reported before a lack of room.
            Assert.Equal([NotEnough], ann.Build(request));
        }
    });

    [Fact]
    public void Gate_OpensForNearbyPlayers() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, Items);
        const uint gate = 12;
        Assert.Equal([Done], ann.Build((gate, 100, 0)));
        Headless.Until(() => Animation() == "idle_open");
        // Ann walks about 780 away from the gate, which has to close it again.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 600, Z = 600, IsIdle = true });
        Headless.Until(() => Animation() == "idle");

        // Null until the first animation arrives, so the waits simply go on. The animated object
        // isn't checked, so the gate's message has to be the latest one.
        string? Animation() => ann.Last(ServerMessageID.ServerAnimStatePlay, Server_AnimState_Play.Parser)?.Animname;
    });

    [Fact]
    public void Floor_ReplacesThePreviousOne() => FreshClient.Run(static () =>
    {
        const uint path = 22;
        const uint tiles = 23;
        const uint turf = 25;
        using var world = new TestRealm();
        using (var ann = new PlayerAtHome(world.Realm, Items))
        {
            // Rejected are the same floor again, turf on grass, and a floor outside the land.
            Assert.Equal([Done, NoRoom, NoRoom, NoRoom, Done], ann.Build(
                (path, 200, 200), (path, 399, 1), (turf, 600, 200), (path, 1800, 200), (path, -200, 200)));
            // The two paths have used up too much of the bag. The same request succeeds below,
            // where Ann starts with Items again.
            Assert.Equal([NotEnough], ann.Build((tiles, 200, 200)));
        }
        using (var later = new TestRealm(world.Records))
        {
            using var ann = new PlayerAtHome(later.Realm, Items);
            Headless.Until(() => Floors().Count() == 2);

            // The previous floor is stored.
            Assert.Equal([Done], ann.Build((tiles, 200, 200)));
            Headless.Until(() => ann.Store.Count > 0);
            Assert.Equal([(path, 1u)], ann.Store.Select(stored => (stored.Key, stored.Value)));
            // Sorted by ground value, not by position. The first is the path left at -200, 200,
            // the second the new tiles.
            Assert.Equal([(int)GROUND.BRAZMORIA_TRIM, (int)GROUND.RHOMBUSBRICK], Floors());

            // A removed floor is stored, too, and shows the bare ground.
            const uint bare = 0;
            // Building id 0 takes the floor away. The second attempt finds none left on that
            // square.
            Assert.Equal([Done, NotFound], ann.Build((bare, 200, 200), (bare, 200, 200)));
            // Counts kinds, not pieces: the path stored earlier and now the tiles.
            Headless.Until(() => ann.Store.Count == 2);
            Assert.Equal([(int)GROUND.GRASS, (int)GROUND.BRAZMORIA_TRIM], Floors());

            // The server sends only the tiles that have changed.
            IEnumerable<int> Floors() => ann.All(ServerMessageID.ServerTileNtf, Server_Tile_Ntf.Parser)
                .SelectMany(static message => message.Tiles).GroupBy(static tile => (tile.X, tile.Y)).Select(static tile => tile.Last().Value).Order();
        }
    });

    [Fact]
    public void PlayersWhereAHouseIsBuilt_AreMovedBesideIt() => FreshClient.Run(static () =>
    {
        const uint farmhouse = 1;
        const float radius = 2.2f;
        using var world = new TestRealm(("rooms/home%207001", """{ "store": { "farmhouse": 1 } }"""), TestRealm.Ann);
        var role = world.Realm.Players.Find(7001)!;
        using var ann = new PlayerAtHome(world.Realm, role);
        // Ann stands about 1.1 from the centre of the coming house, well inside the 1.76 demanded
        // below, so she can't pass without being moved.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 150, Z = 100, IsIdle = true });
        // The farmhouse comes from the saved store, so no materials are needed.
        Assert.Equal([Done], ann.Build(
            new Client_Home_Build_Req { Place = { new BuildRequest.buildinfo { BuildingId = farmhouse, X = 200, Z = 200 } } }));
        // Reads the position from the realm's own role, not from what the client was told.
        Assert.True(Vector2.Distance(new Vector2(role.X, role.Z) / 100, new Vector2(2)) > 0.8f * radius);
    });

    /// <summary>Nothing grows back where a tree was felled at home.</summary>
    [Fact]
    public void ClearedLand_CanBePlanted() => FreshClient.Run(static () =>
    {
        var yard = new Terrain(PackedMaps.Read("yard.bytes"), PackedMaps.Read("yard.json"), PackedMaps.Read("yard_workable.json"));
        // Takes a real tree from the packed map, and First throws if no fir lies in that range.
        // The vector's Y serves as z in the records and requests.
        var (sprite, tree) = yard.Workable.First(
            static node => node.Sprite.StartsWith("fir-") && node.Position is { X: > 4 and < 13, Y: > 4 and < 13 });
        // The role starts 100 short of the tree on both axes: for a tree at 6, 8 that is 500, 700.
        // The doubled dollar sign keeps single braces as plain JSON.
        using var world = new TestRealm(yard, null,
            ("roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "home 7001",
                    "x": {{(int)tree.X * 100 - 100}}, "z": {{(int)tree.Y * 100 - 100}},
                    "belongings": { "bag": [ { "kind": "seeds", "place": 1, "count": 5 } ] }
                }
                """),
            ("rooms/home%207001", $$"""{ "worked": [ { "was": "{{sprite}}", "x": {{tree.X}}, "z": {{tree.Y}}, "is": "" } ] }"""));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        ann.Sync();
        ann.Request(ClientMessageID.ClientManufactureInstanceReq,
            new Client_Manufacture_Instance_Req { InstanceId = (uint)ann.IdOf("seeds"), X = (int)tree.X * 100, Z = (int)tree.Y * 100 },
            ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser);
        var plant = Assert.Single(ann.ListBuildings());
        // The request cuts the tree's coordinates to whole numbers, so this exact match needs a
        // tree that stands on whole coordinates.
        Assert.Equal(tree, new Vector2(plant.X, plant.Z) / 100);
    });

    [Fact]
    public void Land_IsUnlockedBesideOpenLandForAPrice() => FreshClient.Run(static () =>
    {
        // The friendship is recorded on both sides, and Bob then joins as a guest in Ann's home.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""));
        using var ann = new PlayerAtHome(world.Realm, Items);
        using var guest = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7002)!, world.Realm.Players.Find(7001)!);
        // The open land is a block of two by two: neighbours in a row differ by 1, and the rows by
        // 29. So 422 lies beside 421, and 451 beside 450, but 424 touches nothing open.
        Assert.Equal([420, 421, 449, 450], ann.Last(ServerMessageID.ServerUnlockMapList, Server_UnlockMapList.Parser)!.Unlockmaplist);
        // Only squares beside open land can be unlocked. In the end, Ann has too few materials left.
        const int Rejected = 1;
        (int Area, int Result)[] requests =
            [(424, Rejected), (0, Rejected), (-5, Rejected), (422, Done), (422, Done), (451, Done), (423, Rejected)];
        // The query is lazy, so the requests go out in array order as they are compared. Asking
        // for 422 again still succeeds, and 423 is beside open land by then, so only the price can
        // stop it.
        Assert.Equal(requests, requests.Select(request => (request.Area, ann.Request(
            ClientMessageID.ClientHomeMapUnlock, new Client_HomeMap_Unlock { Mapidx = request.Area },
            ServerMessageID.ServerHomeMapUnlock, Server_HomeMap_Unlock.Parser).Succ)));

        // Guests can walk there, too.
        guest.Sync();
        // The guest hears of each newly opened square once: neither the rejected requests nor the
        // repeated 422 may show up here.
        Assert.Equal([422, 451], guest.All(ServerMessageID.ServerHomeMapUnlock, Server_HomeMap_Unlock.Parser)
            .Select(static unlocked => unlocked.Mapidx));
    });
}
