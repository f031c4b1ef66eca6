/*
 * Drives a headless game client through hand-built server messages and checks what it does in
 * response: room state, door requests, raised events, effects, sounds and camera. Tests run inside
 * FreshClient.Run and begin with Enter, which loads a map. A message from FirstRoom, SecondRoom or
 * BossRoom must then describe a dungeon room before Room is used. Doors changes the current room,
 * and RoomChange followed by a room message moves on to another. Game time advances through Pass
 * and Headless.Until, and results are read from the client's singletons or from the messages that
 * ClientInRoom recorded.
 */
using System.IO.Compression;
using System.Numerics;
using Engine.Audio;
using Engine.Scenes;
using Google.Protobuf;
using RogueLike;
using Tovrin;

namespace Game.Tests;

/// <summary>Tests the client's side of the dungeon, with messages as a server sends them.</summary>
public sealed class DungeonRoomTests
{
    /// <summary>
    /// A power of two, so adding it up in Pass is exact: one second is 32 frames, without rounding
    /// drift.
    /// </summary>
    const float FrameTime = 1 / 32f;

    // The names of the scene objects for effects. They are the ids of the effects' templates.
    const string ClosedDoor = "1082";
    const string OpeningDoor = "1083";
    const string OpenDoor = "1106";
    /// <summary>
    /// No test expects this effect. VisibleEffects looks for it so that it would show up as a
    /// surplus entry.
    /// </summary>
    const string OpenBossDoor = "1103";
    const string BossRoomEffect = "1091";

    // The objectives of rooms, as ids of the config table.
    const uint Fight = 1;
    const uint Boss = 2;
    const uint Passage = 3;
    const uint Shop = 4;
    const uint Treasure = 5;
    const uint Trap = 6;

    const uint Door = (uint)DoorTypeE.Default;

    static GameApp Game => GameApp.Instance;

    /// <summary>
    /// Looked up again on each use, so it follows the client to a new map. The cast fails in the
    /// camp, whose map is of another type.
    /// </summary>
    static RogueLikeWorldMap Map => (RogueLikeWorldMap)Game.LevelManager!.WorldMap!;

    static RogueLikeRoom Room => Map.CurRoom;

    /// <summary>
    /// Puts the player somewhere without walking. The game reacts to the new place in later frames,
    /// so a Pass or Headless.Until has to follow.
    /// </summary>
    static Vector3 PlayerPosition
    {
        set => Game.UnitManager.Self!.Skin!.Position = value;
    }

