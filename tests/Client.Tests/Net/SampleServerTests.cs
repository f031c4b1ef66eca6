/*
 * Tests what happens to rooms, logins and tokens when players arrive, leave, log in twice or are
 * deleted. Some tests run the real client against a Backend and use RemotePlayer as the second
 * person; the others need only remote connections to a realm. Actions are sent as messages, and
 * the tests wait for the resulting server state, such as the number of peers, before they check
 * the rest.
 */
using Tovrin;

namespace Game.Tests;

public sealed class SampleServerTests
{
    [Fact]
    public void OtherPlayer_IsSeenArrivingWalkingAndLeaving() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();
        // The receivers write into one list, so the final comparison also checks the order of
        // different messages.
        var events = new List<string>();
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Appear), e =>
        {
            var creature = ((Server_Creature_Appear)e.Data!).Creature;
            int angle = creature.Prop.PropertyInt.Single(static property => property.Type == ValueType.PropRotation).Value;
            events.Add($"{creature.Name} looks to {angle}");
        });
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Pos_Sync), e => events.Add("at " + ((Server_Pos_Sync)e.Data!).X));
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Disappear), _ => events.Add("leaves"));

        var bob = RemotePlayer.Enter(backend.Realm, "Bob");
        const int West = 18000; // in hundredths of a degree
        // The direction is 180 degrees, which the second appearance must show instead of the
        // initial 90. The 250 is where the walk starts: 1200 less is -950, the lower limit at the
        // end of the test.
        bob.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 250, Direction = West });
        Headless.Until(() => events.Count == 2);

        // Players who enter now see Bob's current direction.
        backend.Manager.SendNetMessage(new Client_Ready_Ntf());
        Headless.Until(() => events.Count == 3);
        bob.Dispose();
        Headless.Until(() => events.Count == 4);
        Assert.Equal(["Bob looks to 90", "at 250", "Bob looks to 180", "leaves"], events);

        // Bob was still walking west when the connection was lost. The server lets him continue for at most two seconds, which are 1200
        // hundredths of a unit.
        Assert.InRange(Assert.Single(backend.Realm.Players.RolesOf("Bob")).X, -950, 249);
    });

    [Fact]
    public void DeletedCharacter_LeavesTheRoom() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();
        backend.Reconnect.mbKickByServer = true; // Otherwise, the client would reconnect.
        backend.Manager.SendLobbyNetMessage(new Client_RoleDel { RoleId = backend.Login.GameRoleId });
        Headless.Until(() => backend.Game.Peers.Count == 0);
        Assert.Empty(backend.Realm.Players.RolesOf("ann"));
        // A token that remained would still let the deleted character into a game server.
        Assert.Empty(backend.Realm.Database.Run(() => backend.Realm.GameTokens.Holders));
    });

    [Fact]
    public void SecondLogin_KicksTheFirst() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();
        backend.Reconnect.mbKickByServer = true; // Otherwise, the client would reconnect.
        // A set counts a repeated kick once, so a count of 2 means that both the lobby and the
        // game have sent theirs.
        var kicks = new HashSet<string>();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerKickOff,
            e => kicks.Add($"lobby {((Server_KickOff)e.Data!).Status}"));
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerKickPlayerNtf,
            e => kicks.Add($"game {((Server_Kick_Player_Ntf)e.Data!).Reason}"));
        string token = backend.Realm.LobbyTokenFor("ann");
        using var second = new RemotePlayer(backend.LobbyServer);
        second.Send(ClientMessageID.ClientAuth, new Client_Auth { Accountid = "ann", Token = token });
        Headless.Until(() => kicks.Count == 2);
        // The kicks come over two connections in no fixed order, so they are sorted first.
        Assert.Equal(["game 1", "lobby AnotherLogin"], kicks.Order());
        // The one remaining peer is the second login. The first must be gone from both the lobby
        // and the game.
        Headless.Until(() => backend.Game.Peers.Count + backend.LobbyServer.Peers.Count == 1);
        Assert.Empty(backend.Realm.Database.Run(() => backend.Realm.GameTokens.Holders));
    });

    [Fact]
    public void Connection_HasOneAccountAtATime() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var world = new TestWorld();
        var realm = world.Servers.Realms[0];
        int logins = 0;
        // Counts the login requests that reach the lobby, because the test needs to know when the
        // third has arrived.
        realm.Lobby.Watcher = (id, _) => logins += id == ClientMessageID.ClientAuth ? 1 : 0;
        using (var client = new RemotePlayer(realm.Lobby))
        {
            for (int i = 0; i < 3; i++)
                client.Send(ClientMessageID.ClientAuth, new Client_Auth { Accountid = $"eve{i}", Token = realm.LobbyTokenFor($"eve{i}") });
            // The connection must not close before this, or some of the logins might never take
            // place.
            Headless.Until(() => logins == 3);
        }
        Headless.Until(() => realm.Lobby.Peers.Count == 0);

        // Five minutes later, none of the accounts counts as logged in.
        Headless.Frame(301);
        // If the lobby only released the last account of the connection, eve0 and eve1 would still
        // be listed here.
        Assert.Empty(realm.Database.Run(() => realm.LobbyTokens.Holders));
    });

    [Fact]
    public void DeletedCharacter_LeavesItsHome() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        var realm = backend.Realm;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var atHome = new PlayerAtHome(realm, bob);
        var home = realm.Find(bob.Room)!;
        // Makes sure that Bob is at home first. Otherwise, the wait for an empty home would prove
        // nothing.
        Assert.Single(home.Peers);
        using var lobby = new RemotePlayer(realm.Lobby, "Lobby");
        lobby.Send(ClientMessageID.ClientAuth,
            new Client_Auth { Accountid = "bob", Token = realm.LobbyTokenFor("bob"), Reconnect = 1 });
        lobby.Send(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = bob.Card.RoleId });
        Headless.Until(() => home.Peers.Count == 0);
        Assert.Null(realm.Players.Find("Bob"));
    });

    /// <summary>
    /// A new character is confirmed only after it is saved, but the wait for the disk must not hold
    /// up other players.
    /// </summary>
    [Fact]
    public void SlowDisk_DelaysOnlyNewCharacters() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann);
        var messages = new ReceivedMessages();
        using var eve = new RemotePlayer(world.Realm.Lobby, "Eve", messages);
        eve.Send(ClientMessageID.ClientAuth, new Client_Auth { Accountid = "eve", Token = world.Realm.LobbyTokenFor("eve") });
        using (world.BlockSaving())
        {
            eve.Send(ClientMessageID.ClientRoleCreate, new Client_RoleCreate { RoleBaseInfo = new Role_Base_Info { Name = "Eve" } });
            // Waits until the server has created Eve in memory. Without this, the missing response
            // below could just mean that the request had not been handled.
            Headless.Until(() => world.Realm.Database.Run(() => world.Realm.Players.Find("Eve")) != null);
            // EnterLobby returns only when Ann is online, so getting past this line shows that
            // logins work while saving is blocked.
            using var ann = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!);
            Assert.False(messages.Has(ServerMessageID.ServerRoleCreateRes));
        }
        // Saving is possible again after the block, and the delayed response must now arrive.
        Assert.Equal("Eve", messages.Await(ServerMessageID.ServerRoleCreateRes, Server_RoleCreate_res.Parser).RoleBaseInfo.Name);
    });
}
