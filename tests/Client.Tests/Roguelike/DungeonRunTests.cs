/*
 * Checks the client's dungeon runs by playing them headlessly against servers in the same process.
 * Most tests open a TestWorld, let EnterDungeon or a LoginDriver bring the player Ann into a
 * prepared record, and then send messages, walk, or click windows through Lua. Headless.Until
 * drives the game until a condition holds, and the asserts then read the client's own state or the
 * messages gathered by Headless.Received. A collector has to exist before the action whose answer
 * it should catch. Second players are RemotePlayer connections without a client of their own, so
 * the tests send for them whatever a client would send. The floor generator and the list of bosses
 * are tested directly, without a client.
 */
using System.Numerics;
using System.Text.Json;
using Clientsave;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using RogueLike;
using Servers;
using Tovrin;
using static Game.Tests.DungeonDriver;

namespace Game.Tests;

/// <summary>
/// The tests pass static lambdas to FreshClient.Run, which cannot capture the test object. Shared
/// helpers therefore have to be static, and they read the running game anew on each use.
/// </summary>
public sealed class DungeonRunTests
{
    /// <summary>
    /// Nine pieces of gold in one stack are enough for the client to ask about a trade. The test of
    /// a player without gold uses an empty record instead.
    /// </summary>
    const string NineNuggets = """{ "belongings": { "bag": [{ "kind": "gold", "place": 1, "count": 9 }] } }""";

    /// <summary>The record of a player who has finished the first dungeon.</summary>
    const string Passed = """{ "dungeons": { "passed": [1] } }""";

    /// <summary>The id of another player, who has left items in the dungeon.</summary>
    const int Friend = 7002;

    /// <summary>
    /// Read from Instance on each use and not kept in a field, so that a helper sees the game that
    /// is running at that moment.
    /// </summary>
    static GameApp Game => GameApp.Instance;

    /// <summary>
    /// The query is lazy: each enumeration looks at the units that exist then. It knows enemies
    /// only by these three prefab names, so a floor with other enemies needs more names here. Dead
    /// enemies stay in the result as long as their unit is in the list.
    /// </summary>
    static IEnumerable<UnitBase> Enemies => Game.UnitManager.UnitLst.Where(unit => unit.Data?.Prefab is "capcroak" or "ivywing" or "keepshell");

    /// <summary>The floor on which <see cref="EnterDungeon"/> starts. Its seed is the dungeon's seed, 4, plus the floor's number.</summary>
    static DungeonFloor FirstFloor { get; } = new(floor: 1, seed: 5);

    /// <summary>
    /// Passed as "done" to enter a floor whose rooms are already explored, so that no fight closes
    /// the doors on the way.
    /// </summary>
    static int[] AllRooms => [.. FirstFloor.Rooms.Select(room => room.Id)];

    /// <summary>
    /// Works on the generator alone, which makes a thousand seeds cheap. It walks each floor from
    /// its entry and then compares what it has reached with the floor's own list of rooms.
    /// </summary>
    [Fact]
    public void EveryFloor_LeadsPastTheBossToTheExit()
    {
        for (int seed = 0; seed < 1000; seed++)
        {
            // The floor's number cycles through 1 to 9 while the seed grows: seed 0 gives floor 1,
            // seed 8 gives floor 9, and seed 9 gives floor 1 again.
            var floor = new DungeonFloor(1 + seed % 9, seed);
            var visited = new HashSet<DungeonRoom>();
            Visit(floor.Entry);
            // Equal counts mean that each room can be reached from the entry.
            Assert.Equal(floor.Rooms.Count, visited.Count);
            var exit = Assert.Single(visited, room => room.Kind == DungeonRoomKind.Exit);
            // The exit has exactly one neighbour, and that is the boss's room, so no path gets
            // around the boss.
            Assert.Equal(DungeonRoomKind.Boss, Assert.Single(exit.Neighbours.Values).Kind);
            // The side of a room's gate must stay free, because a door to a neighbour on the same
            // side would collide with it.
            Assert.All(visited, room => Assert.DoesNotContain(room.Neighbours.Keys, side => side == room.Gate));

            void Visit(DungeonRoom room)
            {
                // Neighbours link back to each other, so without this check the recursion would
                // not end.
                if (!visited.Add(room))
                    return;
                foreach (var next in room.Neighbours.Values)
                    Visit(next);
            }
        }
    }

    /// <summary>The server reports the gift again in each room, until the player has taken it.</summary>
    [Fact]
    public void DailyGiftClosedInADungeon_AppearsAgainOutside() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = EnterDungeon(world, done: AllRooms, parts: """{ "signIn": { "day": 99 } }""");
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        Assert.True(GiftAppears());
        // Closes the gift without taking it, so the server still has a reason to report it.
        LuaInstance.luaEnv.Run("uiMgr.open.SignInActivityWnd:Close()");
        uint room = CurrentRoom!.RoomId;
        // The id is copied beforehand, and a different id then shows that the player has arrived
        // in the next room.
        GoThroughDoor(CurrentRoom.doorDict.Values.First(static door => door.DoorType == DoorTypeE.Default), () => CurrentRoom!.RoomId != room);
        // This result takes the full wait of GiftAppears, since only the end of the time can show
        // that no gift comes.
        Assert.False(GiftAppears());
        GoTo("meadow");
        Assert.True(GiftAppears());
        // Once the gift is taken, the next change of room must not bring it back.
        LuaInstance.luaEnv.Run("uiMgr.open.SignInActivityWnd:Child('take'):FireClick()");
        GoTo("harbour");
        Assert.False(GiftAppears());

        void GoTo(string name)
        {
            player.Call($"ChangeRoom '{name}'");
            // Both conditions are needed: the level data must name the new room, and the driver
            // must have reached the stage in which the player is in a room.
            Headless.Until(() => Game.GameData.CurLevelData.CurRoomID == name && player.Stage == "room");
            LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        }

