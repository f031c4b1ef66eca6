/*
 * Exercises the saved arrangements of structures at a home: creating, switching, editing, copying
 * and renaming layouts, and what the client shows and counts afterwards. Two tests act as a
 * PlayerAtHome on a TestRealm and check the server's replies and data, while the other two run the
 * client's Lua code through ClientInRoom. The steps within a server test build on each other,
 * since a move or recycle request works on whichever layout the steps before it left current.
 * Effects that take time to arrive are awaited with Headless.Until instead of being asserted at
 * once.
 */
using System.Text.Json.Nodes;
using Tovrin;

namespace Game.Tests;

public sealed class HomeLayoutTests
{
    const int Done = 0;
    const int Rejected = 1;
    /// <summary>
    /// The answer to a blank name as well as to one that contains a swear word.
    /// </summary>
    const int InvalidName = 2;
    /// <summary>
    /// Build requests refer to a kind by number, whereas ListBuildings reports the same kinds as
    /// "fence" and "crate".
    /// </summary>
    const uint Fence = 11;
    const uint Crate = 35;

    [Fact]
    public void LayoutsThatArriveLate_AreShown() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The window opens before the test sends any layouts, so it has to cope with having none
        // and fill its rows when the message comes.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('LayoutWnd', false)");
        client.SendFromServer(
            (ServerMessageID.ServerAllHomebuildingIdRsp, new Server_AllHomebuildingId_Rsp()),
            (ServerMessageID.ServerHomeLayoutInfo, new Server_Home_Layout_Info
            {
                CurrLayoutId = 1, HomeLayout = { new HomeLayout { LayoutId = 1, Name = "Yard" } },
            }));
        Assert.DoesNotContain(Headless.Errors, static error => error.Contains("LayoutWnd", StringComparison.Ordinal));
        // Lua lists start at 1, so this is the first row.
        Assert.Equal(["Yard"], LuaInstance.luaEnv.Run("return uiMgr.open.LayoutWnd.rows.layouts[1].title"));
    });

    [Fact]
    public void SavedLayout_IsRestored() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerAtHome(world.Realm, """{ "bag": [ { "kind": "log", "place": 1, "count": 8 } ] }""");
        ann.Build((Fence, 100, 100), (Crate, 300, 300));
        // A refused request brings no usable layout, so a missing NewLayout is read as id 0.
        Assert.Equal((InvalidName, 0u), (Create(ann, " ").ErrorCode, Create(ann, "").NewLayout?.LayoutId ?? 0));
        Assert.Equal(InvalidName, Create(ann, "Bastard Yard").ErrorCode);
        // The home already has layout 1. The refused names above used up no id, so the new one
        // gets 2.
        Assert.Equal(2u, Create(ann, "Market").NewLayout.LayoutId);
        Assert.Equal((Done, 2u), Use(ann, 2));

        // In the second layout, the crate stands elsewhere, and the fence is stored.
        var old = ann.ListBuildings();
        // Single throws if a structure is missing or doubled, so this also proves that the new
        // layout begins with the crate and the fence of the first. The ids are read after the
        // switch because the request refers to what stands now.
        ann.Build(new Client_Home_Build_Req
        {
            Move = { new Client_Home_Build_Req.Types.moveinfo { ObjId = old.Single(building => building.Name == "crate").Id, X = -300, Z = -300 } },
            Recycle = { new Client_Home_Build_Req.Types.recycleinfo { ObjId = old.Single(building => building.Name == "fence").Id } },
        });
        Assert.Equal([("crate", -300, -300)], Places(ann));
        Assert.Equal((Done, 1u), Use(ann, 1));
        // The fence was recycled only in layout 2, so it stands again here, and the crate is back
        // from -300 to 300.
        Assert.Equal([("crate", 300, 300), ("fence", 100, 100)], Places(ann));
        Assert.Equal((Done, 2u), Use(ann, 2));
        Assert.Equal([("crate", -300, -300)], Places(ann));
        // The store belongs to the layout too: the fence that layout 2 recycled is in stock again
        // once that layout is current.
        Headless.Until(() => ann.Store.GetValueOrDefault(Fence) == 1);
        // There is no layout 7. The response still names the layout that stays in use.
        Assert.Equal((Rejected, 2u), Use(ann, 7));

        // A late request for the first layout changes nothing.
        var late = new Client_Home_Build_Req { LayoutId = 1, Place = { new Client_Home_Build_Req.Types.buildinfo { BuildingId = Fence, X = 100, Z = 100 } } };
        // Layout 2 is current while the request names layout 1. A fence is in stock at this point,
        // so a lack of supplies doesn't explain the refusal.
        const int NotFound = 3;
        Assert.Equal([NotFound], ann.Build(late));

        // The first layout is copied to the second.
        Assert.Equal(0, ann.Request(ClientMessageID.ClientHomeLayoutOverlayReq, new Client_Home_Layout_Overlay_Req { Id1 = 1, Id2 = 2 },
            ServerMessageID.ServerHomeLayoutOverlayRsp, Server_Home_Layout_Overlay_Rsp.Parser).ErrorCode);
        // The target of the copy is the current layout, so its new structures stand without
        // another switch.
        Assert.Equal([("crate", 300, 300), ("fence", 100, 100)], Places(ann));

        // The server sends the structures of all layouts. Only those of the current one have an id.
        Assert.Equal(0, ann.Request(ClientMessageID.ClientRenameLayoutReq, new Client_Rename_Layout_Req { LayoutId = 2, NewName = "Fair" },
            ServerMessageID.ServerRenameLayoutRsp, Server_Rename_Layout_Rsp.Parser).ErrorCode);
        // The name can serve as key because one crate and one fence stand here; a second of either
        // kind would make ToDictionary throw.
        var standing = ann.ListBuildings().ToDictionary(building => building.Name, building => building.Id);
        // The list pattern demands exactly two layouts in the order of their ids. The fence in
        // layout 1 has ObjId 0, while the structures in layout 2 carry the ids of those that
        // stand.
        Headless.Until(() => ann.Last(
            ServerMessageID.ServerHomeLayoutInfo, Server_Home_Layout_Info.Parser)!.HomeLayout is [var first, { Name: "Fair" } second]
            && first.Buildings.Single(building => building.Prefab == "fence") is { Build: "fence_thin", Bank: "fence_thin", ObjId: 0 }
            && second.Buildings.All(building => building.ObjId == standing[building.Prefab]));
    });

    /// <summary>Structures of the same kind keep their own positions, contents, looks and growth.</summary>
    [Fact]
    public void StructuresOfTheSameKind_KeepTheirStateInEachLayout() => FreshClient.Run(static () =>
    {
        // In the key, %20 is an escaped space, and 7001 is the id by which the player is found
        // below. Structures of one kind differ in contents or look, so a mix-up between them would
        // show in the final comparison.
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
        Assert.Equal((Done, 2u), Use(ann, 2));
        var standing = ann.ListBuildings();
        // Three structures have x 0 and are recycled, and two crates are moved, which makes five
        // results. The moved crates change sides: the one with the axe goes from (-400, 0) to
        // (400, 700) and the one with the honey to (-400, 700). Matching them by side would
        // therefore swap their contents.
        Assert.Equal([0, 0, 0, 0, 0], ann.Build(new Client_Home_Build_Req
        {
            Recycle = { standing.Where(static building => building.X == 0).Select(static building => new Client_Home_Build_Req.Types.recycleinfo { ObjId = building.Id }) },
            Move =
            {
                standing.Where(static building => building is { Name: "crate", X: not 0 })
                    .Select(static building => new Client_Home_Build_Req.Types.moveinfo { ObjId = building.Id, X = -building.X, Z = building.Z + 700 }),
            },
        }));
        Assert.Equal((Done, 1u), Use(ann, 1));
        string[] structures = [];
        // Each text holds kind, x, look, first content and growth, and a missing value leaves only
        // its space. The room is read again on each try, and the last result is shown if the wait
        // fails.
        Headless.Until(() => (structures = Home()).SequenceEqual(
        [
            "bed 0 bed_plum  ", "bed 400   ", "carrot_plant 0   500", "crate -400  axe ", "crate 0   ", "crate 400  honey ",
        ]), seen: () => string.Join(", ", structures));

        // Ordinal order makes the result independent of culture and of the order in the stored
        // room. The minus sign sorts before digits, so "crate -400" precedes "crate 0".
        string[] Home() =>
        [
            .. JsonNode.Parse(world.Read("rooms/home%207001"))!["structures"]!.AsArray()
                .Select(static structure => $"{structure!["kind"]} {structure["x"]} {structure["look"]} {structure["things"]?.AsArray().FirstOrDefault()?["kind"]} {structure["crop"]?["grown"]}")
                .Where(static text => !text.StartsWith("gloombell")) // This creature lives at each home.
                .Order(StringComparer.Ordinal),
        ];
    });

    /// <summary>The window for the next home level says whether the required house is missing.</summary>
    [Fact]
    public void ClientCountsTheStructuresOfTheCurrentLayout() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        string home = Servers.Realm.HomeOf(client.Role.Card.RoleId);
        // The room is written before the client goes home. The cabin stands in the current layout
        // 1, and layout 2 has no structures.
        client.Realm.Database.Change(client.Realm.Name + "/rooms", home, static () => """
            {
              "structures": [ { "kind": "cabin", "x": 500, "z": 500 } ],
              "layouts": { "current": 1, "all": [ { "id": 1, "name": "1" }, { "id": 2, "name": "2" } ] }
            }
            """);
        client.Player.Call("GoHome()");
        client.AwaitRoom(home);
        Headless.Until(() => CountCabins() == 1);
        LuaInstance.luaEnv.Run("require 'Net'.Send('Client_Change_Home_Layout_Req', { layout_id = 2 })");
        // The count has to fall from 1 to 0, which fails if the client keeps the structures of the
        // layout it left.
        Headless.Until(() => CountCabins() == 0);

        // Unboxing needs the exact type. Lua integers arrive as long, so a direct cast to int
        // would throw.
        static long CountCabins() => (long)LuaInstance.luaEnv.Run("return require 'Model.GenerateMenuModel'.GetBuildingCount 'cabin'")[0]!;
    });

    static Server_Create_New_Layout_Rsp Create(PlayerAtHome ann, string name) => ann.Request(
        ClientMessageID.ClientCreateNewLayoutReq, new Client_Create_New_Layout_Req { Name = name },
        ServerMessageID.ServerCreateNewLayoutRsp, Server_Create_New_Layout_Rsp.Parser);

    /// <summary>
    /// Returns the layout that the server reports as current, which after a refusal is the old one.
    /// </summary>
    static (int Error, uint CurrentLayout) Use(PlayerAtHome ann, uint layout)
    {
        var response = ann.Request(ClientMessageID.ClientChangeHomeLayoutReq, new Client_Change_Home_Layout_Req { LayoutId = layout },
            ServerMessageID.ServerChangeHomeLayoutRsp, Server_Change_Home_Layout_Rsp.Parser);
        return (response.ErrorCode, response.CurrLayoutId);
    }

    /// <summary>
    /// Sorts by name, then x, then z, so that expected lists don't depend on the order in which the
    /// server lists structures.
    /// </summary>
    static IEnumerable<(string, int, int)> Places(PlayerAtHome ann) => ann.ListBuildings().Select(building => (building.Name, building.X, building.Z)).Order();
}
