using chat.client;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class TeamTests
{
    [Fact]
    public void WhoIsInvitedGoesAlongUntilHeLeaves() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("require 'Team'");
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = Neighbour.Enter(visitor.Realm, bob);
        int ann = (int)visitor.Role.Card.RoleId;
        Server_Instance_Team_Invite_Ntf? invitation = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Instance_Team_Invite_Ntf),
            e => invitation = ((Server_Instance_Team_Invite_Ntf)e.Data!).Clone());
        Server_Sync_Instance_Team? team = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Sync_Instance_Team),
            e => team = ((Server_Sync_Instance_Team)e.Data!).Clone());
        other.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = ann });
        Headless.Until(() => invitation?.Invitername == "Bob");

        // Nobody joins a team that he wasn't asked into, or that is no more.
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        Say(new Client_Instance_Team_Invite_Confirm_Req { Teamid = "another", Confirm = 1 });
        Headless.Until(() => toasts.Contains(LanguageManager.Instance.GetText("team.gone")));
        Say(new Client_Instance_Team_Invite_Confirm_Req { Teamid = invitation!.Teamid, Confirm = 1 });
        var teammates = GameApp.Instance.InteractionManager.MyTeammates;
        Headless.Until(() => team?.Team.RoleIdList.Count == 2 && teammates.Count == 2);
        Assert.Equal([(long)bob.Card.RoleId, ann], teammates);
        Headless.Until(() => ChatManager.GetInstance().GetBaseChatMsgFromType(ChatChannelType.Team)!.BShow);

        // Who doesn't lead decides nothing; then he does.
        int? answer = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Instance_Team_Transfer_Master),
            e => answer = ((Server_Instance_Team_Transfer_Master)e.Data!).Ret);
        Say(new Client_Instance_Team_Transfer_Master { Teamid = invitation.Teamid, Toroleid = (int)bob.Card.RoleId });
        Headless.Until(() => answer != null);
        Assert.NotEqual(0, answer);
        other.Say(ClientMessageID.ClientInstanceTeamTransferMaster,
            new Client_Instance_Team_Transfer_Master { Teamid = invitation.Teamid, Toroleid = ann });
        Headless.Until(() => team!.Team.Masterid == ann);

        Say(new Client_Instance_Team_Oper { Teamid = invitation.Teamid, Oper = 1 });
        Headless.Until(() => teammates.Count == 0);

        static void Say<T>(T message) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(message, GGameTcpConnect.Name);
    });

    /// <summary>Nothing else changes in any team.</summary>
    [Fact]
    public void ATeamThatTheDiskHasRefusedIsKeptLater() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann);
        string teams = world.FileOf("teams/all");
        Directory.CreateDirectory(teams);
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!);
        line.Say(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team());
        Headless.Until(() => File.Exists(teams + ".new"));
        Directory.Delete(teams);
        Headless.Until(() => File.Exists(teams));
        Assert.Contains("7001", File.ReadAllText(teams));
    });

    [Fact]
    public void WhoIsSentAwayWhileHisLineIsLostNoLongerSeesTheChannel() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        ulong ann = visitor.Role.Card.RoleId;
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var lobby = Neighbour.EnterLobby(visitor.Realm, bob);
        using var room = Neighbour.Enter(visitor.Realm, bob);
        lobby.Say(ClientMessageID.ClientGuildReq,
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps", Autoapproval = true });
        string team = "";
        GNetManager.Instance.AddNetMsgReceiver(
            typeof(Server_Instance_Team_Invite_Ntf), e => team = ((Server_Instance_Team_Invite_Ntf)e.Data!).Teamid);
        room.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)ann });
        Headless.Until(() => team != "");
        GNetUtil.SendNetMessage(new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 }, GGameTcpConnect.Name);
        GNetUtil.SendNetMessage(new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 }, GLobbyTcpConnect.Name);
        Headless.Until(() => IsSeen(ChatChannelType.Team) && IsSeen(ChatChannelType.Union));

        visitor.Realm.Games[0].Peers[0].Drop();
        room.Say(ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Teamid = team, Memberid = (int)ann });
        lobby.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = (long)ann });
        Headless.Until(() => !IsSeen(ChatChannelType.Team) && !IsSeen(ChatChannelType.Union));

        static bool IsSeen(ChatChannelType type) => ChatManager.GetInstance().GetBaseChatMsgFromType(type)!.BShow;
    });

    [Fact]
    public void WhoAsksComesAlongWhenTheLeaderWantsIt() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("require 'Team'");
        var (bob, eve, zoe) = (Create("Bob"), Create("Eve"), Create("Zoe"));
        using var bobs = Neighbour.Enter(visitor.Realm, bob);
        using var eves = Neighbour.Enter(visitor.Realm, eve);
        using var zoes = Neighbour.Enter(visitor.Realm, zoe);
        var teammates = GameApp.Instance.InteractionManager.MyTeammates;

        // One whom nobody follows has no team.
        string team = Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = (int)bob.Card.RoleId }).Teamid;
        var reply = Next<Server_Instance_Team_Invite_Confirm_Ntf>();
        bobs.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team });
        Assert.Equal(0, reply().Confirm);
        Assert.Empty(Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList);
        var notices = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(notices.Add);
        LuaInstance.luaEnv.Run("require('Team').AskAll()");
        string nobodyToAsk = LanguageManager.Instance.GetText("team.none");
        Headless.Until(() => notices.Contains(nobodyToAsk));
        Assert.DoesNotContain(LanguageManager.Instance.GetText("team.wished"), notices);

        team = Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = (int)bob.Card.RoleId }).Teamid;
        bobs.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq,
            new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        Headless.Until(() => teammates.Count == 2);
        Assert.Equal(team, Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList.Single().Teamid);

        // A call for others stands once in the chat, however often it is said; nothing else is said there.
        var chat = ChatManager.GetInstance();
        var calls = chat.GetBaseChatMsgFromType(ChatChannelType.Recruit)!;
        Headless.Until(() => calls.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.SetMiniChat(ChatChannelType.Recruit, isShown: true);
        chat.SendMessage("Hello!", type: ChatChannelType.Recruit);
        chat.SendRecruitMessage(team, 2, began: 5);
        chat.SendRecruitMessage(team, 3, began: 5);
        Headless.Until(() => chat.GetChatMsg(calls.DisplayName) is [_, { RecruitMsg: { Num: 3 } call }] && call.TeamId == team);
        Assert.Single(chat.MiniChatMsgs);

        // Who isn't in the team doesn't change it.
        AckStatus? answer = null;
        var stranger = new ChatClientManager();
        stranger.AsyncLogin(visitor.Realm.Chat.Url + "/proxy",
            new LoginReq { Uid = ChatServer.UserOf(eve.Card.RoleId), Token = visitor.Realm.Chat.Expect(eve.Card.RoleId) });
        visitor.Realm.Chat.Join(eve.Card.RoleId, calls.ChannelType, calls.DisplayName);
        stranger.Messages.SendChannelMsgInfo(calls.ChannelType, calls.DisplayName, new ChatRecruitMsg(team, 0, 1, 0, 0, 5).ToString(),
            told => answer = told.Status, "", MsgType.KMsgTypeText);
        Headless.Until(() => answer != null);
        Assert.Equal(AckStatus.KNotInChannel, answer);
        stranger.Logout();

        var wishes = Next<Server_Instance_Team_Join_Apply_Ntf>();
        eves.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Assert.Equal("Eve", wishes().Applylist.ApplyMemberList.Single().RoleBaseInfo.Name);

        // Who doesn't lead decides nothing.
        var decision = new Client_Instance_Team_Join_Confirm_Req { Teamid = team, Applicantid = (int)eve.Card.RoleId, Confirm = 1 };
        bobs.Say(ClientMessageID.ClientInstanceTeamJoinConfirmReq, decision);
        bobs.Say(ClientMessageID.ClientInstanceTeamJoinApplyAutoConsent,
            new Client_Instance_Team_Join_Apply_Auto_Consent { Teamid = team, Isyes = true });
        Assert.Single(Ask<Server_Instance_Team_Join_Apply_List>(new Client_Instance_Team_Join_Apply_List()).Applylist.ApplyMemberList);
        Assert.Equal(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(decision).Ret);
        Headless.Until(() => teammates.Count == 3);

        Assert.Equal(0, Ask<Server_Instance_Team_Join_Apply_Auto_Consent>(
            new Client_Instance_Team_Join_Apply_Auto_Consent { Teamid = team, Isyes = true }).Ret);
        zoes.Say(ClientMessageID.ClientInstanceTeamBatchJoinApplyReq, new Client_Instance_Team_Batch_Join_Apply_Req());
        Headless.Until(() => teammates.Count == 4);

        // They talk where nobody comes who only knows the team, nor who has left it.
        OVTManager.Context = new LocalVoice(hears: false);
        OVTManager.Instance.InitOVT("7");
        LuaInstance.luaEnv.Run("require('Team').Listen()");
        var voices = ChatVoiceManager.Instance;
        string place = voices.curRoomID;
        Assert.DoesNotContain(place, (string[])["", team]);
        zoes.Say(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = 1 });
        Headless.Until(() => voices.curRoomID != place);
        Assert.DoesNotContain(voices.curRoomID, (string[])["", team]);

        RoleRecord Create(string name) => visitor.Realm.Players.Create(name, new Role_Base_Info { Name = name })!;
    });

    /// <summary>The first invitation still stands there when the second one comes.</summary>
    [Fact]
    public void WhoIsInvitedAgainCanStillComeAlong() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("require 'Team'");
        using var bobs = Neighbour.Enter(visitor.Realm, "Bob");
        for (int time = 0; time < 2; time++)
        {
            var invitation = Next<Server_Instance_Team_Invite_Ntf>();
            bobs.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)visitor.Role.Card.RoleId });
            invitation();
            Headless.Until(() => LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'QuestionWnd'")[0] is true);
        }
        Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List());
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        Headless.Until(() => GameApp.Instance.InteractionManager.MyTeammates.Count == 2);
    });

    [Fact]
    public void WhoIsOnTheWayToAnotherRoomComesAlong() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var eve = visitor.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!;
        using var atLobby = Neighbour.EnterLobby(visitor.Realm, eve);
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        var wish = Next<Server_Instance_Team_Join_Apply_Ntf>();
        using (var eves = Neighbour.Enter(visitor.Realm, eve))
        {
            eves.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            wish();
            eves.Say(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldHome });
            Headless.Until(() => eve.Room != Realm.FirstRoom);
        }
        Assert.Equal(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(
            new Client_Instance_Team_Join_Confirm_Req { Applicantid = (int)eve.Card.RoleId, Confirm = 1 }).Ret);
        Assert.Equal(2, Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList.Single().RoleIdList.Count);
    });

    [Fact]
    public void WhoIsBlockedOrDeletedAsksTheLeaderNothing() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var (ann, eve) = (visitor.Role.Card.RoleId, visitor.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        var ears = new Ears();
        using var eves = Neighbour.Enter(visitor.Realm, eve, ears);
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        visitor.Realm.Chat.Block(ann, eve.Card.RoleId, isBlocked: true);
        eves.Say(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)ann });
        eves.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Assert.NotEqual(0, ears.Hear(ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser).Ret);
        Assert.NotEqual(0, ears.Hear(ServerMessageID.ServerInstanceTeamJoinApplyRsp, Server_Instance_Team_Join_Apply_Rsp.Parser).Ret);

        // She was invited before.
        visitor.Realm.Chat.Block(ann, eve.Card.RoleId, isBlocked: false);
        Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = (int)eve.Card.RoleId });
        visitor.Realm.Chat.Block(ann, eve.Card.RoleId, isBlocked: true);
        eves.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        Assert.NotEqual(0, ears.Hear(ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);

        // When the leader blocks her, she waits no longer.
        foreach (bool isBlocked in new[] { true, false })
        {
            visitor.Realm.Chat.Block(ann, eve.Card.RoleId, isBlocked: false);
            var wish = Next<Server_Instance_Team_Join_Apply_Ntf>();
            eves.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            wish();
            visitor.Realm.Chat.Block(ann, eve.Card.RoleId, isBlocked);
            var second = Next<Server_Instance_Team_Member_Health_Ntf>();
            Headless.Wait(2);
            second();
            Assert.Equal(isBlocked, Ask<Server_Instance_Team_Join_Apply_List>(
                new Client_Instance_Team_Join_Apply_List { Teamid = team }).Applylist.ApplyMemberList.Count == 0);
        }

        // The leader would hear of all who still wait.
        visitor.Realm.Players.Delete("eve", eve.Card.RoleId);
        Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List());
        var news = Next<Server_Instance_Team_Member_Health_Ntf>();
        Headless.Wait(2);
        news();
        bool isAsked = false;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Instance_Team_Join_Apply_Ntf), _ => isAsked = true);
        Assert.NotEqual(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(new Client_Instance_Team_Join_Confirm_Req { Applicantid = 1, Confirm = 1 }).Ret);
        Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List());
        Assert.False(isAsked);
    });

    [Fact]
    public void WhoHasFoundedATeamNoLongerWaitsForAnother() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var bobs = Neighbour.Enter(visitor.Realm, bob);
        using var eves = Neighbour.Enter(visitor.Realm, "Eve");
        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles" }).Teamid;
        foreach (var who in new[] { bobs, eves })
        {
            var wish = Next<Server_Instance_Team_Join_Apply_Ntf>();
            who.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
            wish();
        }
        bobs.Say(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { Name = "Hares" });
        Headless.Until(() => Ask<Server_Get_Instance_Team_List>(new Client_Get_Instance_Team_List()).TeamList.Count == 2);

        // The leader hears of the others who still wait.
        var next = Next<Server_Instance_Team_Join_Apply_Ntf>();
        Assert.NotEqual(0, Ask<Server_Instance_Team_Join_Confirm_Rsp>(
            new Client_Instance_Team_Join_Confirm_Req { Teamid = team, Applicantid = (int)bob.Card.RoleId, Confirm = 1 }).Ret);
        Assert.Equal("Eve", next().Applylist.ApplyMemberList.Single().RoleBaseInfo.Name);

        // So does whoever leads after one who has gone.
        int other = (int)bob.Card.RoleId;
        next = Next<Server_Instance_Team_Join_Apply_Ntf>();
        bobs.Say(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = 2 });
        bobs.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        next();
        Ask<Server_Instance_Team_Join_Confirm_Rsp>(new Client_Instance_Team_Join_Confirm_Req { Applicantid = other, Confirm = 1 });
        Assert.Equal(0, Ask<Server_Instance_Team_Transfer_Master>(new Client_Instance_Team_Transfer_Master { Toroleid = other }).Ret);
        next = Next<Server_Instance_Team_Join_Apply_Ntf>();
        bobs.Say(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = 1 });
        Assert.Equal("Eve", next().Applylist.ApplyMemberList.Single().RoleBaseInfo.Name);
    });

    [Fact]
    public void ATeamGoesUndergroundTogetherWhenAllAreReady() => FreshClient.Run(static () =>
    {
        const int Way = 1;
        const int Nowhere = 0;
        const int Start = 3;
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("require 'Team'");
        var (ann, bob) = (visitor.Role, visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        using var bobs = Neighbour.Enter(visitor.Realm, bob);
        var zoe = visitor.Realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })!;
        var teammates = GameApp.Instance.InteractionManager.MyTeammates;

        string team = Ask<Server_Create_Instance_Team>(new Client_Create_Instance_Team { Name = "Moles", InstanceType = Way }).Teamid;
        Headless.Until(() => teammates.Count == 1);
        Assert.NotEqual(0, Choose(way: 3));
        Assert.Equal(0u, Ask<Server_OpSupply_Rsp>(new Client_OpSupply_Req()).Ret);
        var candidate = Ask<Server_Instance_Team_Open_Invite_Rsp>(new Client_Instance_Team_Open_Invite_Req { Teamid = team }).Candidate.Single();
        Assert.Equal("Bob", candidate.Name);
        Ask<Server_Instance_Team_Invite_Rsp>(new Client_Instance_Team_Invite_Req { Inviteeid = candidate.Roleid });
        bobs.Say(ClientMessageID.ClientInstanceTeamInviteConfirmReq,
            new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        Headless.Until(() => teammates.Count == 2 && FriendsManager.GetInstance().RecentTeamList is [{ Name: "Bob" }]);

        const int TooMany = 6;
        using var zoes = Neighbour.Enter(visitor.Realm, zoe);
        Assert.Equal(0, Choose(Nowhere));
        Ask<Server_Instance_Team_Join_Apply_Auto_Consent>(new Client_Instance_Team_Join_Apply_Auto_Consent { Teamid = team, Isyes = true });
        zoes.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = team });
        Headless.Until(() => teammates.Count == 3);
        Assert.Equal(TooMany, Choose(Way));
        zoes.Say(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = 1 });
        Headless.Until(() => teammates.Count == 2);
        Assert.Equal(0, Choose(Way));
        Assert.NotEqual(0, Ask<Server_Instance_Team_Oper>(new Client_Instance_Team_Oper { Oper = Start }).Ret);

        // Who has said once that they set out does so as soon as all are ready.
        LuaInstance.luaEnv.Run("require 'Team'.SetOut()");
        Assert.Equal("Stay after all", Title("go"));
        Assert.Equal("I am ready", Title("ready"));
        LuaInstance.luaEnv.Run("require 'Team'.GetReady({})");
        Headless.Until(() => Title("ready") is "Ready");
        var chosen = Next<Server_Instance_Team_Select_Item_Ntf>();
        bobs.Say(ClientMessageID.ClientInstanceTeamSelectItemReq, new Client_Instance_Team_Select_Item_Req { SupplyId = { 101, 102 } });
        Assert.Empty(chosen().SupplyId); // He has nothing of that.
        // All go to the leader's cellar; a stranger comes into his own.
        string cellar = Realm.CellarOf(ann.Card.RoleId);
        Headless.Until(() => ann.Room == cellar);
        foreach (var who in new[] { bobs, zoes })
        {
            who.Say(ClientMessageID.ClientChangeWorldReq,
                new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer, Roomid = $"{ann.Card.RoleId}" });
        }
        Headless.Until(() => bob.Room == cellar && zoe.Room == Realm.CellarOf(zoe.Card.RoleId));

        // They are a team there, too.
        visitor.AwaitRoom(cellar);
        Assert.Equal(2, teammates.Count);

        static object? Title(string button) => LuaInstance.luaEnv.Run($"return uiMgr.open.TeamWnd:Child('{button}').Text")[0];

        static int Choose(int way) =>
            Ask<Server_Instance_Team_Change_Instance_Rsp>(new Client_Instance_Team_Change_Instance_Req { InstanceType = way }).Ret;
    });

    [Fact]
    public void WhoWasAskedIsNotAskedAgainAtOnce() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Engine.Preferences.Set("TeamInviteHelper", "Smith, John,1,15,2,100\nnonsense\n");
        Assert.Equal((0, 2), (TeamInviteHelper.GetPlayer("Smith, John").Status, TeamInviteHelper.GetPlayer("Smith, John").RefuseCount));
        TeamInviteHelper.Invited("Smith, John");
        Assert.Equal((15, 3), (TeamInviteHelper.GetPlayer("Smith, John").LastTime, TeamInviteHelper.GetPlayer("Smith, John").RefuseCount));
        TeamInviteHelper.Save();
        Assert.StartsWith("Smith, John,1,15,3,", Engine.Preferences.GetText("TeamInviteHelper"));
        Headless.Frame(15);
        Assert.Equal(0, TeamInviteHelper.GetPlayer("Smith, John").Status);
        TeamInviteHelper.SetInviteConfirm("Smith, John", ok: true);
        Assert.Equal(0, TeamInviteHelper.GetPlayer("Smith, John").RefuseCount);

        // The clock was wrong, and is put right.
        TeamInviteHelper.Invited("Smith, John");
        Headless.Frame(-TimeSpan.FromHours(1).TotalSeconds);
        Assert.Equal(0, TeamInviteHelper.GetPlayer("Smith, John").LastTime);
    });

    static T Ask<T>(Google.Protobuf.IMessage request) where T : class, Google.Protobuf.IMessage<T>
    {
        var answer = Next<T>();
        GNetUtil.LuaSendSimpleNetMessage(request, GGameTcpConnect.Name);
        return answer();
    }

    // The next one that comes from now on.
    static Func<T> Next<T>() where T : class, Google.Protobuf.IMessage<T>
    {
        T? heard = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(T), e => heard ??= ((T)e.Data!).Clone());
        return () =>
        {
            Headless.Until(() => heard != null);
            return heard!;
        };
    }
}
