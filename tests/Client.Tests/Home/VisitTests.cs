using System.Text.Json;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class VisitTests
{
    /// <summary>Only friends are let in, and they leave everything as it is.</summary>
    [Fact]
    public void FriendsLookAtEachOthersHomes() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var realm = visitor.Realm;
        var friends = FriendsManager.GetInstance();
        ulong ann = visitor.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        int home = (int)bob.Card.RoleId;
        int refusals = 0;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Join_Friend_Home_Rsp),
            e => refusals += ((Server_Join_Friend_Home_Rsp)e.Data!).ErrCode);
        Say(new Client_Join_Friend_Home { Roomid = home });
        Headless.Until(() => refusals == 1);

        using var other = Neighbour.EnterLobby(realm, bob);
        other.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{ann}" });
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsList.Count == 1);

        // There is a crate at Bob's, and he is there.
        const uint crate = 35;
        bob.Parts["belongings"] = JsonDocument.Parse("""{ "bag": [ { "kind": "log", "place": 1, "count": 16 } ] }""").RootElement;
        using var host = new Settler(realm, bob);
        host.Build((crate, -100, -100));
        Common_Creature? seen = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Appear), e =>
        {
            var one = ((Server_Creature_Appear)e.Data!).Creature;
            if (one.Prefab == "crate")
                seen = one.Clone();
        });
        visitor.Player.Decide($"Visit({home})");
        visitor.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        Headless.Until(() => HomeVisitorManager.Instance.HostName == "Bob");
        Assert.False(GameApp.Instance.GameData.CurLevelData.IsMyRoom);

        // The crate offers nothing to a guest, and nothing comes of what he asks for all the same.
        Headless.Until(() => seen != null);
        Assert.Empty(seen!.Actions);
        int? answer = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Play_Action_Rsp),
            e => answer = ((Server_Play_Action_Rsp)e.Data!).Errorcode);
        Say(new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = (int)seen.UserObjId });
        Headless.Until(() => answer != null);
        Assert.NotEqual(0, answer);

        // Who goes out from there begins again where everybody is.
        visitor.Player.Do("LeaveRoom()", "roles");
        visitor.Player.Do("EnterGame(flow.roles[1].role_id)", "room");
        visitor.AwaitRoom(Realm.FirstRoom);

        static void Say<T>(T message) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(message, GGameTcpConnect.Name);
    });
}
