using System.Net.NetworkInformation;
using System.Numerics;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What becomes of rooms and roles, whatever their records say.</summary>
public sealed class RealmTests
{
    static readonly (string File, string Record) ann =
        ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow" }""");

    [Fact]
    public void AHomeThatNobodyIsInEndsAndIsThereWhenSomebodyComes() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless();
        string home = Realm.HomeOf(world.Create("Ann").Card.RoleId);
        var first = world.Realm.Find(home)!;
        Headless.Time.Advance(TimeSpan.FromMinutes(7).TotalSeconds);
        Headless.Until(() => !Listens(first));
        Assert.True(Listens(world.Realm.Find(home)!));

        static bool Listens(GameServer server) =>
            IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Any(place => place.Port == server.Port);
    });

    [Fact]
    public void WordsThatNobodyKnowsAnyMoreShutNobodyOut() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "the old mill",
                    "belongings": { "bag": [null, { "kind": "millstone", "place": 1, "count": 2 }] },
                    "errands": { "open": { "99999": { "millstone": 1 } } }
                }
                """),
            ("rooms/meadow", """{ "structures": [null, { "kind": "mill", "x": 0, "z": 0 }, { "kind": "chest", "x": 0, "z": 0 }] }"""),
            ("teams/all", """[null, { "id": "a", "members": [] }, { "id": "b", "members": [7001, 7002] }]"""),
            ("guilds/1", """{ "id": 1, "name": "Millers", "level": 99, "members": { "7001": {} } }"""),
            ("letters/7001", """{ "last": 1, "letters": [{ "id": 1, "text": "from the miller", "things": "taken" }] }"""));
        var ann = world.Realm.Players.Find(7001)!;
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, ann, ears);
        lobby.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Assert.Empty(ears.Hear(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser).Mail);
        lobby.Say(ClientMessageID.ClientEnterGame, new Client_EnterGame { RoleId = 7001 });
        Assert.Equal(world.Realm.Games[0].Address, ears.Hear(ServerMessageID.ServerEnterGameRes, Server_EnterGame_res.Parser).Url);

        using var line = Neighbour.Enter(world.Realm, ann, ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        Assert.Contains("millstone", ears.Bags);
        Assert.Contains("chest", ears.Seen);

        // His mate was deleted.
        Headless.Time.Advance(2);
        Headless.Until(() => ears.Last(ServerMessageID.ServerSyncInstanceTeam, Server_Sync_Instance_Team.Parser) is { Team.RoleIdList.Count: 0 });
    });

    /// <summary>Ten fences would keep all newcomers from whom they are to talk with.</summary>
    [Fact]
    public void WhatSomebodyHasSetUpStopsOnlyHim() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(ann, ("rooms/meadow", """{ "structures": [{ "kind": "fence", "x": 300, "z": 0, "by": 7001 }] }"""));
        Assert.Equal((int)Collision_Type.Characters, StopsAt(world.Realm.Players.Find(7001)!));
        Assert.Equal(0, StopsAt(world.Create("Bob")));

        int StopsAt(RoleRecord role)
        {
            var ears = new Ears();
            using var line = Neighbour.Enter(world.Realm, role, ears);
            return ears.Hear(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.CollidesMask;
        }
    });

    /// <summary>A lake has grown over his place, or somebody has built around it.</summary>
    [Fact]
    public void WhoComesBackStandsWhereHeCanWalk() => FreshClient.Run(static () =>
    {
        // Closed fences around two places; the second one has a gate.
        string fences = string.Join(", ",
            from corner in new[] { (X: -12, Z: -12), (X: -12, Z: 6) }
            from x in Enumerable.Range(0, 5)
            from z in Enumerable.Range(0, 5)
            where x % 4 == 0 || z % 4 == 0
            let kind = (corner.Z, x, z) == (6, 4, 2) ? "fence_gate" : "fence"
            select $$"""{ "kind": "{{kind}}", "x": {{(corner.X + x) * 100}}, "z": {{(corner.Z + z) * 100}} }""");
        using var world = new Valleyless(PondYard(), null, ann, ("rooms/home%207001", $$"""
            { "structures": [{ "kind": "cabin", "x": 1000, "z": -1000 }, {{fences}}] }
            """));
        var (owner, guest) = (world.Realm.Players.Find(7001)!, world.Create("Bob"));
        (RoleRecord Who, Vector2 Place, Vector2 Then)[] arrivals =
        [
            (owner, new(3.3f, 4), new(3.3f, 4)),
            (owner, new(11, 12), new(6.5f, 12)),
            (owner, new(90000, 4), new(16, 4)),
            (owner, new(-10, -10), new(-10, -10)),
            (guest, new(-10, -9.9f), new(-10, -7)),
            (guest, new(-10, 8), new(-10, 8)),

            // Behind the house nobody would see him.
            (owner, new(10.7f, -9.3f), new(12.53f, -11.13f)),
        ];
        foreach (var (who, place, then) in arrivals)
            Assert.Equal((place, then), (place, Arrive(world.Realm, who, Realm.HomeOf(7001), place)));
    });

    /// <summary>An islet lies between him and the shore. From there nobody could walk on.</summary>
    [Fact]
    public void WhoIsFarOutAtSeaComesToTheNearestShore() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(null, WideSea(), ann);
        var who = world.Realm.Players.Find(7001)!;
        foreach (var place in new Vector2[] { new(-500, 10), new(-290, 10), new(-270, 10) })
            Assert.Equal((place, new(289.5f, 10)), (place, Arrive(world.Realm, who, Realm.FirstRoom, place)));
    });

    /// <returns>Where he then stands.</returns>
    static Vector2 Arrive(Realm realm, RoleRecord who, string room, Vector2 place)
    {
        (who.Room, who.X, who.Z) = (room, (int)(place.X * 100), (int)(place.Y * 100));
        var ears = new Ears();
        using var line = new Neighbour(realm.Find(who.Room)!, who.Card.Name, ears);
        ulong role = who.Card.RoleId;
        line.Say(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = role, Token = realm.GamePasses.Issue(role) });
        line.Say(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req());
        line.Say(ClientMessageID.ClientJoinRoom, new Client_Join_Room());
        ears.Hear(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        return new Vector2(who.X, who.Z) / 100;
    }

    /// <summary>He has moved on, and the next room has written down what became of him.</summary>
    [Fact]
    public void ARoomThatCouldNotWriteOverwritesNothingLater() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless();
        var ann = world.Create("Ann");
        string room = world.FileOf("rooms/meadow");
        Directory.CreateDirectory(room);
        var ears = new Ears();
        using var line = Neighbour.Enter(world.Realm, ann, ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        line.Say(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = "harbour" });
        ears.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        Headless.Until(() => File.Exists(room + ".together"));
        ann.X = 4711;
        world.Realm.Players.Save(ann);
        Directory.Delete(room);
        Headless.Until(() => File.Exists(room) && !File.Exists(room + ".together"));
        Assert.Contains("4711", File.ReadAllText(world.FileOf($"roles/{ann.Card.RoleId}")));
    });

    /// <summary>The disk takes her record, but not that of the room where she has left something.</summary>
    [Fact]
    public void WhoGoesOnIsKeptTogetherWithTheRoomBefore() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless();
        var ann = new Owner(world.Realm, "Ann", """{ "bag": [{ "kind": "axe", "place": 1 }, { "kind": "rope", "place": 2 }] }""");
        string letters = world.FileOf($"letters/{world.Create("Bob").Card.RoleId}");
        string record = world.FileOf($"roles/{world.Realm.Players.Find("Ann")!.Card.RoleId}"), room = world.FileOf("rooms/meadow");
        ann.Catch();
        Headless.Until(() => File.ReadAllText(record).Contains("axe"));
        Directory.CreateDirectory(room + ".new");
        ann.Ask(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = ann.IdOf("axe") });
        ann.Ask(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf
        {
            Content = $$"""{ "to": "Bob", "title": "For you", "text": "It holds.", "things": [{{ann.IdOf("rope")}}] }""",
        });
        ann.Ask(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = "harbour" },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        ann.BreakLine();
        ann.Catch();
        ann.Ask(ClientMessageID.ClientLeaveGame, new Client_Leave_Game(), ServerMessageID.ServerLeaveGame, Server_Leave_Game.Parser);
        Assert.Contains("axe", File.ReadAllText(record));
        Assert.False(File.Exists(letters));
        Directory.Delete(room + ".new");
        Headless.Until(() => File.Exists(room) && File.ReadAllText(room).Contains("axe") && !File.ReadAllText(record).Contains("axe"));
    });

    [Fact]
    public void AnAccountIsInTheWorldAsOneRole() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless();
        var (one, other) = (world.Create("Ann"), world.Create("Zoe"));
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, one, ears);
        ears.Hear(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
        using var line = Neighbour.Enter(world.Realm, one, ears);
        Assert.Equal(Server_AuthGameResponse.Types.ResponseCode.Ok,
            ears.Hear(ServerMessageID.ServerAuthGameResponse, Server_AuthGameResponse.Parser).Code);
        lobby.Say(ClientMessageID.ClientEnterGame, new Client_EnterGame { RoleId = other.Card.RoleId });
        Headless.Until(() => world.Realm.Games[0].Peers.Count == 0 && world.Realm.GamePasses.Holders.SequenceEqual([other.Card.RoleId]));

        // Nor in two rooms at once, with the same bag: who asks the lobby to let him in is no longer at somebody's home.
        other.Room = Realm.HostOf(1);
        var visitHears = new Ears();
        using var visit = Neighbour.Enter(world.Realm, other, visitHears);
        visitHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        lobby.Say(ClientMessageID.ClientEnterGame, new Client_EnterGame { RoleId = other.Card.RoleId });
        Headless.Until(() => world.Realm.Find(Realm.HostOf(1))!.Peers.Count == 0 && other.Room == Realm.FirstRoom);
    });

    [Fact]
    public void WhoLeavesMakesRoomAlsoWhenTheDiskKeepsNothing() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless();
        var ann = world.Create("Ann");
        Directory.CreateDirectory(world.FileOf($"friends/{ann.Card.RoleId}"));
        var ears = new Ears();
        using (Neighbour.EnterLobby(world.Realm, ann, ears))
            ears.Hear(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
        Headless.Until(() => world.Realm.Lobby.Peers.Count == 0);
        Headless.Frame(301);
        Assert.Empty(world.Realm.LobbyPasses.Holders);
    });

    [Fact]
    public void DeletedRolesAreInNobodysWay() => FreshClient.Run(static () =>
    {
        string applications = string.Join(", ", Enumerable.Range(1, 30).Select(static role => $"\"{role}\": 9999999999"));
        using var world = new Valleyless(
            ann, ("friends/7001", $$"""{ "applications": { {{applications}} }, "friends": [1], "blocked": { "2": 5 } }"""));
        var zoe = world.Create("Zoe");
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, zoe, ears);
        lobby.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = "7001" });
        Assert.Equal(ClientRspStatus.Success, ears.Hear(ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser).Res);

        lobby.Say(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = zoe.Card.RoleId });
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Ghosts" });
        lobby.Say(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = "7001" });
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
        Assert.Empty(ears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Guild);

        // A friend's client may still list him.
        lobby.Say(ClientMessageID.ClientGetBlockedListReq, new Client_GetBlockedListReq());
        Assert.Empty(ears.Hear(ServerMessageID.ServerGetBlockedListRsp, Server_GetBlockedListRsp.Parser).BlockList);
        lobby.Say(ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = "1" });
        Assert.Equal(ClientRspStatus.Success, ears.Hear(ServerMessageID.ServerDeleteFriendRsp, Server_DeleteFriendRsp.Parser).Res);
    });

    [Fact]
    public void NobodyBecomesAFriendOfWhomHeBlocksMeanwhile() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow" }"""),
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
        using var world = new Valleyless(ann, ("friends/7001", """{ "applications": { "7002": 9999999999 } }"""));
        var bob = world.Create("Bob");
        string bobs = world.FileOf($"friends/{bob.Card.RoleId}");
        Directory.CreateDirectory(bobs);
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, ears);
        lobby.Say(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = $"{bob.Card.RoleId}" });
        Assert.Equal(ClientRspStatus.Success, ears.Hear(ServerMessageID.ServerAgreeApplicationRsp, Server_AgreeApplicationRsp.Parser).Res);
        Assert.True(File.Exists(world.FileOf("friends/7001") + ".together"));
        world.Realm.Dispose();
        Directory.Delete(bobs);
        using var later = new Realm(Path.GetDirectoryName(Path.GetDirectoryName(bobs))!);
        Assert.True(later.Friends.AreFriends(7001, bob.Card.RoleId));
        Assert.True(later.Friends.AreFriends(bob.Card.RoleId, 7001));
    });

    [Fact]
    public void StrangersLeaveRoomForLettersOfFriends() => FreshClient.Run(static () =>
    {
        string letters = string.Join(", ", Enumerable.Range(1, 100).Select(static id => $$"""
            { "id": {{id}}, "writing": { "key": "{{new Guid(id, 0, 0, new byte[8])}}", "role": 9, "from": "Eve", "title": "Hi", "content": "", "things": [], "account": "eve{{id}}" } }
            """));
        using var world = new Valleyless(
            ann, ("letters/7001", $$"""{ "last": 100, "letters": [{{letters}}] }"""), ("friends/7001", """{ "friends": [7002] }"""));
        int[] answers = [.. new[] { "Bob", "Zoe" }.Select(name =>
        {
            var ears = new Ears();
            using var line = Neighbour.Enter(world.Realm, world.Create(name), ears);
            line.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Ann", "title": "Hello", "text": "" }""" });
            return ears.Hear(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId;
        })];
        Assert.Equal([85001, 85004], answers);
    });

    /// <summary>Somebody may have filled his bag just for that.</summary>
    [Fact]
    public void NobodyTakesAPresentForWhichItsReaderHasNoRoom() => FreshClient.Run(static () =>
    {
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
        eveHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        ann.Say(ClientMessageID.ClientActivitySignInReq, new Client_Activity_SignIn_Req());
        Headless.Until(() => eveHears.Last(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)?.Creature.Prefab == "honey");
        var take = new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Pickup,
            TargetObjId = (int)eveHears.Last(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)!.Creature.UserObjId,
        };
        Assert.Equal([true, false], new[] { (eve, eveHears), (ann, annHears) }.Select(one =>
        {
            one.Item1.Say(ClientMessageID.ClientPlayActionReq, take);
            return one.Item2.Hear(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode != 0;
        }));
    });

    /// <summary>A home can become so large that it can't be told in one message.</summary>
    [Fact]
    public void WhatIsTooLongForAClientDoesNotShutItOut() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless();
        var ears = new Ears();
        using var line = Neighbour.Enter(world.Realm, world.Create("Ann"), ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        var peer = world.Realm.Games[0].Peers[0];
        peer.Send(ServerMessageID.ServerHomeInfo, new Server_Home_Info { Name = new string('a', 1024 * 1024) });
        peer.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = 1 });
        Assert.Equal(1, ears.Hear(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);
    });

    [Fact]
    public void WhatWasSaidInAGuildGoesWithIt() => FreshClient.Run(static () =>
    {
        const string Said = """{ "type": 5, "id": "guild_{0}", "lines": [{ "mid": "1", "content": "Hi" }], "heard": { "#7001": 1, "#7002": 1 } }""";
        using var world = new Valleyless(
            ("guilds/1", """{ "id": 1, "name": "Millers", "level": 1, "members": { "7001": {} } }"""),
            ("chat/5%20guild_1", Said.Replace("{0}", "1")), ("chat/5%20guild_2", Said.Replace("{0}", "2")));
        string[] files = [world.FileOf("chat/5%20guild_1"), world.FileOf("chat/5%20guild_2")];
        Headless.Until(() => !File.Exists(files[1]));
        Assert.True(File.Exists(files[0]));

        // The power failed when he had just been sent away.
        Headless.Until(() => !File.ReadAllText(files[0]).Contains("#7002"));
        using var lobby = Neighbour.EnterLobby(world.Realm, world.Create("Ann"));
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        Headless.Until(() => !File.Exists(files[0]));
    });

    [Fact]
    public void ListsThatHaveGrownForYearsAreToldAsFarAsClientsRead() => FreshClient.Run(static () =>
    {
        string text = new('a', 60_000);
        string letters = string.Join(", ", Enumerable.Range(1, 30).Select(id => $$"""
            { "id": {{id}}, "writing": { "key": "{{new Guid(id, 0, 0, new byte[8])}}", "role": 9, "from": "Eve", "title": "Hi", "content": "{{text}}", "things": [] } }
            """));
        using var world = new Valleyless(
        [
            ann, ("letters/7001", $$"""{ "last": 30, "letters": [{{letters}}] }"""),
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
        Assert.NotEmpty(ears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Guild);
        lobby.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Assert.Equal(30ul, ears.Hear(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser).Mail[^1].MailId);
        lobby.Say(ClientMessageID.ClientGetFriendChainReq, new Client_GetFriendChainReq());
        Assert.Equal(100, ears.Hear(ServerMessageID.ServerGetFriendChainRsp, Server_GetFriendChainRsp.Parser).Friendlist.Count);
    });

    [Fact]
    public void AnInvitationBringsNobodyBackWhoWasSentAway() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(ann, ("guilds/1", """{ "id": 1, "name": "Millers", "level": 1, "isOpen": true, "members": { "7001": { "post": "postPresident" } } }"""));
        var (host, eve) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        int id = (int)eve.Card.RoleId;
        var (hostHears, eveHears) = (new Ears(), new Ears());
        using (var lobby = Neighbour.EnterLobby(world.Realm, host, hostHears))
        using (var other = Neighbour.EnterLobby(world.Realm, eve, eveHears))
        {
            eveHears.Hear(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            lobby.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = "Eve" });
            eveHears.Hear(ServerMessageID.ServerGuildInviteRsp, Server_Guild_Invite_Rsp.Parser);
            other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 });
            eveHears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser);
            lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = id });
            Assert.Equal(GuildErrorCode.ErrGuildOk, hostHears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode);
            other.Say(ClientMessageID.ClientGuildReinviteReq, new Client_Guild_Reinvite_Req { Isagree = true, Inviterid = 7001 });
            other.Say(ClientMessageID.ClientSearchGuildReq, new Client_Search_Guild_Req { Name = "Millers" });
            Assert.Single(eveHears.Hear(ServerMessageID.ServerSearchGuildRsp, Server_Search_Guild_Rsp.Parser).Guildinfo.Members.Members);
        }
        using var first = Neighbour.Enter(world.Realm, host, hostHears);
        using var second = Neighbour.Enter(world.Realm, eve, eveHears);
        eveHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        first.Say(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { PublicType = 1 });
        string team = hostHears.Hear(ServerMessageID.ServerCreateInstanceTeam, Server_Create_Instance_Team.Parser).Teamid;
        first.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = id });
        eveHears.Hear(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser);
        second.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        eveHears.Hear(ServerMessageID.ServerInstanceTeamJoinApplyRsp, Server_Instance_Team_Join_Apply_Rsp.Parser);
        first.Say(ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Memberid = id });
        eveHears.Hear(ServerMessageID.ServerInstanceTeamKickMemberNtf, Server_Instance_Team_Kick_Member_Ntf.Parser);
        second.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        Assert.NotEqual(0, eveHears.Hear(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);
    });

    /// <summary>Clients mean a player by his number in the room: what is for the one would go to the other.</summary>
    [Fact]
    public void NoTwoPlayersHaveTheSameNumberHoweverManyRolesThereAre() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ann, ("roles/97001", """{ "account": "eve", "card": { "roleId": "97001", "name": "Eve" }, "room": "meadow" }"""));
        var (annHears, eveHears) = (new Ears(), new Ears());
        using var first = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, annHears);
        annHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var second = Neighbour.Enter(world.Realm, world.Realm.Players.Find(97001)!, eveHears);
        Assert.NotEqual(
            annHears.Hear(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.UserObjId,
            eveHears.Hear(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.UserObjId);
    });

    [Fact]
    public void AClockThatIsPutRightAtMidnightDoublesNoPresent() => FreshClient.Run(static () =>
    {
        Headless.Start();
        int month = 12 * Headless.Time.UtcNow.Year + Headless.Time.UtcNow.Month;
        using var world = new Valleyless(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow", "signIn": { "day": 1 } }"""),
            ("roles/7002", $$"""
                {
                    "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7002",
                    "dungeons": { "lastMonth": {{month}}, "paidMonth": {{month + 1}} }
                }
                """));
        var ears = new Ears();
        using (var cellar = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, ears))
        {
            cellar.Say(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
            Assert.Equal(0, ears.Hear(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).BattleSeasonPrize);
        }
        Headless.Time.Advance((Headless.Time.UtcNow.Date.AddDays(1) - Headless.Time.UtcNow).TotalSeconds);
        Assert.Equal(0, SignIn(world.Realm));
        world.Realm.Dispose();
        Headless.Time.Advance(-1);
        using var later = new Realm(Path.GetDirectoryName(Path.GetDirectoryName(world.FileOf("roles/7001")))!, clock: new ClientsTime());
        later.Start();
        Assert.Equal(1, SignIn(later));

        static int SignIn(Realm realm)
        {
            var ears = new Ears();
            using var line = Neighbour.Enter(realm, realm.Players.Find(7001)!, ears);
            ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
            line.Say(ClientMessageID.ClientActivitySignInReq, new Client_Activity_SignIn_Req());
            return ears.Hear(ServerMessageID.ServerActivitySignInRsp, Server_Activity_SignIn_Rsp.Parser).Ret;
        }
    });

    /// <summary>It was years ahead when a worm was sent, a plant fed, and something kept for somebody.</summary>
    [Fact]
    public void AClockThatIsPutBackHoldsNothingUp() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var world = new Valleyless(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow",
                    "dungeons": { "passed": [1], "worms": { "1": 9999999999 } }
                }
                """),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "home 7002" }"""),
            ("rooms/meadow", """{ "dropped": [{ "what": { "kind": "honey" }, "x": 0, "z": 0, "by": 7002, "keptUntil": 9999999999 }] }"""),
            ("rooms/home%207002", $$"""
                { "structures": [{ "kind": "carrot_plant", "x": 0, "z": 300, "crop": { "since": {{SecondsNow()}}, "fasterUntil": 9999999999 } }] }
                """));
        var ears = new Ears();
        using (var home = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, ears))
        {
            Assert.Equal(300, Assert.Single(ears.Hear(ServerMessageID.ServerGetHomeBuildingSpeed, Server_Get_HomeBuilding_Speed.Parser).List).Time);

            // By the time that this is answered, the plant has grown.
            home.Say(ClientMessageID.ClientUpgradeBuildingReq, new Client_Upgrade_Building_Req());
            Headless.Until(() =>
            {
                Headless.Time.Advance(0.1);
                return ears.Last(ServerMessageID.ServerUpgradeBuildingRsp, Server_Upgrade_Building_Rsp.Parser) != null;
            });
        }
        Headless.Until(() => !File.ReadAllText(world.FileOf("rooms/home%207002")).Contains("9999999999"));

        ears = new Ears();
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        Assert.Contains(Com_Actions.Pickup, ears.Hear(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Creature.Actions);
        Headless.Until(() =>
        {
            Headless.Time.Advance(60);
            ears.Forget(ServerMessageID.ServerGetCleanUpInstanceRewardRes);
            line.Say(ClientMessageID.ClientGetCleanUpInstanceRewardReq, new Client_Get_CleanUp_Instance_Reward_Req { Instid = 1 });
            return ears.Hear(ServerMessageID.ServerGetCleanUpInstanceRewardRes, Server_Get_CleanUp_Instance_Reward_Res.Parser).Ret == 0;
        });
    });

    [Fact]
    public void AClockThatIsWrongForAMomentForgetsNobodysWish() => FreshClient.Run(static () =>
    {
        const int Month = 30 * 24 * 60 * 60;
        Headless.Start();
        using var world = new Valleyless(
            ann, ("friends/7001", $$"""{ "applications": { "7002": {{SecondsNow()}} }, "moved": {{SecondsNow()}} }"""));
        world.Create("Bob");
        var ears = new Ears();
        foreach (var (name, error) in new[] { ("Eve", -Month), ("Zoe", Month) })
        {
            Headless.Time.Advance(error);
            using (var lobby = Neighbour.EnterLobby(world.Realm, world.Create(name), ears))
            {
                lobby.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = "7001" });
                ears.Hear(ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser);
                ears.Forget(ServerMessageID.ServerSendApplicationRsp);
            }
            Headless.Time.Advance(-error);
        }
        using var line = Neighbour.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, ears);
        line.Say(ClientMessageID.ClientGetApplicationListReq, new Client_GetApplicationListReq());
        Assert.Equal(
            ["7002", "7003", "7004"], ears.Hear(ServerMessageID.ServerGetApplicationListRsp, Server_GetApplicationListRsp.Parser).AppliedUIDList);
    });

    static long SecondsNow() => new DateTimeOffset(Headless.Time.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds();

    [Fact]
    public void TeamsAreListedAsFarAsClientsRead() => FreshClient.Run(static () =>
    {
        string name = new('a', 600_000);
        using var world = new Valleyless(ann, ("teams/all", $$"""
            [{ "id": "1", "name": "{{name}}", "members": [7001], "isFounded": true }, { "id": "2", "name": "{{name}}", "members": [7002], "isFounded": true }]
            """));
        var ears = new Ears();
        using var first = Neighbour.Enter(world.Realm, world.Create("Bob"), ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, ears = new Ears());
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        line.Say(ClientMessageID.ClientGetInstanceTeamList, new Client_Get_Instance_Team_List());
        Assert.Single(ears.Hear(ServerMessageID.ServerGetInstanceTeamList, Server_Get_Instance_Team_List.Parser).TeamList);
    });

    /// <summary>Its owner never goes down again, and the servers were killed soon after his friend had gone.</summary>
    [Fact]
    public void WhatSomebodyHasLeftInAFriendsCellarFollowsHim() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""),
            ("rooms/cellar%207001", """
                {
                    "dropped": [{ "what": { "kind": "honey" }, "x": 0, "z": 0, "by": 7002 }, { "what": { "kind": "twigs" }, "x": 0, "z": 0, "by": 7001 }],
                    "structures": [
                        { "kind": "chest", "x": 300, "z": 300, "by": 7002, "things": [{ "kind": "gold", "place": 1 }] },
                        { "kind": "prize", "x": 600, "z": 300, "shares": { "7002": [{ "kind": "feather", "place": 1 }] } },
                        { "kind": "crate", "x": 0, "z": 300, "things": [{ "kind": "rope", "place": 1, "by": 7002 }, { "kind": "flint", "place": 2, "by": 7001 }] }
                    ]
                }
                """));
        var ears = new Ears();
        using (Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, ears))
            ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        Headless.Until(() => world.Realm.Find(Realm.CellarOf(7001))!.Peers.Count == 0);
        using var later = new Valleyless(world.Records);
        Headless.Time.Advance(TimeSpan.FromMinutes(7).TotalSeconds);
        Headless.Until(() => !File.Exists(later.FileOf("visited/cellar%207001")));
        string letters = File.ReadAllText(later.FileOf("letters/7002"));
        Assert.Equal(["honey", "gold", "feather", "rope"],
            new[] { "honey", "twigs", "gold", "feather", "rope", "flint" }.Where(kind => letters.Contains($"\"{kind}\"")));
        Headless.Until(() => File.ReadAllText(later.FileOf("rooms/cellar%207001")) is var cellar && cellar.Contains("twigs") && !cellar.Contains("gold"));
    });

    /// <summary>After years, nobody's game could show all that players have put down where everybody comes.</summary>
    [Fact]
    public void WhereTooMuchLiesAroundEachGetsHisOwnBack() => FreshClient.Run(static () =>
    {
        var twigs = Enumerable.Range(0, 501).Select(place => $$"""
            { "what": { "kind": "twigs" }, "x": {{place}}, "z": 0, "isNew": true, "since": {{SecondsNow()}} }
            """);
        using var world = new Valleyless(
            ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow" }"""),
            ("rooms/meadow", $$"""{ "dropped": [{ "what": { "kind": "honey" }, "x": 0, "z": 0, "by": 7002 }, {{string.Join(", ", twigs)}}] }"""));
        using (Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!))
            Headless.Until(() => File.Exists(world.FileOf("letters/7002")) && File.ReadAllText(world.FileOf("letters/7002")).Contains("honey"));
        Headless.Until(() => File.ReadAllText(world.FileOf("rooms/meadow")).Split("twigs").Length == 502);
    });

    /// <summary>The letter could not be written down before he had gone, and nobody comes there any more.</summary>
    [Fact]
    public void WhatAGuestHadNoRoomForFollowsHim() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow" }"""),
            ("rooms/home%207001", """
                {
                    "post": [{
                        "to": 7002, "writing": {
                            "key": "6b3b1a52-6f0e-4c55-9d53-0d8f6a5f5c11", "role": 0, "from": "", "title": "", "content": "", "table": "worm",
                            "things": [{ "kind": "honey", "place": 1 }]
                        }
                    }]
                }
                """));
        world.Realm.Find(Realm.HomeOf(7001));
        Headless.Time.Advance(TimeSpan.FromMinutes(7).TotalSeconds);
        string letters = world.FileOf("letters/7002");
        Headless.Until(() => File.Exists(letters) && File.ReadAllText(letters).Contains("honey"));
    });

    /// <summary>His friend's machine is faster. Behind the next door lies a treasure.</summary>
    [Fact]
    public void WhoComesIntoTheCellarMoreSlowlyIsWhereHisFriendHasGone() => FreshClient.Run(static () =>
    {
        using var world = Descend(ChamberKind.Lucky, out var side);
        var (annHears, bobHears) = (new Ears(), new Ears());
        var bob = world.Realm.Players.Find(7002)!;
        using var slow = new Neighbour(world.Realm.Find(bob.Room)!, "Bob", bobHears);
        slow.Say(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7002, Token = world.Realm.GamePasses.Issue(7002) });
        slow.Say(ClientMessageID.ClientJoinRoom, new Client_Join_Room());
        var before = bobHears.Hear(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        bobHears.Forget(ServerMessageID.ServerEnterRoomRsp);
        using var fast = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, annHears);
        fast.Say(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        var next = annHears.Hear(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);

        slow.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Assert.Equal(next.World, bobHears.Hear(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser).World);
        Assert.NotEqual(next.World, before.World);
        slow.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        bobHears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        Headless.Until(() => File.ReadAllText(world.FileOf("rooms/cellar%207001")) is var cellar
            && JsonNode.Parse(cellar)!["structures"]?.AsArray().FirstOrDefault(static one => $"{one!["kind"]}" == "prize") is { } prize
            && prize["shares"]!.AsObject().Select(static share => share.Key).Order().SequenceEqual(["7001", "7002"]));
    });

    /// <summary>The game was updated meanwhile.</summary>
    [Fact]
    public void WhatIsNoMoreInTheTablesKeepsNobodyInTheCellar() => FreshClient.Run(static () =>
    {
        using var world = Descend(ChamberKind.Shop, out var side, """
            "dungeon": 99, "wares": [{ "good": "millstone", "x": 0, "z": 0 }], "camp": { "offers": [99] }, "talents": { "7001": ["milling"] },
            """, "mill");
        var ears = new Ears();
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);

        // An errand that is no more keeps no other one from ending in time.
        Headless.Until(() => ears.Last(ServerMessageID.ServerTaskScheduleNtf, Server_TaskSchedule_Ntf.Parser) is { Tasks: [{ TaskId: 2018, Status: 3 }] });
        line.Say(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        ears.Hear(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        ears.Forget(ServerMessageID.ServerReadyRsp);
        line.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        line.Say(ClientMessageID.ClientRoguelikeRequireReq, new Client_Roguelike_Require_Req());
        ears.Hear(ServerMessageID.ServerRoguelikeRequireRsp, Server_Roguelike_Require_Rsp.Parser);
    });

    /// <summary>The next time she begins at the top. He goes on where he is.</summary>
    [Fact]
    public void WhoseFriendHasHadEnoughOfTheCellarComesToTheCampAllTheSame() => FreshClient.Run(static () =>
    {
        using var world = Descend(ChamberKind.Camp, out var side, "\"isOver\": true,");
        var ears = new Ears();
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, ears);
        line.Say(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        ears.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        line.Say(ClientMessageID.ClientJoinRoom, new Client_Join_Room());
        Assert.Equal(WorldType.WorldCamp, ears.Hear(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser).Roomtype);
    });

    /// <summary>She has ended her game when she saw what she had won.</summary>
    [Fact]
    public void WhoHasHadEnoughOfTheCellarBeginsAtTheTop() => FreshClient.Run(static () =>
    {
        using var world = Descend(ChamberKind.Camp, out _);
        var ears = new Ears();
        using (var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, ears))
        {
            line.Say(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
            ears.Hear(ServerMessageID.ServerRoguelikeTotalPrize, Server_Roguelike_Total_Prize.Parser);
        }
        var cellar = world.Realm.Find(Realm.CellarOf(7001))!;
        Headless.Until(() => cellar.Peers.Count == 0);
        using var next = new Neighbour(cellar, "Ann", ears = new Ears());
        next.Say(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7001, Token = world.Realm.GamePasses.Issue(7001) });
        next.Say(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req { Reconnect = 1 });
        next.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Assert.Equal(1u, ears.Hear(ServerMessageID.ServerRoguelikeAimId, Server_Roguelike_AimID.Parser).Room.Roomid);
    });

    /// <summary>It has stood there before all players, and nobody comes back to it.</summary>
    [Fact]
    public void WhatSomebodyPutsIntoACrateInTheCellarIsHisWhenHeGoesOn() => FreshClient.Run(static () =>
    {
        using var world = Descend(ChamberKind.Camp, out var side);
        var bob = world.Realm.Players.Find(7002)!;
        var ears = new Ears();
        using (var line = Neighbour.Enter(world.Realm, bob, ears))
        {
            // The crate is the first thing of the room, and the axe in his bag the first that can be carried.
            const int crate = 2_000_000;
            line.Say(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = crate });
            line.Say(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = 1 });
            Assert.Equal(Game_ErrorCode.Success, ears.Hear(ServerMessageID.ServerClickChangeItemRsp, Server_Click_Change_Item_Rsp.Parser).ErrorCode);
            line.Say(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
            ears.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        }
        Assert.Contains("axe", Belongings.CountAllOwn(bob).Keys);
    });

    /// <summary>Ann takes the crate apart, or has the worm fetch what lies in the letterbox.</summary>
    [Fact]
    public void WhatLiesWithAFriendsThingsInTheCellarStaysHisWhateverSheDoes() => FreshClient.Run(static () =>
    {
        foreach (string box in new[] { "crate", "bitten_mailbox" })
        {
            using var world = Descend(ChamberKind.Camp, out var side, box: box);
            var (anns, bobs) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Find(7002)!);
            var (first, second) = (new Ears(), new Ears());
            using var bob = Neighbour.Enter(world.Realm, bobs, first);

            // The box is the first thing of the room, and the axe in his bag the first that can be carried.
            const int thing = 2_000_000;
            var look = new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = thing };
            bob.Say(ClientMessageID.ClientPlayActionReq, look);
            bob.Say(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = 1 });
            Assert.Equal(Game_ErrorCode.Success, first.Hear(ServerMessageID.ServerClickChangeItemRsp, Server_Click_Change_Item_Rsp.Parser).ErrorCode);
            using var ann = Neighbour.Enter(world.Realm, anns, second);
            if (box == "crate")
            {
                ann.Say(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Hammer, TargetObjId = thing });
                Headless.Until(() =>
                {
                    Headless.Time.Advance(0.02);
                    return second.Seen.Contains("log");
                });
            }
            else
            {
                ann.Say(ClientMessageID.ClientPlayActionReq, look);
                ann.Say(ClientMessageID.ClientRoguelikeMail,
                    new Client_Roguelike_Mail { List = { new RlMailItem { Type = bag_type.Container, Slot = 1 } } });
                Assert.Equal(0, second.Hear(ServerMessageID.ServerRoguelikeMail, Server_Roguelike_Mail.Parser).Ret);
            }
            ann.Say(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
            second.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
            Headless.Until(() => Belongings.CountAllOwn(bobs).ContainsKey("axe")
                || File.Exists(world.FileOf("letters/7002")) && File.ReadAllText(world.FileOf("letters/7002")).Contains("axe"));
            Assert.Equal(box == "crate", Belongings.CountAllOwn(anns).ContainsKey("log"));
        }
    });

    /// <summary>Both have honey at Ann's fire, and he has cooked there.</summary>
    [Fact]
    public void WhatLiesAmongAFriendsThingsOfTheSameKindIsStillHis() => FreshClient.Run(static () =>
    {
        using var world = Descend(ChamberKind.Camp, out var side, box: "campfire", bag: "honey", inside: """
            "things": [{ "kind": "honey", "place": 1, "count": 3, "by": 7001 }], "meal": { "dish": "roast", "portions": 2, "ready": 1e9, "by": 7002 }
            """);
        var bob = world.Realm.Players.Find(7002)!;
        var ears = new Ears();
        using var line = Neighbour.Enter(world.Realm, bob, ears);

        // The fire is the first thing of the room, and his honey the first that can be carried.
        line.Say(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = 2_000_000 });
        line.Say(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = 1 });
        Assert.Equal(Game_ErrorCode.Success, ears.Hear(ServerMessageID.ServerClickChangeItemRsp, Server_Click_Change_Item_Rsp.Parser).ErrorCode);
        line.Say(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        ears.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        Assert.Equal([("honey", 1), ("roast", 2)], Belongings.CountAllOwn(bob).Select(static own => (own.Key, own.Value)).Order());
    });

    [Fact]
    public void WhoComesToTheCellarLaterGetsNothingForWhatWasDoneBefore() => FreshClient.Run(static () =>
    {
        const int waits = 1;
        using var world = Descend(ChamberKind.Camp, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        var eve = world.Create("Eve");
        eve.Room = Realm.CellarOf(7001);
        foreach (var (who, gets) in new[] { (world.Realm.Players.Find(7002)!, true), (eve, false) })
        {
            var ears = new Ears();
            using var line = Neighbour.Enter(world.Realm, who, ears);
            line.Say(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
            var floor = Assert.Single(ears.Hear(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
            Assert.Equal(gets, floor.PrizeFlag == waits);
        }
    });

    /// <summary>Bob has asked for others while she looked at them.</summary>
    [Fact]
    public void NobodyPaysInTheCampForWhatHeHasNotSeen() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001", "belongings": { "bag": [
                        { "kind": "gold", "place": 1, "count": 20 }, { "kind": "mushroom", "place": 2, "count": 9 }, { "kind": "meat", "place": 3, "count": 9 },
                        { "kind": "feather", "place": 4, "count": 9 }, { "kind": "stone", "place": 5, "count": 9 }
                    ] }
                }
                """),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""),
            ("rooms/cellar%207001", """{ "cellar": { "seed": 4, "chamber": 0 } }"""));
        var (first, second) = (new Ears(), new Ears());
        using var ann = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, first);
        using var bob = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, second);
        Assert.Equal(0, Ask(0));
        bob.Say(ClientMessageID.ClientRoguelikeCampShopRefreshReq, new Client_Roguelike_CampShop_Refresh_Req());
        second.Hear(ServerMessageID.ServerRoguelikeRequireRsp, Server_Roguelike_Require_Rsp.Parser);
        Assert.Equal(0, Ask(1));
        Assert.Equal(1, Ask(1));

        // How many of them are gone then.
        int Ask(uint wanted)
        {
            first.Forget(ServerMessageID.ServerRoguelikeRequireRsp);
            ann.Say(ClientMessageID.ClientRoguelikeRequireReq, new Client_Roguelike_Require_Req { Ret = wanted });
            return first.Hear(ServerMessageID.ServerRoguelikeRequireRsp, Server_Roguelike_Require_Rsp.Parser)
                .RoguelikeRequireList.Count(static offer => offer.IsbuyPrefab);
        }
    });

    /// <summary>Others would strike in vain.</summary>
    [Fact]
    public void OnlyWhoHasSetSomethingUpIsOfferedToTakeItApart() => FreshClient.Run(static () =>
    {
        const string hammer = "\"room\": \"meadow\", \"belongings\": { \"worn\": [{ \"kind\": \"hammer\", \"place\": 1 }] }";
        using var world = new Valleyless(
            ("roles/7001", $$"""{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, {{hammer}} }"""),
            ("roles/7002", $$"""{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, {{hammer}} }"""),
            ("rooms/meadow", """{ "structures": [{ "kind": "crate", "x": 100, "z": 0, "by": 7001 }] }"""));
        foreach (ulong role in new ulong[] { 7001, 7002 })
        {
            var ears = new Ears();
            using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(role)!, ears);
            line.Say(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Hammer, TargetObjId = 2_000_000 });
            Assert.Equal(role == 7001, ears.Hear(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode == 0);
        }
    });

    /// <summary>He could fill her bag with twigs, so that nothing else finds room.</summary>
    [Fact]
    public void WhomSomebodyHasBlockedGivesHimNothing() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow" }"""),
            ("friends/7001", """{ "blocked": { "7002": 1 } }"""),
            ("roles/7002", """
                {
                    "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow",
                    "belongings": { "bag": [{ "kind": "twigs", "place": 1 }] }
                }
                """));
        var (first, second) = (new Ears(), new Ears());
        using var bob = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7002)!, first);
        first.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var ann = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!, second);
        second.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        foreach (bool isBlocked in new[] { true, false })
        {
            world.Realm.Chat.Block(7001, 7002, isBlocked);
            first.Forget(ServerMessageID.ServerPlayActionRsp);
            bob.Say(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.Givealltoplayer, TargetObjId = 1001 + 7001, CondItemObjId = 1 });
            Assert.Equal(isBlocked, first.Hear(ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode != 0);
        }
    });

    /// <summary>He came along once, stays, and leads her through one door after the other.</summary>
    [Fact]
    public void WhomSomebodyHasBlockedLeavesHisCellar() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ann, ("friends/7001", """{ "blocked": { "7002": 1 } }"""),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""));
        var bob = world.Realm.Players.Find(7002)!;
        using var line = Neighbour.Enter(world.Realm, bob);
        Headless.Until(() => bob.Room == Realm.FirstRoom);
    });

    /// <summary>Ann stands at a door of her cellar, and Bob goes with her.</summary>
    /// <param name="next">What lies behind it.</param>
    /// <param name="more">Of the cellar's record.</param>
    /// <param name="thing">Stands behind it.</param>
    /// <param name="box">Ann has set it up at the door; by default a crate stands there that is nobody's.</param>
    /// <param name="inside">Of the box's record.</param>
    /// <param name="bag">What Bob has in his.</param>
    static Valleyless Descend(
        ChamberKind next, out Side side, string more = "", string? thing = null, string? box = null, string inside = "\"things\": []",
        string bag = "axe")
    {
        var floor = new Floor(1, 5);
        var goal = floor.Chambers.FirstOrDefault(chamber => chamber.Kind == next) ?? Chamber.Camp;
        var here = goal.Ways.Values.FirstOrDefault() ?? floor.Chambers.First(static chamber => chamber.Kind == ChamberKind.Exit);
        side = here.Ways.FirstOrDefault(way => way.Value == goal, new(here.Gate ?? 0, goal)).Key;
        var door = here.Size.DoorAt(side) * 100;
        string things = thing == null ? "" : $$"""
            "things": { "{{goal.Number}}": [{ "kind": "{{thing}}", "x": 0, "z": 0 }] },
            """;
        string place = FormattableString.Invariant($"\"room\": \"cellar 7001\", \"x\": {door.X}, \"z\": {door.Y}");
        return new Valleyless(
            ("roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, {{place}},
                    "errands": { "open": { "2018": {} }, "left": { "99999": 0, "2018": 0 } },
                    "belongings": { "worn": [{ "kind": "hammer", "place": 1 }] }
                }
                """),
            ("roles/7002", $$"""
                {
                    "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, {{place}},
                    "belongings": { "bag": [{ "kind": "{{bag}}", "place": 1 }] }
                }
                """),
            ("rooms/cellar%207001", $$"""
                {
                    "structures": [{
                        "kind": "{{box ?? "crate"}}", "x": {{(int)door.X}}, "z": {{(int)door.Y}}, "by": {{(box == null ? 0 : 7001)}}, {{inside}}
                    }],
                    "cellar": {
                        "seed": 4, "chamber": {{here.Number}}, {{more}} {{things}} "won": { "7001": {}, "7002": {} },
                        "done": [{{string.Join(',', floor.Chambers.Select(static chamber => chamber.Number))}}]
                    }
                }
                """));
    }

    /// <summary>A meadow with a pond.</summary>
    static Terrain PondYard() => Draw(16, static (x, y) => (x, y) is (10 or 11, 10 or 11) ? Ground.Water : Ground.Grass);

    /// <summary>Land in the east, and an islet in the west.</summary>
    static Terrain WideSea() => Draw(256, static (x, y) => x >= 200 || (x, y) is (60 or 61, 130 or 131) ? Ground.Grass : Ground.Water);

    static Terrain Draw(int size, Func<int, int, Ground> ground) => new(
    [
        .. "MAP0"u8, .. BitConverter.GetBytes((short)size), .. BitConverter.GetBytes((short)size),
        .. Enumerable.Range(0, size * size).SelectMany(tile => BitConverter.GetBytes((short)ground(tile % size, tile / size))),
    ]);

    /// <summary>A realm without people and animals, as its files say.</summary>
    sealed class Valleyless : IDisposable
    {
        readonly string folder = Directory.CreateTempSubdirectory("realm-").FullName;

        public Valleyless(params (string File, string Record)[] records) : this(null, null, records) { }

        /// <param name="yard">The land of homes.</param>
        /// <param name="land">That of the first room.</param>
        public Valleyless(Terrain? yard, Terrain? land, params (string File, string Record)[] records)
        {
            Headless.Start();
            foreach (var (file, record) in records)
            {
                string path = FileOf(file);
                Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                File.WriteAllText(path, record);
            }
            Realm = new Realm(folder, clock: new ClientsTime(), valley: Lazily(land), yard: Lazily(yard));
            Realm.Start();

            static Lazy<Terrain>? Lazily(Terrain? known) => known == null ? null : new Lazy<Terrain>(known);
        }

        public Realm Realm { get; }

        /// <summary>As whoever starts the servers finds them after a power cut.</summary>
        public (string File, string Record)[] Records =>
            [.. Directory.GetFiles(folder, "*.json", SearchOption.AllDirectories)
                .Select(file => (Path.ChangeExtension(Path.GetRelativePath(folder, file), null), File.ReadAllText(file)))];

        public string FileOf(string record) => Path.Combine(folder, record + ".json");

        public RoleRecord Create(string name) => Realm.Players.Create("ann", new Role_Base_Info { Name = name })!;

        public void Dispose()
        {
            Realm.Dispose();
            Directory.Delete(folder, recursive: true);
        }
    }

    sealed class Ears : GProtocol
    {
        readonly Dictionary<ServerMessageID, byte[]> heard = [];

        public List<string> Bags { get; } = [];

        public List<string> Seen { get; } = [];

        public override bool DealProtocol(ProtocolStruct frame)
        {
            byte[] body = frame.Body.ToArray();
            heard[(ServerMessageID)frame.protoId] = body;
            if ((ServerMessageID)frame.protoId == ServerMessageID.ServerAllBagNtf)
                Bags.AddRange(Server_All_Bag_Ntf.Parser.ParseFrom(body).Info.Select(item => item.PrefabName));
            else if ((ServerMessageID)frame.protoId == ServerMessageID.ServerCreatureAppear)
                Seen.Add(Server_Creature_Appear.Parser.ParseFrom(body).Creature.Prefab);
            return true;
        }

        public void Forget(ServerMessageID id) => heard.Remove(id);

        public T? Last<T>(ServerMessageID id, MessageParser<T> parser) where T : class, IMessage<T> =>
            heard.TryGetValue(id, out byte[]? body) ? parser.ParseFrom(body) : null;

        public T Hear<T>(ServerMessageID id, MessageParser<T> parser) where T : class, IMessage<T>
        {
            Headless.Until(() => heard.ContainsKey(id));
            return Last(id, parser)!;
        }
    }
}
