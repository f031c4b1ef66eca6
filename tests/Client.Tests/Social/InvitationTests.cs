/*
 * Checks on the server's side how invitations and team calls survive disconnects, using raw
 * connections to a TestRealm; only the test of the invitation window runs a full client. A test
 * sets up roles, friendships, guilds or teams as stored JSON and then connects a ConnectedPlayer,
 * who enters the lobby first and the room second and collects the messages from both. Disposing
 * one plays a broken connection, and creating another for the same role plays the return. To prove
 * that a message does not come, a test first awaits the answer to a later request.
 */
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Invitations to players who are offline or between two rooms. 7001 is the id of Ann, the host or leader; 7002 that of Bob, the guest
/// or member.
/// </summary>
public sealed class InvitationTests
{
    /// <summary>
    /// Invitations to a guild, a home and a team: the message to the guest, and the message to the host if the guest doesn't reconnect.
    /// </summary>
    static readonly (ServerMessageID ToGuest, ServerMessageID ToHost)[] invitations =
    [
        (ServerMessageID.ServerGuildInviteRsp, ServerMessageID.ServerGuildReinviteRsp),
        (ServerMessageID.ServerInviteNotify, ServerMessageID.ServerInviteAckNotify),
        (ServerMessageID.ServerInstanceTeamInviteNtf, ServerMessageID.ServerInstanceTeamInviteConfirmNtf),
    ];

