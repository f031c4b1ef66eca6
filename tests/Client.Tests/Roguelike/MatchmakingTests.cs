/*
 * Checks how players who want to enter a dungeon are put together: who is matched with whom, and
 * what happens when one cancels, doesn't confirm, is blocked or loses the connection. The client's
 * own player sends through GNetUtil and collects updates in a list, while the others send through
 * RemotePlayer and may collect theirs in ReceivedMessages. The tests wait for updates between the
 * steps, since the order in which players begin to wait decides the matches.
 */
using RogueLike;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class MatchmakingTests
{
    // Values of Server_Match_Ntf.Status.
    const int Waiting = 1;
    const int Matched = 2;

    const int SecondsToConfirm = 20;

    /// <summary>
    /// The tests that need two players share this object and leave it unchanged. The one for three
    /// builds its own request.
    /// </summary>
    static readonly Client_Match_Start_Req request = new() { Roomtype = 1, Difficulty = 1, PeoplePattern = 2 }; // for a team of two

    [Fact]
    public void MatchedPlayers_EnterTheSameDungeon() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = RemotePlayer.Enter(client.Realm, bob);
        var updates = Headless.Received<Server_Match_Ntf>();
        GNetUtil.SendNetMessage(request, GGameTcpConnect.Name);
        Headless.Until(() => updates.Count == 1);
        other.Send(ClientMessageID.ClientMatchStartReq, request);
        Headless.Until(() => updates.Count == 2);
        // The waiting update has time 0. Only the match brings the 20 seconds.
        Assert.Equal([(Waiting, 0), (Matched, SecondsToConfirm)], updates.Select(static update => (update.Status, update.Time)));

        const int Ready = 1;
        GNetUtil.SendNetMessage(new Client_Match_Enter_Req { Ret = Ready }, GGameTcpConnect.Name);
        other.Send(ClientMessageID.ClientMatchEnterReq, new Client_Match_Enter_Req { Ret = Ready });
        Headless.Until(() => DungeonDriver.CurrentRoom is { RoomType: RoomTypeE.Entry });
        // The room is named after the client's role id, so Bob has joined the client's dungeon and
        // not one of his own.
        Assert.Equal(Realm.DungeonOf(client.Role.Card.RoleId), bob.Room);
    });

    [Fact]
    public void WaitingPlayer_ReplacesOneWhoCancels() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        var messages = new ReceivedMessages();
        using var eve = RemotePlayer.Enter(client.Realm, client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!, messages);
        var updates = Headless.Received<Server_Match_Ntf>();
        GNetUtil.SendNetMessage(request, GGameTcpConnect.Name);
        bob.Send(ClientMessageID.ClientMatchStartReq, request);
        Headless.Until(() => updates.Count > 0 && updates[^1].Status == Matched);
        // Drops the updates up to the first match, so index 0 below is the one about Eve.
        updates.Clear();
        eve.Send(ClientMessageID.ClientMatchStartReq, request);
        // Eve must be waiting before Bob cancels. Her second update then tells of the match.
        Headless.Until(() => CountUpdates(messages) == 1);

        bob.Send(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        Headless.Until(() => updates.Count == 1 && CountUpdates(messages) == 2);
        Assert.Equal(Matched, updates[0].Status);
    });

    /// <summary>Ann, the client's player, confirms in time.</summary>
    [Fact]
    public void PlayersWhoDontConfirm_AreReportedToTheOthers() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        using var eve = RemotePlayer.Enter(client.Realm, client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        LuaInstance.luaEnv.Run("require 'Matchmaking'");
        var updates = Headless.Received<Server_Match_Ntf>();
        var notices = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(notices.Add);
        var forThree = new Client_Match_Start_Req { Roomtype = 4, Difficulty = 1, PeoplePattern = 3 };
        GNetUtil.SendNetMessage(forThree, GGameTcpConnect.Name);
        Headless.Until(() => updates.Count == 1);
        bob.Send(ClientMessageID.ClientMatchStartReq, forThree);
        eve.Send(ClientMessageID.ClientMatchStartReq, forThree);
        Headless.Until(() => updates is [.., { Status: Matched }]);
        GNetUtil.SendNetMessage(new Client_Match_Enter_Req { Ret = 1 }, GGameTcpConnect.Name);
        // One second more than the time limit, so that it has passed with neither Bob nor Eve
        // confirming.
        Headless.Wait(SecondsToConfirm + 1);
        // The three updates are waiting, matched and, when the time is up, waiting again: whoever
        // confirmed stays in the search.
        Headless.Until(() => updates.Count == 3);
        Assert.Equal(Waiting, updates[^1].Status);
        Assert.Single(notices, LoginDriver.Text("match.left"));
    });

    /// <summary>If Ann, the client's player, were matched with someone she has blocked, she would kick them from her dungeon.</summary>
    [Fact]
    public void BlockedPlayer_IsMatchedWithOthers() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var (bob, eve, zoe) = (Create("Bob"), Create("Eve"), Create("Zoe"));
        client.Realm.Database.Run(() => client.Realm.Friends.SetBlocked(client.Role, bob.Card.RoleId, isBlocked: true));
        var (bobMessages, eveMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var bobConnection = RemotePlayer.Enter(client.Realm, bob, bobMessages);
        using var eveConnection = RemotePlayer.Enter(client.Realm, eve, eveMessages);
        using var zoeConnection = RemotePlayer.Enter(client.Realm, zoe);
        var updates = Headless.Received<Server_Match_Ntf>();
        GNetUtil.SendNetMessage(request, GGameTcpConnect.Name);
        Headless.Until(() => updates.Count == 1);
        bobConnection.Send(ClientMessageID.ClientMatchStartReq, request);
        Headless.Until(() => CountUpdates(bobMessages) == 1);
        // Bob has his own waiting update by now, so a match with Ann would have shown up as her
        // second one.
        Assert.Single(updates);

        // Eve is matched with Ann, who has waited longest. When Eve cancels, Zoe is matched with Bob.
        eveConnection.Send(ClientMessageID.ClientMatchStartReq, request);
        // The list patterns fix the number of Ann's updates as well as the last status, so an
        // extra one in between wouldn't go unnoticed.
        Headless.Until(() => updates is [_, { Status: Matched }]);
        zoeConnection.Send(ClientMessageID.ClientMatchStartReq, request);
        // Ann and Eve are taken, so Zoe is matched with Bob here, before Eve cancels.
        Headless.Until(() => CountUpdates(bobMessages) == 2);
        eveConnection.Send(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        // Ann is alone in the search again: Zoe is taken, and so is Bob, whom she has blocked.
        Headless.Until(() => updates is [_, _, { Status: Waiting }]);

        // When Bob cancels, Zoe is free again and is matched with Ann.
        bobConnection.Send(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        Headless.Until(() => updates is [_, _, _, { Status: Matched }]);

        RoleRecord Create(string name) => client.Realm.Players.Create(name, new Role_Base_Info { Name = name })!;
    });

    [Fact]
    public void LostConnection_EndsTheSearch() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        var messages = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(messages.Add);
        LuaInstance.luaEnv.Run("require('Matchmaking').Start(1, 1)");
        Headless.Until(IsSearching);
        // The connections are cut while the search is on. The player has to pass through
        // "reconnecting" and be in a room again before the message is awaited.
        world.DropAll();
        player.Await("reconnecting");
        player.Await("room");
        Headless.Until(() => messages.Contains(LoginDriver.Text("match.over")));
        Assert.False(IsSearching());

        // Lua's require returns the module that is already loaded, so this reads the same table
        // that Start has worked on.
        static bool IsSearching() => (bool)LuaInstance.luaEnv.Run("return require('Matchmaking').isWaiting")[0]!;
    });

    /// <summary>How many messages about the matchmaking a player has received.</summary>
    static int CountUpdates(ReceivedMessages messages) => messages.All(ServerMessageID.ServerMatchNtf, Server_Match_Ntf.Parser).Count;
}
