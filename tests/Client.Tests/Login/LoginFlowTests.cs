/*
 * Drives the game's own login script against the sample servers and checks the stages that the
 * player passes, the messages exchanged and what the servers have stored. The world has to exist
 * before the player, because the constructor of LoginDriver waits until a server is selected;
 * ClientInRoom creates both in that order. Tests then call the script, wait for a stage, and
 * disturb the servers with lost connections, faults, kicks or restarts. Since a stage can still be
 * the old one just after a disturbance, they wait for the stage in between before they wait for
 * the final one.
 */
using System.Text.Json.Nodes;
using Tovrin;

namespace Game.Tests;

/// <summary>Players log in to the sample servers, enter a room, and move on to other rooms.</summary>
public sealed class LoginFlowTests
{
    /// <summary>
    /// The trailing space allows ToRoom to be appended directly.
    /// </summary>
    const string ToLobby = "ServerExchangeKeyResponse ClientAuth ServerAuthRes ";

    /// <summary>
    /// The same for the first room, the next room and the return after a lost connection, because
    /// the client connects to a game server anew each time.
    /// </summary>
    const string ToRoom = """
        ServerExchangeKeyResponse ClientAuthGameRequest ServerAuthGameResponse
        ClientEnterGameNormalReq ServerEnterGameNormalRsp ServerPreLoadObjects
        ClientJoinRoom ServerEnterRoomRsp ClientEnterRoomAckNtf ClientReadyNtf ServerReadyRsp
        """;

    [Fact]
    public void ReturningPlayer_ContinuesInTheLastRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        var log = new MessageLog(world);
        player.Enter();

        // The player first logs in, and then chooses a realm and creates a character.
        log.AssertLogged($"""
            /login/Login /login/Login {ToLobby}
            ClientRoleCreate ServerRoleCreateRes ClientEnterGame ServerEnterGameRes
            {ToRoom}
            """);

        // The player is in a room already. Without the wait for "entering", the wait for "room"
        // would end before anything has happened.
        player.CallAndAwait("ChangeRoom('harbour')", "entering");
        player.Await("room");
        log.AssertLogged($"ClientChangeWorldReq ServerChangeWorld {ToRoom}");
        Assert.Equal(WorldType.WorldCommon, GameApp.Instance.GameData.CurLevelData.CurPlayModel);

        // Players stay in their room if the next one doesn't exist, and can then go somewhere else.
        player.CallAndAwait("ChangeRoom('nowhere')", "room");
        player.CallAndAwait("ChangeRoom('harbour')", "entering");
        player.Await("room");