    [Fact]
    public void OpenDoor_LeadsToTheNextRoom() => FreshClient.Run(static () =>
    {
        const uint stranger = 7777;
        const uint up = (uint)DirTypeE.up;
        using var client = Enter(WorldType.WorldRoguelikeServer);
        var level = Game.LevelManager;
        client.SendFromServer(FirstRoom(), Doors(up: true));
        // Longer than the second after an arrival in which doors ignore the player.
        Pass(1.5f);
        // Kept for the return to this room: the room messages here carry no style, so the client
        // itself has to remember it.
        int style = Room.CurData.roomStyle;
        Assert.Equal(1, CountEvents(GameMessage.Roguelike_Full_Tips));
        PlayerPosition = Room.doorDict[DirTypeE.up].CenterPos;
        // A door waits before it reacts: there is no request after 0.3 seconds, and exactly one
        // after another 0.5.
        Pass(0.3f);
        Assert.Empty(RequestedDoors(client));
        Pass(0.5f);
        Assert.Equal([up], RequestedDoors(client));

        // Entities that arrive together with the new room belong to it.
        int ready = CountReadyMessages(client);
        // This entity arrives before the room change and must vanish with the old room, while the
        // one sent after the change must survive.
        client.SendFromServer(client.Appearing(stranger));
        client.SendFromServer(RoomChange(client), SecondRoom(), client.Appearing(stranger + 1));
        Headless.Until(() => Room.RoomId == 2 && Game.UnitManager.GetUnitByObjId(stranger + 1) != null);
        // RoomChange sets Issame, which makes the client keep its level manager instead of
        // building a new one.
        Assert.Same(level, Game.LevelManager);
        Assert.True(Map.Active);
        Assert.Equal(1, Map.RoomList[2].Posy);
        Assert.Null(Game.UnitManager.GetUnitByObjId(stranger));
        Headless.Until(() => CountReadyMessages(client) == ready + 1);

        // Back in the first room, the player stands in the open door, which doesn't react at once.
        client.SendFromServer(RoomChange(client), FirstRoom());
        Headless.Until(() => Room.RoomId == 1);
        PlayerPosition = Room.doorDict[DirTypeE.up].CenterPos;
        Pass(2.5f);
        // No Doors message came with the return, so the open door is the client's own memory of
        // the room. The tip count is 2, one for each room's first visit; coming back adds none.
        Assert.Equal((style, true, 2), (Room.CurData.roomStyle, Room.doorDict[DirTypeE.up].IsOpen, CountEvents(GameMessage.Roguelike_Full_Tips)));
        Assert.Equal([up], RequestedDoors(client));
        // Leaving the door makes it react again, so the next stay brings the second request.
        PlayerPosition = Map.RoomOffset;
        Pass(0.2f);
        var door = Room.doorDict[DirTypeE.up].CenterPos;
        PlayerPosition = door;
        Pass(1);
        Assert.Equal([up, up], RequestedDoors(client));
        // The middle of an open door can be walked on, but one unit further along Z cannot.
        Assert.Equal((true, false), (Room.IsPassable(door), Room.IsPassable(door + Vector3.UnitZ)));

        // A damaged map and an empty room are ignored.
        var damagedChange = RoomChange(client);
        ((Server_Enter_Room_Rsp)damagedChange.Item2).World.Tiles = ByteString.CopyFromUtf8("torn");
        // The tiles are not valid compressed data, and the second message has no Room. SecondRoom
        // must still take effect after both, and the intact change that follows must leave the map
        // active.
        client.SendFromServer(damagedChange, (ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID()), SecondRoom());
        Headless.Until(() => Room.RoomId == 2);
        client.SendFromServer(RoomChange(client), FirstRoom());
        Headless.Until(() => Room.RoomId == 1 && Map.Active);
    });

