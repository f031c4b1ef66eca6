/*
 * Checks build mode at the player's home: the preview at the pointer, the requests to the server,
 * and the structures that come back. Most tests call EnterHome, which joins a room with a small
 * grass map, and then ask the map for a preview, either directly or through Preview. AddStructure
 * plays the server's part by sending the structure at the place that the preview proposed, and
 * waits until it is loaded, so the next preview can take it into account. Preview results depend
 * on the camera's direction, which LookAlong sets. A preview remains until HideBuildArea is called
 * or another one replaces it.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>The preview that follows the pointer in build mode.</summary>
public sealed class BuildModeTests
{
    const int MapSide = 24;

    /// <summary>
    /// The world's origin is the south-western corner of this tile, so it covers x and z from 0 to
    /// 4.
    /// </summary>
    const int Middle = MapSide / 2;
    /// <summary>
    /// Structures only fit on this square. It starts at the origin, and its eastern edge is at x =
    /// 16: a crate fits at 15, but not at 16.
    /// </summary>
    const int UnlockedSquare = 421;

    static IWorldMap Map => GameApp.Instance.LevelManager!.WorldMap!;

    [Fact]
    public void KeysWithoutAnEffectAtAFriendsHome_GiveTheReason() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoginWnd', true) uiMgr:OpenWindow('MainWnd', false)");
        var notices = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(notices.Add);
        foreach (var key in new[] { Key.V, Key.M, Key.F }) // F only fights elsewhere
            WindowTests.Press(key);
        // Three keys give two notices, so F must stay silent.
        Assert.Equal([LoginDriver.Text("build.notHere"), LoginDriver.Text("map.none")], notices);
    });

    [Fact]
    public void ChosenStructure_IsPlacedUntilThePlayerCancels() => FreshClient.Run(static () =>
    {
        // The window must be open before anything is clicked, because Click converts places in the
        // world to pixels.
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
        using var valley = new PopulatedValley(roleParts: """
            "errands": { "done": [2000] }, "belongings": { "bag": [{ "kind": "log", "place": 1, "count": 20 }] }
            """);
        valley.Player.Enter();
        valley.Player.CallAndAwait("GoHome()", "entering");
        valley.Player.Await("room");
        LuaInstance.luaEnv.Run("""
            CS.GRoot.Instance:CloseModalWait()
            uiMgr:OpenWindow 'MainWnd'
            local wnd = uiMgr:OpenWindow('BuildWnd')
            for _, piece in ipairs(wnd.pieces.walls) do
              if piece.prefab == 'fence' then wnd:PickUp(piece) end
            end
            """);
        // The position is read only once, so the clicks aim at fixed places even if the player
        // moves.
        var position = GameApp.Instance.UnitManager.Self!.Skin!.Position;
        foreach (var (x, clicks) in new[] { (1, 1), (1, 2), (2, 1), (3, 1) }) // The first one is a double click.
            Click(x, clicks);
        // Four clicks give three fences, because the second click at x = 1 must not place another
        // one.
        Headless.PassTimeUntil(() => Fences() == 3);
        // The piece is still held after it was placed three times, so it can be rotated for the
        // next place.
        Assert.Equal(true, LuaInstance.luaEnv.Run("""
            local wnd = uiMgr.open.BuildWnd
            wnd:Rotate(1)
            return wnd.info ~= nil and wnd.info.rotation ~= 0
            """)[0]);
        LuaInstance.luaEnv.Run("uiMgr.open.BuildWnd:GoBack()");
        Click(-1, clicks: 1);
        // This gives a fourth fence, which would be wrong, the time to appear.
        Headless.Wait(0.5);
        Assert.Equal(3, Fences());

        // The window closes as fast as the player presses the key again.
        foreach (var (seconds, isOpen) in new[] { (0.6, false), (0.6, true), (0.2, false) })
        {
            Headless.Step(seconds);
            WindowTests.PressOnKeyboard(Key.V);
            Assert.Equal(isOpen, GameApp.Instance.FairyManager.uiMgr!.IsWndShowing("BuildWnd"));
        }

        void Click(int x, int clicks)
        {
            var point = WorldMapManager.WorldToScreenPos(position + new Vector3(x, 0, 2));
            // World positions become pixels counted from the bottom, but clicks count from the
            // top. At a height of 720, y = 100 becomes 620.
            WindowTests.ClickAt(point with { Y = Screen.Height - point.Y }, clicks);
            Headless.Step(0.02);
        }

        static int Fences() => GameApp.Instance.UnitManager.UnitLst.Count(static unit => unit.Data?.Prefab == "fence");
    });

    /// <summary>Food in the bag gets older all the time.</summary>
    [Fact]
    public void ClickOnAPiece_CountsAlthoughItemsChangeMeanwhile() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
        using var client = EnterHome();
        // The variable wnd is global on purpose, because the later scripts use it again.
        LuaInstance.luaEnv.Run("wnd = uiMgr:OpenWindow('BuildWnd') wnd.view:GetController('kind').SelectedPage = 'walls'");
        Headless.Step(0.5);
        var list = (Engine.Ui.GList)((LuaWindow)Engine.Ui.GRoot.Instance.GetChild("BuildWnd")!).ContentPane!.GetChild("pieces")!;
        Assert.Matches(@"^\w+ × \d+", list.GetChildAt(0).Tooltips); // The row only has images of the materials.
        var chosen = new List<object?>();
        // The first round shows that the click works at all. In the second, the bag changes
        // between pressing and releasing the button.
        foreach (bool isChanging in new[] { false, true })
        {
            LuaInstance.luaEnv.Run("wnd:UseTool 'move'");
            var at = list.GetChildAt(0).LocalToGlobal(list.GetChildAt(0).Size / 2);
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.PointerDown, at.X, at.Y, Code: 1, Clicks: 1));
            Headless.Step(0.05);
            if (isChanging)
                client.SendFromServer((ServerMessageID.ServerUpdateBagList, new Server_Update_BagList()));
            Headless.Step(0.05);
            // This runs updates that scripts have delayed while the button is still down. If they
            // replaced the rows, the button would be released over a different object than the one
            // it was pressed on.
            LuaTimers.inst.Update();
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.PointerUp, at.X, at.Y, Code: 1, Clicks: 1));
            Headless.Step(0.05);
            chosen.Add(LuaInstance.luaEnv.Run("return wnd.piece ~= nil")[0]);
        }
        Assert.Equal([true, true], chosen);
    });

    /// <summary>Upgraded workbenches can't be built, but stored ones can be placed.</summary>
    [Fact]
    public void LastStoredStructure_LeavesThePointer() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('BuildWnd')");
        // The server reports one stored workbench fewer each time, and finally none.
        foreach (uint stored in new uint[] { 2, 1, 0 })
        {
            // The message describes the whole store, so a list without the workbench means that
            // none is left.
            var store = new Server_Home_Building_Bag();
            if (stored > 0)
                store.Allitems.Add(new Server_Home_Building_Bag.Types.bagitem { BuildingId = 44, Num = stored });
            client.SendFromServer((ServerMessageID.ServerHomeBuildingBag, store));
            // The script picks up a workbench only if nothing is held. In the second round, the
            // piece from the first one must therefore still be held, and in the last round it must
            // be gone.
            var isHeld = LuaInstance.luaEnv.Run("""
                local wnd = uiMgr.open.BuildWnd
                for _, piece in ipairs(wnd.pieces.things) do
                  if piece.id == 44 and not wnd.piece then wnd:PickUp(piece) end
                end
                return wnd.piece ~= nil
                """)[0];
            Assert.Equal((stored, stored > 0), (stored, isHeld));
        }
    });

    [Fact]
    public void BuildRequestDuringDisconnect_IsSentAgain() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        foreach (int x in new[] { 1, 2 })
            LuaInstance.luaEnv.Run($"require 'Building'.Place({{ id = 32 }}, {{ buildPos = CS.Vector3({x}, 0, 0), rotation = 0 }})");
        Headless.Until(() => RequestedBuildings().Any());
        // Only the first request is sent, with its position in hundredths. The second one waits
        // for the server's response.
        Assert.Equal([100], RequestedBuildings().Select(static building => building.X));
        LuaInstance.luaEnv.Run("require 'Building'.Store(5)");
        // Without this, the checks below would also find the request from before the disconnect.
        client.SentMessages.Clear();

        // The server hasn't responded to the first request. After the reconnect, it sends the list of stored structures, and
        // the client sends its requests again, except those for structures whose ids may have changed.
        foreach (var peer in client.Realm.Games[0].Peers)
            peer.Drop();
        client.Player.Await("reconnecting");
        client.Player.Await("room");
        // This list is the signal to send the waiting requests again.
        client.SendFromServer((ServerMessageID.ServerHomeBuildingBag, new Server_Home_Building_Bag()));
        Headless.Until(() => RequestedBuildings().Any());
        Assert.Equal([100, 200], RequestedBuildings().Select(static building => building.X).Order());
        Assert.All(client.SentMessages.Requests(ClientMessageID.ClientHomeBuildReq, Client_Home_Build_Req.Parser),
            static request => Assert.Empty(request.Recycle));

        IEnumerable<Client_Home_Build_Req.Types.buildinfo> RequestedBuildings() =>
            client.SentMessages.Requests(ClientMessageID.ClientHomeBuildReq, Client_Home_Build_Req.Parser)
                .SelectMany(static request => request.Build);
    });

    [Fact]
    public void FloorPreview_ShowsWhereFloorsFit() => FreshClient.Run(static () =>
    {
        // The tiles north of the origin already have this floor, are water, or are impassable, in
        // this order.
        using var client = EnterHome((0, 1, GROUND.HOMEWOOD), (0, 2, GROUND.OCEAN_COASTAL), (0, 3, GROUND.IMPASSABLE));
        var before = Grounds();

        // Tiles are 4 units wide. Floors don't fit on the three special tiles, or on the locked land in the west.
        (Vector3 Place, bool Fits)[] steps =
        [
            (new(1, 0, 1), true), (new(2, 0, 3), true), (new(1, 0, 5), false), (new(1, 0, 9), false), (new(1, 0, 13), false),
            (new(5, 0, 5), true), (new(-1, 0, 1), false),
        ];
        foreach (var (position, fits) in steps)
        {
            var info = Map.DrawBuildArea(position, "floor_homewood", animationName: "");
            Assert.Equal((position, fits), (position, info.canBuild));
            // The preview changes the tile itself. If the floor fits, exactly one tile differs
            // from the original map, so each call must also have undone the preview before it.
            Assert.Equal(fits, Grounds().Where((ground, tile) => ground != before[tile]).SequenceEqual([GROUND.HOMEWOOD]));
        }
        // The position is on the tile from 0 to 4. The next place is the middle of the tile to its
        // right: 4 + 2 = 6.
        Assert.Equal(new Vector3(6, 0, 2), Map.DrawBuildArea(new Vector3(3, 0, 3), "floor_homewood", animationName: "").nextBuildPos);
        Map.HideBuildArea();
        Assert.Equal(before, Grounds());

        // Hiding the preview keeps tiles that the server has changed in the meantime.
        Map.DrawBuildArea(Vector3.One, "floor_homewood", animationName: "");
        const int Repainted = 1;
        client.SendFromServer((ServerMessageID.ServerTileNtf, new Server_Tile_Ntf
        {
            Tiles = { new Tile_Entry { X = Middle, Y = Middle, Value = (int)GROUND.HOMERUG01, Status = Repainted } },
        }));
        Map.HideBuildArea();
        Assert.Equal(GROUND.HOMERUG01, Map.GetGroundUnderFeet(Vector3.One));

        var build = Map.WorldMapManager.worldPainter!.mapBuild!;
        // MarkFloor frames a tile that already has a floor, here the rug from the server. The
        // frame is centred on the tile. The grass at (5, 0, 5) has no floor, so the frame
        // disappears there.
        Assert.True(build.MarkFloor(Vector3.One, Color.Black));
        var frame = World.Find("area")!;
        Assert.Equal(new Vector3(2, 0, 2), frame.Transform.Position);
        Assert.False(build.MarkFloor(new Vector3(5, 0, 5), Color.Black));
        Assert.False(frame.ActiveInScene);
    });

    [Fact]
    public void LockedPlayer_StaysLockedAfterBuilding() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        var player = GameApp.Instance.UnitManager.Self!;
        // Build mode locks the player even if the server hasn't, as with the value 0. Leaving it
        // must bring back the server's value instead of simply unlocking.
        foreach (int lockValue in new[] { 0, 1, 2 })
        {
            player.Data!.Prop[ValueType.PropLock] = lockValue;
            GameEvents.LevelMsg_OnHomeBuildModeChanged.Raise(true);
            Assert.True(player.IsLocked());
            GameEvents.LevelMsg_OnHomeBuildModeChanged.Raise(false);
            Assert.Equal((lockValue, 0), (player.OperationLockStatus, player.Data.Prop[ValueType.PropHide]));
        }
    });

    [Fact]
    public void Statue_TurnsTowardsThePlayer() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        var statue = UnitStage.Create(new()
        {
            UserObjId = 77, Prefab = "dockhare", Orientation = (int)UnitSkinBase.ORI_TYPE.FACE_PLAYER, Prop = new() { ObjId = 77 },
        });
        var player = GameApp.Instance.UnitManager.Self!.Skin!;
        statue.Skin!.Position = new Vector3(4, 0, 4);
        // With the player to its right the statue turns to 0 degrees, and with the player to its
        // left to 180.
        foreach (var direction in new Vector3[] { new(3, 0, 0), new(-3, 0, 0) })
        {
            Headless.Until(() =>
            {
                // The server may still correct the player's position.
                player.Position = statue.Skin.Position + direction;
                // The angle may be negative or a full turn further, so -180 counts as 180, and 360
                // as 0.
                return Math.Abs(statue.SkinWorldDir_deg) % 360 == (direction.X > 0 ? 0 : 180);
            });
        }
    });

    [Fact]
    public void NextStructureInARow_IsToTheRightOnScreen() => FreshClient.Run(static () =>
    {
        // Right on the screen is (cos yaw, -sin yaw) on the ground, with both parts rounded to
        // whole steps. At 45 degrees, (0.71, -0.71) becomes (1, -1). At 30 degrees, the smaller
        // part of 0.5 is expected to count as 0.
        using var client = EnterHome();
        (float Yaw, Vector3 Right)[] views =
        [
            (0, new(1, 0, 0)), (45, new(1, 0, -1)), (90, new(0, 0, -1)), (135, new(-1, 0, -1)), (180, new(-1, 0, 0)),
            (225, new(-1, 0, 1)), (270, new(0, 0, 1)), (315, new(1, 0, 1)), (30, new(1, 0, 0)),
        ];
        foreach (var (yaw, right) in views)
        {
            LookAlong(yaw);
            // Preview asks for whole numbers, so 8.2 becomes 8.
            var info = Preview("crate", new Vector3(8.2f, 0, 8.2f));
            Assert.Equal((yaw, new Vector3(8, 0, 8), right), (yaw, info.buildPos, info.nextBuildPos - info.buildPos));
        }

        // The land to the right is locked, so the next free place is nearer to the camera.
        LookAlong(0);
        Assert.Equal(new Vector3(15, 0, 7), Preview("crate", new Vector3(15, 0, 8)).nextBuildPos);
        Map.HideBuildArea();
    });

    [Fact]
    public void FencePreview_SnapsToOtherFences() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        uint id = 900;
        (float Yaw, Vector3 First, string Build)[] lines =
            [(0, new(2, 0, 2), "fence_thin"), (45, new(2, 0, 14), "fence"), (90, new(14, 0, 14), "fence_thin"), (315, new(3, 0, 4), "fence")];
        foreach (var (yaw, first, build) in lines)
        {
            LookAlong(yaw);
            var next = first;
            var places = new List<Vector3>();
            for (int i = 0; i < 6; i++)
            {
                var info = Preview("fence", next);
                Assert.Equal((true, build), (info.canBuild, info.previewObject!.JAnimRenderer!.BuildName));
                places.Add(info.buildPos);
                // The next fence is tried where the last preview suggested. That only tests the
                // joining if the last fence really exists by then, so AddStructure waits for it.
                next = info.nextBuildPos;
                AddStructure(client, id++, "fence", info);
            }
            // All steps between neighbouring places must be equal, so the six fences form a
            // straight line without gaps of different sizes.
            Assert.Single(places.Zip(places.Skip(1), (one, other) => other - one).Distinct());
        }
        // Two gates side by side form a double gate, so the second one has its hinges on the other
        // side.
        LookAlong(0);
        var left = Preview("fence_gate", new Vector3(8, 0, 8));
        Assert.Equal("idle", left.previewObject!.JAnimRenderer!.AnimName);
        AddStructure(client, id, "fence_gate", left);
        var right = Preview("fence_gate", left.nextBuildPos);
        Assert.Equal("idleright", right.previewObject!.JAnimRenderer!.AnimName);

        // The first gate's hinges, which belong to a child unit, are on the right now. So the next gate has them on the left.
        var units = GameApp.Instance.UnitManager;
        client.SendFromServer(AppearMessage(id + 1, "fence_gate", Vector3.Zero, 0, owner: (int)id));
        Headless.Until(() => units.GetUnitByObjId(id)!.SubUnit is [{ Skin: { FirstLoadLock: false, WexaAnimRender: not null } }]);
        units.GetUnitByObjId(id + 1)!.Skin!.WexaAnimRender!.Play("idleright");
        Assert.Equal("idle", Preview("fence_gate", left.nextBuildPos).previewObject!.JAnimRenderer!.AnimName);
        Map.HideBuildArea();
    });

    /// <summary>The client recognizes fences and gates by their names. Others wouldn't join, and would always look diagonal.</summary>
    [Fact]
    public void AllFencesOfTheSampleWorld_AreRecognized() => FreshClient.Run(static () =>
    {
        const int fences = 2;
        using var client = EnterHome();
        foreach (var row in DBManager.Getinstance().GetReshomestructure_globalList().Rows.Where(static row => row.Tab == fences))
        {
            var figure = Preview(row.Build, new Vector3(8, 0, 8)).previewObject!.JAnimRenderer!;
            // From this direction, a fence that is recognized is shown with the thin look. Preview
            // uses a single name for everything, so the names of the structure and its look must
            // be equal too.
            Assert.Equal((row.Structure, row.Build + "_thin"), (row.Build, figure.BuildName));
            Map.HideBuildArea();
        }
    });

    [Fact]
    public void RotatedWallPreview_ShowsAnotherSide() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        // The renderer is kept, because rotating must change the existing preview and not create
        // another one.
        var wall = Preview("stone_wall", new Vector3(8, 0, 8)).previewObject!.JAnimRenderer!;
        Assert.Equal(ActorFaceEnum.FACING_DOWN, wall.PlayFace);
        Map.WorldMapManager.worldPainter!.mapBuild!.Rotate(45);
        Assert.Equal(ActorFaceEnum.FACING_DOWNLEFT, wall.PlayFace);
        Map.HideBuildArea();
    });

    /// <summary>
    /// Scripts can get a grid of the free places around a position, and show a circle around the preview. The western part of the grid
    /// is on locked land here.
    /// </summary>
    [Fact]
    public void Scripts_SeeWhereStructuresFit() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        var crate = Preview("crate", new Vector3(4, 0, 4)).previewObject!;
        bool[,] free = Map.WorldMapManager.worldPainter!.mapBuild!.CheckBuildingArea(new Vector3(4, 0, 8));
        // The first index runs from west to east, so the first column is on locked land and the
        // last one is free.
        Assert.Equal((18, 18, false, true), (free.GetLength(0), free.GetLength(1), free[0, 9], free[17, 9]));
        crate.SetCircleEffectScale(0.5f);
        crate.ShowCircleEffect();
        var circle = crate.Transform.Object.GetInChildren<SpriteRenderer>()!;
        Assert.Equal((true, new Vector3(0.5f)), (circle.Object.ActiveInScene, circle.Transform.LocalScale));
        crate.HideCircleEffect();
        Assert.False(circle.Object.ActiveInScene);
        Map.HideBuildArea();
    });

    [Fact]
    public void MovedStructure_RegainsItsColors() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        AddStructure(client, 901, "crate", Preview("crate", new Vector3(4, 0, 4)));
        var units = GameApp.Instance.UnitManager;
        var crate = units.GetUnitByObjId(901)!;
        // The third crate belongs to the second, and the second to the first. Colors must
        // therefore reach more than the direct children.
        client.SendFromServer(
            AppearMessage(902, "crate", Vector3.Zero, 0, owner: 901), AppearMessage(903, "crate", Vector3.Zero, 0, owner: 902));
        // The units only form a chain once all of them have arrived, and the next line relies on
        // it.
        Headless.Until(() => units.GetUnitByObjId(903)?.Owner?.Owner == crate);
        UnitBase[] all = [crate, crate.SubUnit[0], crate.SubUnit[0].SubUnit[0]];
        // The place is beyond the unlocked square, so the structure and everything on it is
        // tinted: its green falls below 1.
        Assert.False(Preview("crate", new Vector3(30, 0, 4), moved: crate).canBuild);
        Assert.All(all, static unit => Assert.True(unit.Skin!.WexaAnimRender is { NoLight: true, ModelColor.G: < 1 }));
        Map.HideBuildArea();
        Assert.All(all, static unit => Assert.True(unit.Skin!.WexaAnimRender is { NoLight: false, ModelColor.G: 1 }));
        // A moved structure is shown by its own unit. Ending the preview must not remove that
        // unit.
        Assert.Same(crate, units.GetUnitByObjId(901));
    });

    [Fact]
    public void Pointer_FindsStructuresBehindPlayersAndPlants() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var client = EnterHome();
        var position = new Vector3(4, 0, 4);
        AddStructure(client, 901, "crate", Preview("crate", position));
        var units = GameApp.Instance.UnitManager;
        // The bush stands 0.2 units nearer to the camera, so it is in front of the crate.
        client.SendFromServer(AppearMessage(902, "berrybush", position - new Vector3(0, 0, 0.2f), 0));
        Headless.Until(() => units.GetUnitByObjId(902) is { Skin.FirstLoadLock: false });
        var level = (HomeLevelManager)GameApp.Instance.LevelManager!;
        Assert.Same(units.GetUnitByObjId(901), level.BuildingAt(position));
        // There is no structure at this place, so the result is null and not the nearest one.
        Assert.Null(level.BuildingAt(new Vector3(9, 0, 9)));
        // These calls only have to run without an error, also when nothing is highlighted any
        // more.
        LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('BuildWnd')
            wnd:Highlight(CS.GameApp.Instance.LevelManager:BuildingAt(CS.Vector3(4, 0, 4)))
            wnd:Highlight(nil)
            wnd:HighlightTarget()
            """);
    });

    /// <summary>The owner can choose that it is always night at home.</summary>
    [Fact]
    public void Pointer_FindsStructuresInTheDark() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var client = EnterHome();
        AddStructure(client, 901, "crate", Preview("crate", new Vector3(4, 0, 4)));
        // The level's data is changed directly, without a message from the server. The crate must
        // be found regardless of the light.
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Night;
        Assert.NotNull(((HomeLevelManager)GameApp.Instance.LevelManager!).BuildingAt(new Vector3(4, 0, 4)));
    });

    [Fact]
    public void Pointer_FindsAFarmPlotByTheStonesAroundIt() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var client = EnterHome();
        var plot = AppearMessage(901, "fast_farmplot", new Vector3(8, 0, 8), 0);
        plot.Appearance.Creature.Orientation = (int)UnitSkinBase.ORI_TYPE.OnGround;
        var stone = AppearMessage(902, "farmrocktall", new Vector3(7, 0, 9.2f), 0, owner: 901);
        (stone.Appearance.Creature.Animname, stone.Appearance.Creature.OwnerOffset) = ("2", new position32 { X = -100, Z = 120 });
        client.SendFromServer(plot, stone);
        var units = GameApp.Instance.UnitManager;
        Headless.Until(() => units.GetUnitByObjId(901)?.SubUnit is [{ Skin.FirstLoadLock: false }]);
        var unit = units.GetUnitByObjId(902)!;
        UnitStage.Show(unit);
        // This is the middle of the picture of the stone, where a player would point, and not the
        // place where the stone stands.
        var position = unit.Skin!.PrefabRootObj!.Transform.PointToWorld(unit.Skin.WexaAnimRender!.mBoundBox.Center);
        Assert.Same(unit, units.GetSeen(position));
        // The stone itself is what is seen, but the structure to pick up is its owner, the plot.
        Assert.Same(unit.Owner, ((HomeLevelManager)GameApp.Instance.LevelManager!).BuildingAt(position));
    });

    [Fact]
    public void StructureThatIsGone_CannotBeMoved() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        AddStructure(client, 901, "crate", Preview("crate", new Vector3(4, 0, 4)));
        var units = GameApp.Instance.UnitManager;
        var crate = units.GetUnitByObjId(901)!;
        // The variable still refers to the unit afterwards, just as a script could. The preview
        // must then report that nothing can be built, and show nothing.
        units.DestroyImmediately(crate);
        var info = Preview("crate", new Vector3(8, 0, 8), moved: crate);
        Assert.Equal((false, null), (info.canBuild, info.previewObject));
    });

    [Fact]
    public void MovedStructure_StaysVisible() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        AddStructure(client, 901, "crate", Preview("crate", new Vector3(4, 0, 4)));
        var units = GameApp.Instance.UnitManager;
        LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('BuildWnd')
            wnd:UseToolOn(CS.GameApp.Instance.UnitManager:GetUnitByObjId(901))
            """);
        // This is so far away that the crate would normally be removed from the client.
        var far = new Vector3(4, 0, 150);
        GameApp.Instance.LevelManager!.CameraCtrl!.CameraMove!.SetTracePosition(far, immediate: true);
        client.SendFromServer(AppearMessage(902, "crate", far, 0));
        // The arrival of the other crate proves that the client now shows the distant place. Only
        // then does it mean something that the held crate still exists.
        Headless.Until(() => units.GetUnitByObjId(902) is { Alive: true });
        Assert.True(units.GetUnitByObjId(901) is { Alive: true });
        LuaInstance.luaEnv.Run("uiMgr.open.BuildWnd:PutBack()");
        // As soon as it is no longer held, the crate is removed like other units out of view.
        Headless.Until(() => units.GetUnitByObjId(901) is not { Alive: true });
    });

    [Fact]
    public void FarmPlot_LiesFlatWithItsDecorations() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        LookAlong(90);
        var plot = Map.DrawPlantingArea(new Vector3(8, 0, 8), "fast_farmplot", minSpace: 0.5f, "idle", controlGO: null);
        // The plot is turned against the camera's direction, so 90 becomes -90.
        Assert.Equal((true, -90), (plot.canBuild, plot.rotation));
        var root = plot.previewObject!.Transform;
        // An angle of 90 degrees around the x axis means that the plot lies flat on the ground.
        Assert.Equal(90, plot.buildObject!.Transform.EulerAngles.X, 0.01f);
        Assert.Equal(1 + 24, root.Children.Count()); // The plot and its decorations.
        Assert.Equal(0, Vector3.Distance(new Vector3(8, 0, 9.57f), root.Children[1].Position), 0.001f);
        Map.HideBuildArea();
        Headless.Frame();
        // In contrast to a structure that is being moved, the object of a new one is destroyed
        // with its preview.
        Assert.False(root.Object.Alive);

        // When an existing plot is moved, its decorations move and rotate with it.
        var movedPlot = AppearMessage(901, "fast_farmplot", new Vector3(8, 0, 8), 0);
        movedPlot.Appearance.Creature.Orientation = (int)UnitSkinBase.ORI_TYPE.OnGround;
        var stone = AppearMessage(902, "farmrock", new Vector3(9.5f, 0, 8), 0, owner: 901);
        // The offset is in hundredths: 8 + 1.5 = 9.5, the position given above.
        stone.Appearance.Creature.OwnerOffset = new position32 { X = 150 };
        client.SendFromServer(movedPlot, stone);
        var units = GameApp.Instance.UnitManager;
        Headless.Until(() => units.GetUnitByObjId(901)?.SubUnit is [{ Skin.FirstLoadLock: false }]);
        Map.DrawPlantingArea(new Vector3(4, 0, 8), "fast_farmplot", minSpace: 0.5f, animationName: "", units.GetUnitByObjId(901));
        Map.WorldMapManager.worldPainter!.mapBuild!.RotateTo(-90);
        Headless.Frame();
        var decoration = units.GetUnitByObjId(902)!.Skin!;
        // The plot is now at (4, 0, 8). Rotating by -90 degrees turns the offset from (1.5, 0, 0)
        // to (0, 0, 1.5), so the stone is at z = 8 + 1.5 = 9.5.
        Assert.Equal(0, Vector3.Distance(new Vector3(4, 0, 9.5f), decoration.SkinObj!.Transform.Position), 0.001f);
        // The stone moves around the plot but must keep facing the camera, or its picture would be
        // seen from the side.
        Assert.Equal(0, Vector3.Distance(Engine.Scenes.Camera.Main!.Transform.Forward, decoration.PrefabRootObj!.Transform.Forward), 0.001f);
        Map.HideBuildArea();
    });

    [Fact]
    public void ListedStructureOutOfView_IsCreated() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        var far = new Vector3(0, 0, 500);
        client.SendFromServer(AppearMessage(901, "crate", far, 0));
        // The place is too far away, so the client doesn't create the unit from this message.
        Assert.Null(GameApp.Instance.UnitManager.GetUnitByObjId(901));
        client.SendFromServer((ServerMessageID.ServerAllHomebuildingIdRsp, new Server_AllHomebuildingId_Rsp
        {
            AllHomebuilding = { new Server_AllHomebuildingId_Rsp.Types.NameIdPos { Id = 901, X = 155, Z = 250 } },
        }));
        Headless.Until(() => GameApp.Instance.UnitManager.GetUnitByObjId(901) is { Alive: true });
        // The list gives the position in hundredths: 155 becomes 1.55. It replaces the distant one
        // from the first message.
        Assert.Equal(new Vector3(1.55f, 0, 2.5f), GameApp.Instance.UnitManager.GetUnitByObjId(901)!.Skin!.Position);
    });

    [Fact]
    public void QuestArea_IsVisibleUntilDrawingStops() => FreshClient.Run(static () =>
    {
        using var client = EnterHome();
        Map.DrawRectangleTaskArea(new Vector3(8, 0, 8), 3, 1, Color.Black);
        Map.DrawCircleTaskArea(new Vector3(4, 0, 4), 5, Color.Black);
        var frame = World.Find("area")!.GetInChildren<RectangleEffectRenderer>()!;
        Assert.Equal((new Vector2(3, 1), Color.Black, 0.2f), (frame.RectRaidus, frame._TintColor, frame.LineWidth));
        Assert.Equal(16, frame.Object.Get<MeshRenderer>()!.Mesh!.VertexCount);
        var circle = World.Find("building circle")!;
        // The radius of 5 doesn't change the scale of the object, which stays at 1.
        Assert.Equal((new Vector3(4, 0, 4), Vector3.One), (circle.Transform.Position, circle.Transform.LocalScale));
        Map.StopDrawingTaskArea();
        Assert.False(frame.Object.ActiveInScene || circle.ActiveInScene);
    });

    /// <summary>
    /// The last number is the area of the frame. The rectangle is 6 by 2, which is 12. A line of
    /// 0.5 leaves 5 by 1 free, so 12 - 5 = 7. A line of 5 is limited to 1, half the height, and
    /// fills everything.
    /// </summary>
    [Theory]
    [InlineData(3, 1, 0.5f, 7)]
    [InlineData(3, 1, 5, 12)]
    [InlineData(3, 1, 0, 0)]
    public void Frame_HasTheGivenLineWidth(float halfWidth, float halfHeight, float lineWidth, float area)
    {
        // This test doesn't start a client, so it has to set up the clock and the log itself.
        Headless.Prepare();
        var frame = new SceneObject("frame").Add<RectangleEffectRenderer>();
        (frame.RectRaidus, frame.LineWidth) = (new Vector2(halfWidth, halfHeight), lineWidth);
        var mesh = frame.Object.Get<MeshRenderer>()!.Mesh!;
        float covered = 0;
        for (int i = 0; i < mesh.IndexCount; i += 3)
        {
            Vector3 a = Corner(i), b = Corner(i + 1), c = Corner(i + 2);
            // This is the signed area of the triangle, seen from above. A triangle with its
            // corners in the opposite order would be subtracted, so the sum also shows that all of
            // them face the same way.
            covered += ((c.X - a.X) * (b.Z - a.Z) - (b.X - a.X) * (c.Z - a.Z)) / 2;
        }
        Assert.Equal(area, covered, 0.001f);
        Assert.Equal(Math.Min(lineWidth, halfHeight), frame.LineWidth);

        Vector3 Corner(int index) => mesh.Vertices[mesh.Indices[index]].Position;
    }

    /// <param name="moved">The unit, if an existing structure is being moved.</param>
    static BuildInfo Preview(string kind, Vector3 position, UnitBase? moved = null) =>
        Map.DrawBuildArea(position, kind, minSpace: 0.5f, toInt: true, isWall: kind.StartsWith("fence"), "idle", moved);

    static void AddStructure(ClientInRoom client, uint id, string kind, BuildInfo info)
    {
        // The preview has to go first, so that it isn't in the way of the real structure. The
        // place and rotation in info remain usable.
        Map.HideBuildArea();
        client.SendFromServer(AppearMessage(id, kind, info.buildPos, info.rotation));
        // Fences and gates also have to be listed as walls, under their x and z, because the next
        // preview joins them from there. Crates never need that. For other kinds that aren't
        // walls, this would wait until it fails.
        Headless.Until(() => GameApp.Instance.UnitManager.GetUnitByObjId(id) is { Skin.FirstLoadLock: false }
            && (kind == "crate" || Map.walls.ContainsKey(new Vector2(info.buildPos.X, info.buildPos.Z))));
    }

    /// <summary>
    /// Positions and offsets are sent in hundredths, and the height isn't sent at all. The message
    /// is returned instead of sent, so that tests can first change details such as the orientation.
    /// </summary>
    static (ServerMessageID, Server_Creature_Appear Appearance) AppearMessage(
        uint id, string kind, Vector3 position, int rotation, int owner = 0) =>
        (ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature
            {
                UserObjId = id, Prefab = kind, Build = kind, Bank = kind, Animname = "idle", PhysicsRange = 45, Owner = owner,
                CollidesType = (int)Collision_Type.Obstacles, CollidesMask = (int)Collision_Type.Characters,
                Prop = new Server_Prop
                {
                    ObjId = id,
                    PropertyInt =
                    {
                        new Property_Info_int { Type = ValueType.PropPosX, Value = (int)(position.X * 100) },
                        new Property_Info_int { Type = ValueType.PropPosZ, Value = (int)(position.Z * 100) },
                        new Property_Info_int { Type = ValueType.PropRotation, Value = rotation },
                    },
                },
            },
        });

    /// <summary>Enters a home of grass with one unlocked square, from the middle of the map to the north-east.</summary>
    internal static ClientInRoom EnterHome(params (int X, int Y, GROUND Ground)[] tiles)
    {
        // The caller owns the client and has to dispose of it.
        var client = new ClientInRoom();
        var land = new GROUND[MapSide, MapSide];
        // The span treats the two-dimensional array as a single row, so one call fills it
        // completely.
        MemoryMarshal.CreateSpan(ref land[0, 0], land.Length).Fill(GROUND.GRASS);
        foreach (var (x, y, ground) in tiles)
            land[Middle + x, Middle + y] = ground;
        var room = client.RoomNamed("yard");
        room.Roomtype = WorldType.WorldHome;
        room.World = new WorldInfo { Tiles = ByteString.CopyFrom(Zlib.Pack(MapFiles.Write(land))) };
        // The unlocked square is sent together with the room, so it is known before the first
        // preview.
        client.SendFromServer(
            (ServerMessageID.ServerEnterRoomRsp, room),
            (ServerMessageID.ServerUnlockMapList, new Server_UnlockMapList { Unlockmaplist = { UnlockedSquare } }));
        client.AwaitRoom("yard");
        // Many expected places depend on the direction of the view, so each test starts with the
        // same one.
        LookAlong(0);
        return client;
    }

    /// <summary>
    /// This only sets the target, and the camera turns there over several frames. Previews already
    /// follow the target, so no frame has to run in between.
    /// </summary>
    static void LookAlong(float yaw) => GameApp.Instance.LevelManager!.CameraCtrl!.CameraTargetRotation = yaw;

    /// <summary>
    /// Each call creates a new array with the tiles in the same order. An earlier result therefore
    /// doesn't change with the map, and both can be compared index by index.
    /// </summary>
    static GROUND[] Grounds() => [.. Map.WorldMapManager.worldGen!.GetTileInfo()!.Cast<TileInfo>().Select(tile => tile.value)];
}