        // Movements that are too fast or leave the map are rejected.
        Server_Pos_Sync? correction = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Pos_Sync), e => correction = ((Server_Pos_Sync)e.Data!).Clone());
        const int OutsideTheMap = 1_000_000;
        const int TooFarAway = 5_000;
        foreach (int position in new[] { OutsideTheMap, TooFarAway })
        {
            // Otherwise, the answer to the first position would also end the wait for the second.
            correction = null;
            GameApp.Instance.ConnectManager.SendNetMessage(new Client_Role_Move { X = position, Z = -100, IsIdle = true });
            Headless.Until(() => correction != null);
            // The client is sent back to 0, and the server's own record must not have moved
            // either.
            Assert.Equal((MOVE_TYPE.TELEPORTING, 0, 0), (correction!.Type, correction.X, world.RoleOfAnn.X));
        }

        // Near enough to be accepted. The server sends no correction, so the test watches its
        // record, which must also survive the restart below.
        GameApp.Instance.ConnectManager.SendNetMessage(new Client_Role_Move { X = 250, Z = -100, IsIdle = true });
        Headless.Until(() => world.RoleOfAnn.X == 250);
        player.CallAndAwait("LeaveRoom()", "roles");

        // The client pings the lobby twice a minute.
        Headless.Frame();
        log.Clear();
        // 110 frames of 0.3 seconds are 33 seconds: enough for one ping, too short for a second.
        for (int i = 0; i < 110; i++)
            Headless.Frame(0.3);
        Headless.Until(() => log.Count == 2);
        log.AssertLogged("ClientPing ServerPingRes");
        player.CallAndAwait("LogOut()", "login");

        world.Restart();
        // Room and position must have been saved, as the servers have just started again.
        Assert.Equal(("harbour", 250, -100), (world.RoleOfAnn.Room, world.RoleOfAnn.X, world.RoleOfAnn.Z));
        log = new MessageLog(world);
        player.Enter();
        // The realm and the character are known by now, so one request to the login service is
        // enough and no character is created.
        log.AssertLogged($"/login/Login {ToLobby} ClientEnterGame ServerEnterGameRes {ToRoom}");
        Assert.Equal("Role of ann", RoleManager.Instance.GetRoleNickName());
    });

    /// <summary>Otherwise, a late response would log the player in again, for example after a lost connection.</summary>
    [Fact]
    public void PlayerWhoLeaves_CancelsTheRunningLogin() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.CallAndAwait("LogIn('ann', 'secret')", "servers");
        // Only called and not awaited, because the answer must still be outstanding when the
        // player logs out.
        player.Call("ChooseServer(1)");
        Assert.True(ServerManager.Instance.bIsReGetLobbyInfo);
        player.Call("LogOut()");
        // LogOut must end the request at once. No frame has passed since the call.
        Assert.False(ServerManager.Instance.bIsReGetLobbyInfo);
    });

    /// <summary>Otherwise, players who chose the wrong server could never meet their friends.</summary>
    [Fact]
    public void PlayerWithoutACharacter_CanChooseAnotherServer() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.CallAndAwait("LogIn('ann', 'secret')", "servers");
        player.CallAndAwait("ChooseServer(1)", "roles");
        player.CallAndAwait("LogOut()", "login");
        // She has already chosen a realm, but has no character there. The list must therefore
        // appear again and not be skipped.
        player.CallAndAwait("LogIn('ann', 'secret')", "servers");
    });

    [Fact]
    public void LostConnections_AreRestored() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        // Starts after the login, so it holds only the messages of the return. The login service
        // isn't among them, as the client reconnects without a new login.
        var log = new MessageLog(world);
        world.DropAll();
        player.Await("reconnecting");
        player.Await("room");

        // Lobby and game server respond in any order.
        log.AssertLogged(ToLobby + ToRoom, inOrder: false);
        Assert.False(GNetReconnectManager.Instance.IsReconnecting);
    });

    [Fact]
    public void PlayerWhoStopsReconnecting_SeesTheLogin() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        // The lobby still accepts connections but doesn't answer, which holds the client in the
        // middle of reconnecting.
        world.Servers.Realms[0].Lobby.Faults = new Servers.Faults { Silent = true };
        world.DropAll();
        player.Await("reconnecting");
        // The moment to give up: the lobby's connection is open, and the game server's isn't yet.
        Headless.Until(() => GameApp.Instance.ConnectManager is { IsGameServerConnected: false, LobbyConnect.Connected: true });
        // Takes the errors of the lost connections, so that the check below is about those of the
        // logout.
        _ = Headless.Errors;
        player.CallAndAwait("LogOut()", "login");
        Assert.Empty(Headless.Errors);
    });

    /// <summary>The login service keeps its address, but all other servers get new ones. Ann is a guest in Bob's dungeon.</summary>
    [Fact]
    public void PlayerOnRestartedServers_ReturnsToTheRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        var realm = world.Servers.Realms[0];
        // The assignment moves Ann into the dungeon and also returns its name. Bob needs a
        // character first, because the dungeon's name is made from its id.
        string dungeon = realm.Database.Run(() =>
            world.RoleOfAnn.Room = Servers.Realm.DungeonOf(realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!.Card.RoleId));
        // The first time, the client has to find the new servers by itself. The second time, it is
        // also told that the world has moved.
        foreach (bool isMoved in new[] { false, true })
        {
            world.Restart();
            if (isMoved)
                GameApp.Instance.DispatchEvent("WorldMoved"); // Another game runs the servers now.
            player.Await("reconnecting");
            // Waiting for "login" as well ends the wait when the return fails, and the next line
            // then shows where the player is.
            Headless.PassTimeUntil(() => player.Stage is "room" or "login");
            Assert.Equal(("room", dungeon), (player.Stage, world.RoleOfAnn.Room));
            Assert.False(GNetReconnectManager.Instance.IsReconnecting);
        }
        // The player can be in the room before the lobby is connected again.
        Headless.Until(() => world.Servers.Realms[0].Lobby.Online.Any());
    });

    [Fact]
    public void GuestWhoHasLeft_DoesNotReturnAfterALostConnection() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        var realm = world.Servers.Realms[0];
        string dungeon = Servers.Realm.DungeonOf(
            realm.Database.Run(() => realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!).Card.RoleId);
        // She leaves the dungeon herself in the first round. In the second, the game is over and
        // its servers restart. Both times, she must end up in the first room.
        foreach (bool hasQuit in new[] { true, false })
        {
            // She enters Bob's dungeon.
            var arrivals = Headless.Received<Server_Ready_Rsp>();
            // Only the server's record changes. The client learns of the new room when it
            // reconnects.
            world.Servers.Realms[0].Database.Run(() => world.RoleOfAnn.Room = dungeon);
            world.DropAll();
            player.Await("reconnecting");
            player.Await("room");
            Headless.Until(() => arrivals.Count > 0);
            if (hasQuit)
            {
                player.CallAndAwait("LeaveRoom()", "roles");
                world.DropAll();
                player.Await("reconnecting");
                // She was at the list of characters when the connection broke, so she must come
                // back to it and not to the dungeon.
                player.Await("roles");
                player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
            }
            else
            {
                // Bob, whose game runs the servers, closes it while she is looking at her results.
                var results = Headless.Received<Server_Roguelike_Total_Prize>();
                GNetUtil.SendNetMessage(new Client_Roguelike_Exit(), GGameTcpConnect.Name);
                // The results show that the server has handled her exit. A restart before that
                // could still find her in the dungeon.
                Headless.Until(() => results.Count > 0);
                world.Restart();
                player.Await("reconnecting");
                Headless.PassTimeUntil(() => player.Stage is "room" or "login");
            }
            // hasQuit is on both sides only so that a failure shows the round.
            Assert.Equal((hasQuit, "room", Servers.Realm.FirstRoom), (hasQuit, player.Stage, world.RoleOfAnn.Room));
        }
    });

    [Fact]
    public void LobbyConnectionLostWhileReconnecting_IsRestored() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();

        // The connection to the lobby is lost again while the game server's is being restored.
        var realm = world.Servers.Realms[0];
        realm.Games[0].Watcher = (id, _) =>
        {
            // This request comes when the client reconnects to the game server, which is the
            // moment to cut the lobby's line.
            if (id != ClientMessageID.ClientAuthGameRequest)
                return;
            // Removed first, so the line is cut only once. The test also reads the null as a sign
            // that it has happened.
            realm.Games[0].Watcher = null;
            realm.Lobby.Peers[^1].Drop();
            // Waits until the client has given up its lobby connection, so that the second loss
            // falls into the running return.
            Headless.AwaitOthers(() => GameApp.Instance.ConnectManager.LobbyConnect == null, () => "the client hasn't noticed");
        };
        world.DropAll();
        player.Await("reconnecting");
        // The stage alone could be that of a return before the second loss, so the watcher must
        // have done its work too.
        Headless.Until(() => realm.Games[0].Watcher == null && player.Stage == "room");
        Headless.Until(() => GameApp.Instance.ConnectManager.LobbyConnect is { Connected: true } && player.Stage == "room");
        // A character enters the game through the lobby, so this shows that the restored
        // connection also carries messages.
        player.CallAndAwait("LeaveRoom()", "roles");
        player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
    });

    /// <summary>The server has moved the character to another room, but the message was lost.</summary>
    [Fact]
    public void ConnectionLostBetweenRooms_LeadsToTheNextRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        // Written directly to the server's record, so the client still believes that she is in the
        // first room.
        world.RoleOfAnn.Room = "harbour";
        world.Servers.Realms[0].GameTokenFor(world.RoleOfAnn.Card.RoleId); // The lost message contained this token.
        world.DropAll();
        player.Await("reconnecting");
        Headless.Until(() => player.Stage is "room" or "login");
        Assert.Equal(("room", "harbour"), (player.Stage, GameApp.Instance.GameData.CurLevelData.CurRoomID));
        Assert.False(GNetReconnectManager.Instance.IsReconnecting);
    });

    [Fact]
    public void KickedPlayer_DoesNotReconnect() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        foreach (var (reason, text) in new[]
        {
            (ClientKickOffStatus.AnotherLogin, "login.elsewhere"),
            (ClientKickOffStatus.Unknown, "login.sent_out"),
        })
        {
            // The kick of the first round has led to the login, so the second needs a new visit.
            player.Enter();
            world.Servers.Realms[0].Kick(world.RoleOfAnn, reason);
            player.Await("login");
            Assert.Equal(LoginDriver.Text(text), player.Message);
            // Once no server has a connection left, the stage must still be "login". A client that
            // reconnected would have left it.
            Headless.Until(() => world.MessageServers.All(server => server.Peers.Count == 0));
            Assert.Equal("login", player.Stage);
        }
    });

    [Fact]
    public void ServerMessages_AreShown() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var shown = new List<string>();
        GameApp.Instance.AddEventListener(GameMessage.GameMsg_ShowToast, e => shown.Add((string)e.Data!));

        // Most messages only contain the id of a text, and sometimes a value for it.
        client.SendFromServer(
            (ServerMessageID.ServerErrorStringNtf, new Server_Error_String_Ntf { Error = "The well is dry." }),
            (ServerMessageID.ServerErrorIdString, new Server_Error_Id_String { ErrorCode = 50354 }),
            (ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = 20000006, Para = { new ChatPara { Value = "5" } } }),
            (ServerMessageID.ServerErrorNtf, new Server_Error_Ntf { ErrorCode = 1 }),
            (ServerMessageID.ServerErrorNtf, new Server_Error_Ntf { ErrorCode = 77 }));
        // Each message gives one text, in the order sent. Error 1 has a text of its own; 77 has
        // none and gets the general one with its number.
        Headless.Until(() => shown.Count == 5);
        Assert.Equal(["The well is dry.", "Connected again.", "OK", LoginDriver.Text("error.1"), "Something went wrong (server error 77). Please try again."], shown);
    });

    [Fact]
    public void PlayerInTheQueue_GetsIn() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        var realm = world.Servers.Realms[0];

        // Bob has the only place in the realm.
        realm.Queue.Capacity = 1;
        realm.LobbyTokenFor("bob");
        player.CallAndAwait("LogIn('ann', 'secret')", "servers");
        player.CallAndAwait("ChooseServer(1)", "queue");
        // Nobody else is waiting, so the number shown is 1.
        Headless.Until(() => player.Message == "1");

        // A few responses get lost.
        int requests = 0;
        world.Servers.Login.Faults = new Servers.Faults { Cut = 5 };
        world.Servers.Login.Watcher = _ => requests++;
        // The third request shows that the client keeps asking although the answers are cut off.
        Headless.PassTimeUntil(() => requests == 3);
        world.Servers.Login.Faults = new Servers.Faults();
        // Frees the only place, so one of the next requests lets Ann in.
        realm.Database.Run(() => realm.LobbyTokens.Revoke("bob"));
        Headless.PassTimeUntil(() => player.Stage == "roles");
    });

    [Fact]
    public void LoginToABusyService_IsRepeated() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        var login = ServerManager.Instance;
        // The address of the working service, to which the client is pointed back while it is
        // still trying.
        string free = login.strLobbyURL;
        foreach (string call in new[] { "LogIn('ann', 'secret')", "SignUp('eve', 'secret')" })
        {
            using var busy = new BusyService();
            login.strLobbyURL = $"{busy.Url}/login/Login";
            player.Call(call);
            // The script was called once, so the second and third requests are the client's own
            // repetitions.
            Headless.PassTimeUntil(() => busy.Requests == 3);
            login.strLobbyURL = free;
            Headless.PassTimeUntil(() => player.Stage == "servers");
            player.CallAndAwait("LogOut()", "login");
        }
    });

    [Fact]
    public void UnreachableFirstRoom_IsTriedAgain() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        player.CallAndAwait("LeaveRoom()", "roles");
        var game = world.Servers.Realms[0].Games[0];
        // Set before she enters, so the very first connection to the room fails. The client must
        // then try again and not go back to the login.
        game.Faults = new Servers.Faults { Cut = 1 };
        player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "reconnecting");
        game.Faults = new Servers.Faults();
        Headless.PassTimeUntil(() => player.Stage == "room");
    });

    /// <summary>
    /// Both calls run in one piece of Lua, so no frame passes between them. Call puts "flow." only
    /// before the first, and the second has to name it itself.
    /// </summary>
    [Fact]
    public void UnfinishedNewCharacter_DoesNotChangeThePlayersName() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        player.CallAndAwait("LeaveRoom()", "roles");

        // The player enters with the first character before the server has created the second one.
        player.CallAndAwait("CreateRole({ name = 'Second' }) flow.EnterGame(flow.roles[1].role_id)", "room");
        Assert.Equal("Role of ann", RoleManager.Instance.GetRoleNickName());
    });

    [Fact]
    public void ServerList_CanBeUsedWithTheKeyboard() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.CallAndAwait("LogIn('ann', 'secret')", "servers");
        // The driver has set onStage to nil, so the window isn't told of stages and has to be
        // shown by hand.
        LuaInstance.luaEnv.Run("uiMgr.open.LoginWnd:Shown('servers', '')");
        // The window itself must have put the focus on a button. Pressing that button must choose
        // the server.
        Assert.IsType<Engine.Ui.GButton>(Engine.Ui.Stage.Instance.Focus).FireClick();
        player.Await("roles");
    });

    [Fact]
    public void RejectedRequests_CreateNoAccountOrCharacter() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        AssertRejected("LogIn('eve', 'secret')", "Wrong name or password.");
        AssertRejected("SignUp('ann', 'other')", "This name is already taken.");
        AssertRejected("SignUp('qv:eve', 'secret')", "This name isn't allowed.");
        // From here on, the servers can't store anything, so the sign-up has to fail with a reason
        // of its own.
        world.SetDiskFull(true);
        AssertRejected("SignUp('eve', 'secret')", "The server can't accept new accounts right now.");
        world.SetDiskFull(false);

        // Other messages on the screen aren't errors of the login.
        player.Call("SignUp('eve', 'secret')");
        GameEvents.GameMsg_ShowToast.Raise("The bread is done.");
        // The toast came while the sign-up was running. If the script took it for an error, the
        // player would be back at the login.
        player.Await("servers");
        player.CallAndAwait("ChooseServer(1)", "roles");

        // On a full disk, the player gets an explanation and can try again.
        world.SetDiskFull(true);
        // The stage remains "roles" whether this succeeds or not, so the test waits for the
        // message and later for the number of characters.
        player.Call("CreateRole({ name = 'Eve' })");
        Headless.Until(() => player.Message == LoginDriver.Text("role.refused.5"));
        world.SetDiskFull(false);
        player.Call("CreateRole({ name = 'Eve' })");
        Headless.Until(() => player.CharacterCount == 1);
        player.Call("DeleteRole(flow.roles[1].role_id)");
        Headless.Until(() => player.CharacterCount == 0);
        // The client's list is empty, and the server must agree.
        Assert.Empty(world.Servers.Realms[0].Players.RolesOf("eve"));

        void AssertRejected(string call, string reason)
        {
            // Wait for "connecting" first. Otherwise, the stage and the message of the previous
            // rejection could pass for the new one.
            player.CallAndAwait(call, "connecting");
            player.Await("login");
            Assert.Equal(reason, player.Message);
        }
    });

    [Fact]
    public void SignUpWithExistingNameAndPassword_LogsIn() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        // The password decides. With another one, the same request is refused because the name is
        // taken.
        new LoginDriver().CallAndAwait("SignUp('ann', 'secret')", "servers");
    });

    [Fact]
    public void InvalidCredentials_AreRejected() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        // A full login and logout, so that the client holds a token which has been used.
        player.Enter();
        player.CallAndAwait("LogOut()", "login");

        // The client connects with a token that was used already.
        GameApp.Instance.ConnectManager.ConnectAsyncLobby();
        Headless.Until(() => player.Message == LoginDriver.Text("login.refused"));
        player.CallAndAwait("LogIn('ann', 'wrong')", "connecting");
        player.Await("login");
        Assert.Equal("Wrong name or password.", player.Message);
        // The refused attempt must not replace the password of the last successful login.
        Assert.Equal("secret", ServerManager.Instance.GetLastPassword());

        player.Enter("bob");
        player.CallAndAwait("LeaveRoom()", "roles");

        // Ann is visiting a home. If Bob tries to enter the game with her character, that doesn't end her visit.
        string visited = world.RoleOfAnn.Room = Servers.Realm.HomeOf(4711);
        // The client starts to enter and returns to the list when the server refuses, so the test
        // waits for both stages.
        player.CallAndAwait($"EnterGame({world.RoleOfAnn.Card.RoleId})", "entering");
        player.Await("roles");
        Assert.Equal(LoginDriver.Text("role.stays"), player.Message);
        Assert.Equal(visited, world.RoleOfAnn.Room);
    });

    /// <summary>A login service that always responds that too many players are logging in.</summary>
    sealed class BusyService : Servers.JsonServer
    {
        public BusyService()
        {
            // Both paths are registered before the service starts, so no request can come too
            // early.
            On("/login/Login", Reject);
            On("/login/SignUp", Reject);
            Start();
        }

        public int Requests { get; private set; }

        object Reject(JsonNode request)
        {
            // The client answers this code by asking again, whereas a wrong password leads back to
            // the login.
            const int Busy = 5;
            Requests++;
            return new { result_code = Busy, result_message = "" };
        }
    }
}
