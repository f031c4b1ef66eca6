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

        other.Say(ClientMessageID.ClientLogoutFriendReq, new Client_LogoutFriendReq());
        Headless.Until(() => !FriendsManager.IsOnline(friends.FriendsList[0].Status));

        friends.SendAddBlock($"{bob.Card.RoleId}");
        Headless.Until(() => friends.FriendsList.Count == 0 && friends.IsBlocked($"{bob.Card.RoleId}"));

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
