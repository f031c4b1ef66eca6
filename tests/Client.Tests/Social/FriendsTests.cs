using System.Text.Json;
using Engine;
using Engine.Ui;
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
        Headless.Until(() => friends.ApplyFriendsList is [{ Name: "Bob", Status: NotifyType.FriendChangeScene3 }]);

        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsList is [{ BNpc: true, Name: "Odo" }, { Name: "Bob", AvatarInfo.ModId: 2 }]
            && friends.ApplyFriendsList.Count == 0);
        Assert.True(FriendsManager.IsOnline(friends.FriendsList[1].Status));

        // Where he is, and with whom, says whether he can be asked to come.
        var friend = friends.FriendsList[1];
        Headless.Until(() => friends.InviteLists is [{ Name: "Bob", RoomInfo.masterid: 0 }] && FriendsManager.IsCanInvited(friend));
        friend.BeRefusedTime = 1;
        Assert.False(FriendsManager.IsCanInvited(friend));
        Headless.Wait(2);
        Assert.True(FriendsManager.IsCanInvited(friend));
        FriendInfo? found = null;
        GameEvents.LevelMsg_OnSearchPersonInfo.Add(person => found = person);
        friends.SendIDSelectFriend(friend.RoleID, SelectFriendMessage.SearchPersonInfo);
        Headless.Until(() => found is { Name: "Bob", TeamId: "0" });
        friends.SendIDSelectFriend("7", SelectFriendMessage.SearchPersonInfo);
        Headless.Until(() => found is { Name: "", RoleID: "7" });

        // He is on the map as long as he is in the same room, and known as he was there.
        bob.Parts["belongings"] = JsonSerializer.Deserialize<JsonElement>("""{ "worn": [{ "kind": "axe", "place": 1 }] }""");
        using (Neighbour.Enter(realm, bob))
        {
            Valley.Watch(() => IsOnMap(bob) && friend.MaxHealth > 0);
            Assert.Equal((100, 100, new EquipWeapon("Weapon", "axe")), (friend.Health, friend.MaxHunger, friend.EquipWeapon.Single()));
        }
        Valley.Watch(() => !IsOnMap(bob));

        // An invitation has its course: he declines, wants to have his peace, and isn't even asked then.
        Invite(new Client_InviteAck(), FriendInviteState.INFUSED);
        Invite(new Client_InviteAck { Accept = true }, FriendInviteState.ENTERING);
        Invite(new Client_InviteAck { Block = true }, FriendInviteState.BLOCKED);
        friends.SendInviteFriendReq($"{bob.Card.RoleId}");
        Headless.Until(() => friends.FriendsList[1] is { InviteState: FriendInviteState.BLOCKED, InviteTime: > 15 });
        Headless.Wait(friends.FriendsList[1].InviteTime + 1);
        Assert.Equal(FriendInviteState.INVITED, friends.FriendsList[1].InviteState);
        Assert.Equal((45, 60, 30), (friends.MaxFriendsNum, friends.MaxBlackListNum, friends.MaxApplyFriendsListNum));
        visitor.Role.Card.Level = 20;
        Valley.Watch(() => friends.MaxFriendsNum == 50);

        // All lists say that he is gone.
        ChatManager.GetInstance().BuildFriendsChannel(friend.RoleID, "");
        Headless.Until(() => friends.RecentContactsList is [{ Name: "Bob", Status: NotifyType.FriendChangeScene3 }]);
        other.Say(ClientMessageID.ClientLogoutFriendReq, new Client_LogoutFriendReq());
        Headless.Until(() => !FriendsManager.IsOnline(friends.FriendsList[1].Status));
        Assert.Equal(NotifyType.FriendChangeScene1, friends.RecentContactsList[0].Status);

        // Nobody loses a friend to a slip of the hand.
        LuaInstance.luaEnv.Run($$"""
            local window = uiMgr:OpenWindow('FriendsWnd', false)
            for _, action in ipairs(window:Actions { id = '{{bob.Card.RoleId}}', name = 'Bob' }) do
              if action.title == require 'Text' 'friends.block' then action.act() end
            end
            """);
        var question = ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!;
        Assert.Equal("Do you really want to end your friendship with Bob?", question.GetChild("question")!.Text);
        Assert.Equal(1, friends.FriendsNum);
        ((GButton)question.GetChild("yes")!).FireClick();
        Headless.Until(() => friends.FriendsNum == 0 && friends.IsBlocked($"{bob.Card.RoleId}"));
        bool? isBlocked = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_IsBlockedRsp), e => isBlocked = ((Server_IsBlockedRsp)e.Data!).IsBlocked);
        GNetUtil.SendNetMessage(new Client_IsBlockedReq { Queryuid = $"{bob.Card.RoleId}" }, GLobbyTcpConnect.Name);
        Headless.Until(() => isBlocked == true);

        void Invite(Client_InviteAck reply, FriendInviteState outcome)
        {
            bool isAsked = false;
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_InviteFriendRsp), _ => isAsked = true);
            friends.SendInviteFriendReq($"{bob.Card.RoleId}");
            Assert.Equal(FriendInviteState.WAITING, friends.FriendsList[1].InviteState);
            Headless.Until(() => isAsked);
            reply.Inviteduid = $"{ann}";
            other.Say(ClientMessageID.ClientInviteAck, reply);
            Headless.Until(() => friends.FriendsList[1].InviteState == outcome);
        }

        static bool IsOnMap(RoleRecord friend) =>
            GameApp.Instance.LevelManager!.WorldMap!.MiniMap!.GetMapIconById((int)friend.Card.RoleId) != null;
    });

    [Fact]
    public void FriendsAreSeenInTheirGuildsAndWhoIsBlockedNoLongerAsks() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var friends = FriendsManager.GetInstance();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        var ears = new Ears();
        using var other = Neighbour.EnterLobby(visitor.Realm, bob, ears);
        AskAnn();
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsNum == 1 && friends.ApplyFriendsList.Count == 0);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        foreach (var (change, seen) in new[] { (GuildCode.CodeGuildCreate, "Bakers"), (GuildCode.CodeGuildExit, "") })
        {
            ears.Forget(ServerMessageID.ServerGuildRsp);
            other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = change, Guildname = "Bakers" });
            Assert.Equal(GuildErrorCode.ErrGuildOk, ears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode);
            for (int second = 0; second < 7; second++) // the open window asks now and then
            {
                Headless.Time.Advance(1);
                GameLoop.Step();
                Headless.FrameWithServer(0);
            }
            Headless.Until(() => friends.GetFriendWithRoleID($"{bob.Card.RoleId}")?.GuildName == seen);
        }

        // It speaks another language at once, too.
        var texts = LanguageManager.Instance;
        texts.CurLanguage = texts.CurLanguage == GameLanguage.german ? GameLanguage.english : GameLanguage.german;
        Assert.Equal(texts.GetText("friends.npc"), LuaInstance.luaEnv.Run("return uiMgr.open.FriendsWnd.friends.friends[1].note")[0]);

        friends.SendDeleteFriend(friends.GetFriendWithRoleID($"{bob.Card.RoleId}")!);
        Headless.Until(() => friends.FriendsNum == 0);
        AskAnn();
        LuaInstance.luaEnv.Run($$"""
            for _, action in ipairs(uiMgr.open.FriendsWnd:Actions { id = '{{bob.Card.RoleId}}', name = 'Bob' }) do
              if action.title == require 'Text' 'friends.block' then action.act() end
            end
            """);
        Headless.Until(() => friends.IsBlocked($"{bob.Card.RoleId}") && friends.ApplyFriendsList.Count == 0);

        void AskAnn()
        {
            other.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{visitor.Role.Card.RoleId}" });
            Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        }
    });

    [Fact]
    public void WhoIsDeletedIsNobodysFriendAnyMore() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var friends = FriendsManager.GetInstance();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = Neighbour.EnterLobby(visitor.Realm, bob);
        other.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{visitor.Role.Card.RoleId}" });
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsNum == 1);
        other.Say(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = bob.Card.RoleId });
        Headless.Until(() => friends.FriendsNum == 0);
    });

    [Fact]
    public void OfALostLineThatIsSoonBackFriendsHearNothing() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        List<NotifyType> heard = [];
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_FriendNotify), e => heard.Add(((Server_FriendNotify)e.Data!).Type));
        using (var line = Neighbour.EnterLobby(visitor.Realm, bob))
        {
            line.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{visitor.Role.Card.RoleId}" });
            var friends = FriendsManager.GetInstance();
            Headless.Until(() => friends.ApplyFriendsList.Count == 1);
            friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
            Headless.Until(() => friends.FriendsNum == 1);
        }
        Headless.Until(() => visitor.Realm.Lobby.Peers.Count == 1);
        heard.Clear();
        using (Neighbour.EnterLobby(visitor.Realm, bob))
            Headless.Until(() => heard.Count > 0);
        Valley.Watch(() => heard.Count > 1);
        Assert.Equal([NotifyType.FriendChangeScene3, NotifyType.FriendChangeScene1], heard);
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

        // Too many push out those who weren't met for long.
        for (int other = 1; other <= 30; other++)
        {
            friends.AddRecentTeam(other);
            friends.AddRecentTeam((long)bob.Card.RoleId);
        }
        Assert.Equal(["2", "30", id], friends.RecentTeamList.Select(person => person.RoleID).Where((_, place) => place is 0 or > 27));

        // Nobody sees rows without a name: those others are nobody, or deleted.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!;
        window.GetController("people")!.SelectedPage = "near";
        Headless.Until(() => Titles("list") is ["Bob"]);
        Assert.DoesNotContain("", Titles("channels"));

        // Only of a friend nothing is left when he is blocked.
        friends.SendAddBlock(id);
        Headless.Until(() => friends.IsBlocked(id));
        Assert.Contains(friends.RecentContactsList, person => person.RoleID == id);
        Assert.NotNull(chat.GetFriendsChannel(id));

        // There is a limit, and he hears of it.
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        for (int other = 1; other < friends.MaxBlackListNum; other++)
            friends.SendAddBlock($"{visitor.Realm.Players.Create($"{other}", new Role_Base_Info { Name = $"Other {other}" })!.Card.RoleId}");
        friends.SendAddBlock($"{visitor.Realm.Players.Create("one more", new Role_Base_Info { Name = "One more" })!.Card.RoleId}");
        Headless.Until(() => toasts.Contains(Player.Text("friends.noMore")));
        Assert.Equal(friends.MaxBlackListNum, friends.BlackList.Count);

        string[] Titles(string name)
        {
            var list = (GList)window.GetChild(name)!;
            return [.. Enumerable.Range(0, list.ChildCount).Select(row => ((GComponent)list.GetChildAt(row)).GetChild("title")!.Text)];
        }
    });

    [Fact]
    public void WhoHasAskedWhileTheLineWasLostIsAnnounced() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var friends = FriendsManager.GetInstance();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var button = (GComponent)((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("friends")!;
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1);
        friends.LogoutReconnect();
        using var other = Neighbour.EnterLobby(visitor.Realm, visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        other.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{visitor.Role.Card.RoleId}" });
        Headless.Wait(1);
        Assert.False(button.GetChild("news")!.Visible);
        friends.LoginReconnect();
        Headless.Until(() => button.GetChild("news")!.Visible);
    });

    [Fact]
    public void FriendsOfOtherRealmsCanTalkAndBeLiked() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var friends = FriendsManager.GetInstance();
        var realm = visitor.Realm.Neighbours[0];
        var zoe = realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoë" })!;
        string id = $"{zoe.Card.RoleId}";
        using var other = Neighbour.EnterLobby(realm, zoe);
        string ann = $"{visitor.Role.Card.RoleId}";
        ClientRspStatus? result = null;
        GameEvents.LevelMsg_OnSendApplicationRsp.Add(answer => result = answer.Res);

        // Her name means her everywhere.
        Assert.Null(visitor.Realm.Players.Create("eve", new Role_Base_Info { Name = "ZOË" }));
        GameEvents.LevelMsg_OnSearchFriend.Add(found => friends.SendApplication(found!.RoleID));
        friends.SendNameSelectFriend("zoe\u0308");
        Headless.Until(() => result != null);
        Assert.Equal(ClientRspStatus.Success, result);
        other.Say(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = ann });
        Headless.Until(() => friends.GlobalFriendsList is [{ Name: "Zoë", AreaId: 1 } friend] && FriendsManager.IsOnline(friend.Status));

        ulong? thumbs = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_GetThumbsRsp), e => thumbs = ((Server_GetThumbsRsp)e.Data!).Thumbs);
        friends.SendThumbsUpReq((long)zoe.Card.RoleId);
        Headless.Until(() => thumbs == 1);

        // What is said waits in the other realm, and is answered from there.
        var chat = ChatManager.GetInstance();
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel(id, "Zoë"));
        chat.SendMessage("Hello!");
        Headless.Until(() => chat.GetFriendsChatMsgs(id) is [_, { Content: "Hello!" }]);
        var zoes = new ChatClientManager();
        var heard = new List<string>();
        zoes.Messages.msgInfoListDelegate += list => heard.AddRange(list.DataList.Select(line => line.FromUid + line.Content));
        zoes.AsyncLogin(realm.Chat.Url + "/proxy", new chat.client.LoginReq
        {
            Uid = ChatServer.UserOf(zoe.Card.RoleId), Token = realm.Chat.Expect(zoe.Card.RoleId),
        });
        Headless.Until(() => heard.Count > 0);
        Assert.Equal([ChatServer.UserOf(visitor.Role.Card.RoleId) + "Hello!"], heard);
        zoes.Messages.SendPersonalMsgInfo("#" + ann, "Hello yourself!", 0, null, "", global::chat.client.MsgType.KMsgTypeText);
        Headless.Until(() => chat.GetFriendsChatMsgs(id) is [.., { Content: "Hello yourself!", FromUserName: "Zoë" }]);
        zoes.Logout();

        // The next login finds her again. One that comes right after it is answered, too.
        for (int logins = 0; logins < 2; logins++)
        {
            friends.Login(1);
            friends.Login((long)visitor.Role.Card.RoleId);
        }
        Headless.Until(() => friends.GlobalFriendsList is [{ Name: "Zoë" }]);
        Assert.Single(friends.FriendsList, friend => friend.BNpc);
        friends.SendDeleteFriend(friends.GlobalFriendsList[0]);
        Headless.Until(() => friends.GlobalFriendsList.Count == 0);
        Assert.Null(chat.GetFriendsChannel(id));
    });

    [Fact]
    public void WhatTheServiceSaysOfSomebodyIsRead()
    {
        var friend = new FriendInfo { RoleID = $"{7L << 28}" };
        Assert.Equal((7u, 0, false), (friend.AreaId, friend.IsTeam, FriendsManager.IsFriendInPersonWorld(friend)));
        friend.SetInfoData(Read("""
            {"name": "Bob", "new_level": 4, "max_health": 90, "attack_speed": 1.5, "armor": 3, "teamid": "1234",
             "critter": {"critter_prefab": "frog"}, "equip_weapon": [{"part": "hand", "equip": "axe"}], "perks": [{"perkid": 2, "state": true}],
             "RoomInfo": {"masterid": 5, "charpter": 1, "role_id_list": [{"role_id": 5}]}}
            """));
        friend.Status = NotifyType.FriendChangeScene2;
        Assert.Equal(("Bob", 4u, 90, 1.5f, 3u, "1234", 1),
            (friend.Name, friend.Level, friend.MaxHealth, friend.AttackSpeed, friend.Armor, friend.TeamId, friend.IsTeam));
        Assert.Equal(("frog", "axe", 2), (friend.Critter!.critter_prefab, friend.EquipWeapon[0].equip, friend.Perks[0].perkid));
        Assert.True(FriendsManager.IsFriendInPersonWorld(friend));
        friend.SetInfoData(Read("no JSON"));
        Assert.Equal("Bob", friend.Name);

        static FriendInfoData? Read(string text) => FriendsManager.GetFriendInfoData(Google.Protobuf.ByteString.CopyFromUtf8(text));
    }

    /// <summary>He has 20 roles, and those who are asked take no more than 30 wishes.</summary>
    [Fact]
    public void NobodyAloneKeepsOthersFromAsking() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, Valleyless.Bob,
            ("guilds/1", """{ "id": 1, "name": "Bakers", "members": { "7002": { "post": "postPresident" } } }"""));
        foreach (string name in new[] { "Anita", "Annabel", "Annika" })
            world.Create(name);
        var asked = world.Realm.Players.RolesOf("ann").Append(world.Realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })!).Select(role =>
        {
            var ears = new Ears();
            using var line = Neighbour.EnterLobby(world.Realm, role, ears);
            line.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = "7002" });
            line.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 });
            return (ears.Hear(ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser).Res,
                ears.Hear(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode);
        }).ToArray();
        var done = (ClientRspStatus.Success, GuildErrorCode.ErrGuildOk);
        Assert.Equal([done, done, done, (ClientRspStatus.ApplicationFull, GuildErrorCode.ErrGuildGuildapplymax), done], asked);
    });

    [Fact]
    public void AtWhoseHomeSomebodyIsOnlyHisFriendsRead() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, Valleyless.Bob, ("friends/7001", """{ "friends": [7002] }"""));
        world.Realm.Players.Find(7001)!.Room = Realm.HomeOf(7002);
        string?[] rooms = [.. new[] { world.Realm.Players.Find(7002)!, world.Realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })! }.Select(reader =>
        {
            var ears = new Ears();
            using var line = Neighbour.EnterLobby(world.Realm, reader, ears);
            line.Say(ClientMessageID.ClientQueryRoleInfoByUidreq, new Client_QueryRoleInfoByUIDReq { Uid = "7001" });
            var told = ears.Hear(ServerMessageID.ServerQueryRoleInfoByUidrsp, Server_QueryRoleInfoByUIDRsp.Parser);
            return FriendsManager.GetFriendInfoData(told.RoleInfo)!.RoomInfo?.name;
        })];
        Assert.Equal([Realm.HomeOf(7002), null], rooms);
    });

    [Fact]
    public void WhoHasComeFurtherMayHaveMoreFriends() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var friends = FriendsManager.GetInstance();
        friends.Init(7);
        (string Steps, int Level, int Most)[] cases =
        [
            ("", 20, 45), ("1,45;20,50;40,60", 0, 45), ("1,45;20,50;40,60", 19, 45), ("1,45;20,50;40,60", 20, 50),
            ("1,45;20,50;40,60", 45, 60), ("10,47;abc;20", 45, 47),
        ];
        foreach (var (steps, level, most) in cases)
        {
            DBManager.Getinstance().GetResfriend(1)!.Value = steps;
            friends.ReadFriendsExcelData();
            var data = new PropData { ObjId = 7, [ValueType.PropLevel] = level };
            GameApp.Instance.DispatchOnePropChangeEvent(7, ValueType.PropLevel, data);
            Assert.Equal(most, friends.MaxFriendsNum);
        }
    });
}
