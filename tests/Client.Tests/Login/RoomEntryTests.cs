/*
 * Sends the client from room to room with ServerEnterRoomRsp messages and checks what is loaded,
 * shown or left behind. All tests but SlowLoading_DoesNotCountAsATimeout use a ClientInRoom, which
 * starts in a room and whose AwaitRoom waits for the next one. Two static flags show the phase of
 * an entry: GTovrinProtocolImpl.bInEnterRoom is set first and cleared while GameApp.isSyncLoading
 * still holds. To make loading fail or take long, tests pass a GameApp whose NewLevel returns null
 * or one of the level classes at the end.
 */
using System.Collections;
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

/// <summary>The client enters one room after the other, whatever messages arrive meanwhile, and stays responsive.</summary>
public sealed class RoomEntryTests
{
    /// <summary>
    /// The name of this constant also goes into the expected logs, where it is formatted as
    /// ServerEnterRoomRsp.
    /// </summary>
    const ServerMessageID EnterRoom = ServerMessageID.ServerEnterRoomRsp;

    /// <summary>
    /// Inside this class, Game means this property and not the namespace. It reads the instance
    /// anew on each use, so it also finds a GameApp that a test has created itself.
    /// </summary>
    static GameApp Game => GameApp.Instance;

    [Fact]
    public void MessagesSentWithARoom_AreHandledInIt() => FreshClient.Run(static () =>
    {
        const uint Stranger = 2000;
        using var client = new ClientInRoom();
        // The last message changes a figure that only the second one introduces, and both belong
        // to the new room. If they were handled before the room was ready, the figure or its speed
        // would be missing.
        client.SendFromServer(
            (EnterRoom, client.RoomNamed("first")),
            client.Appearing(Stranger),
            (ServerMessageID.ServerPropChange, new Server_Prop_Change
            {
                Prop = new Server_Prop
                {
                    ObjId = Stranger, PropertyInt = { new Property_Info_int { Type = ValueType.PropSpeed, Value = 150 } },
                },
            }));
        client.AwaitRoom("first");
        // The message gives the speed in hundredths, so 150 becomes 1.5.
        Assert.Equal(1.5f, GameApp.Instance.UnitManager.GetUnitByObjId(Stranger)!.Data!.Prop.Speed);
    });

