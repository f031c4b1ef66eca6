using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What somebody is asked while he can't hear it.</summary>
public sealed class InvitationTests
{
    /// <summary>As both sides hear it: into a guild, home, and along with a team.</summary>
    static readonly (ServerMessageID Asked, ServerMessageID InVain)[] invitations =
    [
        (ServerMessageID.ServerGuildInviteRsp, ServerMessageID.ServerGuildReinviteRsp),
        (ServerMessageID.ServerInviteNotify, ServerMessageID.ServerInviteAckNotify),
        (ServerMessageID.ServerInstanceTeamInviteNtf, ServerMessageID.ServerInstanceTeamInviteConfirmNtf),
    ];

    [Fact]
    public void WhoeverIsInvitedHearsItWhenHeIsBackAndElseWhoeverInvitesDoes() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob,
            ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "members": { "7001": { "post": "postPresident" } } }"""));
        using (var host = new Person(world.Realm, 7001))
        {
            // His line breaks.
            using (new Person(world.Realm, 7002)) { }
            host.Lobby.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Bob" });
            host.Lobby.Say(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = "7002" });
            host.Room.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = 7002 });
            Assert.Equal(0, host.Hear(ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser).Ret);
            host.Hear(ServerMessageID.ServerInviteFriendRsp, Server_InviteFriendRsp.Parser);
            using var guest = new Person(world.Realm, 7002);
            AwaitAll(guest, static invitation => invitation.Asked);
        }

        // The servers begin anew. He comes once more, and then no longer.
        using var later = new Valleyless(world.Records);
        using var same = new Person(later.Realm, 7001);
        using (var guest = new Person(later.Realm, 7002))
            AwaitAll(guest, static invitation => invitation.Asked);
        Assert.DoesNotContain(invitations, invitation => same.HasHeard(invitation.InVain));
        AwaitAll(same, static invitation => invitation.InVain);

        static void AwaitAll(Ears ears, Func<(ServerMessageID Asked, ServerMessageID InVain), ServerMessageID> what) =>
            Headless.Until(
                () =>
                {
                    Headless.Frame(0.5); // time passes
                    return invitations.All(invitation => ears.HasHeard(what(invitation)));
                },
                "all is heard", () => string.Join(' ', invitations.Select(what).Where(ears.HasHeard)));
    });

    [Fact]
    public void HoweverOftenAndInWhateverWordsSomebodyInvitesItIsOneQuestion() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob, ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "members": { "7001": { "post": "postPresident" } } }"""));
        using var host = new Person(world.Realm, 7001);
        using var guest = new Person(world.Realm, 7002);
        string[] names = ["Bob", "BOB", "bob" + new string(' ', 1000)];
        foreach (var (number, name) in names.Index())
        {
            host.Lobby.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = name });
            host.Lobby.Say(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = " 7002", Seq = (uint)number });
        }
        Headless.Until(() => guest.All(ServerMessageID.ServerInviteNotify, Server_InviteNotify.Parser).Count == names.Length);
        var asked = world.Realm.Invitations.Take(static _ => true);
        Assert.Equal(["Bob", "7002"], [asked.Single(static one => one.Guild != null).Guild!.Player, asked.Single(static one => one.Home != null).Home!.Inviteuid]);
    });

    [Fact]
    public void WhoeverInvitesHearsTheAnswerWhenHeIsBack() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob,
            ("guilds/1", """{ "id": 1, "name": "Millers", "members": { "7001": { "post": "postPresident" } } }"""));
        using var guest = new Person(world.Realm, 7002);
        string team;
        using (var host = new Person(world.Realm, 7001))
        {
            host.Lobby.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Bob" });
            host.Room.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = 7002 });
            team = guest.Hear(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser).Teamid;
            guest.Hear(ServerMessageID.ServerGuildInviteRsp, Server_Guild_Invite_Rsp.Parser);
        }
        Headless.Until(() => !world.Realm.Teams.IsThere(7001));
        guest.Lobby.Say(ClientMessageID.ClientGuildReinviteReq, new Client_Guild_Reinvite_Req { Inviterid = 7001 });
        guest.Room.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team });
        guest.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser);
        guest.Hear(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser);
        using var same = new Person(world.Realm, 7001);
        Assert.Equal("Bob", same.Hear(ServerMessageID.ServerGuildReinviteRsp, Server_Guild_Reinvite_Rsp.Parser).Player);
        Assert.Equal(
            "Bob", same.Hear(ServerMessageID.ServerInstanceTeamInviteConfirmNtf, Server_Instance_Team_Invite_Confirm_Ntf.Parser).Inviteename);
    });

    [Fact]
    public void WhoeverIsBetweenRoomsWhenHisTeamSetsOutComesAfterIt() => FreshClient.Run(static () =>
    {
        const int ToStart = 3;
        const int NotReady = 5;
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob, ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        using var leader = new Person(world.Realm, 7001);
        foreach (bool isReady in new[] { false, true })
        {
            using (var member = new Person(world.Realm, 7002))
            {
                if (isReady)
                    member.Room.Say(ClientMessageID.ClientInstanceTeamSelectItemReq, new Client_Instance_Team_Select_Item_Req());
                member.Room.Say(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldHome });
                member.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
            }
            leader.Forget(ServerMessageID.ServerInstanceTeamOper);
            leader.Room.Say(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = ToStart });
            Assert.Equal(
                isReady ? 0 : NotReady, leader.Hear(ServerMessageID.ServerInstanceTeamOper, Server_Instance_Team_Oper.Parser).Ret);
        }
        leader.Room.Say(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer });
        Headless.Until(() => world.Realm.Players.Find(7001)!.Room == Realm.CellarOf(7001));
        using var same = new Person(world.Realm, 7002);
        same.Hear(ServerMessageID.ServerInstanceTeamNotifyEnter, Server_Instance_Team_Notify_Enter.Parser);
    });

    [Fact]
    public void WhoeverIsInvitedToAClosedHomeMayComeWhenTheServersHaveBegunAnew() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob, ("rooms/home%207001", """{ "visits": { "isClosed": true } }"""),
            ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""));
        using (var host = new Person(world.Realm, 7001))
        using (new Person(world.Realm, 7002))
        {
            host.Lobby.Say(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = "7002" });
            host.Hear(ServerMessageID.ServerInviteFriendRsp, Server_InviteFriendRsp.Parser);
        }
        using var later = new Valleyless(world.Records);
        using var guest = new Person(later.Realm, 7002);
        guest.Hear(ServerMessageID.ServerInviteNotify, Server_InviteNotify.Parser);
        guest.Lobby.Say(ClientMessageID.ClientInviteAck, new Client_InviteAck { Inviteduid = "7001", Accept = true });
        guest.Room.Say(ClientMessageID.ClientJoinFriendHome, new Client_Join_Friend_Home { Roomid = 7001 });
        Assert.Equal(0, guest.Hear(ServerMessageID.ServerJoinFriendHomeRsp, Server_Join_Friend_Home_Rsp.Parser).ErrCode);
    });

    [Fact]
    public void WhoeverIsCalledHearsItUntilHeIsReady() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, Valleyless.Bob, ("teams/all", """[{ "id": "a", "members": [7001, 7002] }]"""));
        using var leader = new Person(world.Realm, 7001);
        using (new Person(world.Realm, 7002)) { }
        leader.Room.Say(ClientMessageID.ClientInstanceTeamNotifyMemberPrepareReq, new Client_Instance_Team_Notify_Member_Prepare_Req());
        Headless.Until(() => world.Realm.Invitations.Find(static _ => true) != null);
        using (var member = new Person(world.Realm, 7002))
        {
            Assert.True(member.HasHeard(ServerMessageID.ServerInstanceTeamNotifyMemberPrepareNtf));
            member.Room.Say(ClientMessageID.ClientInstanceTeamSelectItemReq, new Client_Instance_Team_Select_Item_Req());
            member.Hear(ServerMessageID.ServerInstanceTeamMemberStateNtf, Server_Instance_Team_Member_State_Ntf.Parser);
        }
        using var same = new Person(world.Realm, 7002);
        Assert.False(same.HasHeard(ServerMessageID.ServerInstanceTeamNotifyMemberPrepareNtf));
    });

    /// <summary>His friends are told to his client anew then, and their names a moment later.</summary>
    [Fact]
    public void AFriendIsAskedHomeWhoHasJustLostHisLine() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var (lobby, friends) = (visitor.Realm.Lobby, FriendsManager.GetInstance());
        using var bobs = Neighbour.EnterLobby(visitor.Realm, visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        string ann = $"{visitor.Role.Card.RoleId}";
        bobs.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = ann });
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsNum == 1);
        lobby.Watcher = (id, _) =>
        {
            if (id != ClientMessageID.ClientInviteFriendReq)
                return;
            var (there, here) = (lobby.Peers[0], visitor.Realm.Games[0].Peers.Single()); // the client closes the other itself
            there.Drop();
            here.Drop();
        };
        bobs.Say(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = ann });
        visitor.Player.Await("reconnecting");
        visitor.Player.Await("room");
        Headless.Until(static () =>
        {
            Headless.FrameWithServer(0.05); // what others ask waits for a moment
            return GRoot.Instance.GetChild("QuestionWnd") != null;
        });
        Assert.Contains("Bob", ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!.GetChild("question")!.Text);
    });

    /// <summary>Somebody at the lobby and in the first room.</summary>
    sealed class Person : Ears, IDisposable
    {
        public Person(Realm realm, ulong role)
        {
            var who = realm.Players.Find(role)!;
            Lobby = Neighbour.EnterLobby(realm, who, this);
            Hear(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            Room = Neighbour.Enter(realm, who, this);
            Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        }

        public Neighbour Lobby { get; }

        public Neighbour Room { get; }

        public void Dispose()
        {
            Room.Dispose();
            Lobby.Dispose();
        }
    }
}