    [Fact]
    public void DefeatedEnemies_AreCounted() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldRoguelikeServer);
        client.SendFromServer(FirstRoom());
        var counts = new List<(int, int)>();

        // At the end, two more enemies appear.
        foreach (uint enemiesLeft in (uint[])[5, 3, 1, 3])
        {
            // The server sends just the number of enemies left, so the client derives the rest.
            // The first 5 sets the total; 3 and 1 left mean 2 and 4 defeated. When the number
            // rises to 3, the 4 defeated still count and the total becomes 4 + 3 = 7.
            client.SendFromServer(Doors(enemiesLeft: enemiesLeft));
            counts.Add((Room.AimNow, Room.AimTotal));
        }
        Assert.Equal([(0, 5), (2, 5), (4, 5), (4, 7)], counts);
        // The finished state is sent twice, but the event for clearing the level may be raised
        // just once.
        client.SendFromServer(BossRoom(), Doors(isDone: true), Doors(isDone: true));
        Assert.Equal(1, CountEvents(GameMessage.Roguelike_OnLevelClear));
    });

    [Fact]
    public void DoorsAndRooms_HaveTheirEffects() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldRoguelikeServer);
        client.SendFromServer(FirstRoom());
        Assert.Equal([ClosedDoor], VisibleEffects());
        SetDoor(isOpen: true);
        Assert.Equal([OpeningDoor], VisibleEffects());
        Pass(1.2f);
        Assert.Equal([OpenDoor], VisibleEffects());
        // The door ends up closed. The opening in between must not bring up the open effect later,
        // so the check waits as long as an opening needs to finish.
        SetDoor(isOpen: false);
        SetDoor(isOpen: true);
        SetDoor(isOpen: false);
        Pass(1.2f);
        Assert.Equal([ClosedDoor], VisibleEffects());
        var weather = WeatherManager.Instance.WeatherObj!;
        // Gives the boss room's cube a recognisable value, so that the checks below can tell
        // whether the weather uses it.
        weather.roguelike_boss1_cube = weather.identity_cube;
        client.SendFromServer(BossRoom());
        Assert.Equal([ClosedDoor, BossRoomEffect], VisibleEffects().Order());
        Assert.Same(weather.identity_cube, weather.GetWeatherCube());

        // The boss effect disappears with the room.
        client.SendFromServer(RoomChange(client), SecondRoom());
        Headless.Until(() => Room.RoomId == 2);
        Assert.Equal([ClosedDoor], VisibleEffects());
        Assert.NotSame(weather.identity_cube, weather.GetWeatherCube());
        Assert.Empty(Headless.Errors);

        void SetDoor(bool isOpen) => client.SendFromServer(Doors(up: isOpen));

        // Keeps duplicates, so an effect shown twice fails a comparison too. The order is that of
        // the scene's objects, which is why the check with two effects sorts them.
        static string[] VisibleEffects() =>
            [.. World.Objects.Where(sceneObject => sceneObject is { ActiveInScene: true, Name: ClosedDoor or OpeningDoor or BossRoomEffect or OpenBossDoor or OpenDoor }).Select(sceneObject => sceneObject.Name)];
    });

    [Fact]
    public void RoomMusic_FitsTheObjective() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldRoguelikeServer);

        // Finished fight and boss rooms fall back to the general music, while a finished shop
        // keeps its own. A finished treasure room plays the fight music.
        foreach (var (aim, isDone, music) in new[]
        {
            (Fight, false, SoundEvent.BGMRoguelikeFight), (Fight, true, SoundEvent.BGMRoguelike),
            (Boss, false, SoundEvent.BGMRoguelikeBoss), (Boss, true, SoundEvent.BGMRoguelike),
            (Passage, false, SoundEvent.BGMRoguelike), (Shop, true, SoundEvent.BGMRoguelikeShop),
            (Treasure, true, SoundEvent.BGMRoguelikeFight), (Trap, false, SoundEvent.BGMRoguelikeTrap),
        })
        {
            // The message is an object, so changing it through the tuple changes what is sent. The
            // same room id comes back with another objective, and the music has to follow without
            // a room change.
            var room = FirstRoom();
            (((Server_Roguelike_AimID)room.Item2).Room.Aimid, ((Server_Roguelike_AimID)room.Item2).Room.Roomfinish) = (aim, isDone);
            client.SendFromServer(room);
            var playing = SoundManager.Instance.GetEventInstanceDic(SoundManager.Instance.m_StageCamera)!;
            Assert.Contains(playing[music], sound => sound.State() is PlaybackState.Playing or PlaybackState.Starting);
        }
    });

    [Fact]
    public void DoorsThatOpenShortlyAfterEachOther_AreAllHeard() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldRoguelikeServer);
        client.SendFromServer(FirstRoom(), Doors(up: true));
        Assert.True(IsHeard());
        // Waits for the first sound to end. Otherwise it could still be playing after the second
        // opening and satisfy the last check by itself.
        while (IsHeard())
        {
            Pass(FrameTime);
            Speakers.Update();
        }
        client.SendFromServer(Doors());
        client.SendFromServer(Doors(up: true));
        Assert.True(IsHeard());

        static bool IsHeard() => SoundManager.Instance.BPlaying(SoundManager.Instance.m_StageCamera, SoundEvent.RoguelikeOpenDoor);
    });

    [Fact]
    public void Camera_StopsAtTheWalls() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldRoguelikeServer);
        var large = FirstRoom();
        ((Server_Roguelike_AimID)large.Item2).Room.Mapid = 5; // 28 × 24, with its centre at (2, 0)
        client.SendFromServer(large);
        Assert.Equal((28, 24, new Vector3(2, 0, 0)), (Room.Width, Room.Height, Map.RoomOffset));
        // The walls are at X -12 and 16 and at Z -12 and 12, so both corners lie one unit inside
        // them. The expected pairs are the camera's X and Z. Its X stays 6.1175 to either side of
        // the centre, 2, instead of following the player to -11 or 15.
        foreach (var (corner, expected) in new[]
        {
            (new Vector3(-11, 0, -11), new Vector2(-4.1175f, -25.2375f)), (new Vector3(15, 0, 11), new Vector2(8.1175f, -9.7957f)),
        })
        {
            // The camera may still be moving to the player.
            Headless.Until(() =>
            {
                PlayerPosition = corner;
                Pass(FrameTime);
                var camera = Game.LevelManager!.CameraCtrl!.Camera!.Transform.Position;
                return Vector2.Distance(new Vector2(camera.X, camera.Z), expected) < 0.01f;
            });
        }
    });

    [Fact]
    public void Worm_TakesTheMailbox() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldRoguelikeServer);
        client.SendFromServer(FirstRoom(), Doors(up: true));
        // In the first round the worm leaves by itself; in the second the player's move into the
        // door removes it early. Both rounds use the same object id, which works because the
        // mailbox is gone at the end of a round.
        foreach (bool playerLeaves in (bool[])[false, true])
        {
            client.SendFromServer((ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
            {
                X = 200, Z = 400, Creature = new Common_Creature
                {
                    UserObjId = 900_001, Prefab = "bitten_mailbox", Build = "bitten_mailbox", Bank = "bitten_mailbox", Animname = "idle",
                    Prop = new Server_Prop { ObjId = 900_001, PropertyInt = { Value(ValueType.PropPosX, 200), Value(ValueType.PropPosZ, 400) } },
                },
            }));
            const int Rejected = 1;
            // A result other than 0 must not bring the worm. The message after it leaves Ret at
            // its default, 0, which means success.
            client.SendFromServer((ServerMessageID.ServerRoguelikeMail, new Server_Roguelike_Mail { Ret = Rejected }));
            Assert.Null(Find("worm_delivery"));
            client.SendFromServer((ServerMessageID.ServerRoguelikeMail, new Server_Roguelike_Mail()));
            // Message positions are in hundredths: the mailbox at 200, 400 stands at X 2, Z 4, and
            // the worm appears one unit beside it.
            Assert.Equal(new Vector3(1, 0, 4), Find("worm_delivery")!.Skin!.Position);
            if (playerLeaves)
            {
                PlayerPosition = Map.RoomOffset;
                Pass(1.2f);
                PlayerPosition = Room.doorDict[DirTypeE.up].CenterPos;
                Pass(0.1f);
                Assert.Null(Find("worm_delivery"));
            }
            Headless.Until(() =>
            {
                Pass(FrameTime);
                return Find("worm_delivery") == null;
            });
            Assert.Null(Find("bitten_mailbox"));
        }

        static UnitBase? Find(string prefab) => Game.UnitManager.GetUnitByObjName(prefab);
    });

    [Fact]
    public void CampDoor_OffersTheNextFloorUntilThePortalAppears() => FreshClient.Run(static () =>
    {
        using var client = Enter(WorldType.WorldCamp);
        Assert.Single(client.SentMessages.Requests(ClientMessageID.ClientRoguelikeInfoReq, Client_Roguelike_Info_Req.Parser));
        // The count is a running total. Two walks to the door give two offers; once the portal is
        // there, two more walks must leave it at 2.
        WalkToTheDoor(totalOffers: 2);
        client.SendFromServer((ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature { UserObjId = 900_002, Prefab = "portal03", Build = "portal03", Bank = "portal03", Animname = "idle_loop" },
        }));
        WalkToTheDoor(totalOffers: 2);

        static void WalkToTheDoor(int totalOffers)
        {
            for (int time = 0; time < 2; time++)
            {
                // Steps away from the door first, so that the move to Z 12 is a new arrival each
                // time.
                PlayerPosition = new Vector3(2, 0, 2);
                Pass(0.1f);
                PlayerPosition = new Vector3(2, 0, 12);
                Pass(0.2f);
            }
            Assert.Equal(totalOffers, CountEvents(GameMessage.Roguelike_GoNextLevel));
        }
    });

    /// <summary>
    /// Loads the map but describes no dungeon room, so callers send a room message next. The caller
    /// disposes of the client.
    /// </summary>
    static ClientInRoom Enter(WorldType kind)
    {
        var client = new ClientInRoom();
        client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, DescribeRoom(client, kind, "cellar")));
        client.AwaitRoom("cellar");
        return client;
    }

    static Server_Enter_Room_Rsp DescribeRoom(ClientInRoom client, WorldType kind, string name)
    {
        const int size = 24;
        var tiles = new GROUND[size, size];
        // One index covers both dimensions: 25, for example, is row 1, column 1.
        for (int i = 0; i < tiles.Length; i++)
            tiles[i / size, i % size] = GROUND.GROUND_ENTRANCE01;
        using var packed = new MemoryStream();
        // The inner block closes the compressor before the bytes are read, because it writes its
        // last data on closing. ToArray still works on the memory stream that is closed with it.
        using (var packing = new ZLibStream(packed, CompressionLevel.Fastest))
            packing.Write(MapFiles.Write(tiles));
        var room = client.RoomNamed(name);
        (room.Roomtype, room.Mapid, room.World) = (kind, 0, new WorldInfo { Tiles = ByteString.CopyFrom(packed.ToArray()) });
        return room;
    }

    /// <summary>
    /// Builds a new message on each call, so a test can damage one without affecting others. A room
    /// message should follow to say which room was entered.
    /// </summary>
    static (ServerMessageID, IMessage) RoomChange(ClientInRoom client)
    {
        var room = DescribeRoom(client, WorldType.WorldRoguelikeServer, "next");
        room.Issame = true;
        return (ServerMessageID.ServerEnterRoomRsp, room);
    }

    static (ServerMessageID, IMessage) FirstRoom() =>
        RoomMessage(new rogueLike_room { Aimid = Fight, Mapid = 1, Doorup = Door, Roomid = 1 });

    /// <summary>
    /// Lies above the first room, at Posy 1 instead of the default 0, and its door down is the
    /// counterpart of the first room's door up.
    /// </summary>
    static (ServerMessageID, IMessage) SecondRoom() =>
        RoomMessage(new rogueLike_room { Aimid = Boss, Mapid = 1, Doordown = Door, Roomid = 2, Posy = 1 });

    static (ServerMessageID, IMessage) BossRoom() =>
        RoomMessage(new rogueLike_room { Aimid = Boss, Mapid = 5, Doordown = Door, Roomid = 3, Posy = 2, Roomtype = (uint)RoomTypeE.Boss });

    /// <summary>
    /// Room and Path share one object, so a test that changes the room's objective or map changes
    /// the path's entry as well.
    /// </summary>
    static (ServerMessageID, IMessage) RoomMessage(rogueLike_room room) =>
        (ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID { Room = room, Path = { room }, Envlist = { 1 } });

    /// <summary>
    /// Describes the whole state and names no room, so it applies to the current one. An omitted
    /// argument is not "unchanged": Doors() closes the upper door and marks the room unfinished.
    /// </summary>
    static (ServerMessageID, IMessage) Doors(bool up = false, bool isDone = false, uint enemiesLeft = 0) => (
        ServerMessageID.ServerRoguelikeAimIdDoorStatus,
        new Server_Roguelike_AimID_Door_Status { Doorup = up, Roomfinish = isDone, NeedKill = enemiesLeft });

    static Property_Info_int Value(ValueType type, int value) => new() { Type = type, Value = value };

    /// <summary>
    /// Returns the requests since the client was created, oldest first, so expectations grow from
    /// one check to the next.
    /// </summary>
    static uint[] RequestedDoors(ClientInRoom client)
    {
        // The server handles messages in order, so it has all earlier requests when this one has arrived.
        int known = Probes();
        GNetUtil.SendNetMessage(new Client_Time_Delay(), GGameTcpConnect.Name);
        Headless.Until(() => Probes() > known);
        return [.. client.SentMessages.Requests(ClientMessageID.ClientRoguelikeEnterDoor, Client_Roguelike_EnterDoor.Parser)
            .Select(request => request.Door)];

        int Probes() => client.SentMessages.Requests(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser).Length;
    }

    static int CountReadyMessages(ClientInRoom client) => client.SentMessages.Requests(ClientMessageID.ClientReadyNtf, Client_Ready_Ntf.Parser).Length;

    static int CountEvents(string name) => Headless.Events.Count(raised => raised == name);

    /// <summary>
    /// Rounds up to whole frames: 0.3 seconds become 10 frames, or 0.3125 seconds.
    /// </summary>
    static void Pass(float seconds)
    {
        for (float time = 0; time < seconds; time += FrameTime)
            Headless.FrameWithServer(FrameTime);
    }
}
