using System.Text.Json.Nodes;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A home can be arranged in several ways, and nothing is lost between them.</summary>
public sealed class HomeLayoutTests
{
    const uint Fence = 11;
    const uint Crate = 35;

    [Fact]
    public void AnArrangementComesBackAsItWas() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(new Database(Folders.Persistent));
        realm.Start();
        using var ann = new PlayerAtHome(realm, """{ "bag": [ { "kind": "log", "place": 1, "count": 8 } ] }""");
        ann.Build((Fence, 100, 100), (Crate, 300, 300));
        Assert.Equal((2, 0u), (Create(ann, " ").ErrorCode, Create(ann, "").NewLayout?.LayoutId ?? 0));
        Assert.Equal(2, Create(ann, "Bastard Yard").ErrorCode);
        Assert.Equal(2u, Create(ann, "Market").NewLayout.LayoutId);
        Assert.Equal((0, 2u), Use(ann, 2));

        // The crate moves, a fence comes and the old one goes.
        var old = ann.ListBuildings();
        ann.RequestResults(ClientMessageID.ClientHomeBuildReq, new Client_Home_Build_Req
        {
            Move = { new Client_Home_Build_Req.Types.moveinfo { ObjId = old.Single(one => one.Name == "crate").Id, X = -300, Z = -300 } },
            Recycle = { new Client_Home_Build_Req.Types.recycleinfo { ObjId = old.Single(one => one.Name == "fence").Id } },
        });
        Assert.Equal([("crate", -300, -300)], Places(ann));
        Assert.Equal((0, 1u), Use(ann, 1));
        Assert.Equal([("crate", 300, 300), ("fence", 100, 100)], Places(ann));
        Assert.Equal((0, 2u), Use(ann, 2));
        Assert.Equal([("crate", -300, -300)], Places(ann));
        Headless.Until(() => ann.Store.GetValueOrDefault(Fence) == 1);
        Assert.Equal((1, 2u), Use(ann, 7));

        // What was meant for another one changes nothing here.
        var late = new Client_Home_Build_Req { LayoutId = 1, Place = { new Client_Home_Build_Req.Types.buildinfo { BuildingId = Fence, X = 100, Z = 100 } } };
        Assert.Equal([3], ann.RequestResults(ClientMessageID.ClientHomeBuildReq, late));

        // One laid over another: that is now like it.
        Assert.Equal(0, ann.Request(ClientMessageID.ClientHomeLayoutOverlayReq, new Client_Home_Layout_Overlay_Req { Id1 = 1, Id2 = 2 },
            ServerMessageID.ServerHomeLayoutOverlayRsp, Server_Home_Layout_Overlay_Rsp.Parser).ErrorCode);
        Assert.Equal([("crate", 300, 300), ("fence", 100, 100)], Places(ann));