    [Fact]
    public void ServerResponses_SetSceneAndPersonalWorld() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.SendFromServer((EnterRoom, client.RoomNamed("first")));
        client.AwaitRoom("first");
        client.SendFromServer(
            (ServerMessageID.ServerEnterGameRsp, new Server_Enter_Game_Rsp { SceneId = 12 }),
            (ServerMessageID.ServerStoryEnterRsp, new Server_Story_Enter_Rsp { Id = 3 }));
        // Waiting for the effect of the second message is enough for both checks, as long as
        // messages are handled in the order in which they were sent.
        Headless.Until(() => Game.GameData.CurLevelData.personalWorldID == 3);
        Assert.Equal(12, Game.LevelManager!.WorldMap!.WorldMapManager.sceneID);
    });

    /// <summary>Leaving the previous room clears the caches. The taxi isn't in sight, so nothing else loads it.</summary>
    [Fact]
    public void AnnouncedFigures_AreLoadedForEachRoom() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.SendFromServer((EnterRoom, client.RoomNamed("next")));
        client.AwaitRoom("next");
        // This fails both if the build is missing and if it has no textures.
        Assert.NotNull(JAnimLoader.TryGetBuild("worm_taxi")?.mTextures);
    });

    [Fact]
    public void SeveralRoomsAtOnce_LeadToTheLast() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Headless.Events.Clear();
        client.SendFromServer((EnterRoom, client.RoomNamed("first")), (EnterRoom, client.RoomNamed("second")));
        client.AwaitRoom("second");
        // Both rooms are acknowledged, but the client reports itself ready only once, for the room
        // it stays in. The order of these messages is left open.
        client.SentMessages.AssertLogged(
            $"{EnterRoom} ClientEnterRoomAckNtf {EnterRoom} ClientEnterRoomAckNtf ClientReadyNtf ServerReadyRsp", inOrder: false);

        // While a room loads, the messages of its connection wait. Only a new connection can send the player to another room.
        client.SendFromServerWithoutWaiting((EnterRoom, client.RoomNamed("third")));
        // The third room must have begun to load before the direct calls below, which stand for
        // messages from a new connection.
        Headless.Until(() => GTovrinProtocolImpl.bInEnterRoom);
        foreach (string room in new[] { "fourth", "fifth" })
            GTovrinProtocolImpl.Do_Server_Enter_Room(client.RoomNamed(room), bFromNet: true);
        // A refusal must not displace the room requested before it, so the fifth room remains the
        // goal.
        GTovrinProtocolImpl.Do_Server_Enter_Room(new Server_Enter_Room_Rsp { ErrorCode = 7 }, bFromNet: true);
        client.AwaitRoom("fifth");
        // The fourth and fifth rooms did not come over the recorded connection, so only the third
        // shows up as a server message. One acknowledgement and one ready message are expected for
        // all of them.
        client.SentMessages.AssertLogged($"{EnterRoom} ClientEnterRoomAckNtf ClientReadyNtf ServerReadyRsp");
        // Two scenes were completed since the events were cleared: those of the second and the
        // fifth room. The rooms in between were abandoned.
        Assert.Equal(2, Headless.Events.Count(name => name == GameMessage.LevelMsg_LoadSceneComplete));
        client.AssertResponds();
    });

    [Fact]
    public void Script_CanReplaceARoomsLevel() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The script keeps the original method and calls it with another kind of level. The kind
        // that the client asked for is ignored, while the callback is passed on.
        LuaInstance.luaEnv.Run("""
            local enter = original('GameApp', 'EnterLevel')
            replace('GameApp', 'EnterLevel', function(self, kind, done) enter(self, CS.LevelTypeE.dungeon, done) end)
            """);
        client.SendFromServer((EnterRoom, client.RoomNamed("first")));
        client.AwaitRoom("first");
        Assert.Equal(LevelTypeE.dungeon, Game.LevelManager!.LevelType);
    });

    [Fact]
    public void RoomWithoutLevel_ShowsAMessageAtTheLogin() => FreshClient.Run(static () =>
    {
        // Only the home has no level. Other rooms get their usual one, so the client can start in
        // a room and enter one again at the end.
        using var client = new ClientInRoom(new GameApp
        {
            NewLevel = static kind => kind == LevelTypeE.npcHome ? null : LevelManager.CreateLevel(kind),
        });
        var player = client.Player;
        client.SendFromServer((ServerMessageID.ServerChangeWorld, new Server_Change_World { Issame = true }));
        // The login has to be in this stage before the room arrives, because the test is about a
        // failure during an entry that the login is waiting for.
        player.Await("entering");
        var room = client.RoomNamed("home");
        room.Roomtype = WorldType.WorldNpchome;
        client.SendFromServerWithoutWaiting((EnterRoom, room));
        player.Await("login");
        Assert.Equal(LoginDriver.Text("room.closed"), player.Message);
        // Entering again shows that the failure has left the login usable.
        player.Enter();
    });

    [Fact]
    public void NpcHome_HasItsOwnLevelAndAnOrdinaryMap() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var room = client.RoomNamed("cottage");
        room.Roomtype = WorldType.WorldNpchome;
        client.SendFromServer((EnterRoom, room));
        client.AwaitRoom("cottage");
        Assert.IsType<NpcHomeLevelManager>(Game.LevelManager);
        Assert.IsType<SandBoxWorldMap>(Game.LevelManager!.WorldMap);
    });

    [Fact]
    public void FailedEntry_LeavesTheClientResponsive() => FreshClient.Run(static () =>
    {
        // A function rather than a level, because null has two meanings here: without a function,
        // the usual level is created, whereas a function that returns null stands for a missing
        // level.
        Func<ILevelManager?>? next = null;
        using var client = new ClientInRoom(new GameApp { NewLevel = kind => next == null ? LevelManager.CreateLevel(kind) : next() });
        client.SendFromServer((EnterRoom, new Server_Enter_Room_Rsp { Roomid = "without a player" }));
        // A response without a player is ignored, and the client stays in the room where it
        // started.
        Assert.Equal(("meadow", true), (Game.GameData.CurLevelData.CurRoomID, Game.BInLevel));

        // The three failures come at different points: no level at all, an exception when loading
        // starts, and an exception after the scene has been loaded.
        foreach (var failing in new ILevelManager?[] { null, new FailingLevel(atOnce: true), new FailingLevel(atOnce: false) })
        {
            next = () => failing;
            Headless.Events.Clear();
            client.SendFromServer((EnterRoom, client.RoomNamed("nowhere")));

            // The event is raised for the previous level, and for the one that failed.
            Headless.Until(() => Headless.Events.Count(name => name == GameMessage.LevelMsg_ExitSceneComplete) == 2);
            // Nothing of the failed entry may remain, neither the flags nor the level. The
            // ordinary room below then shows that the client can go on.
            Assert.Equal((false, false, null), (GameApp.isSyncLoading, GTovrinProtocolImpl.bInEnterRoom, Game.LevelManager));
            client.AssertResponds();

            next = null;
            client.SendFromServer((EnterRoom, client.RoomNamed("somewhere")));
            client.AwaitRoom("somewhere");
        }
    });

    [Fact]
    public void PlayerLeavingALoadingRoom_CanEnterAnother() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();

        // The player leaves after more and more frames, and so in different phases of the loading.
        for (int frames = 0; frames < 12; frames += 3)
        {
            client.SendFromServerWithoutWaiting((EnterRoom, client.RoomNamed("left")));
            Headless.Until(() => GTovrinProtocolImpl.bInEnterRoom);
            for (int i = 0; i < frames; i++)
                Headless.Frame();
            Game.ExitLevel();
            client.AssertResponds();
            client.SendFromServer((EnterRoom, client.RoomNamed("entered")));
            client.AwaitRoom("entered");
        }
        Assert.Empty(Headless.Errors);
        client.SendFromServerWithoutWaiting((EnterRoom, client.RoomNamed("last")));
        Headless.Until(() => GTovrinProtocolImpl.bInEnterRoom);
        // The core is destroyed in the middle of loading, and this must not cause errors either.
        GCore.Instance!.Object.DestroyNow();
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void DamagedMap_IsReplacedByTheClientsOwn() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The size of the first room's map serves as the expected size of the replacement.
        int size = Game.GameData.CurLevelData.mapInfo!.GetLength(0);
        var damaged = client.RoomNamed("damaged");
        // This text is not a packed map, so it can't be read as one.
        damaged.World = new WorldInfo { Tiles = Google.Protobuf.ByteString.CopyFromUtf8("no map") };
        client.SendFromServer((EnterRoom, damaged));
        client.AwaitRoom("damaged");
        Assert.Equal(size, Game.GameData.CurLevelData.mapInfo!.GetLength(0));
    });

    [Fact]
    public void RoomWithoutLand_CanBeEntered() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var empty = client.RoomNamed("empty");
        // Unlike the damaged map above, this one is properly packed and readable, but it has no
        // tiles. Code that expects at least one tile would fail here.
        empty.World = new WorldInfo { Tiles = Google.Protobuf.ByteString.CopyFrom(Zlib.Pack(MapFiles.Write(new GROUND[0, 0]))) };
        client.SendFromServer((EnterRoom, empty));
        client.AwaitRoom("empty");
    });

    [Fact]
    public void PlayerInAHouse_StaysOnTheFloor() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Preferences.Set("ShowBuildSlotSwitch", 1); // The player has turned on the building grid, but there is none in houses.
        var room = client.RoomNamed("house");
        room.Roomtype = WorldType.WorldHouse;
        client.SendFromServer((EnterRoom, room));
        client.AwaitRoom("house");
        var map = Game.LevelManager!.WorldMap!;
        Assert.False(map.WorldMapManager.worldPainter!.mapBuild!.ShowBuildSlot);

        // The floor is 18 m wide and ends in a corner at the bottom left of the screen.
        Assert.True(WorldMapManager.GroundWalkable(map.GetGroundUnderFeet(new Vector3(9, 0, -6))));
        Assert.Equal(GROUND.IMPASSABLE, map.GetGroundUnderFeet(new Vector3(9.01f, 0, 0)));
        var corner = Camera.Main!.WorldToViewport(new Vector3(-9, 0, -6));
        Assert.InRange(corner.X, 0, 0.2f);
        Assert.InRange(corner.Y, 0, 0.2f);

        Game.ExitLevel();
        Assert.Null(World.Find("interior_floor"));
        // The house hides the grid without changing the player's own setting, which applies again
        // elsewhere.
        Assert.Equal(1, Preferences.GetInt("ShowBuildSlotSwitch"));
    });

    [Fact]
    public void MissingStartMessage_DelaysTheRoomOnlyBriefly() => FreshClient.Run(static () =>
    {
        Func<ILevelManager?>? next = null;
        using var client = new ClientInRoom(new GameApp { NewLevel = kind => next == null ? LevelManager.CreateLevel(kind) : next() });

        // The client waits 5 seconds for the server's message. It has only sent its own when the ground is loaded.
        foreach (var (loadingSeconds, totalSeconds) in new[] { (0, 5), (4, 9) })
        {
            var level = new SlowLevel();
            next = () => level;
            client.SendFromServerWithoutWaiting((EnterRoom, client.RoomNamed($"quiet {loadingSeconds}")));
            Headless.Until(() => GTovrinProtocolImpl.bInEnterRoom);
            // The time is measured from the end of this phase. A SlowLevel starts with its ground
            // still loading, so the loading can't finish before the loop below takes control of
            // it.
            Headless.Until(() => !GTovrinProtocolImpl.bInEnterRoom);
            double start = Clock.GameTime;
            // Holds back the messages of the game connection, so that the server's message doesn't
            // arrive and the client has to run into its time limit.
            using (new MessagePause(GGameTcpConnect.Name))
            {
                while (GameApp.isSyncLoading)
                {
                    // With 0 seconds, this is false from the first pass on. With 4, it turns false
                    // after about 40 frames.
                    level.IsGroundLoading = Clock.GameTime - start < loadingSeconds;
                    Headless.FrameWithServer(0.1);
                }
            }
            // The tolerance allows for frames of 0.1 seconds, at whose ends the client notices
            // that time is up.
            Assert.Equal(totalSeconds, Clock.GameTime - start, 0.3);
        }
    });

    [Fact]
    public void SlowLoading_DoesNotCountAsATimeout() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        // While this is null, the usual level is created, so the player can reach the first room
        // normally. Only the room entered after the assignment loads slowly.
        SlowLevel? level = null;
        var player = new LoginDriver(new GameApp { NewLevel = kind => level ?? LevelManager.CreateLevel(kind) });
        player.Enter();
        level = new SlowLevel();
        player.CallAndAwait("ChangeRoom('harbour')", "entering");
        Headless.Until(() => GameApp.isSyncLoading);
        Headless.Wait(100);
        // The stage is unchanged, so the long loading has not ended the attempt.
        Assert.Equal("entering", player.Stage);
        level.IsGroundLoading = false;
        Headless.Wait(6);
        player.Await("room");
    });

    [Fact]
    public void ExitedLevel_LeavesNothingBehind() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        int objects = 0;
        int listeners = 0;
        for (int round = 0; round < 20; round++)
        {
            client.SendFromServer((EnterRoom, client.RoomNamed($"round {round}")));
            client.AwaitRoom($"round {round}");
            Game.ExitLevel();
            Headless.Frame();
            Assert.Empty(GameApp.Instance.UnitManager.UnitLst);
            // The counts are taken after the second round, so objects and listeners that are
            // created only once and then kept don't matter. The 18 rounds that follow must not add
            // any.
            if (round == 1)
                (objects, listeners) = (World.Objects.Count, Listeners());
        }
        Assert.Equal((objects, listeners), (World.Objects.Count, Listeners()));
        Assert.Empty(Headless.Errors);

        // Adds up the listeners of the events named in GameMessage. Distinct keeps a name shared
        // by two fields from being counted twice.
        static int Listeners() => typeof(GameMessage).GetFields().Select(field => (string)field.GetValue(null)!).Distinct()
            .Sum(name => ((EventListener)Game.GetEventListener(name)).Count);
    });

    [Fact]
    public void Objects_AppearAndDisappearAsTheViewMoves() => FreshClient.Run(static () =>
    {
        const uint First = 300_000;
        using var client = new ClientInRoom();
        var level = (LevelManager)Game.LevelManager!;
        var player = GameApp.Instance.UnitManager.Self!.Skin!;
        var start = Middle();
        WorldMapManager.ReadLocalPrefabData("");
        // Places 40 objects in a row, one tile apart. Object i is i tiles from the first middle,
        // and so |i - moved| tiles from the current one.
        for (uint i = 0; i < 40; i++)
            level.staticPrefabMap[start + new Vector2(i, 0)] = [new Common_Creature { UserObjId = First + i, Prefab = "flint" }];
        var created = new List<uint>();
        Game.AddEventListener(GameMessage.UnitBaseCreated, e => created.Add((uint)e.Data!));

        // Objects within 10 tiles of the middle of the screen exist, and those beyond 15 tiles don't.
        float moved = 0;
        while (moved < 20)
        {
            player.Position += new Vector3(WorldMapGenerator.mapScale, 0, 0);
            // Gives the view time to follow the player and the objects time to appear or disappear
            // before they are checked.
            for (int i = 0; i < 8; i++)
                Headless.FrameWithServer(0.1);
            moved = Middle().X - start.X;
            for (uint i = 0; i < 40; i++)
            {
                bool exists = GameApp.Instance.UnitManager.GetUnitByObjId(First + i) != null;
                float distance = Math.Abs(i - moved);
                // Between 10 and 15 tiles, both states are allowed. After 20 tiles, for example,
                // objects 11 to 29 must exist and objects 0 to 4 must not.
                Assert.True(exists ? distance <= 15 : distance >= 10, $"{i} seen from {moved}: {exists}");
            }
        }
        // No object is created twice. One that was removed and created again while the view moved
        // on would show up here.
        Assert.Equal(created.Distinct(), created);
        // Objects closer than 10 tiles have been created. After 20 tiles, these are the 30 objects
        // from 0 to 29; object 30 is exactly 10 tiles away and not yet among them.
        Assert.Equal(moved + 10, created.Count);

        // Finds the tile in the middle of the screen. The distances depend on the view and not on
        // the player's position, which was changed directly.
        Vector2 Middle()
        {
            var center = WorldMapManager.ScreenToWorldPos(new Vector2(Screen.Width / 2, Screen.Height / 2));
            var tile = level.WorldMap!.WorldMapManager.worldGen!.WorldToTile(center);
            return new Vector2(tile.x, tile.y);
        }
    });

    /// <summary>In the tutorial, stories start when the player is alive again and after quest 49; in a house, after quest 14.</summary>
    [Fact]
    public void TutorialWorlds_TellStories() => FreshClient.Run(static () =>
    {
        const int AfterDeath = 1;
        const int AfterQuest49 = 4901;
        const int AfterQuest14 = 1401;
        var stories = new Stories();
        var tasks = new Tasks();
        using var client = new ClientInRoom(new GameApp { TaskManager = tasks, StoryManager = stories });
        Enter(WorldType.WorldTest);
        // The first true tells nothing, because the player has not died before. Only the true that
        // follows false counts as a return to life.
        foreach (bool isAlive in new[] { true, false, true })
            Raise(GameMessage.LevelMsg_ON_PLAYER_DIE_REBORN, isAlive);
        Raise(GameMessage.TaskWnd_OnTaskRefreshed);
        // Both quests are completed at once, but the tutorial tells only the story of quest 49.
        // That of quest 14 has to wait for the house, where the same list is used.
        tasks.Completed = [14, 49];
        Raise(GameMessage.TaskWnd_OnTaskRefreshed);
        Assert.Equal([AfterDeath, AfterQuest49], stories.Told);
        Enter(WorldType.WorldHouse);
        Raise(GameMessage.TaskWnd_OnTaskRefreshed);
        Assert.Equal([AfterDeath, AfterQuest49, AfterQuest14], stories.Told);
        Game.ExitLevel();
        // After the exit, no level may react to the event any more, so the number of stories stays
        // at 3.
        Raise(GameMessage.TaskWnd_OnTaskRefreshed);
        Assert.Equal(3, stories.Told.Count);

        void Enter(WorldType world)
        {
            var room = client.RoomNamed($"{world}");
            room.Roomtype = world;
            client.SendFromServer((EnterRoom, room));
            client.AwaitRoom($"{world}");
        }

        static void Raise(string name, object? data = null) => Game.DispatchEvent(name, data);
    });

    /// <summary>
    /// Lets a test decide which quests are completed, without any messages from the server.
    /// </summary>
    sealed class Tasks : TaskManager
    {
        public int[] Completed { get; set; } = [];

        public override bool IsTaskCompleted(int taskId) => Completed.Contains(taskId);
    }

    sealed class Stories : StoryManager
    {
        public List<int> Told { get; } = [];

        /// <summary>
        /// Only notes the story's number and starts nothing, so callback is never called.
        /// </summary>
        public override EventNodeBase? PushStoryEvent(int id, Action? callback = null)
        {
            Told.Add(id);
            return null;
        }
    }

    /// <summary>
    /// Fails at one of two points. With atOnce, OnLoadSceneAsync throws as soon as it is called,
    /// because it contains no yield and so is an ordinary method. Otherwise the scene loads as
    /// usual, and the end of the loading fails.
    /// </summary>
    sealed class FailingLevel(bool atOnce) : LevelManager(new DefaultWorldMap())
    {
        public override IEnumerator OnLoadSceneAsync() =>
            atOnce ? throw new InvalidDataException("a bad scene") : base.OnLoadSceneAsync();

        /// <summary>
        /// This is an iterator, so the exception comes only when the caller continues after the
        /// first step, and not with the call itself.
        /// </summary>
        public override IEnumerator OnLoadSceneComplete()
        {
            yield return null;
            throw new InvalidDataException("a bad end");
        }
    }

    /// <summary>
    /// Naming ILevelManager again makes calls through the interface reach the property below, which
    /// hides the one of LevelManager. Without it, they would still get the inherited value, and a
    /// test could not prolong the loading.
    /// </summary>
    sealed class SlowLevel() : LevelManager(new SandBoxWorldMap()), ILevelManager
    {
        public new bool IsGroundLoading { get; set; } = true;
    }
}