        // Waits for 20 seconds, and closes the texts about places, because the gift waits for them.
        static bool GiftAppears()
        {
            for (int i = 0; i < 200; i++)
            {
                // 200 rounds of 0.1 seconds make up the 20 seconds.
                Headless.Step(0.1);
                Headless.FrameWithServer(0);
                // The Lua chunk first closes the guide and then returns whether the gift is
                // showing, so a guide that opens during the wait can't hold the gift back for
                // longer than a round.
                if ((bool)LuaInstance.luaEnv.Run("uiMgr:CloseWindow('GuideWnd', true) return uiMgr:IsShowing 'SignInActivityWnd'")[0]!)
                    return true;
            }
            return false;
        }
    });

    /// <summary>All rooms are explored, and no enemies are left.</summary>
    [Fact]
    public void Exit_LeadsToTheCampAndTheNextFloor() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = EnterDungeon(world, done: AllRooms);
        var level = Game.LevelManager;
        // The search is depth-first. The stack holds, for each room on the way, the side that
        // leads back: after leaving through the upper door, the lower one is pushed.
        var path = new Stack<DirTypeE>();
        var triedDoors = new HashSet<(uint Room, DirTypeE Side)>();
        while (CurrentRoom!.RoomType != RoomTypeE.Exit)
        {
            var room = CurrentRoom;

            // Take a door that wasn't tried yet, or else go back.
            uint roomId = room.RoomId;
            // The door through which the player came is skipped here, because it is at the top of
            // the stack and is taken only when nothing else is left.
            var newDoor = room.doorDict.Values.FirstOrDefault(door =>
                door.DoorType == DoorTypeE.Default && !triedDoors.Contains((roomId, door.DirType))
                && (path.Count == 0 || door.DirType != path.Peek()));
            // In a dead end there is no new door, so the player goes back through the side on top
            // of the stack. If the exit couldn't be reached, the stack would run empty at the
            // entrance and Pop would throw, which fails the test.
            var side = newDoor?.DirType ?? path.Pop();
            triedDoors.Add((roomId, side));
            GoThroughDoor(room.doorDict[side], () => CurrentRoom!.RoomId != roomId);
            // Only a step forward adds a way back. A step back has already removed its own entry
            // with Pop.
            if (newDoor != null)
                path.Push(Opposite(side));
            // Changing rooms within a floor must keep the same level manager and not load a new
            // level.
            Assert.Same(level, Game.LevelManager);
        }
        // The exit's InOut door leads out of the floor, while its Default door leads back to the
        // boss. LevelManager can be null during the change, hence the null check.
        GoThroughDoor(CurrentRoom.doorDict.Values.First(door => door.DoorType == DoorTypeE.InOut), () =>
            Game.LevelManager?.WorldMap is RogueLikeCampWorldMap);

        // The player has left the floor, and gets back the spear from the chest that they had placed there.
        Headless.Until(() => Step() && Has("spear"));

        // At the door of the camp, the player is asked whether to continue, and then walks into the portal.
        player.Await("room");
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        // The walk ends as soon as the question shows, not at an exact position.
        WalkTo(new Vector3(2, 0, 10.5f), static () => Game.FairyManager.uiMgr!.IsWndShowing("QuestionWnd"));
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        // An entry room after the camp shows that the next floor has begun.
        Headless.Until(static () => Step() && CurrentRoom is { RoomType: RoomTypeE.Entry });
    });

    /// <summary>The portal appears while the player is still reading the question.</summary>
    [Fact]
    public void PlayerWhoAnswersAfterAFriend_AlsoWalksIntoThePortal() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        // Room 0 is the camp, so the run starts there and not on a floor.
        EnterDungeon(world, done: [], room: 0);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        WalkTo(new Vector3(2, 0, 10.5f), static () => Game.FairyManager.uiMgr!.IsWndShowing("QuestionWnd"));
        // Plays the friend's part: the choice goes to the server directly and not through the
        // window, so Ann's question stays open while the portal appears.
        GNetUtil.SendNetMessage(new Client_Roguelike_Choose_Floor { Floor = 1 }, GGameTcpConnect.Name);
        Headless.Until(static () => Step() && Game.UnitManager.GetUnitByObjName("portal03") != null);
        // The late answer must still send the player into the portal, although the floor has been
        // chosen already.
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        Headless.Until(static () => Step() && CurrentRoom is { RoomType: RoomTypeE.Entry });
    });

    /// <summary>The server stops crafting when the player leaves a room, but buffs continue.</summary>
    [Fact]
    public void NextRoom_UpdatesTheMainWindow() => FreshClient.Run(static () =>
    {
        // Searched for in the resource paths of the effects, to recognise the one that belongs to
        // the worn spear.
        const string GlowOfSpear = "1119";
        using var world = new TestWorld();
        // The bag provides 60 cutgrass in two stacks for crafting, the worn spear brings an
        // effect, and the talent is there for the buff. Each of them is checked after the change
        // of room.
        EnterDungeon(world, done: AllRooms, parts: """
            {
              "belongings": {
                "bag": [ { "kind": "cutgrass", "place": 1, "count": 40 }, { "kind": "cutgrass", "place": 2, "count": 20 } ],
                "worn": [ { "kind": "goldenspear", "place": 1 } ]
              }
            }
            """, talents: """["thick_skin"]""");
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        LuaInstance.luaEnv.Run("require('Crafting').Make({ id = 'rope' }, 20)");
        // The buff has to be in the window before the player leaves. Otherwise the later check
        // couldn't tell a buff that was kept from one that came late.
        Headless.Until(static () => Step() && Evaluate("#uiMgr.open.MainWnd.rows.buffs") == 1);
        uint first = CurrentRoom!.RoomId;
        GoThroughDoor(CurrentRoom.doorDict.Values.First(static door => door.DoorType == DoorTypeE.Default), () => CurrentRoom.RoomId != first);
        // The queue must be empty on arrival, without further steps, or the window would go on
        // showing work that the server has stopped.
        Assert.Equal(0, Evaluate("#require('Crafting').queue"));
        Headless.Until(static () => Step() && Game.GameData.BuffData.GetPlayerBuffs().Count == 1);
        Headless.Until(static () =>
        {
            LuaTimers.inst.Update(); // Only drawn frames update these timers.
            return Step() && Game.EffectManager.EffectLst.Any(static effect => effect.currentResPath.Contains(GlowOfSpear));
        });
        // Writes the value straight into the unit's data. The window has to follow without a step
        // in between, which shows that it is still bound to the player's current unit after the
        // change.
        Game.UnitManager.Self!.Data!.Prop[Tovrin.ValueType.PropHealthCurrent] = 42;
        Assert.Equal(42, Evaluate("uiMgr.open.MainWnd:Child('health').Value"));
        Assert.Empty(Headless.Errors);

        // Lua numbers can arrive as integers or as floating-point values, so they are converted
        // before they are compared.
        static double Evaluate(string expression) => Convert.ToDouble(LuaInstance.luaEnv.Run("return " + expression)[0]);
    });

    /// <summary>The server ignores the request, because the player is just leaving the room.</summary>
    [Fact]
    public void ToolChosenDuringARoomChange_IsNotInTheHand() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        EnterDungeon(world, done: [], parts: """
            { "belongings": { "worn": [{ "kind": "spear", "place": 1 }], "bag": [{ "kind": "hammer", "place": 1 }] } }
            """);
        // Collects from here on, so that the arrival caused by the next message is counted and the
        // one from entering the dungeon is not.
        var arrivals = Headless.Received<Server_Ready_Rsp>();
        // Starts the change of room. No step is run between this message and the choice of the
        // tool, so the choice falls into the change.
        GNetUtil.SendNetMessage(new Client_Roguelike_Reset_Floor(), GGameTcpConnect.Name);
        InteractionManager.Instance.PutOn(Game.GameData.Self.BagData.GetItemList().First(static item => item.Prefab == "hammer"));
        // The client shows the tool at once, without waiting for the server. This is the state
        // that has to be undone.
        Assert.Equal("hammer", InteractionManager.Instance.currentWeapon!.Prefab);
        Headless.Until(() => arrivals.Count > 0);
        // On arrival, the hand must again hold what the server knows as worn.
        Assert.Equal("spear", InteractionManager.Instance.currentWeapon!.Prefab);
    });

    /// <summary>Otherwise, players would see walls and lamps without a floor.</summary>
    [Fact]
    public void RoomChange_IsHidden() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        EnterDungeon(world, done: AllRooms);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        uint first = CurrentRoom!.RoomId;
        GoThroughDoor(CurrentRoom.doorDict.Values.First(static door => door.DoorType == DoorTypeE.Default), () =>
        {
            // GoThroughDoor evaluates this condition again and again on the way, so the assert
            // watches the whole change. Whenever no unit but the player exists, the curtain must
            // be fully opaque.
            bool isEmpty = Game.UnitManager.UnitLst.All(static unit => unit == Game.UnitManager.Self);
            Assert.True(!isEmpty || Curtain() == 1);
            return CurrentRoom.RoomId != first;
        });
        // On arrival the curtain is still at least partly closed, and only then does it fade to 0.
        Assert.NotEqual(0, Curtain());
        Headless.StepUntil(static () => Curtain() == 0);

        // An invisible curtain counts as 0, whatever its alpha is.
        static double Curtain() => Convert.ToDouble(
            LuaInstance.luaEnv.Run("local curtain = uiMgr.open.MainWnd:Child 'dark' return curtain.Visible and curtain.Alpha or 0")[0]);
    });

    /// <summary>The player restarts the floor in the room with the shop.</summary>
    [Fact]
    public void Prices_DisappearWithTheRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        EnterDungeon(world, done: AllRooms, FirstFloor.Rooms.First(static room => room.Kind == DungeonRoomKind.Shop).Id);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        // Without prices at the start, their absence at the end would prove nothing.
        Headless.Until(static () => Step() && CountPrices() > 0);
        GNetUtil.SendNetMessage(new Client_Roguelike_Reset_Floor(), GGameTcpConnect.Name);
        // Waits for the brazier as well, so that the prices are counted when the new room has its
        // units and not in the gap between the two rooms.
        Headless.Until(static () => Step() && CurrentRoom is { RoomType: RoomTypeE.Entry } && Game.UnitManager.GetUnitByObjName("brazier") != null);
        Assert.Equal(0, CountPrices());

        static int CountPrices() => GRoot.Instance.Children.OfType<GComponent>().Sum(Count);

        // Goes down the tree of components. Each part is counted by its parent, so a price that
        // has children of its own still counts once.
        static int Count(GComponent part) => part.Children.OfType<GComponent>().Sum(Count) + part.Children.Count(static child => child.PackageItem?.Name == "Price");
    });

    /// <summary>The player stood at the edge of the camp, which is larger than the first room.</summary>
    [Fact]
    public void RestartedRun_BeginsInsideTheRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = EnterDungeon(world, done: [], room: 0);
        // Stops beyond z = 9, far from the middle, so that a position kept from the camp would be
        // noticed at the end.
        WalkTo(new Vector3(2, 0, 9.8f), static () => PlayerPosition.Z > 9);
        GNetUtil.SendNetMessage(new Client_Roguelike_Exit(), GGameTcpConnect.Name);
        // Follows the exit directly, with no wait in between, so the new run has to replace the
        // old position by itself.
        player.Call("EnterDungeon()");
        Headless.Until(() => CurrentRoom is { RoomType: RoomTypeE.Entry });
        // The player has to stand near z = 0. A value above 9 would be the old position in the
        // camp.
        Assert.InRange(PlayerPosition.Z, -1, 1);
    });

    /// <summary>
    /// A guest's exit may end only the guest's own visit. The owner proves it by entering again and
    /// finding the same run.
    /// </summary>
    [Fact]
    public void GuestWhoLeaves_DoesNotEndTheOwnersRun() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = EnterDungeon(world, done: [], room: 0);
        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        // The room is set before Bob connects, because it decides where he enters.
        bob.Room = Realm.DungeonOf(world.RoleOfAnn.Card.RoleId);
        // The block closes Bob's connection right after his request to leave.
        using (var other = RemotePlayer.Enter(realm, bob))
        {
            Headless.Until(() => Step() && IsBobThere());
            other.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        }
        Headless.Until(() => Step() && !IsBobThere());
        // Remembers the map object, because the new map can be of the same type. Only a different
        // object shows that the player has entered again.
        var before = Game.LevelManager!.WorldMap;
        player.Call("EnterDungeon()");
        Headless.Until(() => Game.LevelManager?.WorldMap is { } map && map != before);

        // Ann is back in the camp. A new run would begin in the first room.
        Assert.IsType<RogueLikeCampWorldMap>(Game.LevelManager!.WorldMap);

        bool IsBobThere() => Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId) != null;
    });

    /// <summary>Bob waits there for Ann.</summary>
    [Fact]
    public void ClickOnAFriendAtADoor_OpensNoMenu() => FreshClient.Run(static () =>
    {
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu())); // Keeps the pixels of textures.
        using var world = new TestWorld();
        EnterDungeon(world, done: AllRooms);
        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        bob.Room = Realm.DungeonOf(world.RoleOfAnn.Card.RoleId);
        using var other = RemotePlayer.Enter(realm, bob);
        UnitBase? friend = null;
        // The assignment inside the condition keeps the unit for later. A unit without its skin
        // has no position to click on, so the wait includes the skin.
        Headless.Until(() => Step() && (friend = Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId)) is { Skin: not null });
        UnitStage.Show(friend!);
        int menus = 0;
        // Counts the event that a click on a player raises, so the test doesn't depend on a menu
        // window.
        GameEvents.LevelMsg_ClickOnPlayer.Add(_ => menus++);
        var door = CurrentRoom!.doorDict.Values.First(static door => door.IsOpen);
        // The count isn't reset, so the order matters: at the door it must still be 0, and 2 units
        // beside the player the same click must make it 1. The second place shows that Bob can be
        // clicked at all.
        foreach (var place in new[] { door.CenterPos, PlayerPosition + Vector3.UnitX * 2 })
        {
            friend!.Skin!.Position = place;
            Game.InteractionManager.ClickScene(friend.Skin.HalfHeadUpPosition);
            Assert.Equal(place == door.CenterPos ? 0 : 1, menus);
        }
    });

    /// <summary>
    /// The result window must still name a team member whose unit no longer exists.
    /// </summary>
    [Fact]
    public void Results_ShowAFriendWhoHasLeft() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        EnterDungeon(world, done: [], room: 0);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        bob.Room = Realm.DungeonOf(world.RoleOfAnn.Card.RoleId);
        // Bob's connection is open only until Ann's client has seen him.
        using (RemotePlayer.Enter(realm, bob))
            Headless.Until(() => Step() && Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId) != null);
        Headless.Until(() => Step() && Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId) == null);
        // With Bob's unit gone, the friends list gets an entry under his role id that carries his
        // name and model.
        var friend = new FriendInfo { RoleID = $"{bob.Card.RoleId}" };
        friend.SetInfoData(new FriendInfoData { name = "Bob", mod_id = 2 });
        FriendsManager.GetInstance().FriendsList.Add(friend);
        // Read for its effect alone: errors up to this point must not count in the check at the
        // end.
        _ = Headless.Errors; // Bob's connection handles no messages.
        GNetUtil.SendNetMessage(new Client_Roguelike_Exit(), GGameTcpConnect.Name);
        Headless.Until(() => Step() && Game.FairyManager.uiMgr!.IsWndShowing("ResultWnd"));
        // The Lua chunk returns two values, which arrive as one array. Ann, the owner, has to come
        // first.
        Assert.Equal(["Ann", "Bob"],
            LuaInstance.luaEnv.Run("local team = uiMgr.open.ResultWnd.fighters return team[1].name, team[2].name"));
        Assert.Empty(Headless.Errors);
    });

    /// <summary>Bob is still looking at his result when Ann plays again.</summary>
    [Fact]
    public void FinishedRun_RestartsAtTheEntrance() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        // Starts in the middle of the floor, so that a run that simply went on would not be in an
        // entry room.
        var player = EnterDungeon(world, done: AllRooms, FirstFloor.Rooms.First(room => room.Kind == DungeonRoomKind.Lucky).Id);
        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        bob.Room = Realm.DungeonOf(world.RoleOfAnn.Card.RoleId);
        using var other = RemotePlayer.Enter(realm, bob);
        Headless.Until(() => Step() && Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId) != null);

        // Bob can like Ann only once.
        var likes = Headless.Received<Server_Intance_GiveALike_Nft>();
        // Both likes are sent without waiting, so the server has to reject the second one by
        // itself.
        for (int i = 0; i < 2; i++)
            other.Send(ClientMessageID.ClientInstanceGiveAlikeReq, new Client_Instance_GiveALike_Req { TargetObjId = (long)world.RoleOfAnn.Card.RoleId });
        Headless.Until(() => Step() && likes.Count > 0);
        other.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        Headless.Until(() => Step() && Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId) == null);
        GNetUtil.SendNetMessage(new Client_Roguelike_Exit(), GGameTcpConnect.Name);
        player.Call("EnterDungeon()");
        Headless.Until(() => CurrentRoom is { RoomType: RoomTypeE.Entry });
        // Checked at the very end and not after the first like, so that a second message would
        // have had time to arrive.
        Assert.Single(likes);
    });

    /// <summary>
    /// After the player agrees to the trade, the item has to reach the bag, and a window has to
    /// present it.
    /// </summary>
    [Fact]
    public void BoughtItem_IsShown() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        string item = ChooseOffer(world, NineNuggets);
        ((GButton)((Window)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!.GetChild("yes")!).FireClick();
        Headless.Until(() => Step() && Has(item));
        Headless.Until(() => Step() && Game.FairyManager.uiMgr!.IsWndShowing("GetItemWnd"));

        // Ann entered the dungeon during the story for new players. If that ends only now, it must not cause errors.
        Assert.Empty(Headless.Errors);
    });

    /// <summary>
    /// An open question about a trade belongs to the shop's room. If it stayed open, the player
    /// could answer it where the offer no longer exists.
    /// </summary>
    [Fact]
    public void QuestionAboutATrade_ClosesInTheNextRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        ChooseOffer(world, NineNuggets);
        uint shop = CurrentRoom!.RoomId;
        // No step has run since the offer was chosen, so the client opens the question by itself,
        // without the server.
        Assert.True(Game.FairyManager.uiMgr!.IsWndShowing("QuestionWnd"));
        GoThroughDoor(CurrentRoom.doorDict.Values.First(static door => door.DoorType == DoorTypeE.Default), () => CurrentRoom!.RoomId != shop);
        Headless.Until(() => Step() && !Game.FairyManager.uiMgr.IsWndShowing("QuestionWnd"));
    });

    /// <summary>
    /// The client must not offer a trade that can't be paid, but the request still goes out, so
    /// that the player learns the reason.
    /// </summary>
    [Fact]
    public void PlayerWithoutGold_IsNotAskedAboutATrade() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        ChooseOffer(world, "{}");
        Assert.False(Game.FairyManager.uiMgr!.IsWndShowing("QuestionWnd"));
        Headless.Until(() => Step() && Game.FairyManager.uiMgr.IsWndShowing("NoteWnd")); // The server says why.
    });

    /// <summary>Enters the dungeon's shop and chooses something that is for sale.</summary>
    /// <param name="role">More of the player's record.</param>
    /// <returns>The item.</returns>
    static string ChooseOffer(TestWorld world, string role)
    {
        EnterDungeon(world, done: AllRooms, FirstFloor.Rooms.First(static room => room.Kind == DungeonRoomKind.Shop).Id, role);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        UnitBase? offer = null;
        // Takes the first unit other than the player that can be bought. It may take some steps to
        // appear, so the search is part of the wait.
        Headless.Until(() => Step() && (offer = Game.UnitManager.UnitLst.Find(static unit => unit != Game.UnitManager.Self
            && unit.Data?.CanAction(Com_Actions.Buy) == true)) != null);
        // The player goes within 1 unit of the offer before choosing it, as a real player would.
        WalkTo(offer!.Skin!.Position, () => Vector3.Distance(PlayerPosition, offer.Skin.Position) < 1);
        // Runs no step after the click. Callers rely on this when they check what the client did
        // before any answer.
        DInteractionUtil.SendNetMsg(new NetActionCmdInfo(TargetUnit: offer.Data!.UserObjId, Action: Com_Actions.Buy, BtnState: BtnState.Click));
        return offer.Data.Prefab;
    }

    /// <summary>The server sends the player's talents before the main window exists.</summary>
    [Fact]
    public void PlayerWithTwoTalents_ReplacesOne() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var ann = CreateAnn(world, "{}");
        // Written before the login, so that the server loads a run on floor 3 with two talents.
        // With doubled braces for the inserted values, the single ones stay plain JSON.
        world.WriteRoom(Realm.DungeonOf(ann.Card.RoleId), $$"""
            { "cellar": { "seed": 4, "chamber": 0, "floor": 3, "talents": { "{{ann.Card.RoleId}}": ["hard_hands", "thick_skin"] } } }
            """);
        var player = new LoginDriver();
        player.Enter();
        player.CallAndAwait("EnterDungeon()", "entering");
        player.Await("room");
        // Has to collect before the offer is taken, since the answer comes only once.
        var answers = Headless.Received<Server_Roguelike_Select_Talent_Rsp>();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd') require('Net').Send 'Client_Roguelike_Get_Talent_List'");
        Headless.Until(() => Step() && Game.FairyManager.uiMgr!.IsWndShowing("OfferWnd"));
        // With two talents already, taking a third doesn't finish the choice. The window stays
        // open and asks which one to replace.
        Assert.Equal(LoginDriver.Text("camp.replace"), TakeOffer());
        // The second call picks the first entry of that question, and only this sends the request
        // to the server.
        TakeOffer();
        Headless.Until(() => Step() && answers.Count > 0);
        Assert.Equal(0, answers[0].ErrorCode);

        // Returns the window's text after the choice, or nothing if the choice has closed the
        // window.
        static object? TakeOffer() => LuaInstance.luaEnv.Run("""
            local window = uiMgr.open.OfferWnd
            window:Choose('offers', 1)
            window.take(window.offer)
            return uiMgr.open.OfferWnd and window:Child('text').Text
            """)[0];
    });

    /// <summary>
    /// Floor 1 was finished in 60 seconds, so its reward is open. It is claimed twice in a row, and
    /// the floor's state is then requested.
    /// </summary>
    [Fact]
    public void FloorReward_IsPaidOnce() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        EnterDungeon(world, done: [], room: 0, floors: """{ "1": { "seconds": 60 } }""");
        var updates = Headless.Received<Server_Roguelike_Info>();
        for (int i = 0; i < 2; i++)
            GNetUtil.SendNetMessage(new Client_Get_Roguelike_Travel_Prize { Floor = 1 }, GGameTcpConnect.Name);
        GNetUtil.SendNetMessage(new Client_Roguelike_Info_Req(), GGameTcpConnect.Name);
        // Of the three requests, the test expects two updates. The last one shows the state after
        // both claims.
        Headless.Until(() => Step() && updates.Count == 2);
        const int Taken = 2;
        // Claiming the reward must change the flag and leave the time of 60 seconds as it was.
        Assert.Equal((60, Taken), (updates[1].FloorInfoList[0].UseTime, updates[1].FloorInfoList[0].PrizeFlag));
        Assert.True(Has("gold"));
    });

    /// <summary>
    /// Starts with hunger at 0, the state in which a player loses health elsewhere, and in room 0,
    /// the camp.
    /// </summary>
    [Fact]
    public void HungryPlayerInTheCamp_LosesNoHealth() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        EnterDungeon(world, done: [], room: 0, """{ "body": { "health": 50, "hunger": 0 } }""");

        // Outside of the camp, a hungry player would lose health before the temperature has changed twice.
        var temperatures = Headless.Received<Server_Temperature_Ntf>();
        Headless.Until(() => Step() && temperatures.Count == 2);
        Assert.Equal(50, Game.UnitManager.Self!.Data!.Prop[Tovrin.ValueType.PropHealthCurrent]);
    });

    /// <summary>The servers have restarted, so the structures of the camp are only in the saved record.</summary>
    [Fact]
    public void OtherDungeon_BeginsAtItsOwnEntrance() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var ann = CreateAnn(world, Passed);
        // The record belongs to a run that rests in the camp and has a tent at the origin.
        // Entering another dungeon must not take the tent along.
        world.WriteRoom(Realm.DungeonOf(ann.Card.RoleId), """
            { "cellar": { "seed": 4, "chamber": 0 }, "structures": [ { "kind": "cellar_tent", "x": 0, "z": 0 } ] }
            """);
        var player = new LoginDriver();
        player.Enter();
        player.Call("EnterDungeon(3, 1)"); // The third dungeon, with difficulty 1.
        Headless.Until(() => CurrentRoom is { RoomType: RoomTypeE.Entry });
        player.Await("room");
        // The brazier shows that the units of the entry room have arrived. Without this wait, the
        // missing tent could just mean that nothing has loaded yet.
        Headless.Until(() => Step() && Game.UnitManager.GetUnitByObjName("brazier") != null);
        Assert.Null(Game.UnitManager.GetUnitByObjName("cellar_tent"));

        // It begins deeper than the first one, but players count the floors from its entrance.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        Headless.Until(static () => Step() && LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd:Child('hour').Text")[0] is "Below the Reedmoor, floor 1");
    });

    /// <summary>
    /// Starts next to a room that hasn't been cleared and walks in, because the doors have to close
    /// behind a player who enters.
    /// </summary>
    [Fact]
    public void Enemies_CloseTheDoors() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var fight = FirstFloor.Rooms.First(room => room.Kind == DungeonRoomKind.Normal);
        // The side is seen from the fight's room. From the neighbour, the way in is the opposite
        // side: if the neighbour is above, its lower door leads into the fight.
        var (side, neighbour) = fight.Neighbours.First();
        EnterDungeon(world, done: [.. AllRooms.Except([fight.Id])], neighbour.Id);
        var room = CurrentRoom!;
        // The client keeps one room object and gives it the next room's id, so the object taken
        // before the door can be used to check the arrival.
        GoThroughDoor(room.doorDict[(DirTypeE)DungeonFloor.Opposite(side)], () => room.RoomId == fight.Id);
        Headless.Until(() => Step() && room.AimTotal > 0 && Enemies.Any());
        // The room counts its enemies as its aim, and a normal room on this floor has two or
        // three.
        Assert.InRange(room.AimTotal, 2, 3);
        Assert.False(room.AimFinish);
        Assert.DoesNotContain(room.doorDict.Values, door => door.IsOpen);
    });

    /// <summary>
    /// The servers restart when one enemy is dead and another one is wounded. If all of them were back, the player would have lost the
    /// fight's progress, but not their own wounds.
    /// </summary>
    [Fact]
    public void InterruptedFight_ContinuesAsItWas() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var fight = FirstFloor.Rooms.First(room => room.Kind == DungeonRoomKind.Normal);
        // Health of 5000 lets the player survive until the fight is interrupted.
        var player = EnterDungeon(world, done: [], fight.Id, """{ "body": { "health": 5000 } }""");
        Headless.Until(() => Step() && Enemies.Any(enemy => enemy.Skin != null));
        // Taken before the first blow, to tell wounded enemies from unhurt ones later.
        int[] unhurt = Health();
        // The goal is a function, because enemies move and the next one becomes the goal when one
        // dies. With none to go to, the player's own position serves as the goal.
        WalkTo(() => Living().FirstOrDefault()?.Skin?.Position ?? PlayerPosition, () =>
        {
            // Sends an attack at each check and leaves it to the server which of them count.
            if (Living().FirstOrDefault() is { } enemy)
                GNetUtil.SendNetMessage(new Client_Play_Action_Req { ActionType = Com_Actions.Attack, TargetObjId = (int)enemy.Data!.UserObjId },
                    GGameTcpConnect.Name);
            // Ends when one enemy is dead and a living one has a health that no enemy had at the
            // start. For example, 30, 30, 30 turning into 12, 30 fits: fewer values, and 12 is
            // new.
            return Health().Length < unhurt.Length && Health().Except(unhurt).Any();
        });
        var rooms = Headless.Received<Server_Roguelike_AimID>();
        world.Restart();

        // The fight goes on until the servers have stopped.
        player.Await("reconnecting");
        // Measured only now, because blows may still fall between the call of Restart and the loss
        // of the connection.
        int[] before = Health();
        int myHealth = MyHealth();
        Headless.Until(() => Step() && rooms.Count > 0);
        player.Await("room");
        Headless.Until(() => Step() && Enemies.Any(enemy => enemy.Skin != null));
        // The aim counts only the enemies that were still alive, so the dead one has not come
        // back. The player's own health is unchanged, too.
        Assert.Equal((before.Length, myHealth), (CurrentRoom!.AimTotal, MyHealth()));
        Assert.Equal(before, Health());

        // A dead enemy's unit can still be in the list, so its health decides.
        static IEnumerable<UnitBase> Living() => Enemies.Where(enemy => enemy.Data!.Prop[Tovrin.ValueType.PropHealthCurrent] > 0);

        // Sorted, because the units may come in another order after the restart.
        static int[] Health() => [.. Living().Select(enemy => enemy.Data!.Prop[Tovrin.ValueType.PropHealthCurrent]).Order()];

        static int MyHealth() => Game.UnitManager.Self!.Data!.Prop[Tovrin.ValueType.PropHealthCurrent];
    });

    /// <summary>
    /// Compares the first two floors of dungeon 1, and needs neither a client nor a server for it.
    /// </summary>
    [Fact]
    public void NextFloor_HasAnotherBoss() => Assert.NotEqual(Dungeons.Find(1).BossOn(1), Dungeons.Find(1).BossOn(2));

    /// <summary>The player has far more health than usual, and the difficulty is 2.</summary>
    [Fact]
    public void DefeatedBoss_GivesItsRewards() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var bossRoom = FirstFloor.Rooms.First(room => room.Kind == DungeonRoomKind.Boss);
        // The chest will appear halfway between the room's middle and its edge. Records count in
        // hundredths of a unit, hence the factor 100: 4.5 units become 450.
        var placeOfChest = 100 * (bossRoom.Size.Middle + new Vector2(0, bossRoom.Size.Half.Y / 2));
        // The honey lies where the chest will appear, and it belongs to a friend. So it can show
        // both that the chest makes room and that Ann doesn't receive other players' items.
        EnterDungeon(world, done: [], bossRoom.Id, """
            { "dungeons": { "level": 2 }, "body": { "health": 5000 }, "belongings": { "worn": [{ "kind": "spear", "place": 1 }] } }
            """, level: 2, dropped: $$"""
            [{ "what": { "kind": "honey" }, "x": {{(int)placeOfChest.X}}, "z": {{(int)placeOfChest.Y}}, "isNew": true, "by": {{Friend}} }]
            """);
        // All collectors are set up before the fight, because the messages about the boss's death
        // arrive while the player is still attacking.
        var drop = Headless.Received<Server_Instance_Team_Boss_Drop>();
        var updates = Headless.Received<Server_Roguelike_Info>();
        var prizes = Headless.Received<Server_Instance_Team_Get_Prize>();
        var ends = Headless.Received<Server_Dungeon_End_Info>();
        var totalPrizes = Headless.Received<Server_Roguelike_Total_Prize>();
        Headless.Until(() => Step() && Enemies.Any(enemy => enemy.Skin != null));

        // Bob is still loading the room when the boss dies.
        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" }, Realm.DungeonOf(world.RoleOfAnn.Card.RoleId))!;
        using var bobConnection = new RemotePlayer(realm.Find(bob.Room)!);
        // Sends only the request to join and no Client_Ready_Ntf, which keeps Bob in the state of
        // loading.
        bobConnection.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = bob.Card.RoleId, Token = realm.GameTokenFor(bob.Card.RoleId) });
        // Checked before the fight, so that the same check afterwards shows a change.
        Assert.True(IsNextDungeonLocked());
        WalkTo(() => Enemies.FirstOrDefault()?.Skin?.Position ?? PlayerPosition, static () =>
        {
            if (Enemies.FirstOrDefault() is { } enemy)
                GNetUtil.SendNetMessage(new Client_Play_Action_Req { ActionType = Com_Actions.Attack, TargetObjId = (int)enemy.Data!.UserObjId },
                    GGameTcpConnect.Name);
            return CurrentRoom!.AimFinish;
        });
        Assert.Contains(GameMessage.Roguelike_OnLevelClear, Headless.Events);
        // The chest and the open door may arrive after the room's aim is reached, so the test
        // waits for both.
        Headless.Until(() => Step() && Game.UnitManager.GetUnitByObjName("prize") != null && CurrentRoom!.doorDict.Values.Any(door => door.IsOpen));

        // What lay at the place of the chest is now beside it.
        var chest = Game.UnitManager.GetUnitByObjName("prize")!.Skin!.Position;
        // The honey has moved by roughly 0.8 units, which is enough to be seen and reached beside
        // the chest.
        Assert.InRange(Vector3.Distance(chest, Game.UnitManager.GetUnitByObjName("honey")!.Skin!.Position), 0.7f, 0.9f);
        Assert.False(IsNextDungeonLocked());

        // The next dungeon is open to Bob, too.
        Assert.True(Dungeons.IsOpenTo(bob, 3, level: 1));

        // On difficulty 2, the chest has twice as many items, and the boss gives 50% more experience.
        Assert.Equal((4, 2), (drop[0].ChanceLoot.Count, drop[0].SetLoot.Count));
        const int Available = 1;
        // The last update counts, because earlier ones may describe the time before the boss's
        // death.
        Assert.Equal(Available, updates[^1].BattleSeasonPrize);
        Assert.Equal(2, Game.UnitManager.Self!.Level);

        // The reward can be claimed only once.
        for (int i = 0; i < 2; i++)
            GNetUtil.SendNetMessage(new Client_Instance_Team_Get_Prize { Instid = 1 }, GGameTcpConnect.Name);
        GNetUtil.SendNetMessage(new Client_Roguelike_Exit(), GGameTcpConnect.Name);
        Headless.Until(() => Step() && totalPrizes.Count == 1);
        // Adds up the items of all answers: the first claim brings both items, so the second one
        // must bring none.
        Assert.Equal(2, prizes.Sum(static prize => prize.FirstLoot.Count));
        var me = ends[0].TeamInfo.Single(player => player.PlayerUUID == (long)world.RoleOfAnn.Card.RoleId);
        // One enemy was killed, and the level rose to 2. The experience of 150 is 100 plus the 50%
        // for the difficulty.
        Assert.Equal((1, 2, 1, 150), (me.Killed, me.CurLevel, me.Score, totalPrizes[0].Exp));

        // Ann gets what the boss has dropped, but not what a friend has left there.
        Headless.Until(() => Step() && Has("meat"));
        Assert.False(Has("honey"));

        // Builds a new entry on each call that requires dungeon 1, so the answer follows from what
        // the client knows at that moment.
        static bool IsNextDungeonLocked() => new DugeonInfo(new PallixResource.Restranscript { NeedCompletedDungeonID = 1 }).IsLocked;
    });

    /// <summary>
    /// The server has to keep which unlocked dungeons a player has been told about, and to send
    /// that list when the player enters the dungeon.
    /// </summary>
    [Fact]
    public void UnlockedDungeon_IsAnnouncedOnce() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        CreateAnn(world, Passed);
        var player = new LoginDriver();
        player.Enter();
        var notices = Headless.Received<Server_InstanceUnlockTipmsg_Ntf>();
        // Reports dungeon 3 as announced. The message goes out before the player enters, so the
        // list that arrives then must already contain it.
        GNetUtil.SendNetMessage(
            new Client_Save_InstanceUnlockTipmsg_Req { Info = { new InstanceUnlockTipmsg { Id = 3, InstanceId = 3 } } }, GGameTcpConnect.Name);
        player.Call("EnterDungeon()");
        Headless.Until(() => Step() && notices.Count > 0);
        // Exactly one entry is expected, so the dungeon is neither forgotten nor listed twice.
        Assert.Equal(3, Assert.Single(notices[0].Info).InstanceId);
    });

    /// <summary>The player was disconnected when the team defeated the boss.</summary>
    [Fact]
    public void FirstReward_IsCollectedLater() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        CreateAnn(world, Passed);
        new LoginDriver().Enter();
        // The test sends no claim itself. The client has to do it once the main window is open and
        // the Lua timers run.
        var prizes = Headless.Received<Server_Instance_Team_Get_Prize>();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        Headless.Until(() =>
        {
            Step();
            LuaTimers.inst.Update(); // Only drawn frames update these timers.
            return prizes.Count > 0;
        });
        Assert.NotEmpty(prizes[0].FirstLoot);
    });

    /// <summary>
    /// The worm is sent to a dungeon and comes back later with items. The test checks what the
    /// server rejects before, during and after this trip.
    /// </summary>
    [Fact]
    public void Worm_FetchesItemsFromAFinishedDungeon() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        CreateAnn(world, Passed);
        new LoginDriver().Enter();
        // Both kinds of answers go into one list, so that their order can be checked along with
        // their values.
        var results = new List<int>();
        bool isBack = false;
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerCleanUpInstanceRes, e => results.Add(((Server_CleanUp_Instance_Res)e.Data!).Ret));
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerGetCleanUpInstanceRewardRes, e => results.Add(((Server_Get_CleanUp_Instance_Reward_Res)e.Data!).Ret));
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerCleanUpInstanceNotify, _ => isBack = true);
        // Dungeon 2 is rejected, the first request for dungeon 1 succeeds, and the second one
        // finds no free worm. The claim that follows comes too early, which makes four answers.
        foreach (int dungeon in (int[])[2, 1, 1])
            GNetUtil.SendNetMessage(new Client_CleanUp_Instance_Req { Instid = dungeon }, GGameTcpConnect.Name);
        TakeItems();
        Headless.Until(() => results.Count == 4);
        // Dungeon 2 isn't finished, and there is only one worm. The player can't take the items before the worm is back.
        const int Done = 0;
        const int Rejected = 1;
        Assert.Equal([Rejected, Done, Rejected, Rejected], results);

        // Lets the server's time run on until it reports the worm's return.
        Headless.Until(() =>
        {
            Headless.FrameWithServer(1);
            return isBack;
        });
        // The same request that was rejected before must now succeed.
        TakeItems();
        Headless.Until(() => results.Count == 5);
        Assert.Equal(Done, results[^1]);
        Headless.Until(() => Game.GameData.Self.BagData.GetInventory(bag_type.Inventorybag)!.ItemLst.Count > 0);

        static void TakeItems() => GNetUtil.SendNetMessage(new Client_Get_CleanUp_Instance_Reward_Req { Instid = 1 }, GGameTcpConnect.Name);
    });

    /// <summary>
    /// Compares two measurements that are both taken outdoors after a visit to the dungeon. Only
    /// what the room changes in between have left behind can make them differ.
    /// </summary>
    [Fact]
    public void ManyRoomChanges_LeakNothing() => FreshClient.Run(static () =>
    {
        const int changes = 52;
        using var world = new TestWorld();
        var player = EnterDungeon(world, done: AllRooms);
        // The first visit is over before this measurement, so what is loaded once and then kept is
        // already included and doesn't look like a leak.
        var before = LeaveAndMeasure(player);
        player.Call("EnterDungeon()");
        Headless.Until(() => CurrentRoom is { RoomType: RoomTypeE.Entry });
        player.Await("room");
        var side = CurrentRoom!.doorDict.Values.First(door => door.DoorType == DoorTypeE.Default).DirType;
        for (int change = 0; change < changes; change++)
        {
            uint roomId = CurrentRoom.RoomId;
            GoThroughDoor(CurrentRoom.doorDict[side], () => CurrentRoom.RoomId != roomId);
            // Goes back and forth through one door. The number of changes is even, so the player
            // ends in the entry room again.
            side = Opposite(side);
        }
        var after = LeaveAndMeasure(player);
        // Objects, units and listeners must match exactly. Memory is set to 0 on both sides,
        // because it varies and has its own limit.
        Assert.Equal(before with { Memory = 0 }, after with { Memory = 0 });
        // Memory may shrink by any amount but grow by less than about 2 MB, which is some 38 KB
        // for each of the 52 changes.
        Assert.InRange(after.Memory - before.Memory, long.MinValue, 2_000_000);
        Assert.True(WorldMapManager.FALLOFF_SWITCH); // Outdoors, the edge of the land is visible again.

        static Usage LeaveAndMeasure(LoginDriver player)
        {
            player.Call("ChangeRoom('meadow')");
            // Waits for a map that exists and isn't a dungeon's, because there is none for a while
            // during the change.
            Headless.Until(() => Step() && Game.LevelManager?.WorldMap is not RogueLikeWorldMap and not null);
            player.Await("room");
            ActionStage.Advance(5);
            // The fields of GameMessage hold the names of the events. Distinct keeps a name that
            // two fields share from being counted twice.
            int listeners = typeof(GameMessage).GetFields().Select(field => (string)field.GetValue(null)!).Distinct()
                .Sum(name => ((EventListener)Game.GetEventListener(name)).Count);
            // Recorded events and unused Lua objects would keep memory alive, so both are cleared
            // before the measurement.
            Headless.Events.Clear();
            LuaInstance.luaEnv.Collect();
            return new Usage(World.Objects.Count, Game.UnitManager.UnitLst.Count(), listeners, GC.GetTotalMemory(forceFullCollection: true));
        }
    });

    /// <summary>
    /// Feeds the generator by hand, without a world or a login, and compares its icons after each
    /// step with those announced through events.
    /// </summary>
    [Fact]
    public void Minimap_GrowsRoomByRoom() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var floor = new RogueLikeMiniMapGenerator(new DefaultWorldMap());
        // Mirrors what a listener would have drawn. Add and Remove return false for an icon that
        // is added twice or deleted without having been added, so the asserts catch both.
        var drawn = new HashSet<MiniMapIcon>();
        GameEvents.LevelMsg_OnAddIcon.Add(icon => Assert.True(drawn.Add(icon)));
        GameEvents.LevelMsg_OnDeleteIcon.Add(icon => Assert.True(drawn.Remove(icon)));
        var entry = new rogueLike_room
        {
            Roomid = 1, Roomtype = (uint)RoomTypeE.Entry,
            Doorup = (uint)DoorTypeE.Default, Doorright = (uint)DoorTypeE.Default, Doordown = (uint)DoorTypeE.InOut,
        };
        floor.AddOneRoomIcons(entry);
        // The neighbours behind the two Default doors are drawn as unknown rooms, 61 higher and 83
        // to the right. Each road lies halfway: 971.5 is between 1002 and 941, and 1098.5 between
        // 1057 and 1140. Positions are stored in hundredths.
        Assert.Equal(
            ["roguelike_room 1057,1002", "room_frame 1057,1002", "roguelike_door 1057,1002", "roguelike_room_unknown 1057,941",
                "room_frame 1057,941", "roguelike_room_unknown 1140,1002", "room_frame 1140,1002", "vertial_road 1057,971.5",
                "transverse_road 1098.5,1002", " 1057,1002"],
            floor.MiniMapIconList.Select(icon => FormattableString.Invariant($"{icon.iconName} {icon.pos.x / 100f},{icon.pos.y / 100f}")));

        // The room above turns out to be the boss's. The road to it is already drawn.
        floor.AddOneRoomIcons(new rogueLike_room
        {
            Roomid = 2, Roomtype = (uint)RoomTypeE.Boss, Posy = 1, Doordown = (uint)DoorTypeE.Default,
        });
        // The first room had 10 icons. The boss's room was partly drawn as an unknown one, so the
        // total rises by just one.
        Assert.Equal(11, floor.MiniMapIconList.Length);
        Assert.Equal(drawn, floor.MiniMapIconList.ToHashSet());
        Assert.Equal(new Vector2(991, 1107), floor.MinimapPos);

        // Of two chests, one is taken apart.
        rogueLike_icon[] chests = [new() { X = 100, Iconname = "chest" }, new() { X = 200, Iconname = "chest" }];
        // Adds one icon for each chest: 11 and 2 make 13.
        floor.SetRoomPrefabs(entry, chests);
        Assert.Equal(13, floor.MiniMapIconList.Length);
        // The new list replaces the room's former one, so the chest that is missing from it loses
        // its icon and 12 remain.
        floor.SetRoomPrefabs(entry, chests[1..]);
        Assert.Equal(12, floor.MiniMapIconList.Length);
        Assert.Equal(drawn, floor.MiniMapIconList.ToHashSet());

        // Turning the mouse wheel over this minimap doesn't change the zoom that the player chose outdoors.
        int before = Game.GameData.SettingData.Get<MinimapSettings>()!.Scale;
        floor.ValidateScale(anim: false);
        Assert.Equal(before, Game.GameData.SettingData.Get<MinimapSettings>()!.Scale);
    });

    /// <summary>
    /// Items on the ground of a floor are given back when the floor ends, each only to the player
    /// who left it.
    /// </summary>
    [Fact]
    public void ItemsLeftOnTheFloor_ReturnToTheirOwners() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var fight = FirstFloor.Rooms.First(room => room.Kind == DungeonRoomKind.Normal);
        var (side, neighbour) = fight.Neighbours.First();
        // The axe is Ann's, the potion is a friend's, and the feather has no owner. ANN stands for
        // her role id, which this test doesn't know at this point.
        EnterDungeon(world, done: AllRooms, fight.Id, dropped: $$"""
            [
              { "what": { "kind": "axe" }, "x": 200, "z": 200, "by": ANN },
              { "what": { "kind": "potion" }, "x": 300, "z": 200, "by": {{Friend}} },
              { "what": { "kind": "feather" }, "x": 400, "z": 200, "isNew": true }
            ]
            """);
        GoThroughDoor(CurrentRoom!.doorDict[(DirTypeE)side], () => CurrentRoom!.RoomId == neighbour.Id);
        // Leaving the room alone must not return anything.
        Assert.False(Has("axe") || Has("potion") || Has("feather"));

        // The items stay on the ground until the player restarts this floor of the dungeon.
        GNetUtil.SendNetMessage(new Client_Roguelike_Reset_Floor(), GGameTcpConnect.Name);
        Headless.Until(() => Step() && Has("axe"));
        // Checked after the axe has arrived, when the others would have been returned as well.
        Assert.False(Has("potion") || Has("feather"));
    });

    /// <summary>
    /// When the whole team has fallen, one player's request revives all of them and takes them to
    /// the entrance.
    /// </summary>
    [Fact]
    public void DefeatedTeam_RevivesAtTheEntrance() => FreshClient.Run(static () =>
    {
        const string Fallen = """{ "health": 0, "ghost": true }""";
        using var world = new TestWorld();
        EnterDungeon(world, done: [], FirstFloor.Rooms.First(room => room.Kind == DungeonRoomKind.Boss).Id, $$"""{ "body": {{Fallen}} }""");
        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        // Set before Bob enters, so that he joins as a ghost and no living player is left in the
        // team.
        bob.Parts["body"] = JsonDocument.Parse(Fallen).RootElement;
        bob.Room = Realm.DungeonOf(world.RoleOfAnn.Card.RoleId);
        using var other = RemotePlayer.Enter(realm, bob);
        Headless.Until(() => Step() && Game.UnitManager.Self is { IsGhost: true } && Bob() is { IsGhost: true });

        // Only Ann asks to be revived.
        GNetUtil.SendNetMessage(new Client_Reborn_Role_Req(), GGameTcpConnect.Name);
        Headless.Until(() => Step() && CurrentRoom is { RoomType: RoomTypeE.Entry } && Game.UnitManager.Self is { IsGhost: false });
        // There is no client behind Bob's connection, so the test has to report that he is ready
        // in the new room.
        other.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Headless.Until(() => Step() && Bob() is { IsGhost: false });

        UnitBase? Bob() => Game.UnitManager.GetUnitByUserId((long)bob.Card.RoleId);
    });

    /// <summary>
    /// The pet's level comes from the enemies that the player has defeated, and it has to survive a
    /// restart of the servers.
    /// </summary>
    [Fact]
    public void Pet_FollowsItsOwner() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var ann = CreateAnn(world, "{}");
        // Ann has defeated seven enemies, which is enough for a pet of level 2.
        world.WriteRoom(Realm.DungeonOf(ann.Card.RoleId), $$"""{ "cellar": { "seed": 4, "fallen": { "{{ann.Card.RoleId}}": 7 } } }""");
        var player = new LoginDriver();
        player.Enter();
        // Set up before the player enters, because the server sends both messages on entering.
        var (caves, levels) = (Headless.Received<Server_CavePets_Info>(), Headless.Received<Server_CavePets_TaskLevel>());
        player.Call("EnterDungeon()");
        Headless.Until(() => Step() && levels.Count > 0);
        Assert.Equal((1, 2), (Assert.Single(caves).Mapid, Assert.Single(levels).Num));
        player.Await("room");
        var goal = PlayerPosition + new Vector3(5, 0, 0);
        WalkTo(goal, () => Vector3.Distance(PlayerPosition, goal) < 0.5f);
        // The player has walked at least 4.5 units, so a pet that had stayed at the starting point
        // would be too far away to pass.
        Headless.Until(() => Step() && Game.UnitManager.GetUnitByObjName("dockhare") is { Skin: { } pet }
            && Vector3.Distance(pet.Position, PlayerPosition) < 2.5f);

        // After a restart of the servers, Ann still knows the level.
        world.Restart();
        Headless.Until(() => Step() && caves.Count == 2);
        player.Await("room");
        // The cave's message has come a second time, but the level's has not, so the server must
        // not announce a level that was reached earlier.
        Assert.Single(levels);
    });

    /// <summary>
    /// Looks only in the inventory bag and compares prefab names, the same names that records use
    /// as "kind".
    /// </summary>
    static bool Has(string item) => Game.GameData.Self.BagData.GetInventory(bag_type.Inventorybag)!.ItemLst.Any(owned => owned.Prefab == item);

    /// <summary>
    /// As a record struct it compares by value and supports "with", which the leak test uses to
    /// leave out the memory.
    /// </summary>
    readonly record struct Usage(int Objects, int Units, int Listeners, long Memory);
}
