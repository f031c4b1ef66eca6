using RogueLike;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class MatchmakingTests
{
    [Fact]
    public void MatchedPlayers_EnterTheSameDungeon() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = RemotePlayer.Enter(client.Realm, bob);
        var news = Headless.Received<Server_Match_Ntf>();
        var wish = new Client_Match_Start_Req { Roomtype = 1, PeoplePattern = 2, Difficulty = 1 };
        GNetUtil.SendNetMessage(wish, GGameTcpConnect.Name);
        Headless.Until(() => news.Count == 1);
        other.Send(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => news.Count == 2);
        Assert.Equal([(1, 0), (2, 20)], news.Select(static news => (news.Status, news.Time)));

        GNetUtil.SendNetMessage(new Client_Match_Enter_Req { Ret = 1 }, GGameTcpConnect.Name);
        other.Send(ClientMessageID.ClientMatchEnterReq, new Client_Match_Enter_Req { Ret = 1 });
        Headless.Until(() => DungeonDriver.CurrentRoom is { RoomType: RoomTypeE.Entry });
        Assert.Equal(Realm.DungeonOf(client.Role.Card.RoleId), bob.Room);
    });

    [Fact]
    public void WaitingPlayer_ReplacesOneWhoCancels() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        var messages = new ReceivedMessages();
        using var eve = RemotePlayer.Enter(client.Realm, client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!, messages);
        var news = Headless.Received<Server_Match_Ntf>();
        var wish = new Client_Match_Start_Req { Roomtype = 1, PeoplePattern = 2, Difficulty = 1 };
        GNetUtil.SendNetMessage(wish, GGameTcpConnect.Name);
        bob.Send(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => news.Count > 0 && news[^1].Status == 2);
        news.Clear();
        eve.Send(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => NewsFor(messages) == 1);

        bob.Send(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        Headless.Until(() => news.Count == 1 && NewsFor(messages) == 2);
        Assert.Equal(2, news[0].Status);
    });

    /// <summary>Otherwise, Ann would kick the blocked player from her dungeon, and both would be alone again.</summary>
    [Fact]
    public void BlockedPlayer_IsMatchedWithOthers() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var (bob, eve, zoe) = (Create("Bob"), Create("Eve"), Create("Zoe"));
        client.Realm.Chat.Block(client.Role.Card.RoleId, bob.Card.RoleId, isBlocked: true);
        var (first, second) = (new ReceivedMessages(), new ReceivedMessages());
        using var bobConnection = RemotePlayer.Enter(client.Realm, bob, first);
        using var eveConnection = RemotePlayer.Enter(client.Realm, eve, second);
        using var zoeConnection = RemotePlayer.Enter(client.Realm, zoe);
        var news = Headless.Received<Server_Match_Ntf>();
        var wish = new Client_Match_Start_Req { Roomtype = 1, PeoplePattern = 2, Difficulty = 1 };
        GNetUtil.SendNetMessage(wish, GGameTcpConnect.Name);
        Headless.Until(() => news.Count == 1);
        bobConnection.Send(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => NewsFor(first) == 1);
        Assert.Single(news);

        // Eve is matched with Ann, who has waited longest. When Eve cancels, Zoe is matched with Bob.
        eveConnection.Send(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => news is [_, { Status: 2 }]);
        zoeConnection.Send(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => NewsFor(first) == 2);
        eveConnection.Send(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        Headless.Until(() => news is [_, _, { Status: 1 }]);

        // When Bob cancels, Zoe is free again and is matched with Ann.
        bobConnection.Send(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        Headless.Until(() => news is [_, _, _, { Status: 2 }]);

        RoleRecord Create(string name) => client.Realm.Players.Create(name, new Role_Base_Info { Name = name })!;
    });

    /// <summary>How many messages about the matchmaking a player has received.</summary>
    static int NewsFor(ReceivedMessages messages) => messages.All(ServerMessageID.ServerMatchNtf, Server_Match_Ntf.Parser).Count;
}
