/*
 * Puts the lobby and room servers into awkward states and checks what they answer or store. Each
 * test seeds a TestRealm with JSON records, connects players through RemotePlayer, sends raw
 * client messages and usually reads the answers from one ReceivedMessages per player. Players on
 * different connections are not synchronised, so a test waits for one player's message before
 * another step relies on it. These waits are therefore part of the scenario, and removing one can
 * make a test pass or fail for the wrong reason.
 */
using Tovrin;

namespace Game.Tests;

/// <summary>What the servers do about deleted characters, wrong clocks, crashes and abuse.</summary>
public sealed class SocialRobustnessTests
{
    [Fact]
    public void DeletedCharacters_TakeNoSpaceInLists() => FreshClient.Run(static () =>
    {
        // Ann's list of friend requests would be full, if the characters still existed.
        string applications = string.Join(", ", Enumerable.Range(1, 30).Select(static role => $"\"{role}\": 9999999999"));
        // Ids 1 to 30 have no role record in this world, which makes them deleted characters. Id 1
        // is also Ann's friend and id 2 is on her block list, for the later steps.
        using var world = new TestRealm(
            TestRealm.Ann, ("friends/7001", $$"""{ "applications": { {{applications}} }, "friends": [1], "blocked": { "2": 5 } }"""));
        var zoe = world.Create("Zoe");
        var messages = new ReceivedMessages();
        using var lobby = RemotePlayer.EnterLobby(world.Realm, zoe, messages);
        lobby.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = "7001" });
        Assert.Equal(ClientRspStatus.Success, messages.Await(ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser).Res);

