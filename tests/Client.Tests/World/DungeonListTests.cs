/*
 * Checks when dungeons are locked, how the client lists them, and where players stand after they
 * leave the valley and come back. The first two tests build dungeon rows or read the client's game
 * data. The first also feeds the client server messages, because a lock depends on the player's
 * level and passed dungeons. The third test drives a server realm through a test player, and the
 * last one plays the whole way from the entrance into the dungeon and back.
 */
using System.Numerics;
using Google.Protobuf;
using PallixResource;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class DungeonListTests
{
    static DugeonInfoData Dungeons => GameApp.Instance.GameData.DugeonInfo;

    [Fact]
    public void Dungeon_IsLockedUntilItsConditionsAreMet() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The message bears the own player's object ID, so the level of 5 is stored for them, and
        // the required levels below are compared with it.
        var levelFive = new Server_Prop { ObjId = GameApp.Instance.UnitManager.UserObjId };
        levelFive.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropNewLevel, Value = 5 });
        client.SendFromServer((ServerMessageID.ServerPropChange, new Server_Prop_Change { Prop = levelFive }));

        // A dungeon without conditions stays locked.
        Assert.True(IsLocked(new Restranscript()));
        // The required level is inclusive: level 5 opens a row that needs 5, while a row that
        // needs 6 stays locked.
        Assert.False(IsLocked(new Restranscript { NeedLevel = 5 }));
        Assert.True(IsLocked(new Restranscript { NeedLevel = 6 }));
        Assert.True(IsLocked(new Restranscript { NeedMission = 2001 }));

        // The same row is checked before and after the message, so only the passed instance 1 can
        // have opened it.
        Assert.True(IsLocked(new Restranscript { NeedCompletedDungeonID = 1 }));
        var message = new Server_Instance_Team_Instance_Info_Ntf { InstanceInfo = { new InstanceInfo { InstanceId = 1, IsPass = true } } };
        client.SendFromServer((ServerMessageID.ServerInstanceTeamInstanceInfoNtf, message));
        Assert.False(IsLocked(new Restranscript { NeedCompletedDungeonID = 1 }));

        // The opening hours are in local time.
        var now = Engine.Clock.Now;
        // Open turns the final midnight into 23:59, so the current time lies within the hours. It
        // also sets a needed level of 1, which the player has, because a row without conditions
        // would be locked at any hour.
        Assert.False(IsLocked(Open(now.Date, now.Date.AddHours(24))));
        Assert.True(IsLocked(Open(now.AddDays(1), now.AddDays(2))));
        Assert.True(IsLocked(Open(now.AddDays(-2), now.AddDays(-1))));

        static bool IsLocked(Restranscript row) => new DugeonInfo(row).IsLocked;

        // The dungeon is open between these times on each day, so it can't close at 0:00.
        static Restranscript Open(DateTime from, DateTime to) => new()
        {
            NeedLevel = 1, EventStart = $"{from:yyyy/M/d/H/m}", EventFinish = $"{to:yyyy/M/d/H/m}".Replace("/0/0", "/23/59"),
        };
    });

    [Fact]
    public void DungeonList_ShowsTheRequiredLevels() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Assert.Equal([1, 2, 3, 4], Assert.Single(Dungeons.DugeonTypesLst).DugeonsLst.Select(static dungeon => dungeon.StaticData.ID));
        // Indices count from 0, so element 1 is the dungeon with ID 2.
        var frozen = Dungeons.GetDugeonInfo(typeIndex: 0, elementIndex: 1)!;
        Assert.Equal([(1, 0), (2, 10), (3, 14)], frozen.LevelInfoes.Select(static level => (level.Level, level.UnlockLevel)));
        var singlePlayer = new DugeonInfo(new Restranscript { EnterMinxNum = 1, EnterMaxNum = 1 });
        Assert.Equal((false, true), (singlePlayer.IsMultiMode, frozen.IsMultiMode));
        // The row holds only an ID, which is enough to find the dungeon: ID 3 is the third element
        // of type 0, hence [0, 2].
        Assert.Equal([0, 2], Dungeons.GetDungeonIndex(new Restranscript { ID = 3 }));
        Assert.Null(Dungeons.GetDugeonInfo(typeIndex: 0, elementIndex: 99));

        // By default, a dungeon has a single difficulty for all players.
        Assert.Equal((1, 1), new DugeonInfo(new Restranscript()).LevelInfoes.Select(static level => (level.Level, level.UnlockLevel)).Single());

        // HandleShowList goes by this flag, so it must be set before the call. The other three
        // dungeons stay out of the list.
        frozen.IsVisible = true;
        Dungeons.HandleShowList();
        Assert.Equal([frozen], Assert.Single(Dungeons.DugeonShowTypesLst).DugeonsShowLst);
    });

    [Fact]
    public void PlayerComingBackToTheValley_ContinuesWhereTheyLeft() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow" }"""),
            TestRealm.Bob, ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""));
        var ann = world.Realm.Players.Find(7001)!;
        using var player = new PlayerWithBags(world.Realm, ann);
        foreach (var (id, destination) in new (ClientMessageID, IMessage)[]
        {
            (ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldHome }),
            (ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer }),
            (ClientMessageID.ClientJoinFriendHome, new Client_Join_Friend_Home { Roomid = 7002 }),
        })
        {
            // Positions in messages and saved roles are in hundredths of a unit, so this is (9,
            // 3.5). It is sent before each departure, as the place to come back to.
            player.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 900, Z = 350, IsIdle = true });
            player.Request(id, destination, ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
            // If a journey were refused, Ann would still stand at the expected place, and the
            // check after the return would prove nothing.
            Assert.NotEqual(Realm.FirstRoom, ann.Room);
            player.Reconnect();
            // The request names only the room, so the position must come from what the server
            // remembers.
            player.Request(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = Realm.FirstRoom },
                ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
            Assert.Equal((Realm.FirstRoom, 900, 350), (ann.Room, ann.X, ann.Z));
            player.Reconnect();
        }

        // Players who quit during a visit continue in the valley, too.
        player.Dispose();
        (ann.Room, ann.X, ann.Z) = (Realm.HomeOf(7002), 100, 100);
        // Ann was put into Bob's home by hand, at (100, 100). The expected result differs from
        // that, so it can only be the place remembered from the valley.
        world.Realm.EndVisit(ann);
        Assert.Equal((Realm.FirstRoom, 900, 350), (ann.Room, ann.X, ann.Z));
    });

    [Fact]
    public void PlayerLeavingTheDungeon_ReturnsToItsEntrance() => FreshClient.Run(static () =>
    {
        var besideTheEntrance = new Vector2(-3, 399);
        using var valley = new PopulatedValley(besideTheEntrance);
        valley.Player.Enter();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        // EntityAt gives 0 until the steps have reached the client, and the action needs their ID.
        Headless.Until(() => valley.EntityAt("steps-ice", -1, 402) != 0);
        DInteractionUtil.SendNetMsg(new NetActionCmdInfo(TargetUnit: valley.EntityAt("steps-ice", -1, 402), Action: Com_Actions.Switchworld));
        // Lua integers arrive as boxed longs, so the expected value must be a long, too.
        Assert.Equal(2L, LuaInstance.luaEnv.Run("return uiMgr.open.DungeonWnd.dungeon.id")[0]);

        valley.Player.Call("EnterDungeon(2, 1)");
        Headless.Until(static () => DungeonDriver.CurrentRoom != null);
        valley.Player.Await("room");
        valley.Player.Call("ChangeRoom('meadow')");
        // The room can be gone before the new position is known. Waiting for both avoids a
        // comparison with the zero vector.
        Headless.Until(static () => DungeonDriver.CurrentRoom == null && DungeonDriver.PlayerPosition != default);
        Assert.Equal(besideTheEntrance, new Vector2(DungeonDriver.PlayerPosition.X, DungeonDriver.PlayerPosition.Z));
    });
}
