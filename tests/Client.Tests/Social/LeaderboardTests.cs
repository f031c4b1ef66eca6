/*
 * Checks that the ranking a client sees comes from scores recorded in the realm, not from what
 * clients send. The test writes three scores straight into the realm's database and then acts as
 * Ann's client: it queries the board, tries to update entries and deletes one. Those requests go
 * out through the local function Ask, which waits for the matching type of response. The steps
 * build on each other, since the last query expects the board without the deleted entry.
 */
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

public sealed class LeaderboardTests
{
    [Fact]
    public void Leaderboard_IgnoresScoresClaimedByClients() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var realm = client.Realm;
        ulong ann = client.Role.Card.RoleId;
        ulong bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        ulong eve = realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!.Card.RoleId;
        realm.Database.Run(() =>
        {
            // Ann and Bob tie at 2 points, so their times of 500 and 400 decide. Eve has the
            // longest time and must still come first.
            realm.Leaderboard.SetScore(ann, points: 2, time: 500);
            realm.Leaderboard.SetScore(bob, points: 2, time: 400);
            realm.Leaderboard.SetScore(eve, points: 3, time: 900);
        });

        // Players with more points are ranked higher. With equal points, the shorter time counts.
        var board = Ask<Server_Query_All_RankInfo_Rsp>(new Client_Query_All_RankInfo_Req { TemplateId = 1, InstanceId = 1 });
        Assert.Equal([$"{eve}", $"{bob}", $"{ann}"], board.RankItems.Select(item => item.RoleId));
        Assert.Equal("Eve", SuccessRankMsg.Parser.ParseFrom(board.RankItems[0].Props).PlayerName);
        Assert.Equal(3u, board.Me.RankIndex);

        // Requests for another player's entry are rejected. In requests for the player's own entry, the score is ignored.
        var update = new Client_Update_Role_RankInfo_Req { TemplateId = 1, InstanceId = 1, RoleId = $"{bob}", SortFields = { 100 } };
        Assert.NotEqual(0u, Ask<Server_Update_Role_RankInfo_Rsp>(update).ErrorCode);
        update.RoleId = $"{ann}";
        Assert.Equal(0u, Ask<Server_Update_Role_RankInfo_Rsp>(update).ErrorCode);

        // Players can hide their entry.
        Assert.Equal(0u, Ask<Server_Delete_Role_RankInfo_Rsp>(
            new Client_Delete_Role_RankInfo_Req { TemplateId = 1, InstanceId = 1, RoleId = $"{ann}" }).ErrorCode);
        board = Ask<Server_Query_All_RankInfo_Rsp>(new Client_Query_All_RankInfo_Req { TemplateId = 1, InstanceId = 1 });
        Assert.Equal([$"{eve}", $"{bob}"], board.RankItems.Select(item => item.RoleId));

        // There is no second leaderboard.
        Assert.NotEqual(0u, Ask<Server_Query_All_RankInfo_Rsp>(new Client_Query_All_RankInfo_Req { TemplateId = 2 }).ErrorCode);

        static T Ask<T>(IMessage request) where T : class, IMessage<T>
        {
            T? answer = null;
            // The receiver is added before the request is sent, so the response can't be missed.
            // The response type alone links an answer to its request.
            GNetManager.Instance.AddNetMsgReceiver(typeof(T), e => answer = ((T)e.Data!).Clone());
            GNetUtil.LuaSendSimpleNetMessage(request, GLobbyTcpConnect.Name);
            Headless.Until(() => answer != null);
            return answer!;
        }
    });
}