        // Zoe is deleted, and can't found a guild any more. Her account goes on playing as Ann.
        lobby.Send(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = zoe.Card.RoleId });
        lobby.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Ghosts" });
        lobby.Send(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = "7001" });
        lobby.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
        // An empty list means that the request to found Ghosts, sent after the deletion, had no
        // effect.
        Assert.Empty(messages.Await(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Guild);
        lobby.Send(ClientMessageID.ClientGetBlockedListReq, new Client_GetBlockedListReq());
        // The record blocks id 2, but a character that does not exist is left out of the answer.
        Assert.Empty(messages.Await(ServerMessageID.ServerGetBlockedListRsp, Server_GetBlockedListRsp.Parser).BlockList);

        // Ann's client may still show a deleted friend, so it must be able to remove them.
        lobby.Send(ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = "1" });
        Assert.Equal(ClientRspStatus.Success, messages.Await(ServerMessageID.ServerDeleteFriendRsp, Server_DeleteFriendRsp.Parser).Res);
    });

    [Fact]
    public void FriendRequest_CannotBeAcceptedAfterABlock() => FreshClient.Run(static () =>
    {
        // Bob (7002) has sent Ann (7001) a friend request, and then blocked her.
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob,
            ("friends/7001", """{ "applications": { "7002": 9999999999 } }"""), ("friends/7002", """{ "blocked": { "7001": 5 } }"""));
        var messages = new ReceivedMessages();
        using var lobby = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, messages);
        lobby.Send(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = "7002" });
        // The block is in Bob's record and not in Ann's, so the server has to look at the sender's
        // side when she accepts.
        Assert.Equal(ClientRspStatus.IsBlockedHim, messages.Await(ServerMessageID.ServerAgreeApplicationRsp, Server_AgreeApplicationRsp.Parser).Res);
    });

    /// <summary>Another player may have filled Ann's bag just to get her reward.</summary>
    [Fact]
    public void RewardThatDoesNotFitIntoTheBag_CannotBeTakenByOthers() => FreshClient.Run(static () =>
    {
        // Fills places 1 to 35, so that the reward finds no free place and ends up on the ground.
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static slot => $$"""{ "kind": "twigs", "place": {{slot}} }"""));
        using var world = new TestRealm(
            ("roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow", "belongings": { "bag": [{{bag}}] },
                    "signIn": { "day": 1 }
                }
                """));
        var (annMessages, eveMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        using var eve = RemotePlayer.Enter(world.Realm, world.Create("Eve"), eveMessages);
        // Eve must be in the room before Ann signs in, since she learns of the honey from the
        // message that it appears.
        eveMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        ann.Send(ClientMessageID.ClientActivitySignInReq, new Client_Activity_SignIn_Req());
        // Other things can appear first, so this waits until the latest one is the honey. The
        // request below takes its object id from that same message.
        Headless.Until(() => eveMessages.Last(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)?.Creature.Prefab == "honey");

        // Eve sees the honey on the ground, but her request to take it fails. Ann's succeeds.
        var take = new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Pickup,
            TargetObjId = (int)eveMessages.Last(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)!.Creature.UserObjId,
        };
        // Select is lazy, so the comparison runs the two attempts one after the other. Eve must
        // come first: once Ann has the honey, Eve's failure would prove nothing. True means an
        // error code other than 0.
        Assert.Equal([true, false], new[] { (eve, eveMessages), (ann, annMessages) }.Select(player =>
        {
            player.Item1.Send(ClientMessageID.ClientPlayActionReq, take);
            return player.Item2.Await(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode != 0;
        }));
    });

    [Fact]
    public void DisbandedGuild_LosesItsChatHistory() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            TestRealm.Ann, ("guilds/1", """{ "id": 1, "name": "Millers", "level": 1, "members": { "7001": {} } }"""),
            ("chat/5%20guild_1", """{ "type": 5, "id": "guild_1", "lines": [{ "mid": "1", "content": "Hi" }], "heard": { "#7001": 1 } }"""));
        // Makes sure that the history is there at the start, as the final check would also pass if
        // it had not been stored.
        Assert.Contains("#7001", world.Read("chat/5%20guild_1"));
        const string line = "chat lines/5%20guild_1%201";
        // The seeded chat holds the line in its own list, but the line also gets a separate
        // record, with its mid 1 at the end of the key. Without this wait, that record could be
        // missing at the end just because it was not written yet.
        Headless.Until(() => world.Read(line).Contains("Hi"));
        using var lobby = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!);
        // Ann is the sole member, so the guild ends when she leaves.
        lobby.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        Headless.Until(() => world.Read("chat/5%20guild_1") == "" && world.Read(line) == "");
    });

    [Fact]
    public void KickedMember_CannotReturnWithAnOldInvitation() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, ("guilds/1", """{ "id": 1, "name": "Millers", "level": 1, "isOpen": true, "members": { "7001": { "post": "postPresident" } } }"""));

        // Eve is invited to the guild, but joins it with a request of her own. Then she is kicked, and tries to accept the invitation.
        var (host, eve) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        int eveId = (int)eve.Card.RoleId;
        var (hostMessages, eveMessages) = (new ReceivedMessages(), new ReceivedMessages());
        // The lobby part has a block of its own, so that both connections are closed before the
        // two enter rooms.
        using (var hostInLobby = RemotePlayer.EnterLobby(world.Realm, host, hostMessages))
        using (var eveInLobby = RemotePlayer.EnterLobby(world.Realm, eve, eveMessages))
        {
            eveMessages.Await(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            hostInLobby.Send(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Eve" });
            // The invitation must arrive before Eve applies, so that it is older than her
            // membership.
            eveMessages.Await(ServerMessageID.ServerGuildInviteRsp, Server_Guild_Invite_Rsp.Parser);
            eveInLobby.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 });
            // Host and Eve use separate connections, so this wait makes sure that she has joined
            // before she is removed. The guild is open, so applying is enough to join.
            eveMessages.Await(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser);
            hostInLobby.Send(
                ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = eveId });
            Assert.Equal(GuildErrorCode.ErrGuildOk, hostMessages.Await(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode);
            // Sent without waiting for an answer. The search that follows on the same connection
            // shows the result: one member if the invitation has ended, two if it still worked.
            eveInLobby.Send(ClientMessageID.ClientGuildReinviteReq, new Client_Guild_Reinvite_Req { Isagree = true, Inviterid = 7001 });
            eveInLobby.Send(ClientMessageID.ClientSearchGuildReq, new Client_Search_Guild_Req { Name = "Millers" });
            Assert.Single(eveMessages.Await(ServerMessageID.ServerSearchGuildRsp, Server_Search_Guild_Rsp.Parser).Guildinfo.Members.Members);
        }

        // The same with a team.
        using var hostInRoom = RemotePlayer.Enter(world.Realm, host, hostMessages);
        using var eveInRoom = RemotePlayer.Enter(world.Realm, eve, eveMessages);
        eveMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        hostInRoom.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { PublicType = 1 }); // open to everybody
        string team = hostMessages.Await(ServerMessageID.ServerCreateInstanceTeam, Server_Create_Instance_Team.Parser).Teamid;
        hostInRoom.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = eveId });
        eveMessages.Await(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser);
        eveInRoom.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        // Eve has to be a member before she invites Zoe, or Zoe's invitation would not be one into
        // this team.
        eveMessages.Await(ServerMessageID.ServerInstanceTeamJoinApplyRsp, Server_Instance_Team_Join_Apply_Rsp.Parser);

        // Eve's own invitations end as well. Otherwise, Zoe could accept one and invite her again.
        var (zoe, zoeMessages) = (world.Create("Zoe"), new ReceivedMessages());
        using var zoeInRoom = RemotePlayer.Enter(world.Realm, zoe, zoeMessages);
        zoeMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        eveInRoom.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)zoe.Card.RoleId });
        zoeMessages.Await(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser);
        hostInRoom.Send(ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Memberid = eveId });
        // The kick must have reached Eve before the two confirm. Otherwise their confirmations
        // could be handled while she is still a member.
        eveMessages.Await(ServerMessageID.ServerInstanceTeamKickMemberNtf, Server_Instance_Team_Kick_Member_Ntf.Parser);
        // Eve tries the host's invitation and Zoe tries Eve's. Both are for the same team, and a
        // Ret other than 0 means refused.
        foreach (var (connection, messages) in new[] { (eveInRoom, eveMessages), (zoeInRoom, zoeMessages) })
        {
            connection.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
            Assert.NotEqual(0, messages.Await(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);
        }
    });

    /// <summary>Bob could fill Ann's bag with twigs, so that nothing else fits.</summary>
    [Fact]
    public void BlockedPlayer_CannotGiveItems() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            TestRealm.Ann,
            ("friends/7001", """{ "blocked": { "7002": 1 } }"""),
            ("roles/7002", """
                {
                    "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow",
                    "belongings": { "bag": [{ "kind": "twigs", "place": 1 }] }
                }
                """));
        var (bobMessages, annMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        bobMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        annMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        const int annsUnit = 1001 + 7001; // In rooms, players have another id than their character.
        const int twigs = 1; // the id of the only item in this world
        // The second round proves that the block was the cause: the same request succeeds without
        // it. It also needs the twigs, so the refused attempt must leave them with Bob.
        foreach (bool isBlocked in new[] { true, false })
        {
            // Changes Ann's list directly instead of through a client message. In the first round
            // Bob is blocked already, by the seeded record.
            world.Realm.Database.Run(() => world.Realm.Friends.SetBlocked(world.Realm.Players.Find(7001)!, 7002, isBlocked));
            // Otherwise the second round could read the refusal of the first.
            bobMessages.Clear(ServerMessageID.ServerPlayActionRsp);
            bob.Send(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.Givealltoplayer, TargetObjId = annsUnit, CondItemObjId = twigs });
            Assert.Equal(isBlocked, bobMessages.Await(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode != 0);
        }
        const int GiftFrom = 85025;
        // Read after the loop, when the gift has succeeded. The first parameter of the notice
        // names the giver.
        var notice = annMessages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser);
        Assert.Equal((GiftFrom, "Bob"), (notice.ToastId, notice.Para[0].Value));
    });
}
