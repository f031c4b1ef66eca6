/*
 * Checks crafting, building and cooking from two sides. Some tests start a TestRealm, connect
 * PlayerWithBags players, send request messages and then look at the replies, the item counts or
 * the saved files. The others open the client's own windows through Lua, click in them and read
 * what they show. Answers arrive some time after a request, so a test waits with Until, Sync or
 * StepUntil before it asserts. Positions in messages and room files are hundredths of a unit in
 * the client's world, so 180 there is 1.8 here.
 */
using System.Numerics;
using System.Text.RegularExpressions;
using Engine.Ui;
using Play;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class CraftingTests
{
    /// <summary>
    /// The expected numbers of the first test depend on these amounts. Its crafts use up a single
    /// flint, so three flints would be enough for a second axe, and the refusal of that axe must
    /// come from another material. The two ropes are used up completely.
    /// </summary>
    const string Items = """
        {
          "bag": [
            { "kind": "twigs", "place": 1, "count": 2 }, { "kind": "flint", "place": 2, "count": 3 },
            { "kind": "log", "place": 3, "count": 8 }, { "kind": "stone", "place": 4, "count": 10 },
            { "kind": "rope", "place": 5, "count": 2 }, { "kind": "meat", "place": 6, "count": 3 },
            { "kind": "hammer", "place": 7 }
          ]
        }
        """;

    [Fact]
    public void Crafting_RequiresMaterialsAndAWorkbench() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerWithBags(world.Realm, "Ann", Items);
        (string Recipe, make_result Result)[] requests =
        [
            ("axe", make_result.MakeSuccess), ("axe", make_result.MakeMaterialLack), ("plank", make_result.MakePrefabLocked),
            ("crown", make_result.MakeOtherError), ("workbench", make_result.MakeSuccess), ("plank", make_result.MakeSuccess),
            ("pot", make_result.MakeSuccess),
        ];
        // The requests are sent without waiting for answers, so their order matters: the plank is
        // refused before the workbench stands and accepted after it, and the second axe comes when
        // the first has taken its materials. The pot is placed at -150 instead of 150, which keeps
        // it 3 units away from the workbench.
        foreach (var (recipe, _) in requests)
        {
            ann.Send(
                ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = recipe, X = recipe == "pot" ? -150 : 150 });
        }
        make_result[] results = [];
        // The list is built anew from all replies so far at each check, and the wait ends when
        // there is one reply for each of the seven requests. Refused requests must be answered
        // too, or this would never end.
        ann.Until(() => (results = [.. ann.All(ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser)
            .Select(static response => (make_result)response.Ret)]).Length == requests.Length);
        // Replies carry no recipe that is compared here, so they are matched with the requests by
        // their order alone.
        Assert.Equal(requests.Select(request => request.Result), results);
        // Flint goes from 3 to 2 and rope from 2 to 0. The refused requests have left no extra
        // axe, and the one accepted plank request has yielded two planks.
        Assert.Equal((1, 2, 2, 0), (ann.Count("axe"), ann.Count("flint"), ann.Count("plank"), ann.Count("rope")));

        // Recipes that were learned at the workbench stay known.
        ann.Reconnect();
        // The four names are the recipes that were crafted successfully; the refused crown is
        // missing. They are sorted because the test doesn't rely on the order in which the server
        // lists them.
        Assert.Equal(["axe", "plank", "pot", "workbench"], ann.Request(
            ClientMessageID.ClientQueryRecipeStatusReq, new Client_Query_Recipe_Status_Req(),
            ServerMessageID.ServerQueryRecipeStatusRsp, Server_Query_Recipe_Status_Rsp.Parser).PermanentUnlockingStatus.Order());

        ann.Open("pot");
        ann.Sync();
        // A click moves an item between the bag and the container that is open, so the pot has to
        // be opened first. The next request then cooks what lies in the pot.
        ann.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = ann.IdOf("meat") });
        ann.Send(ClientMessageID.ClientAddIngredientsReq, new Client_Add_Ingredients_Req { PotId = ann.EntityIdOf("pot") });
        ann.Sync();
        // Count includes the contents of the open container. Zero meat therefore means that
        // cooking has consumed it, not just that it has left the bag, and zero roast means that
        // the dish isn't ready at once.
        Assert.Equal((0, 0), (ann.Count("meat"), ann.Count("roast")));
        ann.Until(() => ann.Count("roast") == 3);

        // Taking the pot down returns its contents and half of its materials.
        const int HeldButton = 1;
        ann.Send(
            ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Equip, CondItemObjId = ann.IdOf("hammer") });
        // The hammer was equipped by the request before this one, and the action is sent with the
        // button held down.
        ann.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Hammer, TargetObjId = ann.EntityIdOf("pot"), ActionState = HeldButton,
        });
        // EntityIdOf finds things that lie or stand in the world, not those in bags. The roast and
        // the stones must therefore have been dropped on the ground.
        ann.Until(() => ann.EntityIdOf("roast") > 0 && ann.EntityIdOf("stone") > 0);
    });

    /// <summary>The hut in the village isn't an entity on the servers. Its middle is at (2, 8).</summary>
    [Fact]
    public void Structure_CannotStandAtTheEdgeOfAHouse() => FreshClient.Run(static () =>
    {
        // As no entity stands for the hut, the server can know of it only through these map files.
        var valley = new Terrain(PackedMaps.Read("valley.bytes"), PackedMaps.Read("valley.json"), PackedMaps.Read("valley_workable.json"));
        using var world = new TestRealm(yard: null, valley);
        using var ann = new PlayerWithBags(world.Realm, "Ann", Items);
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 150, Z = 500, IsIdle = true });
        // The campfire would stand at (3.5, 8), which is 1.5 units from the middle of the hut and
        // about 3.6 units from Ann at (1.5, 5).
        ann.Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "campfire", X = 350, Z = 800 });
        ann.Until(() => ann.Has(ServerMessageID.ServerManufactureRsp));
        Assert.Equal(make_result.MakePosInvalid,
            (make_result)ann.Await(ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser).Ret);
    });

    /// <summary>Players choose a place on the screen, and then walk there.</summary>
    [Fact]
    public void StructureChosenAtAWorkbench_CanBeBuiltFarAway() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        using var ann = new PlayerWithBags(world.Realm, "Ann", """
            {
              "bag": [
                { "kind": "log", "place": 1, "count": 7 }, { "kind": "stone", "place": 2, "count": 2 },
                { "kind": "rope", "place": 3, "count": 4 }, { "kind": "plank", "place": 4, "count": 6 },
                { "kind": "cloth", "place": 5, "count": 4 }
              ]
            }
            """);
        Assert.Equal(make_result.MakeSuccess, Make("workbench", 100));
        Choose("tent");
        // This is 19 units from the workbench at 100. The tent was chosen before the walk, the
        // chest is chosen after it.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 2000, IsIdle = true });
        Choose("chest"); // Too late: the workbench is too far away now.
        ann.Reconnect();
        // The calls run from left to right, and their order matters. The chest is locked because
        // it was chosen too late. The tent may be built, but not at 100, which is 19 units from
        // Ann; this refusal must not use up her choice, as the same recipe succeeds at 2000 right
        // afterwards. The plank was never chosen, and no workbench is near. The reconnection
        // before shows that the choice of the tent outlasts the connection.
        Assert.Equal(
            [make_result.MakePrefabLocked, make_result.MakePosInvalid, make_result.MakeSuccess, make_result.MakePrefabLocked],
            [Make("chest", 2000), Make("tent", 100), Make("tent", 2000), Make("plank", 0)]);

        void Choose(string recipe) =>
            ann.Send(ClientMessageID.ClientPreManufactureReq, new Client_PreManufacture_Req { RecipeName = recipe });

        make_result Make(string recipe, int x)
        {
            // Without this, the reply to an earlier call would end the wait below at once, and its
            // result would be returned for the new request.
            ann.Clear(ServerMessageID.ServerManufactureRsp);
            ann.Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = recipe, X = x });
            ann.Until(() => ann.Has(ServerMessageID.ServerManufactureRsp));
            return (make_result)ann.Await(ServerMessageID.ServerManufactureRsp, Server_Manufacture_Rsp.Parser).Ret;
        }
    });

    [Fact]
    public void CookedDish_IsCountedInThePlayersRecord() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, ("rooms/meadow", """
            { "structures": [ { "kind": "campfire", "x": 100, "z": 0, "things": [ { "kind": "meat", "place": 1 } ] } ] }
            """));
        using var ann = new PlayerWithBags(world.Realm, world.Realm.Players.Find(7001)!);
        // The campfire can be opened only when its entity is known to the client, since the
        // requests need its id.
        Headless.Until(() => ann.EntityIdOf("campfire") > 0);
        ann.Open("campfire");

        // The meat is in the fire from the start, so nothing has to be moved there before cooking.
        ann.Send(ClientMessageID.ClientAddIngredientsReq, new Client_Add_Ingredients_Req { PotId = ann.EntityIdOf("campfire") });

        // When the new position is saved, all earlier changes are saved, too. The roast must not be among them yet.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 20, IsIdle = true });
        // Saving happens some time after the request, so the file is read again until the new
        // position is in it. Checking for the roast earlier would prove nothing, as the file could
        // simply be old.
        Headless.Until(() => world.Read(TestRealm.Ann.File).Contains("\"x\": 20"));
        Assert.DoesNotContain("\"roast\"", world.Read(TestRealm.Ann.File));
        ann.Until(() => world.Read(TestRealm.Ann.File).Contains("\"roast\": 1"));
    });

    /// <summary>The cook has gone home, but another player is still at the fire.</summary>
    [Fact]
    public void DishThatIsReadyWithoutTheCook_CountsForTheCook() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, ("rooms/meadow", $$"""
            { "structures": [ { "kind": "campfire", "x": 100, "z": 0, "meal": { "dish": "roast", "portions": 2, "ready": 5, "by": 7001 } } ] }
            """));
        using var bob = new PlayerWithBags(world.Realm, "Bob", "{}");
        // The third argument puts Ann into her own home, so Bob is the only one of the two in the
        // meadow when the meal gets ready.
        using var ann = new PlayerWithBags(world.Realm, world.Realm.Players.Find(7001)!, Realm.HomeOf(7001));
        // The meal has two portions and names 7001 as its cook, so 2 must be added to Ann's record
        // although Bob is the one who is there.
        bob.Until(() => world.Read(TestRealm.Ann.File).Contains("\"roast\": 2"));
    });

    /// <summary>Otherwise, its window would no longer say what the pot makes.</summary>
    [Fact]
    public void PotThatIsOpenedTwice_ForecastsTheDishAgain() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, ("rooms/meadow", """
            { "structures": [ { "kind": "campfire", "x": 100, "z": 0, "things": [ { "kind": "meat", "place": 1 } ] } ] }
            """));
        using var ann = new PlayerWithBags(world.Realm, world.Realm.Players.Find(7001)!);
        Headless.Until(() => ann.EntityIdOf("campfire") > 0);
        for (int time = 1; time <= 2; time++)
        {
            // The forecast of the first round would satisfy the wait of the second. The fire is
            // not closed in between, and its meat stays the same, so the server can't rely on a
            // change to send the forecast.
            ann.Clear(ServerMessageID.ServerCookForecast);
            ann.Open("campfire");
            ann.Until(() => ann.Has(ServerMessageID.ServerCookForecast));
        }
    });

    /// <summary>The player clicks on both buttons before the server has reported that the meat is in the fire.</summary>
    [Fact]
    public void MeatThatIsCookedAtOnce_ShowsTheRemainingTime() => FreshClient.Run(static () =>
    {
        // The player starts about 1.6 units from the campfire, which the room file places at (180,
        // 1180), that is (1.8, 11.8).
        using var valley = new PopulatedValley(new Vector2(3, 12.8f),
            """ "errands": { "done": [2000] }, "belongings": { "bag": [{ "kind": "meat", "place": 1 }] } """,
            """{ "seconds": 100, "structures": [{ "kind": "campfire", "x": 180, "z": 1180, "by": 7001 }] }""");
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        Headless.Until(() => valley.EntityAt("campfire", 1.8f, 11.8f) != 0);
        valley.DoAction(Com_Actions.Rummage, valley.EntityAt("campfire", 1.8f, 11.8f));
        Headless.StepUntil(static () => GameApp.Instance.FairyManager.uiMgr!.IsWndShowing("BagWnd"));
        var content = ((Window)GRoot.Instance.GetChild("BagWnd")!).ContentPane!;
        // Nothing waits between the two clicks, so the second one follows before an answer to the
        // first has been awaited.
        foreach (string name in new[] { "use", "putSame" })
        {
            var button = content.GetChild(name)!;
            WindowTests.ClickAt(button.LocalToGlobal(button.Size / 2), clicks: 1);
        }
        Headless.StepUntil(() => SecondsLeft() > 0);
        int seconds = SecondsLeft();
        Headless.Time.Advance(2.5);
        // The pattern requires the same number in both texts: "Roast: 12 s, Roast: 12 s" gives 12,
        // but "Roast: 12 s, Roast: 11 s" gives 0. The lower limit of this check is needed because
        // a 0 for texts that differ would otherwise pass as less time.
        Headless.StepUntil(() => SecondsLeft() is > 0 and var left && left < seconds);

        // 0 until both texts show the same time.
        int SecondsLeft() => Regex.Match($"{content.GetChild("putSame")!.Text}, {content.GetChild("dishes")!.Text}", @"^Roast: (\d+) s, Roast: \1 s$")
            is { Success: true } match ? int.Parse(match.Groups[1].Value) : 0;
    });

    /// <summary>The first click closes the window. The second one must not choose a position in the world behind it.</summary>
    [Fact]
    public void DoubleClickOnCraft_BuildsNothingBehindTheButton() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The recipe and the state of the button are set by hand, so the test needs neither
        // materials nor a workbench.
        var make = (GObject)LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('CraftWnd')
            wnd.recipe = { id = 'workbench', isPlaceable = true }
            wnd:Child 'make'.Enabled = true
            wnd:Child('make'):SetXY(700, 400)
            return wnd:Child 'make'
            """)[0]!;
        // The first click opens PlaceWnd. The second, sent with a click count of 2, must leave it
        // open. The last one is a separate click at the same point and does choose a position,
        // which closes PlaceWnd; this proves that the point isn't just dead.
        foreach (var (clicks, isChoosingAPosition) in new[] { (1, true), (2, true), (1, false) })
        {
            WindowTests.ClickAt(make.LocalToGlobal(make.Size / 2), clicks);
            Headless.Step(0.02);
            // The click count is on both sides only so that a failure shows which round it was.
            Assert.Equal((clicks, isChoosingAPosition), (clicks, LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'PlaceWnd'")[0]));
        }
    });

    /// <summary>The list was scrolled further than the page for the home is long.</summary>
    [Fact]
    public void ChosenRecipe_StaysInViewOnAnotherPage() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The second result is the place of the selected row in the visible part of the list: 0 is
        // the upper edge and 1 the lower. A row at 300 in a list scrolled to 200 with a height of
        // 400 gives 0.25.
        object?[] found = LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('CraftWnd', false, 'plank')
            wnd.view:GetController('kind').SelectedPage = 'home'
            local list = wnd:Child 'recipes'
            return wnd.recipe.id, (list:GetChildAt(list.SelectedIndex).Y - list.ScrollPane.PosY) / list.ScrollPane.ViewHeight
            """);
        Assert.Equal("plank", found[0]);
        Assert.InRange(Convert.ToDouble(found[1]), 0, 1);
    });

    /// <summary>Each page without the recipe shows its first one instead.</summary>
    [Fact]
    public void WantedRecipe_IsSelectedAgainOnItsPage() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The tools page lacks the plank and shows rope, and the home page brings the plank back.
        // Choosing the knife by hand then replaces the plank as the wanted recipe, so after a
        // detour to the food page, the page with all recipes shows the knife. The local function
        // refreshes the window before it reads the recipe, and it hides Lua's own select.
        Assert.Equal(["rope", "plank", "knife"], LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('CraftWnd', false, 'plank')
            local function select(page)
              wnd.view:GetController('kind').SelectedPage = page
              wnd:Refresh()
              return wnd.recipe.id
            end
            local other, wanted = select 'tools', select 'home'
            select 'tools'
            for index, recipe in ipairs(wnd.rows.recipes) do
              if recipe.id == 'knife' then wnd:Choose('recipes', index) end
            end
            select 'food'
            return other, wanted, select 'all'
            """));
    });

    /// <summary>An item is finished while the player is clicking on another recipe.</summary>
    [Fact]
    public void RecipesInTheList_CanBeClickedDuringAnUpdate() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // GetChildAt counts from 0 and Lua tables from 1, so both expressions mean the third row.
        // The button is fetched before the refresh and clicked after it, as if the update came
        // during the click. The last comparison makes sure that the click had to change the
        // selection.
        Assert.Equal([true], LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('CraftWnd', false, 'knife')
            local pressed, expected = wnd:Child 'recipes':GetChildAt(2), wnd.rows.recipes[3].id
            wnd:Refresh()
            pressed:FireClick()
            return wnd.recipe.id == expected and expected ~= 'knife'
            """));
    });

    /// <summary>The scaffold hides the structure while the player builds it.</summary>
    [Fact]
    public void NewStructure_AppearsBehindAScaffold() => FreshClient.Run(static () =>
    {
        const string Scaffold = "generalstructure_level";
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('PlaceWnd', true, 'workbench', { prefabName = 'workbench' }):PlaceObject(CS.Vector2(700, 400))");
        var me = GameApp.Instance.UnitManager.Self!;
        // The scaffold is looked for as soon as the player is in the building state, because it is
        // gone again 2.5 seconds later.
        Headless.Until(() =>
        {
            Headless.Frame(0.05);
            return me.State.CurState is HeroStateBuild;
        });
        Assert.Contains(GameApp.Instance.UnitManager.UnitLst, static unit => unit.Data!.Prefab == Scaffold);
        Headless.Wait(2.5);
        Assert.False(me.IsLocked());
        Assert.DoesNotContain(GameApp.Instance.UnitManager.UnitLst, static unit => unit.Data!.Prefab == Scaffold);
    });

    [Fact]
    public void ServersAnimations_ExistOnTheClient() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // Assert.All goes through all kinds before it fails, so one run reports each structure
        // with a missing animation.
        Assert.All(StructureKind.All.Values, static kind =>
        {
            string[] animations = [.. JAnimLoader.GetAnims(kind.Figure)!.mAnims.Select(static animation => animation.mName)];
            string[] used = [kind.Picture, kind.Busy, kind.Right, .. kind.Yield?.Stages ?? []];
            // Except leaves the names that the server uses but the figure doesn't have. Kinds
            // without a yield contribute no stages.
            Assert.Empty(used.Except(animations.Append("")));
        });
    });
}