    /// <summary>
    /// The guest misses the invitations, gets them on the next connection and leaves without an
    /// answer. Only then may the host be told.
    /// </summary>
    [Fact]
    public void InvitationToAnOfflinePlayer_IsRepeatedOrReportedToTheHost() => FreshClient.Run(static () =>
    {
        // Each kind of invitation needs its own condition: the friendship is stored on both sides
        // for the home, and Ann is president of the guild.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob,
            ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "members": { "7001": { "post": "postPresident" } } }"""));
        using var host = new ConnectedPlayer(world.Realm, 7001);

        // Bob's connection breaks.
        using (new ConnectedPlayer(world.Realm, 7002)) { }
        // The three requests name Bob in different ways: by name for the guild, by id as text for
        // the home and by id as number for the team. The team request goes through the room, the
        // other two through the lobby.
        host.Lobby.Send(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Bob" });
        host.Lobby.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = "7002" });
        host.Room.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = 7002 });
        // The result 0 means that the request succeeds even though Bob is offline at this moment.
        Assert.Equal(0, host.Await(ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser).Ret);
        host.Await(ServerMessageID.ServerInviteFriendRsp, Server_InviteFriendRsp.Parser);

        // Bob reconnects once, and then stays offline.
        using (var guest = new ConnectedPlayer(world.Realm, 7002))
            AwaitAll(guest, static invitation => invitation.ToGuest);
        // As long as Bob could still answer, none of the three reports may have reached the host.
        Assert.DoesNotContain(invitations, invitation => host.Has(invitation.ToHost));
        AwaitAll(host, static invitation => invitation.ToHost);

        // Waits for one message of each kind; the selector decides between the guest's and the
        // host's column of the table. If the wait fails, the last argument lists the messages that
        // did arrive.
        static void AwaitAll(ReceivedMessages messages, Func<(ServerMessageID ToGuest, ServerMessageID ToHost), ServerMessageID> what) =>
            Headless.Until(
                () =>
                {
                    // The reports to the host depend on time that passes, so waiting without
                    // advancing the clock wouldn't bring them.
                    Headless.Frame(0.5); // let time pass
                    return invitations.All(invitation => messages.Has(what(invitation)));
                },
                "all messages are received", () => string.Join(' ', invitations.Select(what).Where(messages.Has)));
    });

    /// <summary>
    /// Invites the same player three times, written differently each time. If the spellings were
    /// compared as they are, three guild invitations would remain instead of one.
    /// </summary>
    [Fact]
    public void RepeatedInvitation_ReplacesThePendingOne() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "members": { "7001": { "post": "postPresident" } } }"""));
        using var host = new ConnectedPlayer(world.Realm, 7001);
        using var guest = new ConnectedPlayer(world.Realm, 7002);

        // The server ignores the case of names and the spaces around names and ids.
        string[] names = ["Bob", "BOB", "bob" + new string(' ', 1000)];
        // Index pairs each name with its position, which becomes the sequence number of the home
        // invitation: 0, 1 and 2.
        foreach (var (number, name) in names.Index())
        {
            host.Lobby.Send(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = name });
            host.Lobby.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = " 7002", Seq = (uint)number });
        }
        // The home invitation is the last message of each pass. When the third has reached the
        // guest, the guild invitations sent before it on the same connection have been handled
        // too.
        Headless.Until(() => guest.All(ServerMessageID.ServerInviteNotify, Server_InviteNotify.Parser).Count == names.Length);

        // Only the latest invitation to the guild and the latest to the home are left.
        var pending = world.Realm.Invitations.Take(static _ => true);
        // Single throws if there are two or none, so it checks the number as well. The stored name
        // is "Bob", although the latest request had lower case and 1,000 spaces.
        Assert.Equal("Bob", pending.Single(static invitation => invitation.Guild != null).Guild!.Player);
        // The space before the id is gone as well.
        Assert.Equal("7002", pending.Single(static invitation => invitation.Home != null).Home!.Inviteuid);
    });

    /// <summary>
    /// The reverse case: the guest answers all three invitations while the host is away, and the
    /// host gets the answers after connecting again.
    /// </summary>
    [Fact]
    public void AnswerToAnOfflineHost_ArrivesOnReturn() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "members": { "7001": { "post": "postPresident" } } }"""));
        using var guest = new ConnectedPlayer(world.Realm, 7002);
        string team;
        // The host stays connected only until the guest has received the three invitations.
        // Leaving the block disconnects the host.
        using (var host = new ConnectedPlayer(world.Realm, 7001))
        {
            host.Lobby.Send(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Bob" });
            host.Lobby.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = "7002" });
            host.Room.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = 7002 });
            // The team's id is known only from this message, and the answer below must contain it.
            team = guest.Await(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser).Teamid;
            guest.Await(ServerMessageID.ServerGuildInviteRsp, Server_Guild_Invite_Rsp.Parser);
            guest.Await(ServerMessageID.ServerInviteNotify, Server_InviteNotify.Parser);
        }
        // The server notices the disconnect with a delay. Without this wait, the answers could
        // still go to the old connection.
        Headless.Until(() => !world.Realm.Teams.IsInRoom(7001));
        guest.Lobby.Send(ClientMessageID.ClientGuildReinviteReq, new Client_Guild_Reinvite_Req { Inviterid = 7001 });
        guest.Lobby.Send(ClientMessageID.ClientInviteAck, new Client_InviteAck { Inviteduid = "7001", Accept = true });
        guest.Room.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team });
        // The guest awaits the response to each answer before the host returns, so the answers
        // were handled while the host was offline.
        guest.Await(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser);
        guest.Await(ServerMessageID.ServerInviteReplyAckRsp, Server_InviteReplyAckRsp.Parser);
        guest.Await(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser);
        using var returnedHost = new ConnectedPlayer(world.Realm, 7001);
        Assert.Equal("Bob", returnedHost.Await(ServerMessageID.ServerGuildReinviteRsp, Server_Guild_Reinvite_Rsp.Parser).Player);
        Assert.True(returnedHost.Await(ServerMessageID.ServerInviteAckNotify, Server_InviteAckNotify.Parser).Accept);
        // The acceptance of the home invitation brings a second message, which names the guest by
        // id.
        Assert.Equal("7002", returnedHost.Await(ServerMessageID.ServerFriendNotify, Server_FriendNotify.Parser).ActionUID);
        Assert.Equal(
            "Bob", returnedHost.Await(ServerMessageID.ServerInstanceTeamInviteConfirmNtf, Server_Instance_Team_Invite_Confirm_Ntf.Parser).Inviteename);
    });

    /// <summary>
    /// A member who is on the way to another room counts as part of the team if they were ready
    /// before leaving.
    /// </summary>
    [Fact]
    public void MemberBetweenTwoRooms_FollowsTheTeamIntoTheDungeon() => FreshClient.Run(static () =>
    {
        // The server's result code when the leader starts while a member hasn't chosen supplies.
        const int NotReady = 5;
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        using var leader = new ConnectedPlayer(world.Realm, 7001);
        // The first pass starts without the member's choice and is refused with 5. The second is
        // the same except for the choice, and gives 0.
        foreach (bool isReady in new[] { false, true })
        {
            using (var member = new ConnectedPlayer(world.Realm, 7002))
            {
                if (isReady)
                    GetReady(member);

                // The member leaves the room to go home, but doesn't arrive there yet.
                member.Room.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldHome });
                // The server has told the member to change rooms. The connection is then disposed,
                // which leaves the member between the two rooms.
                member.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
            }
            // Removes the answer of the previous pass. Otherwise, the second pass could read the
            // old 5 instead of its own result.
            leader.Clear(ServerMessageID.ServerInstanceTeamOper);
            leader.Room.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Start });
            Assert.Equal(
                isReady ? 0 : NotReady, leader.Await(ServerMessageID.ServerInstanceTeamOper, Server_Instance_Team_Oper.Parser).Ret);
        }
        leader.Room.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer });
        // The member returns only when the leader's role is recorded in the dungeon, so the team
        // has already gone ahead.
        Headless.Until(() => world.Realm.Players.Find(7001)!.Room == Realm.DungeonOf(7001));
        using var returnedMember = new ConnectedPlayer(world.Realm, 7002);
        // The call to enter the dungeon was missed on the way, so it must be delivered on arrival.
        returnedMember.Await(ServerMessageID.ServerInstanceTeamNotifyEnter, Server_Instance_Team_Notify_Enter.Parser);
    });

    /// <summary>Otherwise, their next login would lead there, although nobody has asked them.</summary>
    [Fact]
    public void MemberWhoIsOffline_DoesNotFollowTheTeamIntoTheDungeon() => FreshClient.Run(static () =>
    {
        // The same stored team as in the test above, but here Bob doesn't connect until the leader
        // is in the dungeon.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        using var leader = new ConnectedPlayer(world.Realm, 7001);
        leader.Room.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Start });
        // The start succeeds without Bob: the leader is called into the dungeon although he is
        // offline.
        leader.Await(ServerMessageID.ServerInstanceTeamNotifyEnter, Server_Instance_Team_Notify_Enter.Parser);
        leader.Room.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer });
        Headless.Until(() => world.Realm.Players.Find(7001)!.Room == Realm.DungeonOf(7001));
        using var member = new ConnectedPlayer(world.Realm, 7002);
        // The player list is requested only for its answer. Once that has arrived, a call to the
        // dungeon that was sent on entering would have arrived too.
        member.Room.Send(ClientMessageID.ClientRoomPlayerlistReq, new Client_Room_Playerlist_Req());
        member.Await(ServerMessageID.ServerRoomPlayerlistRsp, Server_Room_Playerlist_Rsp.Parser);
        Assert.False(member.Has(ServerMessageID.ServerInstanceTeamNotifyEnter));
    });

    /// <summary>Otherwise, the invited player would accept, and then read that there is no such team.</summary>
    [Fact]
    public void PlayerBlockedByTheLeader_CannotBeInvitedByMembers() => FreshClient.Run(static () =>
    {
        // Ann has blocked Cid, and Bob is in her team. Ann isn't connected, so her stored list
        // must be enough for the decision.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("roles/7003", """{ "account": "cid", "card": { "roleId": "7003", "name": "Cid" }, "room": "meadow" }"""),
            ("friends/7001", """{ "blocked": { "7003": 1 } }"""), ("teams/all", """[{ "id": "a", "members": [7001, 7002] }]"""));
        using var member = new ConnectedPlayer(world.Realm, 7002);
        using var guest = new ConnectedPlayer(world.Realm, 7003);
        member.Room.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = 7003 });
        const int NotFound = 1;
        // Bob gets the answer that there is no such player, so Cid never receives an invitation
        // that he couldn't use.
        Assert.Equal(NotFound, member.Await(ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser).Ret);
    });

    /// <summary>
    /// An accepted invitation opens a home that its owner has closed to visitors.
    /// </summary>
    [Fact]
    public void InvitedFriend_CanEnterAClosedHome() => FreshClient.Run(static () =>
    {
        // The home's record marks it as closed. Without this, a friend might get in anyway and the
        // test would show nothing about the invitation.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob, ("rooms/home%207001", """{ "visits": { "isClosed": true } }"""),
            ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""));
        using var host = new ConnectedPlayer(world.Realm, 7001);
        using var guest = new ConnectedPlayer(world.Realm, 7002);
        host.Lobby.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = "7002" });
        guest.Await(ServerMessageID.ServerInviteNotify, Server_InviteNotify.Parser);
        // The invitation is accepted through the lobby, but the home is entered through the room
        // connection. The server must connect the two.
        guest.Lobby.Send(ClientMessageID.ClientInviteAck, new Client_InviteAck { Inviteduid = "7001", Accept = true });
        guest.Room.Send(ClientMessageID.ClientJoinFriendHome, new Client_Join_Friend_Home { Roomid = 7001 });
        Assert.Equal(0, guest.Await(ServerMessageID.ServerJoinFriendHomeRsp, Server_Join_Friend_Home_Rsp.Parser).ErrCode);
    });

    /// <summary>The leader may have changed their mind since then.</summary>
    [Fact]
    public void CallToGetReady_IsNotRepeatedInEachRoom() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("teams/all", """[{ "id": "a", "members": [7001, 7002] }]"""));
        using var leader = new ConnectedPlayer(world.Realm, 7001);
        // Bob visits briefly and leaves, so he is a member who was in the room and is offline when
        // the leader calls.
        using (new ConnectedPlayer(world.Realm, 7002)) { }
        Headless.Until(() => !world.Realm.Teams.IsInRoom(7002));
        leader.Room.Send(ClientMessageID.ClientInstanceTeamNotifyMemberPrepareReq, new Client_Instance_Team_Notify_Member_Prepare_Req());
        // Makes sure that the call has been handled while Bob is away. Otherwise he could return
        // first and get it directly.
        AwaitServer(leader);
        // The first return delivers the call that was missed. This uses it up, and the second
        // return below must bring nothing.
        using (var member = new ConnectedPlayer(world.Realm, 7002))
            member.Await(ServerMessageID.ServerInstanceTeamNotifyMemberPrepareNtf, Server_Instance_Team_Notify_Member_Prepare_Ntf.Parser);
        using var returnedMember = new ConnectedPlayer(world.Realm, 7002);
        // Has can only tell what has arrived so far. After this answer, a repeated call would
        // already be among the messages.
        AwaitServer(returnedMember);
        Assert.False(returnedMember.Has(ServerMessageID.ServerInstanceTeamNotifyMemberPrepareNtf));
    });

    /// <summary>After the disconnect, the client loads the friend list again, and the friends' names a moment later.</summary>
    [Fact]
    public void HomeInvitationDuringADisconnect_IsShownAfterwards() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // The main window is opened before the first invitation arrives.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var lobby = client.Realm.Lobby;
        using var bobConnection = RemotePlayer.EnterLobby(client.Realm, client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        string ann = $"{client.Role.Card.RoleId}";
        // An invitation to a home is for friends, so the friendship comes first.
        bobConnection.BecomeFriends();
        // Cuts the connections at the moment when the server receives the invitation, so it
        // coincides with the disconnect. The watcher stays in place, but it reacts only to this
        // message and therefore not to the later disconnects.
        lobby.Watcher = (id, _) =>
        {
            if (id == ClientMessageID.ClientInviteFriendReq)
                Disconnect();
        };
        bobConnection.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = ann });
        AwaitRoom();
        // The window must contain Bob's name, which the client has to load again after the
        // disconnect.
        AwaitInvitation("Bob");

        // After a longer disconnect, the client has to enter the game again. The server repeats the invitation until it withdraws it.
        client.Realm.Database.Run(() => client.Realm.GameTokens.Revoke(client.Role.Card.RoleId));
        Disconnect();
        AwaitRoom();
        AwaitInvitation("Bob");
        // This time the pending invitations are removed too, so nothing is left for the server to
        // repeat.
        client.Realm.Database.Run(() =>
        {
            client.Realm.GameTokens.Revoke(client.Role.Card.RoleId);
            client.Realm.Invitations.Take(static _ => true);
        });
        Disconnect();
        AwaitRoom();
        // A guild invitation from somebody else follows as a marker. If Bob's withdrawn invitation
        // were still shown, the window would contain his name and not Cid's.
        client.Realm.Database.Run(() => lobby.Send(
            client.Role.Card.RoleId, ServerMessageID.ServerGuildInviteRsp,
            new Server_Guild_Invite_Rsp { Guildname = "Millers", Inviter = "Cid" }));
        AwaitInvitation("Cid");

        void Disconnect()
        {
            // Get both connections first. When one of them drops, the client closes the other.
            var (lobbyPeer, roomPeer) = (lobby.Peers[0], client.Realm.Games[0].Peers.Single());
            lobbyPeer.Drop();
            roomPeer.Drop();
        }

        // Both states must be awaited in this order. The client was in the room before, so waiting
        // for the room alone could end before it notices the disconnect.
        void AwaitRoom()
        {
            client.Player.Await("reconnecting");
            client.Player.Await("room");
        }

        static void AwaitInvitation(string inviter)
        {
            // Each evaluation lets the client and the server run for a further 0.05 seconds. The
            // text is compared only after the window exists.
            Headless.Until(static () =>
            {
                Headless.FrameWithServer(0.05); // invitations are shown after a moment
                return GRoot.Instance.GetChild("InvitationWnd") != null;
            });
            Assert.Contains(inviter, ((LuaWindow)GRoot.Instance.GetChild("InvitationWnd")!).ContentPane!.GetChild("text")!.Text);
        }
    });

    /// <summary>Members are ready for the dungeon when they have chosen their supplies, even if they choose none.</summary>
    /// <summary>Waits until the server has handled all earlier messages.</summary>
    static void AwaitServer(ConnectedPlayer player)
    {
        // The team list has no meaning here. Its request takes the room connection, so it is
        // answered after the messages that the player sent there before.
        player.Room.Send(ClientMessageID.ClientGetInstanceTeamList, new Client_Get_Instance_Team_List());
        player.Await(ServerMessageID.ServerGetInstanceTeamList, Server_Get_Instance_Team_List.Parser);
    }

    /// <summary>
    /// Sends an empty selection. The server still counts it as a choice, and the leader's start
    /// then gives 0 instead of 5.
    /// </summary>
    static void GetReady(ConnectedPlayer member) =>
        member.Room.Send(ClientMessageID.ClientInstanceTeamSelectItemReq, new Client_Instance_Team_Select_Item_Req());

    /// <summary>A player who is connected to the lobby and the first room.</summary>
    sealed class ConnectedPlayer : ReceivedMessages, IDisposable
    {
        /// <summary>
        /// The role must exist in the realm. Both connections collect into this object, and each
        /// step waits for the server's confirmation, so after the constructor the player can send
        /// requests to either one at once.
        /// </summary>
        public ConnectedPlayer(Realm realm, ulong role)
        {
            var character = realm.Players.Find(role)!;
            Lobby = RemotePlayer.EnterLobby(realm, character, this);
            Await(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            Room = RemotePlayer.Enter(realm, character, this);
            Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        }

        /// <summary>
        /// Carries the invitations to guilds and homes and their answers.
        /// </summary>
        public RemotePlayer Lobby { get; }

        /// <summary>
        /// Carries what concerns the team, as well as changes of the room.
        /// </summary>
        public RemotePlayer Room { get; }

        /// <summary>
        /// Closes the connections in the reverse order of the constructor. The server may notice
        /// this later, so tests that depend on the absence wait for it separately.
        /// </summary>
        public void Dispose()
        {
            Room.Dispose();
            Lobby.Dispose();
        }
    }
}
