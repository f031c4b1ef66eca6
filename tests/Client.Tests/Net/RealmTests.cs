/*
 * Tests how servers start from stored JSON records and treat the characters in them. The tests run
 * inside FreshClient.Run, and most build a TestRealm from pairs of record name and JSON, connect a
 * RemotePlayer and let a ReceivedMessages collect the answers. Server work goes on while the test
 * waits, so a result is awaited with Headless.Until or Await before it is checked. Time passes
 * when a test advances Headless.Time or runs frames. Positions in records and messages are whole
 * hundredths of a unit, so 300 is 3 units.
 */
using System.Net.NetworkInformation;
using System.Numerics;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Rooms and characters that start from given records.</summary>
public sealed class RealmTests
{
    /// <summary>After a crash, the latest time may only be in the record of a home. The clock in the valley must show the same.</summary>
    [Fact]
    public void TimeThatPassedInAHome_CountsForTheWholeWorld() => FreshClient.Run(static () =>
    {
        // The name of the second record is an escaped "home 7001": %20 is the space, and the
        // digits after it are Ann's role id. Its 900 days exceed the 100 of the meadow, so the
        // clock must start at 900, not at the value of the public room.
        using var world = new TestRealm(
            TestRealm.Ann, ("rooms/meadow", """{ "days": 100 }"""), ("rooms/home%207001", """{ "days": 900 }"""));
        Assert.Equal(900, world.Realm.Clock.Now);
    });

    /// <summary>
    /// Nobody enters the home here. Looking it up is enough to have a server, and seven minutes
    /// without visitors are enough to stop it.
    /// </summary>
    [Fact]
    public void EmptyHome_ShutsDownUntilItIsNeeded() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        string home = Realm.HomeOf(world.Create("Ann").Card.RoleId);
        // This lookup must come before the time jump, because it provides the server whose port
        // has to close.
        var first = world.Realm.Find(home)!;
        Headless.Time.Advance(TimeSpan.FromMinutes(7).TotalSeconds);
        Headless.Until(() => !Listens(first));
        // The home is looked up again instead of reusing the first result, since the lookup is
        // what must bring a listening server back, possibly on another port.
        Assert.True(Listens(world.Realm.Find(home)!));

