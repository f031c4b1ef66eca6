/*
 * Checks that two players with the same wish are sent down together, and that a third one who
 * waits takes the place of one who gives up. The visitor sends through GNetUtil and the neighbours
 * through Say. Waiting for the notices between the steps keeps the order of the wishes fixed.
 */
using RogueLike;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class MatchingTests
{
    [Fact]
    public void TwoWhoWantTheSameGoDownTogether() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = Neighbour.Enter(visitor.Realm, bob);
        var news = Headless.Received<Server_Match_Ntf>();
        var wish = new Client_Match_Start_Req { Roomtype = 1, PeoplePattern = 2, Difficulty = 1 };
        GNetUtil.SendNetMessage(wish, GGameTcpConnect.Name);
        Headless.Until(() => news.Count == 1);
        other.Say(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => news.Count == 2);
        // Status 1 with time 0 comes while the visitor waits alone, and status 2 with time 20 once
        // Bob wants the same.
        Assert.Equal([(1, 0), (2, 20)], news.Select(static news => (news.Status, news.Time)));

        GNetUtil.SendNetMessage(new Client_Match_Enter_Req { Ret = 1 }, GGameTcpConnect.Name);
        other.Say(ClientMessageID.ClientMatchEnterReq, new Client_Match_Enter_Req { Ret = 1 });
        Headless.Until(() => Descent.Here is { RoomType: RoomTypeE.Entry });
        // Bob ends up in the cellar that bears the visitor's role id, not in one of his own.
        Assert.Equal(Realm.CellarOf(visitor.Role.Card.RoleId), bob.Room);
    });

    [Fact]
    public void WhoCameTooLateTakesThePlaceOfOneWhoGivesUp() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        using var bob = Neighbour.Enter(visitor.Realm, "Bob");
        var heard = new MatchListener();
        using var eve = Neighbour.Enter(visitor.Realm, visitor.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!, heard);
        var news = Headless.Received<Server_Match_Ntf>();
        var wish = new Client_Match_Start_Req { Roomtype = 1, PeoplePattern = 2, Difficulty = 1 };
        GNetUtil.SendNetMessage(wish, GGameTcpConnect.Name);
        bob.Say(ClientMessageID.ClientMatchStartReq, wish);
        Headless.Until(() => news.Count > 0 && news[^1].Status == 2);
        news.Clear();
        eve.Say(ClientMessageID.ClientMatchStartReq, wish);
        // Eve's first notice shows that she is waiting before Bob gives up. The second one comes
        // with her match.
        Headless.Until(() => heard.Count == 1);

        bob.Say(ClientMessageID.ClientMatchCancelReq, new Client_Match_Cancel_Req());
        Headless.Until(() => news.Count == 1 && heard.Count == 2);
        // The list was cleared, so this is the visitor's new match.
        Assert.Equal(2, news[0].Status);
    });

    /// <summary>Counts what another player hears of those who want to go down with him.</summary>
    sealed class MatchListener : GProtocol
    {
        public int Count { get; private set; }

        public override bool DealProtocol(ProtocolStruct frame)
        {
            if (frame.protoId == (uint)ServerMessageID.ServerMatchNtf)
                Count++;
            return false;
        }
    }
}