        // Clients hear what each thing looks like, and which one it is where it stands.
        Assert.Equal(0, ann.Request(ClientMessageID.ClientRenameLayoutReq, new Client_Rename_Layout_Req { LayoutId = 2, NewName = "Fair" },
            ServerMessageID.ServerRenameLayoutRsp, Server_Rename_Layout_Rsp.Parser).ErrorCode);
        var standing = ann.ListBuildings().ToDictionary(one => one.Name, one => one.Id);
        Headless.Until(() => Server_Home_Layout_Info.Parser.ParseFrom(
            ann.Received.Last(message => message.Id == ServerMessageID.ServerHomeLayoutInfo).Body).HomeLayout is [var first, { Name: "Fair" } second]
            && first.Buildings.Single(one => one.Prefab == "fence") is { Build: "fence_thin", Bank: "fence_thin", ObjId: 0 }
            && second.Buildings.All(one => one.ObjId == standing[one.Prefab]));
    });

    /// <summary>Of several that are alike, each is where it was, with what is in it, its look, and as far as it had grown.</summary>
    [Fact]
    public void WhatIsMovedOrTakenBackInOneArrangementIsAsBeforeInAnother() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, ("rooms/home%207001", $$"""
            { "structures": [
                { "kind": "crate", "x": -400, "z": 0, "things": [{ "kind": "axe", "place": 1 }] }, { "kind": "crate", "x": 0, "z": 400 },
                { "kind": "crate", "x": 400, "z": 0, "things": [{ "kind": "honey", "place": 1 }] },
                { "kind": "bed", "x": 0, "z": -800, "look": "bed_plum" }, { "kind": "bed", "x": 400, "z": -400 },
                { "kind": "carrot_plant", "x": 0, "z": -400, "crop": { "grown": 500, "since": {{TestRealm.Now}} } }
            ] }
            """));
        using var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!);
        Assert.Equal(2u, Create(ann, "Market").NewLayout.LayoutId);
        Assert.Equal((0, 2u), Use(ann, 2));
        var standing = ann.ListBuildings();
        Assert.Equal([0, 0, 0, 0, 0], ann.RequestResults(ClientMessageID.ClientHomeBuildReq, new Client_Home_Build_Req
        {
            Recycle = { standing.Where(static one => one.X == 0).Select(static one => new Client_Home_Build_Req.Types.recycleinfo { ObjId = one.Id }) },
            Move =
            {
                standing.Where(static one => one is { Name: "crate", X: not 0 })
                    .Select(static one => new Client_Home_Build_Req.Types.moveinfo { ObjId = one.Id, X = -one.X, Z = one.Z + 700 }),
            },
        }));
        Assert.Equal((0, 1u), Use(ann, 1));
        string[] seen = [];
        Headless.Until(() => (seen = Home()).SequenceEqual(
        [
            "bed 0 bed_plum  ", "bed 400   ", "carrot_plant 0   500", "crate -400  axe ", "crate 0   ", "crate 400  honey ",
        ]), seen: () => string.Join(", ", seen));

        string[] Home() =>
        [
            .. JsonNode.Parse(world.Read("rooms/home%207001"))!["structures"]!.AsArray()
                .Select(static one => $"{one!["kind"]} {one["x"]} {one["look"]} {one["things"]?.AsArray().FirstOrDefault()?["kind"]} {one["crop"]?["grown"]}")
                .Where(static one => !one.StartsWith("gloombell")).Order(StringComparer.Ordinal),
        ];
    });

    /// <summary>Whoever runs the servers has gone back to an earlier version, and will have the later one again.</summary>
    [Fact]
    public void WhatThereIsNoKindOfKeepsItsPlace() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, ("rooms/home%207001", """
            { "layouts": { "all": [{ "id": 1, "name": "1" }, { "id": 2, "name": "2", "spots": [{ "kind": "mill", "x": 500, "z": 700 }] }] } }
            """));
        using (var ann = new PlayerAtHome(world.Realm, world.Realm.Players.Find(7001)!))
        {
            foreach (uint id in new uint[] { 2, 1 })
                Assert.Equal((0, id), Use(ann, id));
        }
        string record = "";
        Headless.Until(() => (record = world.Read("rooms/home%207001")).Contains("\"current\": 1"));
        Assert.Contains("\"z\": 700", record);
    });

    /// <summary>However much there is: clients refuse what is too long.</summary>
    [Fact]
    public void AllArrangementsOfALargeHomeAreListed() => FreshClient.Run(static () =>
    {
        const int many = 12_000;
        Headless.Start();
        string spots = string.Join(',', Enumerable.Repeat("""{ "kind": "stone_fence_corner", "x": -1000, "z": -1000 }""", many));
        string layouts = string.Join(',', Enumerable.Range(1, 4).Select(id => $$"""{ "id": {{id}}, "name": "{{id}}", "spots": [ {{spots}} ] }"""));
        using var realm = new Realm(new Database(Folders.Persistent));
        var role = realm.Players.Create("Ann", new Role_Base_Info { Name = "Ann" })!;
        realm.Database.Change("rooms", Realm.HomeOf(role.Card.RoleId), () => $$"""{ "layouts": { "current": 4, "all": [ {{layouts}} ] } }""");
        realm.Start();
        using var ann = new PlayerAtHome(realm, role);
        var list = ann.Await(ServerMessageID.ServerHomeLayoutInfo, Server_Home_Layout_Info.Parser).HomeLayout;
        Assert.Equal([many, many, many, 0], list.Select(layout => layout.Buildings.Count));
        Assert.Equal("stone_fence_corner", list[0].Buildings[0].Prefab);
    });

    static Server_Create_New_Layout_Rsp Create(PlayerAtHome ann, string name) => ann.Request(
        ClientMessageID.ClientCreateNewLayoutReq, new Client_Create_New_Layout_Req { Name = name },
        ServerMessageID.ServerCreateNewLayoutRsp, Server_Create_New_Layout_Rsp.Parser);

    static (int Error, uint Now) Use(PlayerAtHome ann, uint layout)
    {
        var response = ann.Request(ClientMessageID.ClientChangeHomeLayoutReq, new Client_Change_Home_Layout_Req { LayoutId = layout },
            ServerMessageID.ServerChangeHomeLayoutRsp, Server_Change_Home_Layout_Rsp.Parser);
        return (response.ErrorCode, response.CurrLayoutId);
    }

    static IEnumerable<(string, int, int)> Places(PlayerAtHome ann) => ann.ListBuildings().Select(one => (one.Name, one.X, one.Z)).Order();
}
