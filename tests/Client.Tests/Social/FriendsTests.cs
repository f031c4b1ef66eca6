using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class FriendsTests
{
    [Fact]
    public void WhoAsksBecomesAFriendAndWhoIsBlockedIsNotHeard() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var friends = FriendsManager.GetInstance();
        var realm = visitor.Realm;
        ulong ann = visitor.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        using var other = Neighbour.EnterLobby(realm, bob);
        other.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{ann}" });
        Headless.Until(() => friends.ApplyFriendsList is [{ Name: "Bob" }]);

        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsList is [{ Name: "Bob", AvatarInfo.ModId: 2 }] && friends.ApplyFriendsList.Count == 0);
        Assert.True(FriendsManager.IsOnline(friends.FriendsList[0].Status));

        // He is on the map as long as he is in the same room.
        using (Neighbour.Enter(realm, bob))
            Valley.Watch(() => IsOnMap(bob));
        Valley.Watch(() => !IsOnMap(bob));

        // An invitation has its course: he declines, wants to have his peace, and isn't even asked then.
        Invite(new Client_InviteAck(), FriendInviteState.INFUSED);
        Invite(new Client_InviteAck { Accept = true }, FriendInviteState.ENTERING);
        Invite(new Client_InviteAck { Block = true }, FriendInviteState.BLOCKED);
        friends.SendInviteFriendReq($"{bob.Card.RoleId}");
        Headless.Until(() => friends.FriendsList[0] is { InviteState: FriendInviteState.BLOCKED, InviteTime: > 15 });
        Headless.Wait(friends.FriendsList[0].InviteTime + 1);
        Assert.Equal(FriendInviteState.INVITED, friends.FriendsList[0].InviteState);
        Assert.Equal((45, 60, 30), (friends.MaxFriendsNum, friends.MaxBlackListNum, friends.MaxApplyFriendsListNum));

        other.Say(ClientMessageID.ClientLogoutFriendReq, new Client_LogoutFriendReq());
        Headless.Until(() => !FriendsManager.IsOnline(friends.FriendsList[0].Status));

        friends.SendAddBlock($"{bob.Card.RoleId}");
        Headless.Until(() => friends.FriendsList.Count == 0 && friends.IsBlocked($"{bob.Card.RoleId}"));

        void Invite(Client_InviteAck reply, FriendInviteState outcome)
        {
            bool isAsked = false;
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_InviteFriendRsp), _ => isAsked = true);
            friends.SendInviteFriendReq($"{bob.Card.RoleId}");
            Assert.Equal(FriendInviteState.WAITING, friends.FriendsList[0].InviteState);
            Headless.Until(() => isAsked);
            reply.Inviteduid = $"{ann}";
            other.Say(ClientMessageID.ClientInviteAck, reply);
            Headless.Until(() => friends.FriendsList[0].InviteState == outcome);
        }

        static bool IsOnMap(RoleRecord friend) =>
            GameApp.Instance.LevelManager!.WorldMap!.MiniMap!.GetMapIconById((int)friend.Card.RoleId) != null;
    });

    [Fact]
    public void WhoWasTalkedWithIsKnownAfterTheNextLogin() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var friends = FriendsManager.GetInstance();
        var chat = ChatManager.GetInstance();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        string id = $"{bob.Card.RoleId}";
        chat.BuildFriendsChannel(id, "");
        Headless.Until(() => friends.RecentContactsList is [{ Name: "Bob" }] && chat.GetFriendsChannel(id)!.FromUserName == "Bob");

        // A login that the service refuses keeps nothing in their place.
        friends.Login(1);
        chat.BuildFriendsChannel("2", "");
        Assert.Equal(["2"], friends.RecentContactsList.Select(person => person.RoleID));
        friends.Login((long)visitor.Role.Card.RoleId);
        Headless.Until(() => friends.RecentContactsList is [{ Name: "Bob" }]);
    });
}
