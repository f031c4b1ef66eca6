/*
 * Runs a game client and a test realm in one process and checks how players invite, join, lead,
 * leave and enter dungeons as a team. The client plays Ann, driven through Lua calls, raised
 * events and network messages, while other players are RemotePlayer connections that send messages
 * to the same realm. The helpers at the end carry the waiting: Next registers a receiver and
 * returns a function that waits for it, Ask sends a request between those two steps, and
 * AwaitServer and AwaitTeamUpdate build on them. A receiver has to be registered before the
 * message that causes the answer is sent, or the answer can be missed. The client's state sits in
 * static singletons and the Lua environment, so tests that use a client run inside
 * FreshClient.Run.
 */
using Engine;
using Engine.Display;
using Engine.Ui;
using Play;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class TeamTests
{
    /// <summary>
    /// Follows one invitation from Bob to Ann's membership and leadership. Refused requests come
    /// right before the accepted ones (wrong team id, transfer by a member who doesn't lead), so
    /// the test also shows that a refusal leaves the invitation and the team intact.
    /// </summary>
    [Fact]
    public void InvitedPlayer_CanJoinTheTeamAndBecomeItsLeader() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // Loaded before the first team message, so the module is there when messages arrive.
        // MemberCount requires the same module, and Lua's require returns the loaded instance, so
        // the count is read from this one.
        LuaInstance.luaEnv.Run("require 'Team'");
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = RemotePlayer.Enter(client.Realm, bob);
        // Role ids are ulong in the card but int in the team messages, hence the casts in these
        // tests.
        int ann = (int)client.Role.Card.RoleId;
        Server_Instance_Team_Invite_Ntf? invitation = null;
        // The message is cloned because the test reads it after the handler has returned.
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Instance_Team_Invite_Ntf),
            e => invitation = ((Server_Instance_Team_Invite_Ntf)e.Data!).Clone());
        Server_Sync_Instance_Team? team = null;
        // Unlike Next, this receiver overwrites its variable, so team holds the latest state that
        // the server has sent. The check for the new leader below depends on that.
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Sync_Instance_Team),
            e => team = ((Server_Sync_Instance_Team)e.Data!).Clone());
        other.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = ann });
        Headless.Until(() => invitation?.Invitername == "Bob");

        // Players can't join a team that hasn't invited them, or that no longer exists.
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        // No team has this id. The real invitation must survive the attempt, because the next
        // request accepts it.
        Send(new Client_Instance_Team_Invite_Confirm_Req { Teamid = "another", Confirm = 1 });
        Headless.Until(() => toasts.Contains(LanguageManager.Instance.GetText("team.gone")));
        Send(new Client_Instance_Team_Invite_Confirm_Req { Teamid = invitation!.Teamid, Confirm = 1 });
        // Waits for two views of the same fact: the list in the server's message and the list that
        // the Lua module has made of it. One can be up to date before the other.
        Headless.Until(() => team?.Team.RoleIdList.Count == 2 && MemberCount() == 2);
        Headless.Until(() => ChatManager.GetInstance().GetBaseChatMsgFromType(ChatChannelType.Team)!.BShow);

        // A click on a member's portrait opens the same menu as a click on their figure.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false):Child('team'):GetChildAt(0):GetChild('portrait'):FireClick()");
        Headless.Until(static () => GRoot.Instance.HasAnyPopup);
        GRoot.Instance.HidePopup();

        // Only the leader can decide. Then Ann becomes the leader, while she has the window of dungeons open.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow 'DungeonWnd'");
        // The window is open before the leadership changes, so the later wait proves that an open
        // window is updated, not just one that is opened afterwards.
        Assert.True(NeedsLeaderToEnter());
        // Starts as null instead of 0 because 0 is the value for success. Otherwise, the wait
        // couldn't tell a missing answer from a successful one.
        int? answer = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Instance_Team_Transfer_Master),
            e => answer = ((Server_Instance_Team_Transfer_Master)e.Data!).Ret);
        // Ann isn't the leader yet, so a request to make Bob the leader must be refused, although
        // he leads the team already.
        Send(new Client_Instance_Team_Transfer_Master { Teamid = invitation.Teamid, Toroleid = (int)bob.Card.RoleId });
        Headless.Until(() => answer != null);
        Assert.NotEqual(0, answer);
        other.Send(ClientMessageID.ClientInstanceTeamTransferMaster,
            new Client_Instance_Team_Transfer_Master { Teamid = invitation.Teamid, Toroleid = ann });
        Headless.Until(() => team!.Team.Masterid == ann && !NeedsLeaderToEnter());

        // Ann leaves as the leader while Bob stays. Her client must drop the whole list, not just
        // her own entry, so the count goes from 2 to 0.
        Send(new Client_Instance_Team_Oper { Teamid = invitation.Teamid, Oper = TeamOperation.Leave });
        Headless.Until(() => MemberCount() == 0);

        static void Send<T>(T message) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(message, GGameTcpConnect.Name);

        // Reads the flag from the open window. In Lua, indexing a window that isn't open would
        // raise an error, so DungeonWnd has to be opened first.
        static bool NeedsLeaderToEnter() => (bool)LuaInstance.luaEnv.Run("return uiMgr.open.DungeonWnd.dungeon.isLed")[0]!;
    });

    /// <summary>The menu opens at once. Which of the two is possible turns out later.</summary>
    [Fact]
    public void TeamingUp_InvitesAPlayerOrAsksToJoinTheirTeam() => FreshClient.Run(static () =>
    {
        // Bob has a team and Eve has none, so the same row of the menu must send Bob a request to
        // join and Eve an invitation.
        using var client = new ClientInRoom();
        // The menu is read from the main window's table below, so this window has to be open
        // before a player is clicked.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        // Separate stores keep the two players' messages apart. With a shared one, an Await
        // couldn't show which player was asked.
        var (bobMessages, eveMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var bob = RemotePlayer.Enter(client.Realm, client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!, bobMessages);
        using var eve = RemotePlayer.Enter(client.Realm, client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!, eveMessages);
        bob.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { Name = "Hares" });
        // Bob's team must exist on the server before Ann clicks, or she would invite him instead
        // of asking to join.
        bobMessages.Await(ServerMessageID.ServerCreateInstanceTeam, Server_Create_Instance_Team.Parser);
        TeamUpWith("Bob");
        bobMessages.Await(ServerMessageID.ServerInstanceTeamJoinApplyNtf, Server_Instance_Team_Join_Apply_Ntf.Parser);
        TeamUpWith("Eve");
        eveMessages.Await(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser);

        static void TeamUpWith(string name)
        {
            UnitBase? unit = null;
            // Bob's and Eve's figures appear some time after they connect, so this waits for one
            // that is alive. The property pattern also skips null entries. The assignment inside
            // the condition hands the figure that was found to the code below.
            Headless.Until(() => (unit = GameApp.Instance.UnitManager.UnitLst.Find(unit => unit is { Alive: true } && unit.Data.Name == name)) != null);
            // Raises the event for a click on a player directly, so the test doesn't depend on the
            // camera or on where the figure stands.
            GameEvents.LevelMsg_ClickOnPlayer.Raise(unit!);
            Assert.True(GRoot.Instance.HasAnyPopup);
            // The menu belongs to the main window, and its rows are told apart by their translated
            // text. Single makes the test fail if the row is missing or appears twice.
            var menu = (GList)LuaInstance.luaEnv.Run("return uiMgr.open.MainWnd.menu.ContentPane:GetChild 'list'")[0]!;
            ((GButton)menu.Children.Single(static row => row.Text == LoginDriver.Text("friends.team"))).FireClick();
        }
    });

    /// <summary>
    /// Bob leads both a guild and a team, and removes Ann from both while her game connection is
    /// down. Her client must hide both chat channels anyway.
    /// </summary>
    [Fact]
    public void MemberKickedWhileOffline_LosesTheTeamAndGuildChat() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        ulong ann = client.Role.Card.RoleId;
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        var messages = new ReceivedMessages();
        // Bob needs two connections: guild requests go through the lobby, team requests through
        // the room.
        using var lobby = RemotePlayer.EnterLobby(client.Realm, bob, messages);
        using var room = RemotePlayer.Enter(client.Realm, bob);
        // With automatic approval, Ann's application further down makes her a member without a
        // decision by Bob.
        lobby.Send(ClientMessageID.ClientGuildReq,
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps", Autoapproval = true });
        messages.Await(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser);
        string team = "";
        GNetManager.Instance.AddNetMsgReceiver(
            typeof(Server_Instance_Team_Invite_Ntf), e => team = ((Server_Instance_Team_Invite_Ntf)e.Data!).Teamid);
        room.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)ann });
        Headless.Until(() => team != "");
        GNetUtil.SendNetMessage(new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 }, GGameTcpConnect.Name);
        GNetUtil.SendNetMessage(new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 }, GLobbyTcpConnect.Name);
        // Both channels must be visible first. Otherwise, the final wait for hidden channels would
        // succeed without any removal.
        Headless.Until(() => IsShown(ChatChannelType.Team) && IsShown(ChatChannelType.Union));

        // Cuts the connection before Bob's requests are sent. Ann's client entered first, so it is
        // the first peer of the game server.
        client.Realm.Games[0].Peers[0].Drop();
        room.Send(ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Teamid = team, Memberid = (int)ann });
        lobby.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = (long)ann });
        Headless.Until(() => !IsShown(ChatChannelType.Team) && !IsShown(ChatChannelType.Union));

        static bool IsShown(ChatChannelType type) => ChatManager.GetInstance().GetBaseChatMsgFromType(type)!.BShow;
    });

    /// <summary>Bob was disconnected in the dungeon for too long. He can't return on his own.</summary>
    [Fact]
    public void MemberOutsideTheTeamsDungeon_IsReportedToBothPlayers() => FreshClient.Run(static () =>
    {
        // The realm starts from stored records, without a client. Ann's room is "cellar 7001", the
        // dungeon that belongs to her id, while the team's record says that it is in dungeon 1.
        // Bob's own record places him elsewhere, so the team is split as soon as both are
        // connected.
        using var world = new TestRealm(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001" }"""), TestRealm.Bob,
            ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        // Ann has to be in the dungeon before Bob connects, because the notices depend on who
        // arrives second.
        annMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        const int TeamIsInDungeon = 85021;
        const int MemberLeftDungeon = 85022;
        // Bob reads where the team is, with Ann's name as the parameter. Ann reads who is missing,
        // with Bob's name. Comparing the pairs catches swapped names as well as swapped texts.
        Assert.Equal((TeamIsInDungeon, "Ann"), Notice(bobMessages));
        Assert.Equal((MemberLeftDungeon, "Bob"), Notice(annMessages));

        // Takes a toast from the player's messages and returns its id with its first parameter. A
        // toast without parameters fails here with an exception.
        static (int, string) Notice(ReceivedMessages messages)
        {
            var notice = messages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser);
            return (notice.ToastId, notice.Para[0].Value);
        }
    });

    /// <summary>After a crash, Bob is back first: in the valley, because he was Ann's guest.</summary>
    [Fact]
    public void LeaderWhoReturnsToTheDungeon_IsReportedToTheOthers() => FreshClient.Run(static () =>
    {
        // The records are the same as in the previous test, but the players connect in reverse
        // order. Here the notice is caused by the leader's arrival in the dungeon.
        using var world = new TestRealm(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001" }"""), TestRealm.Bob,
            ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        var messages = new ReceivedMessages();
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        // Bob must be in his room before Ann connects. Otherwise, this could turn into the case
        // where the member arrives second, which has its own test.
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!);
        const int TeamIsInDungeon = 85021;
        Assert.Equal(TeamIsInDungeon, messages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);
    });

    /// <summary>
    /// The mirror image of the previous test: Bob is still in the leader's dungeon when Ann
    /// connects outside it. The first id in the team's list, 7001, is the leader.
    /// </summary>
    [Fact]
    public void LeaderWhoLeavesTheDungeon_IsReportedToTheOthers() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            TestRealm.Ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""),
            ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        var messages = new ReceivedMessages();
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        // Makes sure that Bob is there to be told when Ann arrives outside the dungeon.
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!);
        const int LeaderLeftDungeon = 85024;
        var notice = messages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser);
        // The notice has its own id for a leader, 85024, where an ordinary member who is outside
        // is reported with 85022.
        Assert.Equal((LeaderLeftDungeon, "Ann"), (notice.ToastId, notice.Para[0].Value));
    });

    /// <summary>Bob still looks at the results of the last run.</summary>
    [Fact]
    public void LeaderWhoStartsAgain_WaitsForMembersWhoHaveFinished() => FreshClient.Run(static () =>
    {
        // The value of Ret when a member isn't ready for the next run.
        const int NotReady = 5;
        using var world = new TestRealm(
            TestRealm.Ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""),
            ("teams/all", """[{ "id": "a", "members": [7001, 7002], "dungeon": 1 }]"""));
        var (bobRecord, messages) = (world.Realm.Players.Find(7002)!, new ReceivedMessages());
        // The lobby connection stays open for the whole test, so Bob counts as online even while
        // his room changes.
        using var lobby = RemotePlayer.EnterLobby(world.Realm, bobRecord);
        using var bob = RemotePlayer.Enter(world.Realm, bobRecord);
        // Bob ends his run before Ann connects. Her request to start must then find a member who
        // has finished but hasn't got ready again.
        bob.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        bob.AwaitRoom();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        ann.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Start });
        Assert.Equal(NotReady, messages.Await(ServerMessageID.ServerInstanceTeamOper, Server_Instance_Team_Oper.Parser).Ret);
    });

    /// <summary>
    /// Follows one team through its growth: a declined invitation, a request without teams, an
    /// accepted invitation, a recruitment post, a request that the leader decides, and joining
    /// without approval. The voice channel comes last because it needs several members, one of whom
    /// leaves.
    /// </summary>
    [Fact]
    public void RequestToJoin_IsDecidedByTheLeader() => FreshClient.Run(static () =>
    {
        // Replaces the voice service before the client starts, so the client works with a local
        // one and needs no microphone.
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team'");
        var (bob, eve, zoe) = (Create("Bob"), Create("Eve"), Create("Zoe"));
        using var bobConnection = RemotePlayer.Enter(client.Realm, bob);
        using var eveConnection = RemotePlayer.Enter(client.Realm, eve);
        using var zoeConnection = RemotePlayer.Enter(client.Realm, zoe);

        // Bob declines Ann's invitation. Then she still has no team.
        string team = Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = (int)bob.Card.RoleId }).Teamid;
        // Registered before Bob answers, because the reply could arrive before a later
        // registration.
        var awaitReply = Next<Server_Instance_Team_Invite_Confirm_Ntf>();
        // Confirm isn't set. In Protocol Buffers, an unset number is 0, which means "no" here.
        bobConnection.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team });
        Assert.Equal(0, awaitReply().Confirm);
        Assert.Empty(Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList);

        // Ann asks to join any team. As there are none, she must not be told that her request was sent.
        var notices = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(notices.Add);
        LuaInstance.luaEnv.Run("require('Team').RequestToJoinAny()");
        string noTeams = LanguageManager.Instance.GetText("team.none");
        string requestSent = LanguageManager.Instance.GetText("team.wished");
        // The wait for the first notice comes before the check that the second is absent. Checked
        // earlier, its absence would prove nothing, as the server might not have answered yet.
        Headless.Until(() => notices.Contains(noTeams));
        Assert.DoesNotContain(requestSent, notices);

        // The id is stored again, because the declined invitation left no team behind and this one
        // may bring a different id.
        team = Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = (int)bob.Card.RoleId }).Teamid;
        bobConnection.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq,
            new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        Headless.Until(() => MemberCount() == 2);
        Assert.Equal(team, Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList.Single().Teamid);

        // A team's recruitment post appears once, even if it is repeated. The first line in the channel is a notice.
        var chat = ChatManager.GetInstance();
        var recruitment = chat.GetBaseChatMsgFromType(ChatChannelType.Recruit)!;
        // The channel must be known and the chat connected before a post is sent, so that neither
        // of the two posts gets lost.
        Headless.Until(() => recruitment.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.SetMiniChat(ChatChannelType.Recruit, isShown: true);
        // The two posts share the team and the creation time and differ in the count. The second
        // must replace the first and raise the number from 2 to 3.
        chat.SendRecruitMessage(team, count: 2, createTime: 5);
        chat.SendRecruitMessage(team, count: 3, createTime: 5);
        // The list pattern matches exactly two lines: the notice, and a post with the count 3. If
        // the repeated post were added as a third line, the pattern wouldn't match and the wait
        // would fail.
        Headless.Until(() => chat.GetChatMsg(recruitment.DisplayName) is [_, { RecruitMsg: { Num: 3 } post }] && post.TeamId == team);
        Assert.Single(chat.MiniChatMsgs);

        var awaitRequest = Next<Server_Instance_Team_Join_Apply_Ntf>();
        eveConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Assert.Equal("Eve", awaitRequest().Applylist.ApplyMemberList.Single().RoleBaseInfo.Name);

        // Only the leader can decide.
        var decision = new Client_Instance_Team_Join_Confirm_Req { Teamid = team, Applicantid = (int)eve.Card.RoleId, Confirm = 1 };
        // Bob tries both ways to let Eve in: accepting her, and switching off approval for the
        // team. Neither may work, as he is a member but not the leader.
        bobConnection.Send(ClientMessageID.ClientInstanceTeamJoinConfirmReq, decision);
        bobConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyAutoConsent,
            new Client_Instance_Team_Join_Apply_Auto_Consent { Teamid = team, Isyes = true });
        Assert.Equal(2, MemberCount());
        // Sends the same decision that Bob has sent. Ret 0 also shows that Eve's request was still
        // pending, because a decision about someone without a request is refused.
        Assert.Equal(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(decision).Ret);
        Headless.Until(() => MemberCount() == 3);

        // Now, players can join without approval.
        Assert.Equal(0, Ask<Server_Instance_Team_Join_Apply_Auto_Consent>(
            new Client_Instance_Team_Join_Apply_Auto_Consent { Teamid = team, Isyes = true }).Ret);
        // This request names no team. The server picks one that Zoe can join, and since approval
        // is switched off now, she becomes the fourth member at once.
        zoeConnection.Send(ClientMessageID.ClientInstanceTeamBatchJoinApplyReq, new Client_Instance_Team_Batch_Join_Apply_Req());
        Headless.Until(() => MemberCount() == 4);

        // The name of the voice channel is secret, and changes when a member leaves.
        OVTManager.Instance.InitOVT(chat.CurrentUserID);
        LuaInstance.luaEnv.Run("require('Team').ConnectVoice()");
        var voices = ChatVoiceManager.Instance;
        string voiceRoom = voices.curRoomID;
        // The team's id can't serve as the channel's name, because the list of teams shows it to
        // players who aren't members.
        Assert.DoesNotContain(voiceRoom, (string[])["", team]);
        string bobId = $"{bob.Card.RoleId}";
        // A second voice client in the same process plays Bob's part. He needs one of his own
        // because his RemotePlayer just exchanges game messages.
        var bobsVoice = new LocalVoice(usesMicrophone: false);
        bobsVoice.Init(UserConfig.APPID, bobId);
        EnterVoiceChannel();
        voices.OnMicrophone(true);
        Headless.PassTimeUntil(() => voices.IsSpeaking(chat.CurrentUserID) && voices.membersDic.ContainsKey(bobId));
        // Muted before the channel changes, so the last check can show that the choice is kept in
        // the new channel.
        LuaInstance.luaEnv.Run($"require('Team').ToggleMute({bobId})");
        zoeConnection.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Leave });
        // Zoe knows the old name, so her departure must give the remaining members a new one.
        Headless.Until(() => voices.curRoomID != voiceRoom);
        Assert.DoesNotContain(voices.curRoomID, (string[])["", team]);

        // The microphone stays on, and Bob stays muted.
        Assert.True(OVTManager.Context.GetAudioCtrl().GetMicState());
        // Bob's voice client doesn't follow the team by itself. It has to enter the new channel
        // explicitly.
        EnterVoiceChannel();
        // Waits until Bob is listed in the new channel, so that the check below is about him as a
        // member who has just entered it.
        Headless.PassTimeUntil(() => voices.membersDic.ContainsKey(bobId));
        Assert.True(AudioListModel.Instance.IsMemberVoiceForbidded(bobId));

        // Reads the current channel at the time of the call, so the same function serves the old
        // and the new one. The authorization is made for that same channel and user.
        void EnterVoiceChannel() => bobsVoice.EnterRoom(voices.curRoomID, IXQFRoomType.IXQF_ROOM_TYPE_FLUENCY,
            UserConfig.GetAuthBuffer(UserConfig.APPID, bobId, voices.curRoomID, ""));

        RoleRecord Create(string name) => client.Realm.Players.Create(name, new Role_Base_Info { Name = name })!;
    });

    /// <summary>The first invitation is still open when the second one arrives.</summary>
    [Fact]
    public void SecondInvitation_CanBeAccepted() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team'");
        using var bobConnection = RemotePlayer.Enter(client.Realm, "Bob");
        // The first round leaves its question unanswered, so in the second round an invitation
        // arrives while the window is still showing.
        for (int time = 0; time < 2; time++)
        {
            // Each round needs its own receiver. One from the first round would return the first
            // invitation again and wouldn't wait for the second.
            var awaitInvitation = Next<Server_Instance_Team_Invite_Ntf>();
            bobConnection.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)client.Role.Card.RoleId });
            awaitInvitation();
            Headless.Until(IsAsked);
        }
        // If the client has sent something about the first invitation, the server has handled it
        // before Ann clicks "yes".
        AwaitServer();
        LuaInstance.luaEnv.Run("uiMgr.open.InvitationWnd:Child('yes'):FireClick()");
        Headless.Until(() => MemberCount() == 2);
    });

    /// <summary>
    /// Bob invites Ann, and Eve then asks to join their team. Ann invites each of them instead of answering. Otherwise, she could still answer,
    /// and Bob would read that she has declined.
    /// </summary>
    [Fact]
    public void PlayersWhoInviteEachOther_OnlyAnswerOnce() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team'");
        // Bob comes first and Ann has no team, so he invites her. In the second round she has one,
        // so Eve asks to join it. The same steps then cover both kinds of question.
        foreach (string name in new[] { "Bob", "Eve" })
        {
            int members = MemberCount();
            var (role, messages) = (client.Realm.Players.Create(name, new Role_Base_Info { Name = name })!, new ReceivedMessages());
            using var player = RemotePlayer.Enter(client.Realm, role, messages);
            if (members == 0)
                player.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)client.Role.Card.RoleId });
            else
                player.Send(ClientMessageID.ClientInstanceTeamBatchJoinApplyReq, new Client_Instance_Team_Batch_Join_Apply_Req());
            // An invitation and a request to join use the same window, so one check fits both
            // rounds.
            Headless.Until(IsAsked);
            // Goes through the Lua module instead of a bare network message, because closing Ann's
            // open question is the client's job.
            LuaInstance.luaEnv.Run($"require('Team').Invite({role.Card.RoleId}, '{name}')");
            string team = messages.Await(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser).Teamid;
            player.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
            // The team must have grown and the question must be gone. Checking the count alone
            // would miss a question that stays open and can still be answered.
            Headless.Until(() => MemberCount() > members && !IsAsked());
        }

        // Otherwise, Bob would read that Ann has declined when she logs out.
        Assert.Null(client.Realm.Invitations.Find(static _ => true));
    });

    /// <summary>
    /// Eve asks to join and then leaves the room. When Ann accepts her, Eve has no game connection,
    /// just the one to the lobby, and must still be counted as a player who can join.
    /// </summary>
    [Fact]
    public void PlayerBetweenTwoRooms_CanBeAcceptedIntoATeam() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var eve = client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!;
        using var lobby = RemotePlayer.EnterLobby(client.Realm, eve);
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        var awaitRequest = Next<Server_Instance_Team_Join_Apply_Ntf>();
        // The block ends Eve's game connection on purpose, before Ann decides.
        using (var eveConnection = RemotePlayer.Enter(client.Realm, eve))
        {
            eveConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            awaitRequest();
            eveConnection.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldHome });
            // The server has assigned the new room once this holds, but Eve doesn't enter it. That
            // leaves her between the two rooms.
            Headless.Until(() => eve.Room != Realm.FirstRoom);
        }
        Assert.Equal(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(
            new Client_Instance_Team_Join_Confirm_Req { Applicantid = (int)eve.Card.RoleId, Confirm = 1 }).Ret);
        Assert.Equal(2, Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList.Single().RoleIdList.Count);
    });

    /// <summary>
    /// The counterpart for a player who is a member already: a lobby connection is enough to stay
    /// online, and logging out there ends it.
    /// </summary>
    [Fact]
    public void MemberBetweenTwoRooms_StaysOnline() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team'");
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var lobby = RemotePlayer.EnterLobby(client.Realm, bob);
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        // Without the need for approval, Bob's request below is enough to make him a member.
        Ask<Server_Instance_Team_Join_Apply_Auto_Consent>(new Client_Instance_Team_Join_Apply_Auto_Consent { Isyes = true });
        using (var connection = RemotePlayer.Enter(client.Realm, bob))
        {
            connection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            Headless.Until(() => MemberCount() == 2);
            connection.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldHome });
            Headless.Until(() => bob.Room != Realm.FirstRoom);
        }
        // Gives the server time for an update in which it could report Bob as offline. Checked at
        // once, the flag might just be out of date.
        AwaitTeamUpdate();
        Assert.True(IsOnline());
        // Ends the connection that kept Bob online. This shows that the flag can change, so the
        // check above isn't true by default.
        lobby.Send(ClientMessageID.ClientLogoutFriendReq, new Client_LogoutFriendReq());
        Headless.PassTimeUntil(() => !IsOnline());

        // Lua lists start at 1. Ann founded the team and is the first member, so Bob is the
        // second.
        static bool IsOnline() => (bool)LuaInstance.luaEnv.Run("return require('Team').members[2].online")[0]!;
    });

    /// <summary>
    /// Two players ask to join a team with one free place, and Ann accepts both. The second
    /// acceptance must fail, and that player must be told.
    /// </summary>
    [Fact]
    public void ApplicantToAFullTeam_IsDeclined() => FreshClient.Run(static () =>
    {
        const int DungeonForTwo = 1;
        const int IsFull = 3;
        using var client = new ClientInRoom();
        // ToArray runs the query once. Without it, each use of the applicants would run Create
        // again for the same names.
        var applicants = new[] { "Bob", "Eve" }.Select(name => client.Realm.Players.Create(name, new Role_Base_Info { Name = name })!).ToArray();
        var messages = new ReceivedMessages();
        using var bob = RemotePlayer.Enter(client.Realm, applicants[0]);
        using var eve = RemotePlayer.Enter(client.Realm, applicants[1], messages);
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { InstanceType = DungeonForTwo }).Teamid;
        foreach (var connection in new[] { bob, eve })
        {
            var awaitRequest = Next<Server_Instance_Team_Join_Apply_Ntf>();
            connection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            // Both requests must be pending before Ann decides. Waiting in the loop also fixes
            // their order, Bob before Eve.
            awaitRequest();
        }

        // When Bob has joined, the client's own question about him closes with a "no", which gets a response, too.
        var answers = Headless.Received<Server_Instance_Team_Join_Confirm_Rsp>();
        // Both decisions are sent without waiting for a response. Ann and Bob fill the two places,
        // so the decision about Eve finds the team full.
        foreach (var applicant in applicants)
            GNetUtil.LuaSendSimpleNetMessage(
                new Client_Instance_Team_Join_Confirm_Req { Applicantid = (int)applicant.Card.RoleId, Confirm = 1 }, GGameTcpConnect.Name);
        // Counts the responses to a "yes" and leaves out the response to the client's own "no".
        Headless.Until(() => answers.Count(static answer => answer.Confirm == 1) == 2);
        // The results come in the order of the decisions: 0 for Bob, who got the last place, and 3
        // for Eve.
        Assert.Equal([0, IsFull], answers.Where(static answer => answer.Confirm == 1).Select(static answer => answer.Ret));
        Assert.Equal(0, messages.Await(
            ServerMessageID.ServerInstanceTeamJoinConfirmNtf, Server_Instance_Team_Join_Confirm_Ntf.Parser).Confirm);
    });

    /// <summary>
    /// Covers the ways in which a block or a deletion meets an invitation or a request: blocked
    /// before it is sent, blocked while it is pending, and deleted while it is pending.
    /// </summary>
    [Fact]
    public void RequestFromABlockedOrDeletedPlayer_IsRemoved() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var (ann, eve) = (client.Role.Card.RoleId, client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        var messages = new ReceivedMessages();
        using var eveConnection = RemotePlayer.Enter(client.Realm, eve, messages);
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        // Changes the realm's data directly, through Database.Run, instead of sending requests
        // from the client.
        client.Realm.Database.Run(() => client.Realm.Friends.SetBlocked(client.Role, eve.Card.RoleId, isBlocked: true));
        // Eve is blocked, so both ways to get into a team with Ann must be refused: inviting her,
        // and asking to join her team.
        eveConnection.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)ann });
        eveConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Assert.NotEqual(0, messages.Await(ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser).Ret);
        Assert.NotEqual(0, messages.Await(ServerMessageID.ServerInstanceTeamJoinApplyRsp, Server_Instance_Team_Join_Apply_Rsp.Parser).Ret);

        // Eve was invited before she was blocked.
        client.Realm.Database.Run(() => client.Realm.Friends.SetBlocked(client.Role, eve.Card.RoleId, isBlocked: false));
        Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = (int)eve.Card.RoleId });
        client.Realm.Database.Run(() => client.Realm.Friends.SetBlocked(client.Role, eve.Card.RoleId, isBlocked: true));
        // Ann's invitation was valid when it was sent. The block must be checked again when Eve
        // accepts.
        eveConnection.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        Assert.NotEqual(0, messages.Await(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);

        // Blocking Eve also removes her request to join from the team's "wishes".
        foreach (bool isBlocked in new[] { true, false })
        {
            // Lifts the block that the previous step or round has left, so that Eve's new request
            // is accepted in the first place.
            client.Realm.Database.Run(() => client.Realm.Friends.SetBlocked(client.Role, eve.Card.RoleId, isBlocked: false));
            var awaitRequest = Next<Server_Instance_Team_Join_Apply_Ntf>();
            eveConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            awaitRequest();
            // The second round sets the value that is already there. It is the control: if
            // requests vanished with the next update for another reason, that round would fail.
            client.Realm.Database.Run(() => client.Realm.Friends.SetBlocked(client.Role, eve.Card.RoleId, isBlocked));
            // Lets the server update its teams before the requests are counted.
            AwaitTeamUpdate();
            // The request must be gone after a block and still be there without one. The one from
            // the second round stays pending, and the deletion below needs it.
            Assert.Equal(isBlocked, client.Realm.Teams.TeamOf(ann)!.Wishes.Count == 0);
        }

        // Deleting Eve also removes her request. Otherwise, Ann would get it again after her next decision, even if that is invalid.
        client.Realm.Players.Delete("eve", eve.Card.RoleId);
        // Gives the server the chance to handle the deletion and update its teams before the new
        // receiver is registered.
        AwaitServer();
        AwaitTeamUpdate();
        bool hasRequest = false;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Instance_Team_Join_Apply_Ntf), _ => hasRequest = true);
        // Player 1 hasn't asked to join, so this decision is invalid. It is made because a
        // decision is followed by the list of remaining requests, which would still contain Eve's
        // if it hadn't been removed.
        Assert.NotEqual(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(new Client_Instance_Team_Join_Confirm_Req { Applicantid = 1, Confirm = 1 }).Ret);
        // A list of requests could arrive after the response. After another round trip it would be
        // here, so its absence means something.
        AwaitServer();
        Assert.False(hasRequest);
    });

    /// <summary>
    /// Founding a team must withdraw the founder's request to join another, while Eve's request to
    /// the same team stays. Eve's is then followed through two changes of leader.
    /// </summary>
    [Fact]
    public void RequestsToJoinOtherTeams_AreWithdrawnWhenFoundingOne() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var bobConnection = RemotePlayer.Enter(client.Realm, bob);
        using var eveConnection = RemotePlayer.Enter(client.Realm, "Eve");
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        foreach (var connection in new[] { bobConnection, eveConnection })
        {
            var awaitRequest = Next<Server_Instance_Team_Join_Apply_Ntf>();
            connection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            awaitRequest();
        }
        bobConnection.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { Name = "Hares" });
        // Asks the server again on each attempt, because the reply describes the moment of the
        // request. Two teams in the list mean that Bob's has been founded.
        Headless.Until(() => Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList.Count == 2);

        // Bob can't be accepted into Ann's team any more. The response comes with the remaining requests.
        var awaitRequests = Next<Server_Instance_Team_Join_Apply_Ntf>();
        // Bob's request was withdrawn, so accepting him must fail, even though it names the right
        // team.
        Assert.NotEqual(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(
            new Client_Instance_Team_Join_Confirm_Req { Teamid = team, Applicantid = (int)bob.Card.RoleId, Confirm = 1 }).Ret);
        Assert.Equal("Eve", awaitRequests().Applylist.ApplyMemberList.Single().RoleBaseInfo.Name);

        // Bob disbands his team, joins Ann's and becomes its leader. When he leaves, Ann leads it again and gets Eve's request.
        int bobsId = (int)bob.Card.RoleId;
        // A new receiver is needed, as the previous one would keep returning the message it has
        // already got.
        awaitRequests = Next<Server_Instance_Team_Join_Apply_Ntf>();
        // Both messages use the same connection, so the server gets them in this order. Bob must
        // have given up his own team before he can ask to join another.
        bobConnection.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Disband });
        bobConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        awaitRequests();
        Ask<Server_Instance_Team_Join_Confirm_Rsp>(new Client_Instance_Team_Join_Confirm_Req { Applicantid = bobsId, Confirm = 1 });
        Assert.Equal(0, Ask<Server_Instance_Team_Transfer_Master>(new Client_Instance_Team_Transfer_Master { Toroleid = bobsId }).Ret);
        // Registered after Bob has become the leader, so what it receives belongs to Ann's return
        // to leadership and not to the earlier decision.
        awaitRequests = Next<Server_Instance_Team_Join_Apply_Ntf>();
        bobConnection.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Leave });
        Assert.Equal("Eve", awaitRequests().Applylist.ApplyMemberList.Single().RoleBaseInfo.Name);
    });

    /// <summary>
    /// Goes through the whole way to a dungeon: choosing it, filling the team, getting ready,
    /// cancelling, and entering. It mixes bare messages, which test the server's rules, with calls
    /// to the Lua module, which test what the client shows.
    /// </summary>
    [Fact]
    public void Team_EntersTheDungeonWhenAllAreReady() => FreshClient.Run(static () =>
    {
        const int Dungeon = 1;
        const int NoDungeon = 0;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team'");
        var (ann, bob) = (client.Role, client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        using var bobConnection = RemotePlayer.Enter(client.Realm, bob);
        // Zoe exists now but connects later. That leaves Bob as the single candidate for an
        // invitation.
        var zoe = client.Realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })!;

        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles", InstanceType = Dungeon }).Teamid;
        Headless.Until(() => MemberCount() == 1);
        const int LockedDungeon = 3;
        Assert.NotEqual(0, Choose(LockedDungeon));
        var candidate = Ask<Server_Instance_Team_Open_Invite_Rsp>(new Client_Instance_Team_Open_Invite_Req { Teamid = team }).Candidate.Single();
        Assert.Equal("Bob", candidate.Name);
        Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = candidate.Roleid });
        bobConnection.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq,
            new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        // Also waits until Bob is listed among the friends manager's recent teammates, which may
        // happen later than the change of the team.
        Headless.Until(() => MemberCount() == 2 && FriendsManager.GetInstance().RecentTeamList is [{ Name: "Bob" }]);

        // A team of three can't choose this dungeon, which is for two.
        const int TooMany = 6;
        using var zoeConnection = RemotePlayer.Enter(client.Realm, zoe);
        // Dungeon 1 limits the team to two players. Without a dungeon, Zoe can join as the third.
        Assert.Equal(0, Choose(NoDungeon));
        Ask<Server_Instance_Team_Join_Apply_Auto_Consent>(new Client_Instance_Team_Join_Apply_Auto_Consent { Teamid = team, Isyes = true });
        zoeConnection.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Headless.Until(() => MemberCount() == 3);
        Assert.Equal(TooMany, Choose(Dungeon));
        // The client's own way to start must stop at the same limit that the bare request has just
        // met.
        LuaInstance.luaEnv.Run("require 'Team'.EnterDungeon(1, 1)");
        Assert.Equal(false, LuaInstance.luaEnv.Run("return require 'Team'.isStarting")[0]); // the others aren't asked to get ready
        zoeConnection.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Leave });
        Headless.Until(() => MemberCount() == 2);
        Assert.Equal(0, Choose(Dungeon));
        // Bob isn't ready, so the server refuses the bare request. The client's Start below waits
        // instead of giving up.
        Assert.NotEqual(0, Ask<Server_Instance_Team_Oper>(new Client_Instance_Team_Oper { Oper = TeamOperation.Start }).Ret);

        // The leader can click "Start" before everyone is ready. The team enters the dungeon as soon as they are.
        var notices = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(notices.Add);
        LuaInstance.luaEnv.Run("require 'Team'.Start()");
        // Read without waiting, because Start shows its notice before it returns.
        Assert.Equal(["Waiting for Bob."], notices);
        Assert.Equal("NoteWnd", FrontWindow());

        // While the leader waits, the button that started the dungeon turns into the one that
        // cancels it.
        Assert.Equal(("Waiting for everyone to get ready.", "Cancel"), (Title("where"), Title("go")));
        Assert.Equal("I'm ready", Title("ready"));

        // After a cancelled start, everybody has to get ready again. A member who declines cancels it, too.
        var refusal = new Client_Instance_Team_Invite_Confirm_Req { Teamid = team };
        // In the first round Ann cancels, in the second Bob declines. Each round ends with a new
        // Start, so the team is waiting again when the loop is over.
        foreach (bool declines in new[] { false, true })
        {
            LuaInstance.luaEnv.Run("require 'Team'.GetReady()");
            Headless.Until(() => Title("ready") is "Ready");
            if (declines)
                bobConnection.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, refusal);
            else
                LuaInstance.luaEnv.Run("require 'Team'.CancelStart()");
            // Both texts must be back to their state before the start. Calling Start again earlier
            // would mix the two attempts.
            Headless.Until(() => (Title("ready"), Title("go")) is ("I'm ready", "Start"));
            LuaInstance.luaEnv.Run("require 'Team'.Start()");
        }
        var awaitUpdate = Next<Server_Sync_Instance_Team>();
        // Choosing items is also how a member reports being ready. As Ann is waiting, this message
        // lets the team enter without another click.
        bobConnection.Send(ClientMessageID.ClientInstanceTeamSelectItemReq, new Client_Instance_Team_Select_Item_Req { SupplyId = { 101, 102 } });
        Assert.All(awaitUpdate().Team.RoleIdList, static member => Assert.Empty(member.SupplyId)); // Bob has none of these items.

        // A click on "Start" now would make the leader wait again.
        Assert.Equal(false, LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'TeamWnd'")[0]);

        // The team enters the leader's dungeon, a stranger enters their own.
        string dungeon = Realm.DungeonOf(ann.Card.RoleId);
        Headless.Until(() => ann.Room == dungeon);
        // Both name Ann's dungeon in their request. Membership decides: Bob gets into hers, while
        // Zoe, who has left the team, ends up in her own.
        foreach (var connection in new[] { bobConnection, zoeConnection })
        {
            connection.Send(ClientMessageID.ClientChangeWorldReq,
                new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer, Roomid = $"{ann.Card.RoleId}" });
        }
        Headless.Until(() => bob.Room == dungeon && zoe.Room == Realm.DungeonOf(zoe.Card.RoleId));

        // Ann and Bob are still a team in the dungeon.
        client.AwaitRoom(dungeon);
        Assert.Equal(2, MemberCount());

        // The window of the team would cover the message.
        static string FrontWindow() => GRoot.Instance.GetChildAt(GRoot.Instance.ChildCount - 1).Name;

        static object? Title(string part) => LuaInstance.luaEnv.Run($"return uiMgr.open.TeamWnd:Child('{part}').Text")[0];

        // Returns the server's result for a choice of dungeon: 0 if it is accepted, another value
        // with the reason if not.
        static int Choose(int dungeonType) =>
            Ask<Server_Instance_Team_Change_Instance_Rsp>(new Client_Instance_Team_Change_Instance_Req { InstanceType = dungeonType }).Ret;
    });

    /// <summary>Bob leads the team. Ann is using another window when he wants to start, and closes it.</summary>
    [Fact]
    public void CallToGetReady_StaysUntilItIsAnswered() => FreshClient.Run(static () =>
    {
        const int Dungeon = 1;
        using var client = new ClientInRoom();
        // The second window is there for Escape to close, which must not take the question with
        // it.
        LuaInstance.luaEnv.Run("require 'Team' uiMgr:OpenWindow('MainWnd', false) uiMgr:OpenWindow 'CraftWnd'");
        var messages = new ReceivedMessages();
        using var bob = RemotePlayer.Enter(client.Realm, client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!, messages);
        bob.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { InstanceType = Dungeon, PublicType = 1 });
        string team = messages.Await(ServerMessageID.ServerCreateInstanceTeam, Server_Create_Instance_Team.Parser).Teamid;
        int ann = (int)client.Role.Card.RoleId;
        bob.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = ann });
        Headless.Until(IsAsked);
        // Ann joins by asking while the invitation is still open. The team is public, so nobody
        // has to approve.
        Ask<Server_Instance_Team_Join_Apply_Rsp>(new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Headless.Until(static () => MemberCount() == 2 && !IsAsked()); // She doesn't need to answer the invitation any more.

        Call();
        // Escape must close the window behind the question and leave the question, as it hasn't
        // been answered.
        WindowTests.Press(Key.Escape);
        Assert.Equal([true, false], LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'InvitationWnd', uiMgr:IsShowing 'CraftWnd'"));
        // The dungeon's name is looked up by its text key, so the expected sentence follows the
        // language in use.
        Assert.Equal($"Bob is starting “{LanguageManager.Instance.GetText("30030001")}”. Get ready!",
            LuaInstance.luaEnv.Run("return uiMgr.open.InvitationWnd:Child('text').Text")[0]);

        // Bob cancels, and tries again. Ann needs more time.
        Cancel();
        // Declining closes the question but mustn't silence the next call, so the same thing
        // happens twice.
        for (int i = 0; i < 2; i++)
        {
            Call();
            LuaInstance.luaEnv.Run("uiMgr.open.InvitationWnd:Child('no'):FireClick()");
        }
        Assert.Equal(client.Role.Card.Name, messages.Await(
            ServerMessageID.ServerInstanceTeamInviteConfirmNtf, Server_Instance_Team_Invite_Confirm_Ntf.Parser).Inviteename);
        Call();
        // Getting ready elsewhere answers the call as well, so the question must close without a
        // click on it.
        LuaInstance.luaEnv.Run("require('Team').GetReady()"); // in the window of the team
        Headless.Until(static () => !IsAsked());

        // Now Ann decides when to start.
        Cancel();
        Call();
        // The leader makes the call, so once Ann leads the team, the question from Bob no longer
        // applies to her.
        bob.Send(ClientMessageID.ClientInstanceTeamTransferMaster, new Client_Instance_Team_Transfer_Master { Teamid = team, Toroleid = ann });
        Headless.Until(static () => !IsAsked());

        void Cancel()
        {
            // Choosing the dungeon again, even the same one, withdraws the call. The question then
            // closes on Ann's side.
            bob.Send(ClientMessageID.ClientInstanceTeamChangeInstanceReq, new Client_Instance_Team_Change_Instance_Req { InstanceType = Dungeon });
            Headless.Until(static () => !IsAsked());
        }

        void Call()
        {
            bob.Send(ClientMessageID.ClientInstanceTeamNotifyMemberPrepareReq, new Client_Instance_Team_Notify_Member_Prepare_Req());
            // Waits for the window, since the steps after a call click in it or expect it to
            // close.
            Headless.Until(IsAsked);
        }
    });

    /// <summary>Players are afraid to lose their run when they bring a friend to the dungeon.</summary>
    [Fact]
    public void StartButton_SaysWhetherTheRunGoesOn() => FreshClient.Run(static () =>
    {
        const int Yes = 1;
        using var client = new ClientInRoom();
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { InstanceType = 1, PublicType = Yes }).Teamid;
        // Follows one button through four states: outside a run, in a run alone, in a run with a
        // member outside, and with another difficulty chosen.
        AwaitButton("Start", isEnabled: true);
        LuaInstance.luaEnv.Run("require('Team').Start()");
        client.AwaitRoom(Realm.DungeonOf(client.Role.Card.RoleId));
        AwaitButton("Continue together", isEnabled: false); // nobody is missing
        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        bob.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        // Bob has joined the team from another room. Now there is somebody to bring into the run,
        // so the button can be used.
        AwaitButton("Continue together", isEnabled: true);
        LuaInstance.luaEnv.Run("require('Team').ChooseDungeon(1, 2)"); // the same dungeon, but harder
        AwaitButton("Leave run and start", isEnabled: true);

        // Opens the team's window and keeps its button. The state is polled on that object,
        // because the text and the enabled state may change at different times.
        static void AwaitButton(string text, bool isEnabled)
        {
            var button = (GObject)LuaInstance.luaEnv.Run("return uiMgr:OpenWindow('TeamWnd', true):Child 'go'")[0]!;
            Headless.Until(() => (button.Text, button.Enabled) == (text, isEnabled), seen: () => $"{button.Text}, {button.Enabled}");
        }
    });

    [Fact]
    public void MemberOutsideTheTeamsDungeon_IsAskedToContinueTheRun() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team' uiMgr:OpenWindow('MainWnd', false)");
        var (bob, messages) = (client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!, new ReceivedMessages());
        // Set before Bob connects, so he enters his own dungeon directly and is in the middle of a
        // run when he founds the team.
        bob.Room = Realm.DungeonOf(bob.Card.RoleId);
        using var connection = RemotePlayer.Enter(client.Realm, bob, messages);
        connection.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { PublicType = 1 });
        string team = messages.Await(ServerMessageID.ServerCreateInstanceTeam, Server_Create_Instance_Team.Parser).Teamid;
        Ask<Server_Instance_Team_Join_Apply_Rsp>(new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        connection.Send(ClientMessageID.ClientInstanceTeamNotifyMemberPrepareReq, new Client_Instance_Team_Notify_Member_Prepare_Req());
        Headless.Until(static () => LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'InvitationWnd'")[0] is true);
        // The wording differs from the call to a new dungeon, which says that Bob "is starting"
        // it. Here his run exists already, and Ann would join it.
        Assert.StartsWith("Bob wants to continue", (string)LuaInstance.luaEnv.Run("return uiMgr.open.InvitationWnd:Child('text').Text")[0]!);
    });

    /// <summary>Bob is ready for the dungeon that the leader has chosen, so the team can enter it at once.</summary>
    [Fact]
    public void ReadyTeam_EntersTheChosenDungeon() => FreshClient.Run(static () =>
    {
        const int Yes = 1;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("require 'Team'");
        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { PublicType = Yes }).Teamid;
        bob.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Headless.Until(static () => MemberCount() == 2);
        LuaInstance.luaEnv.Run("require('Team').ChooseDungeon(1)");
        // The choice must reach the server before Bob gets ready, because being ready refers to
        // the chosen dungeon.
        AwaitServer();
        // Registered after the choice has been handled, so the awaited update is the one that
        // follows Bob's message.
        var awaitUpdate = Next<Server_Sync_Instance_Team>();
        bob.Send(ClientMessageID.ClientInstanceTeamSelectItemReq, new Client_Instance_Team_Select_Item_Req());
        awaitUpdate();
        LuaInstance.luaEnv.Run("require('Team').EnterDungeon(1, 1)");
        Headless.Until(() => client.Role.Room == Realm.DungeonOf(client.Role.Card.RoleId));
    });

    /// <summary>
    /// Checks the rules for invitations that are stored on the player's machine. No realm is
    /// involved, just the preferences and the game's clock.
    /// </summary>
    [Fact]
    public void RepeatedInvitation_HasACooldown() => FreshClient.Run(static () =>
    {
        const int NotInvited = 0;
        const int SecondsToRespond = 15;
        Headless.Start(new GameApp());

        // Each line contains the name, whether an invitation is pending, the seconds to respond, the number of invitations, and the time of
        // the last one. This one has expired long ago.
        Preferences.Set("TeamInviteHelper", "Smith, John,1,15,2,100\nnonsense\n");
        // The stored name contains a comma, so a line can't simply be split at the first one. The
        // stored status is 1, but the time to respond is long over, so 0 is expected, while the
        // count of 2 is kept. The line without valid fields must not disturb the others.
        Assert.Equal((NotInvited, 2), (John().Status, John().RefuseCount));
        TeamInviteHelper.Invited("Smith, John");
        Assert.Equal((SecondsToRespond, 3), (John().LastTime, John().RefuseCount));
        TeamInviteHelper.Save();
        // The last field, the time of the invitation, depends on the clock, so the comparison
        // stops before it.
        Assert.StartsWith("Smith, John,1,15,3,", Preferences.GetText("TeamInviteHelper"));
        // Lets exactly the time to respond pass. At 15 of 15 seconds the invitation must already
        // count as expired.
        Headless.Frame(SecondsToRespond);
        Assert.Equal(NotInvited, John().Status);
        // An accepted invitation sets the count back from 3 to 0, so the player starts afresh.
        TeamInviteHelper.SetInviteConfirm("Smith, John", ok: true);
        Assert.Equal(0, John().RefuseCount);

        // The system clock was ahead, and is corrected.
        TeamInviteHelper.Invited("Smith, John");
        // Moves the clock back by an hour. A plain difference of times would leave 15 + 3600 =
        // 3615 seconds to wait, but 0 is expected.
        Headless.Frame(-TimeSpan.FromHours(1).TotalSeconds);
        Assert.Equal(0, John().LastTime);

        // Looks the player up anew at each use, so a check sees the state after the latest step.
        static TeamInviteHelper.PlayerInviteInfo John() => TeamInviteHelper.GetPlayer("Smith, John");
    });

    /// <summary>
    /// The stored list is valid JSON, but its one entry is null. Loading must skip it and leave an
    /// empty list instead of failing.
    /// </summary>
    [Fact]
    public void DamagedTeamRecord_DoesNotStopNewTeams()
    {
        using var world = new TestRealm(TestRealm.Ann, ("teams/all", "[null]"));
        Assert.Empty(world.Realm.Teams.Teams);
    }

    /// <summary>Waits until the server has handled all earlier messages.</summary>
    static void AwaitServer() => Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List());

    /// <summary>Waits until the server has updated the teams, which it does every second. Members then get each other's health.</summary>
    static void AwaitTeamUpdate()
    {
        // Ann must be in a team, or this message doesn't come and the wait fails.
        var awaitUpdate = Next<Server_Instance_Team_Member_Health_Ntf>();
        // Two seconds are longer than the interval between updates, so at least one falls into
        // this time.
        Headless.Wait(2);
        awaitUpdate();
    }

    /// <summary>Sends a request from Ann's client and waits for the response.</summary>
    static T Ask<T>(Google.Protobuf.IMessage request) where T : class, Google.Protobuf.IMessage<T>
    {
        // Registered before the request is sent, so that a quick response isn't missed. Responses
        // are matched by their type alone: another message of this type that arrives first would
        // be taken for the answer.
        var answer = Next<T>();
        GNetUtil.LuaSendSimpleNetMessage(request, GGameTcpConnect.Name);
        return answer();
    }

    /// <summary>Returns a function that waits for the next message of this type.</summary>
    static Func<T> Next<T>() where T : class, Google.Protobuf.IMessage<T>
    {
        T? received = null;
        // Keeps the first message and ignores later ones, so the returned function gives the same
        // result however often it is called. To wait for another message, call Next again.
        GNetManager.Instance.AddNetMsgReceiver(typeof(T), e => received ??= ((T)e.Data!).Clone());
        return () =>
        {
            Headless.Until(() => received != null);
            return received!;
        };
    }

    /// <summary>All players in a room can help each other up.</summary>
    [Fact]
    public void PlayersOutsideTheTeam_StayTeammatesInTheRoom() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        UnitBase? bobsUnit = null;
        // Bob's figure has to exist before the check, and it appears some time after he connects.
        Headless.Until(() => (bobsUnit = GameApp.Instance.UnitManager.UnitLst.Find(static unit => unit is { Alive: true, Data.Name: "Bob" })) != null);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false) require('Team').Create()");
        Headless.Until(() => MemberCount() == 1);
        // Ann's team has one member, herself, so Bob is outside it and must still count as a
        // teammate.
        Assert.True(GameApp.Instance.InteractionManager.IsTeammate(bobsUnit));
    });

    /// <summary>The size of the player's team; 0 without a team.</summary>
    static int MemberCount() => Convert.ToInt32(LuaInstance.luaEnv.Run("return #require('Team').members")[0]);

    /// <summary>
    /// The window is shared by invitations, requests to join and calls to get ready, so this tells
    /// that Ann is being asked something, not what. A result that isn't the boolean true counts as
    /// "no".
    /// </summary>
    static bool IsAsked() => LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'InvitationWnd'")[0] is true;
}
