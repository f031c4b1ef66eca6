/*
 * Plays whole sessions against the servers of a TestWorld and checks which data survives a
 * reconnect, a change of character and a change of player. LoginDriver calls the login script and
 * waits for its named states, such as "login", "roles", "room" and "reconnecting". Client and
 * servers answer each other with a delay, so the tests wait with Headless.Until before they go on
 * or compare. Some data is set up directly on the server side or by a RemotePlayer, who stands for
 * another person in the lobby.
 */
using Clientsave;
using Tovrin;

namespace Game.Tests;

/// <summary>The client keeps a player's data during a reconnect, but not for the next player.</summary>
public sealed class NextPlayerTests
{
    [Fact]
    public void PlayerAfterAReconnect_ReceivesMailAndRequests() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        // The first letter must be there before the connections drop. Otherwise the count of 2
        // below wouldn't show that a later letter arrived.
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1);
        world.DropAll();
        // The player is still in the room when the connections drop. Waiting for "room" alone
        // could be satisfied by that old state.
        player.Await("reconnecting");
        player.Await("room");

        var realm = world.Servers.Realms[0];
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = RemotePlayer.EnterLobby(realm, bob);
        other.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{world.RoleOfAnn.Card.RoleId}" });
        // The pattern needs exactly one application, and it must be Bob's.
        Headless.Until(() => FriendsManager.GetInstance().ApplyFriendsList is [{ Name: "Bob" }]);
        realm.Database.Run(() => realm.Mail.Send(world.RoleOfAnn.Card.RoleId, "welcome"));
        Headless.Until(() => MailManager.Instance.GetMails().Count == 2);
        // Tests the other direction: a request sent after the reconnect must reach the lobby and
        // be answered.
        CreateGuild("The Reed People");
        Headless.Until(() => GuildManager.Instance.IsInGuild);
    });

    [Fact]
    public void SettingsChangedDuringAReconnect_AreSaved() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        world.DropAll();
        player.Await("reconnecting");
        // Both changes are made while there is no connection, and in two different ways: a change
        // to one record, and saving a whole configuration.
        GameApp.Instance.GameData.SettingData.Change<StoryPlayed>(static record => record.Storyid.Add(771));
        GameApp.Instance.GameData.SaveGameSettingConfig(new GameSettingConfig { AttackMode = 3 });
        player.Await("room");
        // This is the server's own copy, so the wait below ends only when the client has delivered
        // both settings.
        var saved = world.RoleOfAnn.Part<Dictionary<SettingType, string>>("settings");
        Headless.Until(() => saved.ContainsKey(SettingType.StoryPlayed) && saved.ContainsKey(SettingType.GameSettingConfig));
        // The server keeps each setting as Base64 text of a serialized message, so it has to be
        // decoded before the comparison.
        Assert.Contains(771, StoryPlayed.Parser.ParseFrom(Convert.FromBase64String(saved[SettingType.StoryPlayed])).Storyid);
        // Reads the client's copy, which must still have the new value after entering the room
        // again.
        Assert.Equal(3, GameApp.Instance.GameData.GetGameSettingConfig()!.AttackMode);
    });

    [Fact]
    public void Explanation_IsShownToEachCharacterOnce() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        // The calls run from left to right. The first one returns true and uses up the first time,
        // so the second returns false.
        Assert.Equal((true, false), (IsFirstTime(), IsFirstTime()));
        player.CallAndAwait("LeaveRoom()", "roles");
        // Lua counts from 1, so this is the first character again, who has already seen the
        // explanation.
        player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
        Assert.False(IsFirstTime());
        player.CallAndAwait("LeaveRoom()", "roles");
        player.Call("CreateRole({ name = 'Second', mod_id = 2 })");
        // The new character must be in the list before roles[2] can be used.
        Headless.Until(() => player.CharacterCount == 2);
        player.CallAndAwait("EnterGame(flow.roles[2].role_id)", "room");
        Assert.True(IsFirstTime());

        // In Lua this calls the function that the module FirstTime returns, with 'cellar' as its
        // argument.
        static bool IsFirstTime() => (bool)LuaInstance.luaEnv.Run("return require 'FirstTime' 'cellar'")[0]!;
    });

    [Fact]
    public void NextCharacter_SeesNothingOfThePreviousOne() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        // The objects are fetched once and used to the end, so the test expects them to be emptied
        // and not replaced when the player changes.
        var (tasks, friends) = (GameApp.Instance.TaskManager, FriendsManager.GetInstance());
        player.Enter();
        var realm = world.Servers.Realms[0];
        var guest = realm.Players.Create("guest", new Role_Base_Info { Name = "Guest" })!;
        var messages = new ReceivedMessages();
        using var other = RemotePlayer.EnterLobby(realm, guest, messages);

        // Other players' Facebook lists only show the guest after this request.
        other.Send(ClientMessageID.ClientGetFriendChainReq, new Client_GetFriendChainReq());
        // The answer shows that the server has handled the guest's request, so Ann's list can be
        // asked for now.
        messages.Await(ServerMessageID.ServerGetFriendChainRsp, Server_GetFriendChainRsp.Parser);
        friends.SendGetFacebookFriendsList();
        CreateGuild("The Reed People");
        // Any task that the client knows would do.
        int completedTask = tasks.TotalDict.Keys.Max();
        // Only Ann is in a room, as the guest stays in the lobby. Single fails if that changes.
        var peer = realm.Games.SelectMany(game => game.Peers).Single();
        peer.Send(ServerMessageID.ServerAllHomebuildingIdRsp, new Server_AllHomebuildingId_Rsp
        {
            AllHomebuilding = { new Server_AllHomebuildingId_Rsp.Types.NameIdPos { Name = "well" } },
        });
        peer.Send(ServerMessageID.ServerAllFinishTaskNtf, new Server_All_FinishTask_Ntf { List = { completedTask } });
        // The data must have arrived before the player leaves, or its absence later would prove
        // nothing. The building isn't awaited itself, but it was sent before the task.
        Headless.Until(
            () => friends.FaceBookList.Count == 1 && GuildManager.Instance.IsInGuild && tasks.IsTaskCompleted(completedTask));

        // First, another character of the same account enters, then another player on the same computer.
        bool isOnline = true;
        // Subscribed before the player leaves, so that the event can't be missed.
        realm.Lobby.PresenceChanged += (_, online) => isOnline = online;
        player.CallAndAwait("LeaveRoom()", "roles");
        Headless.Until(() => !isOnline);
        player.Call("CreateRole({ name = 'Second', mod_id = 2 })");
        Headless.Until(() => player.CharacterCount == 2);
        player.CallAndAwait("EnterGame(flow.roles[2].role_id)", "room");
        AssertNothingIsLeft();
        player.CallAndAwait("LogOut()", "login");
        player.CallAndAwait("LogIn('ann', 'secret')", "roles");
        player.CallAndAwait("EnterGame(flow.roles[2].role_id)", "room");
        Assert.Equal("Second", RoleManager.Instance.GetRoleNickName());
        // A reconnect must lead back to the character chosen last, not to the first one of the
        // account.
        world.DropAll();
        player.Await("reconnecting");
        player.Await("room");
        Assert.Equal("Second", RoleManager.Instance.GetRoleNickName());
        // Set directly in the client, so that there is something to lose when Bob logs in.
        PlatformManager.Instance.oZRIData.questionnaires = ",7";
        player.CallAndAwait("LogOut()", "login");
        player.Enter("bob");
        AssertNothingIsLeft();
        Assert.Equal("", PlatformManager.Instance.oZRIData.questionnaires);

        // Each player only has the welcome letter.
        void AssertNothingIsLeft()
        {
            // Letters come some time after the room is entered, so they are awaited. The other
            // data is checked at once and must be gone by then.
            Headless.Until(() => MailManager.Instance.GetMails().Count == 1);
            Assert.Empty(friends.FaceBookList);
            Assert.False(tasks.IsTaskCompleted(completedTask));
            Assert.Equal(0, GameApp.Instance.SystemLockManager.GetBuildingC!("well"));
            Assert.False(GuildManager.Instance.IsInGuild);
        }
    });

    /// <summary>
    /// Returns without waiting for the answer, so callers have to wait for IsInGuild.
    /// </summary>
    static void CreateGuild(string guild) => GNetUtil.SendNetMessage(
        new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = guild }, GLobbyTcpConnect.Name);
}