        // Asks the operating system which TCP ports are open, so the result depends on the real
        // socket and not on what the server reports about itself.
        static bool Listens(GameServer server) =>
            IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Any(endpoint => endpoint.Port == server.Port);
    });

    [Fact]
    public void UnknownNamesInRecords_AreIgnored() => FreshClient.Run(static () =>
    {
        // Useless entries stand next to useful ones, so that the test notices if loading stops at
        // the first of them. The character is in a room that doesn't exist, the mill precedes a
        // chest, and team b has a member, 7002, for whom there is no record.
        using var world = new TestRealm(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "the old mill",
                    "belongings": { "bag": [{ "kind": "millstone", "place": 1, "count": 2 }] },
                    "errands": { "open": { "99999": { "millstone": 1 } } }
                }
                """),
            ("rooms/meadow", """{ "structures": [{ "kind": "mill", "x": 0, "z": 0 }, { "kind": "chest", "x": 0, "z": 0 }] }"""),
            ("teams/all", """[{ "id": "a", "members": [] }, { "id": "b", "members": [7001, 7002] }]"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "level": 99, "members": { "7001": {} } }"""));
        var ann = world.Realm.Players.Find(7001)!;
        var messages = new ReceivedMessages();
        using var lobby = RemotePlayer.EnterLobby(world.Realm, ann, messages);
        lobby.Send(ClientMessageID.ClientEnterGame, new Client_EnterGame { RoleId = 7001 });
        // No server belongs to "the old mill", so the lobby must send the player to the first game
        // server instead.
        Assert.Equal(world.Realm.Games[0].Address, messages.Await(ServerMessageID.ServerEnterGameRes, Server_EnterGame_res.Parser).Url);

        // Enter looks up the server by the character's room and needs a result, so the room must
        // be a real one by now.
        using var connection = RemotePlayer.Enter(world.Realm, ann, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // The item stays in the bag although its kind is made up. Ignoring a name must not cost
        // the player the item.
        Assert.Contains("millstone", messages.Bag.Keys);
        // The chest follows the mill in the record. If it appears, the mill was skipped without
        // losing the rest of the list.
        Assert.Contains("chest", messages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Select(static message => message.Creature.Prefab));

        // The team is disbanded, because its other member was deleted.
        Headless.Time.Advance(2);
        // The pattern doesn't match while Last returns null, so this waits for a team message to
        // arrive and for its member list to be empty.
        Headless.Until(() => messages.Last(ServerMessageID.ServerSyncInstanceTeam, Server_Sync_Instance_Team.Parser) is { Team.RoleIdList.Count: 0 });
    });

    /// <summary>If fences stopped everybody, ten of them could keep all new players away from the NPCs.</summary>
    [Fact]
    public void FenceInThePublicRoom_StopsOnlyItsOwner() => FreshClient.Run(static () =>
    {
        // The fence stands 3 units from the origin and belongs to 7001, which is Ann. The same
        // fence must be described differently to her and to Bob.
        using var world = new TestRealm(TestRealm.Ann, ("rooms/meadow", """{ "structures": [{ "kind": "fence", "x": 300, "z": 0, "by": 7001 }] }"""));
        Assert.Equal((int)Collision_Type.Characters, CollisionFor(world.Realm.Players.Find(7001)!));
        // A mask of 0 has no bits set, so for Bob the fence collides with nothing.
        Assert.Equal(0, CollisionFor(world.Create("Bob")));

        // Enters the public room as the given character and returns the collision mask that the
        // server sends to that player. The connection closes on return, so Ann has disconnected
        // before Bob comes.
        int CollisionFor(RoleRecord role)
        {
            var messages = new ReceivedMessages();
            using var connection = RemotePlayer.Enter(world.Realm, role, messages);
            return messages.Await(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.CollidesMask;
        }
    });

    /// <summary>Since the last visit, a pond or a house may have appeared at the position.</summary>
    [Fact]
    public void ReturningPlayer_StandsWhereTheyCanWalk() => FreshClient.Run(static () =>
    {
        // The cabin is at 1000 and -1000 hundredths, which is (10, -10) in the units of the
        // positions below. The last two arrivals are near it, and are expected to move diagonally:
        // x grows by as much as z falls, by 1.83 for the first and 0.91 for the second.
        using var world = new TestRealm(yard: PondYard(), terrain: null, TestRealm.Ann, ("rooms/home%207001", """
            { "structures": [{ "kind": "cabin", "x": 1000, "z": -1000 }] }
            """));
        var owner = world.Realm.Players.Find(7001)!;
        (Vector2 Position, Vector2 Expected)[] arrivals =
        [
            (new(3.3f, 4), new(3.3f, 4)),
            (new(11, 12), new(6.5f, 12)), // in the pond
            (new(90000, 4), new(16, 4)), // outside the map

            // Behind the house, the player would be hidden.
            (new(10.7f, -9.3f), new(12.53f, -11.13f)),
            (new(12.19f, -10.79f), new(13.1f, -11.7f)),
        ];
        // The starting position is on both sides of the comparison only so that a failure shows
        // which arrival was wrong.
        foreach (var (position, expected) in arrivals)
            Assert.Equal((position, expected), (position, Arrive(world.Realm, owner, Realm.HomeOf(7001), position)));
    });

    /// <summary>
    /// The three moves, to 9000, 9100 and 9200, are sent without waiting for an answer, like those
    /// of a client that has not seen the correction yet. One correction back to 0 must be enough
    /// for them.
    /// </summary>
    [Fact]
    public void ImpossiblePositions_AreCorrectedOnce() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann);
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);

        // The character stands at 0, and can't suddenly be 90 m away.
        for (int x = 9000; x < 9300; x += 100)
            ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = x });
        // The room answers this request after it has handled the moves. Without the wait, a second
        // correction could still be on its way when the messages are counted.
        ann.AwaitRoom();
        Assert.Equal(0, Assert.Single(messages.All(ServerMessageID.ServerPosSync, Server_Pos_Sync.Parser)).X);
    });

    /// <summary>
    /// The search for land must reach far: from -500 to 289.5 it is almost 790 units. The three
    /// starting points must lead to the same place on the shore.
    /// </summary>
    [Fact]
    public void PlayerFarOutAtSea_ReturnsToTheShore() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(yard: null, terrain: WideSea(), TestRealm.Ann);
        var role = world.Realm.Players.Find(7001)!;
        foreach (var position in new Vector2[] { new(-500, 10), new(-290, 10), new(-270, 10) })
            Assert.Equal((position, new(289.5f, 10)), (position, Arrive(world.Realm, role, Realm.FirstRoom, position)));
    });

    /// <returns>The position after the arrival.</returns>
    static Vector2 Arrive(Realm realm, RoleRecord character, string room, Vector2 position)
    {
        (character.Room, character.X, character.Z) = (room, (int)(position.X * 100), (int)(position.Y * 100));
        // The position was written straight into the character's record before connecting, so the
        // server finds it there as if it had been saved at the last visit.
        var messages = new ReceivedMessages();
        // The connection is named after the character and names must be unique, so it has to be
        // disposed before the next arrival of the same character.
        using var connection = new RemotePlayer(realm.Find(character.Room)!, character.Card.Name, messages);
        ulong role = character.Card.RoleId;
        connection.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = role, Token = realm.GameTokenFor(role) });
        connection.Send(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req());
        connection.Send(ClientMessageID.ClientJoinRoom, new Client_Join_Room());
        // The server corrects the position while the character enters. Before this response, the
        // record could still contain the position that was written above.
        messages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        return new Vector2(character.X, character.Z) / 100;
    }

    /// <summary>
    /// Ann drops an axe while nothing can be written. The failed save must not make the server
    /// forget the change, because the save at shutdown has to write it.
    /// </summary>
    [Fact]
    public void ChangesOnAFullDisk_AreSavedAtShutdown() => FreshClient.Run(static () =>
    {
        Headless.Start();
        string folder = Path.Combine(Folders.Persistent, "world");
        ulong role;
        using (var world = new LocalWorld(folder, new TestClock()))
        {
            using var ann = new PlayerWithBags(world.Realms[0], "Ann", """{ "bag": [{ "kind": "axe", "place": 1 }] }""");
            role = world.Realms[0].Players.Find("Ann")!.Card.RoleId;
            ann.Sync();
            // The disk becomes full only after Ann's first Sync, so that dropping the axe is what
            // can't be saved.
            SavedWorld.SetDiskFull(folder, true);
            ann.Send(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = ann.IdOf("axe") });
            // Waits until the drop has been handled. Otherwise, the save below could run before
            // there is a change.
            ann.Sync();
            Assert.False(world.Realms[0].Database.Save());
            // The disk must have space again before the block ends, because disposing the world is
            // what saves it.
            SavedWorld.SetDiskFull(folder, false);
        }
        // Both records are checked, because the axe moved from one to the other. If only one of
        // them were saved, the axe would exist twice or not at all.
        Assert.Contains("axe", SavedWorld.Read(folder, "Willowmere/rooms/meadow"));
        Assert.DoesNotContain("axe", SavedWorld.Read(folder, $"Willowmere/roles/{role}"));
    });

    [Fact]
    public void PlayerOnAFullDisk_IsWarned() => FreshClient.Run(static () =>
    {
        const int notSaved = 85015;
        using var world = new TestRealm(TestRealm.Ann);
        world.SetDiskFull(true);
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser); // The server must accept the token before it expires.
        Headless.Until(() =>
        {
            // Time advances by one second per attempt, so the test needs no knowledge of when the
            // server tries to save and warns.
            Headless.Time.Advance(1);
            return messages.Last(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser)?.ToastId == notSaved;
        });
    });

    /// <summary>
    /// Ann plays while the lobby connection of the same account chooses Zoe. Ann must then lose her
    /// place in the room, her game token and her presence in the lobby.
    /// </summary>
    [Fact]
    public void Account_HasOneCharacterInTheWorld() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        var (one, other) = (world.Create("Ann"), world.Create("Zoe"));
        var messages = new ReceivedMessages();
        using var lobby = RemotePlayer.EnterLobby(world.Realm, one, messages);
        messages.Await(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
        using var connection = RemotePlayer.Enter(world.Realm, one, messages);
        Assert.Equal(Server_AuthGameResponse.Types.ResponseCode.Ok,
            messages.Await(ServerMessageID.ServerAuthGameResponse, Server_AuthGameResponse.Parser).Code);
        lobby.Send(ClientMessageID.ClientEnterGame, new Client_EnterGame { RoleId = other.Card.RoleId });
        // Exactly one holder is accepted: Ann's token must be gone and Zoe's must exist. Either
        // change alone is not enough.
        Headless.Until(() => world.Realm.Games[0].Peers.Count == 0 && world.Realm.Database.Run(() => world.Realm.GameTokens.Holders).SequenceEqual([other.Card.RoleId]));
        Headless.Until(() => !world.Realm.Lobby.IsOnline(one.Card.RoleId));

        // A character can't be in two rooms either, because both would have its items.
        other.Room = Realm.NpcHomeOf(1);
        // Uses a new collection, because the first one can already contain a ready response from
        // Ann's visit, and Await would then return at once.
        var visitMessages = new ReceivedMessages();
        using var visit = RemotePlayer.Enter(world.Realm, other, visitMessages);
        visitMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // Chooses the character that is already in the NPC's home. The request must remove her
        // from there, even though the character stays the same.
        lobby.Send(ClientMessageID.ClientEnterGame, new Client_EnterGame { RoleId = other.Card.RoleId });
        Headless.Until(() => world.Realm.Find(Realm.NpcHomeOf(1))!.Peers.Count == 0);
    });

    /// <summary>The description of a home can become too long for clients.</summary>
    [Fact]
    public void TooLongMessage_DoesNotDisconnectTheClient() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm();
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.Enter(world.Realm, world.Create("Ann"), messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        var peer = world.Realm.Games[0].Peers[0];
        // The name alone is 1,048,576 bytes long.
        peer.Send(ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = new string('a', 1024 * 1024) });
        // The short message follows on the same connection, so it can only arrive if the long one
        // has not broken it.
        peer.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = 1 });
        Assert.Equal(1, messages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);
    });

    /// <summary>Ids in a room are short. If these two characters had the same one, they would get each other's items.</summary>
    [Fact]
    public void PlayersInARoom_HaveDifferentIds() => FreshClient.Run(static () =>
    {
        // The two role ids end in the same four digits. An id that kept only those would be 7001
        // for both.
        using var world = new TestRealm(
            TestRealm.Ann, ("roles/97001", """{ "account": "eve", "card": { "roleId": "97001", "name": "Eve" }, "room": "meadow" }"""));
        var (annMessages, eveMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var first = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        // Ann must be in the room before Eve enters, so that the server has to tell them about
        // each other.
        annMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var second = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(97001)!, eveMessages);
        Assert.NotEqual(
            annMessages.Await(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.UserObjId,
            eveMessages.Await(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.UserObjId);
    });

    /// <summary>Bob visited Ann some time ago. The servers crash right after Ann is deleted.</summary>
    [Fact]
    public void ItemsAtADeletedHome_AreMailedToTheirOwners() => FreshClient.Run(static () =>
    {
        // Bob, 7002, owns the honey on the ground and the gold in Ann's chest. The rope is Ann's,
        // and the flint names no owner, so neither may be mailed to him.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob,
            ("rooms/home%207001", """
                {
                    "dropped": [{ "what": { "kind": "honey" }, "x": 0, "z": 0, "by": 7002 }, { "what": { "kind": "rope" }, "x": 0, "z": 0, "by": 7001 }],
                    "structures": [{
                        "kind": "chest", "x": 300, "z": 300, "by": 7001,
                        "things": [{ "kind": "gold", "place": 1, "by": 7002 }, { "kind": "flint", "place": 2 }]
                    }]
                }
                """));
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, messages);
        connection.Send(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = 7001 });
        Assert.Equal(0, messages.Await(ServerMessageID.ServerRoleDelRes, Server_RoleDel_res.Parser).ErrCode);
        // The second realm starts from the records as they are now, while the first has not been
        // disposed. This imitates the crash: no orderly shutdown has completed the work.
        using var later = new TestRealm(world.Records);
        Headless.Until(() =>
        {
            Headless.Frame(10);
            // The empty record of visits is the sign that the home has been dealt with. Letters
            // and home are read only after that.
            return later.Read("visited/home%207001") == "";
        });
        string letters = later.Read("letters/7002"), home = later.Read("rooms/home%207001");
        // An item must be in the letters and no longer in the home, or it would be lost or
        // doubled. The last argument names the item in a failure.
        Assert.All(new[] { "honey", "gold" }, kind => Assert.True(letters.Contains(kind) && !home.Contains(kind), kind));
        Assert.All(new[] { "rope", "flint" }, kind => Assert.True(home.Contains(kind) && !letters.Contains(kind), kind));
    });

    [Fact]
    public void Structure_CanBeDismantledByItsOwnerOnly() => FreshClient.Run(static () =>
    {
        // Both characters wear the same tool and are in the same room, so ownership of the crate
        // is the difference that decides. In the records below, single braces are plain JSON and
        // double braces insert this text.
        const string hammer = "\"room\": \"meadow\", \"belongings\": { \"worn\": [{ \"kind\": \"hammer\", \"place\": 1 }] }";
        const int crate = 2_000_000; // the id of the first object in a room
        using var world = new TestRealm(
            ("roles/7001", $$"""{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, {{hammer}} }"""),
            ("roles/7002", $$"""{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, {{hammer}} }"""),
            ("rooms/meadow", """{ "structures": [{ "kind": "crate", "x": 100, "z": 0, "by": 7001 }] }"""));
        foreach (ulong role in new ulong[] { 7001, 7002 })
        {
            var messages = new ReceivedMessages();
            using var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(role)!, messages);
            connection.Send(
                ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Hammer, TargetObjId = crate });
            // One line covers both cases: Ann needs error code 0, and Bob any other.
            Assert.Equal(role == 7001, messages.Await(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode == 0);
        }
    });

    /// <summary>
    /// The pond covers tiles 10 and 11 in both directions. The expected positions fit tiles of 4
    /// units with the origin in the middle of the map: the pond starts at (10 - 8) * 4 = 8, and a
    /// character in it is put 1.5 units before that, at 6.5. In the same way, the land of the wide
    /// sea starts at (200 - 128) * 4 = 288, and the shore position is 289.5.
    /// </summary>
    static Terrain PondYard() => Draw(16, static (x, y) => (x, y) is (10 or 11, 10 or 11) ? Ground.Water : Ground.Grass);

    /// <summary>A sea with land in the east.</summary>
    static Terrain WideSea() => Draw(256, static (x, y) => x >= 200 ? Ground.Grass : Ground.Water);

    /// <summary>
    /// Builds a square map in memory: four letters, width and height as 16-bit numbers, then 16
    /// bits per tile, row by row. With size 16, tile 170 is x = 170 % 16 = 10 and y = 170 / 16 =
    /// 10, which is water in the yard with the pond.
    /// </summary>
    static Terrain Draw(int size, Func<int, int, Ground> ground) => new(
    [
        .. "MAP0"u8, .. BitConverter.GetBytes((short)size), .. BitConverter.GetBytes((short)size),
        .. Enumerable.Range(0, size * size).SelectMany(tile => BitConverter.GetBytes((short)ground(tile % size, tile / size))),
    ]);
}
