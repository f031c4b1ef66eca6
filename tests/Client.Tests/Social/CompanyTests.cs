/*
 * Tests how the servers keep friends, letters, guilds and teams where records are stale, overfull
 * or contradictory. Each test writes records as JSON into a Valleyless world, opens lines to its
 * realm as one or more roles, sends requests, and judges the answers heard by Ears, or the files
 * the realm leaves. A request returns nothing by itself, so a test waits with Hear or
 * Headless.Until wherever a later step depends on an earlier one. The tests share no state.
 */
using System.Text.Json.Nodes;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What the servers keep of friends, letters, guilds and teams, whatever happens to those whom it concerns.</summary>
public sealed class CompanyTests
{
    [Fact]
    public void DeletedRolesAreInNobodysWay() => FreshClient.Run(static () =>
    {
        // Thirty applications from roles that have no record in this world. Zoe's own must still
        // succeed, so those thirty may not use up the room for applications.
        string applications = string.Join(", ", Enumerable.Range(1, 30).Select(static role => $"\"{role}\": 9999999999"));
        using var world = new Valleyless(
            Valleyless.Ann, ("friends/7001", $$"""{ "applications": { {{applications}} }, "friends": [1], "blocked": { "2": 5 } }"""));
        var zoe = world.Create("Zoe");
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, zoe, ears);
        lobby.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = "7001" });
        Assert.Equal(ClientRspStatus.Success, ears.Hear(ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser).Res);

        // The line stays open after the role is deleted, and the requests that follow come over
        // it. The guild list is asked for after the attempt to found one, so "Ghosts" would appear
        // in it if it had been founded.
        lobby.Say(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = zoe.Card.RoleId });
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Ghosts" });
        // Names Ann, whose record holds the friend 1 and the blocked role 2. Neither has a role
        // record.
        lobby.Say(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = "7001" });
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
        Assert.Empty(ears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Guild);

        // A friend's client may still list him.
        lobby.Say(ClientMessageID.ClientGetBlockedListReq, new Client_GetBlockedListReq());
        Assert.Empty(ears.Hear(ServerMessageID.ServerGetBlockedListRsp, Server_GetBlockedListRsp.Parser).BlockList);
        // Role 1 can't be found any more, yet taking it off the list has to be answered with
        // success.
        lobby.Say(ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = "1" });
        Assert.Equal(ClientRspStatus.Success, ears.Hear(ServerMessageID.ServerDeleteFriendRsp, Server_DeleteFriendRsp.Parser).Res);
    });

    [Fact]
    public void NobodyBecomesAFriendOfWhomHeBlocksMeanwhile() => FreshClient.Run(static () =>
    {
        // The block stands only in Bob's record, and the application only in Ann's. Agreeing must
        // therefore look at both, or Ann would become a friend of somebody who has blocked her
        // since he asked.
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob,
            ("friends/7001", """{ "applications": { "7002": 9999999999 } }"""), ("friends/7002", """{ "blocked": { "7001": 5 } }"""));
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, ears);
        lobby.Say(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = "7002" });
        Assert.Equal(ClientRspStatus.IsBlockedHim, ears.Hear(ServerMessageID.ServerAgreeApplicationRsp, Server_AgreeApplicationRsp.Parser).Res);
    });

    /// <summary>The server ended when the one record was written, and not yet the other.</summary>
    [Fact]
    public void AFriendshipIsBothSidesOrNeithers() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, Valleyless.Bob, ("friends/7001", """{ "applications": { "7002": 9999999999 } }"""));
        string bobs = world.FileOf("friends/7002");
        // A directory where Bob's record belongs keeps the file from being written, while Ann's
        // can be. This leaves the half-written state without having to stop the server at the
        // right moment.
        Directory.CreateDirectory(bobs);
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, ears);
        lobby.Say(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = "7002" });
        // Ann is told of success all the same; the extra file beside her record shows that the
        // matter is still pending.
        Assert.Equal(ClientRspStatus.Success, ears.Hear(ServerMessageID.ServerAgreeApplicationRsp, Server_AgreeApplicationRsp.Parser).Res);
        Assert.True(File.Exists(world.FileOf("friends/7001") + ".together"));
        // The realm has to end before the directory goes, or it could still write Bob's record
        // itself and the later realm would have nothing to make up for.
        world.Realm.Dispose();
        Directory.Delete(bobs);
        // Two steps up from the record, past the folder of friends, lies the folder of the whole
        // world, from which the second realm reads the same records.
        using var later = new Realm(Path.GetDirectoryName(Path.GetDirectoryName(bobs))!);
        // Asked both ways, because each side has a record of its own and one of them alone could
        // say yes.
        Assert.True(later.Friends.AreFriends(7001, 7002));
        Assert.True(later.Friends.AreFriends(7002, 7001));
    });

    [Fact]
    public void AFriendsLetterFindsRoomHoweverManyOthersHaveWritten() => FreshClient.Run(static () =>
    {
        // Two hundred letters from ten accounts, twenty from each, as the account ends in the id
        // modulo 10. Even ids are marked as from friends and odd ones not, a hundred of each. The
        // id also makes each key different.
        string letters = string.Join(", ", Enumerable.Range(1, 200).Select(static id => $$"""
            {
                "id": {{id}}, "writing": {
                    "key": "{{new Guid(id, 0, 0, new byte[8])}}", "role": 9, "from": "Eve", "title": "Hi", "content": "", "things": [],
                    "account": "eve{{id % 10}}", "isFriends": {{(id % 2 == 0 ? "true" : "false")}}
                }
            }
            """));
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob,
            ("letters/7001", $$"""{ "last": 200, "letters": [{{letters}}] }"""), ("friends/7001", """{ "friends": [7002] }"""));
        // Bob stands in Ann's list of friends, and Zoe does not. They write one after the other,
        // and each line is closed before the next one opens, as it belongs to the function that
        // runs for one writer.
        int[] answers = [.. new[] { world.Realm.Players.Find(7002)!, world.Create("Zoe") }.Select(writer =>
        {
            var ears = new Ears();
            using var line = Neighbour.Enter(world.Realm, writer, ears);
            line.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Ann", "title": "Hello", "text": "" }""" });
            return ears.Hear(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId;
        })];
        // The same box takes the friend's letter and refuses the stranger's; 85001 is also what
        // Person.Write takes as sent.
        Assert.Equal([85001, 85004], answers);
    });

    /// <summary>Somebody may have filled his bag just for that.</summary>
    [Fact]
    public void NobodyTakesAPresentForWhichItsReaderHasNoRoom() => FreshClient.Run(static () =>
    {
        // Fills the places 1 to 35 of Ann's bag, so that the present for signing in finds no room
        // there.
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static place => $$"""{ "kind": "twigs", "place": {{place}} }"""));
        using var world = new Valleyless(
            ("roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow", "belongings": { "bag": [{{bag}}] },
                    "signIn": { "day": 1 }
                }
                """));
        var (annHears, eveHears) = (new Ears(), new Ears());
        using var ann = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, annHears);
        using var eve = Neighbour.Enter(world.Realm, world.Create("Eve"), eveHears);
        // Eve must be in the room before Ann signs in, as it is Eve's client that has to see the
        // present appear.
        eveHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        ann.Say(ClientMessageID.ClientActivitySignInReq, new Client_Activity_SignIn_Req());
        // The present shows up in the room as a creature called "honey". Its object id is known
        // only from this message, and both attempts to pick it up use it.
        Headless.Until(() => eveHears.Last(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)?.Creature.Prefab == "honey");
        var take = new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Pickup,
            TargetObjId = (int)eveHears.Last(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)!.Creature.UserObjId,
        };
        // True stands for a refusal. Eve tries first, while the present is still there; after
        // Ann's turn, her refusal could simply mean that nothing was left.
        Assert.Equal([true, false], new[] { (eve, eveHears), (ann, annHears) }.Select(one =>
        {
            one.Item1.Say(ClientMessageID.ClientPlayActionReq, take);
            return one.Item2.Hear(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode != 0;
        }));
    });

    /// <summary>He comes as one of his roles after the other, and goes in and out: from then on he has to ask.</summary>
    [Fact]
    public void NobodyAloneCrowdsAGuildThatTakesEverybody() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            Valleyless.Bob,
            ("guilds/1", """{ "id": 1, "name": "Millers", "isOpen": true, "members": { "7002": { "post": "postPresident" } } }"""));
        // The letters A to E give five roles, "Ann A" to "Ann E", which come one after the other.
        var roles = Enumerable.Range('A', 5).Select(letter => world.Create($"Ann {(char)letter}")).ToArray();
        foreach (var role in roles)
        {
            using var line = Neighbour.EnterLobby(world.Realm, role);
            Ask(line, GuildCode.CodeGuildApply);
            // A role may end up in either list, so both are searched. The wait also keeps the line
            // open until its request has reached the file.
            Headless.Until(() => Read("members").Concat(Read("wishes")).Contains($"{role.Card.RoleId}"));
        }
        // Bob and three of the five roles are members, and the other two have to wait: 1 + 3 = 4,
        // and 5 - 3 = 2.
        Assert.Equal([4, 2], [Read("members").Length, Read("wishes").Length]);
        using var first = Neighbour.EnterLobby(world.Realm, roles[0]);
        // Nothing is awaited between going out and coming in. What counts is only that the guild,
        // though open, in the end puts this role among the wishes.
        for (int i = 0; i < 10; i++)
        {
            Ask(first, GuildCode.CodeGuildExit);
            Ask(first, GuildCode.CodeGuildApply);
        }
        Headless.Until(() => Read("wishes").Contains($"{roles[0].Card.RoleId}"));

        // Reads the file anew at each call, so Until sees changes as they are written. The keys
        // are the role ids, and a list that is missing counts as empty.
        string[] Read(string list) =>
            [.. JsonNode.Parse(File.ReadAllText(world.FileOf("guilds/1")))![list]?.AsObject().Select(static one => one.Key) ?? []];

        static void Ask(Neighbour line, GuildCode what) =>
            line.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = what, Guildid = 1 });
    });

    [Fact]
    public void WhatWasSaidInAGuildGoesWithIt() => FreshClient.Run(static () =>
    {
        // Filled in with Replace and not with string.Format, which would take the braces of the
        // JSON for places of its own.
        const string Said = """{ "type": 5, "id": "guild_{0}", "lines": [{ "mid": "1", "content": "Hi" }], "heard": { "#7001": 1, "#7002": 1 } }""";
        using var world = new Valleyless(
            Valleyless.Ann, ("guilds/1", """{ "id": 1, "name": "Millers", "level": 1, "members": { "7001": {} } }"""),
            ("chat/5%20guild_1", Said.Replace("{0}", "1")), ("chat/5%20guild_2", Said.Replace("{0}", "2")));
        string[] files = [world.FileOf("chat/5%20guild_1"), world.FileOf("chat/5%20guild_2")];
        // There is no guild 2 in this world, so what was said in it has to go without anybody
        // asking. The talk of guild 1, which exists, must survive the same clearing.
        Headless.Until(() => !File.Exists(files[1]));
        Assert.True(File.Exists(files[0]));

        // The power failed when he had just been sent away.
        Headless.Until(() => !File.ReadAllText(files[0]).Contains("#7002"));
        using var lobby = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!);
        // Ann is the only member, so the guild ends when she leaves it, and its talk has to go
        // too.
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        Headless.Until(() => !File.Exists(files[0]));
    });

    [Fact]
    public void ListsThatHaveGrownForYearsAreToldAsFarAsClientsRead() => FreshClient.Run(static () =>
    {
        // Thirty such texts come to 1.8 million characters, for the letters and again for the
        // guilds' slogans. That is far more than one answer is meant to hold here.
        string text = new('a', 60_000);
        string letters = string.Join(", ", Enumerable.Range(1, 30).Select(id => $$"""
            { "id": {{id}}, "writing": { "key": "{{new Guid(id, 0, 0, new byte[8])}}", "role": 9, "from": "Eve", "title": "Hi", "content": "{{text}}", "things": [] } }
            """));
        using var world = new Valleyless(
        [
            Valleyless.Ann, ("letters/7001", $$"""{ "last": 30, "letters": [{{letters}}] }"""),
            .. Enumerable.Range(1, 30).Select(id => ($"guilds/{id}", $$"""
                { "id": {{id}}, "name": "{{id}}", "level": 1, "slogan": "{{text}}", "members": { "{{id}}": {} } }
                """)),
            .. Enumerable.Range(1, 150).SelectMany(id => new[]
            {
                ($"friends/{id}", """{ "isLinked": true }"""),
                ($"roles/{id}", $$"""{ "account": "{{id}}", "card": { "roleId": "{{id}}", "name": "{{id}}" }, "room": "meadow" }"""),
            }),
        ]);
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, ears);
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
        // Only some of the guilds need to be told; an empty answer, or none at all, would be the
        // failure.
        Assert.NotEmpty(ears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Guild);
        lobby.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        // The last letter told must be number 30, the newest, so where the list is shortened the
        // older letters are those left out.
        Assert.Equal(30ul, ears.Hear(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser).Mail[^1].MailId);
        lobby.Say(ClientMessageID.ClientGetFriendChainReq, new Client_GetFriendChainReq());
        // There are 150 linked roles, of which exactly 100 are told.
        Assert.Equal(100, ears.Hear(ServerMessageID.ServerGetFriendChainRsp, Server_GetFriendChainRsp.Parser).Friendlist.Count);
    });

    [Fact]
    public void AnInvitationBringsNobodyBackWhoWasSentAway() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, ("guilds/1", """{ "id": 1, "name": "Millers", "level": 1, "isOpen": true, "members": { "7001": { "post": "postPresident" } } }"""));
        var (host, eve) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        int id = (int)eve.Card.RoleId;
        var (hostHears, eveHears) = (new Ears(), new Ears());
        using (var lobby = Neighbour.EnterLobby(world.Realm, host, hostHears))
        using (var other = Neighbour.EnterLobby(world.Realm, eve, eveHears))
        {
            // Eve's login has to be complete before she is invited, so that the invitation can
            // reach her.
            eveHears.Hear(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            lobby.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Eve" });
            eveHears.Hear(ServerMessageID.ServerGuildInviteRsp, Server_Guild_Invite_Rsp.Parser);
            // Eve gets in by applying, since the guild is open, and leaves the invitation
            // unanswered. It is this unused invitation that she tries after she has been removed.
            other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 });
            eveHears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser);
            lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = id });
            Assert.Equal(GuildErrorCode.ErrGuildOk, hostHears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode);
            other.Say(ClientMessageID.ClientGuildReinviteReq, new Client_Guild_Reinvite_Req { Isagree = true, Inviterid = 7001 });
            // Sent over the same line right after the late consent, so that the answer shows what
            // came of it. Ann has to be the only member left.
            other.Say(ClientMessageID.ClientSearchGuildReq, new Client_Search_Guild_Req { Name = "Millers" });
            Assert.Single(eveHears.Hear(ServerMessageID.ServerSearchGuildRsp, Server_Search_Guild_Rsp.Parser).Guildinfo.Members.Members);
        }
        // From here on the same is tried with a team, over lines to the room, after the lobby
        // lines have been closed.
        using var first = Neighbour.Enter(world.Realm, host, hostHears);
        using var second = Neighbour.Enter(world.Realm, eve, eveHears);
        eveHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        first.Say(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { PublicType = 1 });
        string team = hostHears.Hear(ServerMessageID.ServerCreateInstanceTeam, Server_Create_Instance_Team.Parser).Teamid;
        first.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = id });
        eveHears.Hear(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser);
        // Again Eve joins by asking, though she has been invited, so that the invitation is still
        // open when she is sent away.
        second.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        eveHears.Hear(ServerMessageID.ServerInstanceTeamJoinApplyRsp, Server_Instance_Team_Join_Apply_Rsp.Parser);

        // Nor does anybody else come by her, who would ask her in again.
        var (zoe, zoeHears) = (world.Create("Zoe"), new Ears());
        using var third = Neighbour.Enter(world.Realm, zoe, zoeHears);
        zoeHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // Eve is in the team when she invites Zoe, so this invitation is good at first and must
        // lose its force when Eve is sent away.
        second.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)zoe.Card.RoleId });
        zoeHears.Hear(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser);
        first.Say(ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Memberid = id });
        eveHears.Hear(ServerMessageID.ServerInstanceTeamKickMemberNtf, Server_Instance_Team_Kick_Member_Ntf.Parser);
        // Both now confirm an invitation they really received, Eve the one from Ann and Zoe the
        // one from Eve. Any answer but 0 is a refusal.
        foreach (var (line, ears) in new[] { (second, eveHears), (third, zoeHears) })
        {
            line.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
            Assert.NotEqual(0, ears.Hear(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);
        }
    });

    [Fact]
    public void AClockThatIsWrongForAMomentForgetsNobodysWish() => FreshClient.Run(static () =>
    {
        // In seconds, 2,592,000 of them.
        const int Month = 30 * 24 * 60 * 60;
        Headless.Start();
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob,
            ("friends/7001", $$"""{ "applications": { "7002": {{Valleyless.Now}} }, "moved": {{Valleyless.Now}} }"""));
        var (eve, zoe) = (world.Create("Eve"), world.Create("Zoe"));
        var ears = new Ears();
        // The clock is a month slow while Eve asks and a month fast while Zoe does. Seen from
        // Zoe's clock, Bob's wish seems thirty days old, and a date from Eve's would seem sixty.
        foreach (var (who, error) in new[] { (eve, -Month), (zoe, Month) })
        {
            Headless.Time.Advance(error);
            using (var lobby = Neighbour.EnterLobby(world.Realm, who, ears))
            {
                lobby.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = "7001" });
                ears.Hear(ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser);
                // Both rounds share these Ears, so without this the second could take Eve's answer
                // for Zoe's and set the clock right too soon.
                ears.Forget(ServerMessageID.ServerSendApplicationRsp);
            }
            Headless.Time.Advance(-error);
        }
        using var line = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, ears);
        line.Say(ClientMessageID.ClientGetApplicationListReq, new Client_GetApplicationListReq());
        // The order counts as well: Bob, Eve, Zoe, as they asked, whatever the clock said at the
        // time.
        Assert.Equal(
            ["7002", $"{eve.Card.RoleId}", $"{zoe.Card.RoleId}"],
            ears.Hear(ServerMessageID.ServerGetApplicationListRsp, Server_GetApplicationListRsp.Parser).AppliedUIDList);
    });

    [Fact]
    public void TeamsAreListedAsFarAsClientsRead() => FreshClient.Run(static () =>
    {
        // Two teams with such names make 1.2 million characters, and only one of them may be
        // listed.
        string name = new('a', 600_000);
        using var world = new Valleyless(Valleyless.Ann, ("teams/all", $$"""
            [{ "id": "1", "name": "{{name}}", "members": [7001], "isFounded": true }, { "id": "2", "name": "{{name}}", "members": [7002], "isFounded": true }]
            """));
        var ears = new Ears();
        using var first = Neighbour.Enter(world.Realm, world.Create("Bob"), ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // The variable gets new Ears while the line is opened, and Bob's line keeps the old ones.
        // The next Hear therefore waits for Ann's room and can't be satisfied by Bob's message.
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, ears = new Ears());
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        line.Say(ClientMessageID.ClientGetInstanceTeamList, new Client_Get_Instance_Team_List());
        Assert.Single(ears.Hear(ServerMessageID.ServerGetInstanceTeamList, Server_Get_Instance_Team_List.Parser).TeamList);
    });

    /// <summary>He could fill her bag with twigs, so that nothing else finds room.</summary>
    [Fact]
    public void WhomSomebodyHasBlockedGivesHimNothing() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            Valleyless.Ann,
            ("friends/7001", """{ "blocked": { "7002": 1 } }"""),
            ("roles/7002", """
                {
                    "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow",
                    "belongings": { "bag": [{ "kind": "twigs", "place": 1 }] }
                }
                """));
        var (first, second) = (new Ears(), new Ears());
        using var bob = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, first);
        // Each is awaited before the next step, so both are in the room when Bob tries to give.
        first.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var ann = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, second);
        second.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // The blocked attempt comes first, since it must leave the twigs with Bob; the second
        // needs them to succeed. That second one shows that it was the block, and nothing else in
        // the request, that stopped the first.
        foreach (bool isBlocked in new[] { true, false })
        {
            world.Realm.Chat.Block(7001, 7002, isBlocked);
            // The same kind of answer is expected twice, and the first must not be read again in
            // the second round.
            first.Forget(ServerMessageID.ServerPlayActionRsp);
            // Ann is addressed by her object in the room, 1001 + 7001 = 8002, not by her role id.
            bob.Say(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.Givealltoplayer, TargetObjId = 1001 + 7001, CondItemObjId = 1 });
            Assert.Equal(isBlocked, first.Hear(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode != 0);
        }
    });
}
