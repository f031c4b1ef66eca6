/*
 * Exercises guild features of the client against a realm that runs in the same process: founding
 * and joining, invitations, honour, chat bans and the guild window. A test runs inside
 * FreshClient.Run, and most start a ClientInRoom; a RemotePlayer plays the second person by
 * sending raw messages. Requests are answered some frames later, so a test sends one and then lets
 * Headless.Until or StepUntil run until the client's state fits. Results are read from the
 * GuildManager singleton, from window controls or from return values of Lua code. A condition must
 * hold before the next request that relies on it, so the order of the waits matters.
 */
using Engine;
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class GuildTests
{
    /// <summary>
    /// Looks the singleton up on each use instead of keeping it in a field, so a condition that is
    /// evaluated repeatedly reads the current instance each time.
    /// </summary>
    static GuildManager Guilds => GuildManager.Instance;

    /// <summary>
    /// Follows one membership through its whole life: Ann applies to Bob's guild, founds her own
    /// instead, accepts Bob, levels the guild up and leaves. Each stage starts from the state that
    /// the previous wait has established.
    /// </summary>
    [Fact]
    public void GuildPresident_DecidesAboutMembers() => FreshClient.Run(static () =>
    {
        // The client plays Ann. Bob has no client of his own, only a lobby connection that sends
        // what the test tells it to.
        using var client = new ClientInRoom();
        var realm = client.Realm;
        long ann = (long)client.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        using var other = RemotePlayer.EnterLobby(realm, bob);

        // Bob's guild needs approval.
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });

        // The first requests may arrive before the guild is founded.
        int frames = 0;
        // The counter makes the first evaluation send a request, and then each hundredth one.
        // Asking just once could hang the test, because a list that was answered before the
        // founding stays empty.
        Headless.Until(() =>
        {
            if (frames++ % 100 == 0)
                Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
            return Guilds.GuildsList is [{ GuildName: "Night Lamps", PresidentName: "Bob", Notice: "" }];
        });
        long lamps = Guilds.GuildsList[0].Id;
        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = lamps });
        // The application is counted and marked in the list, but it doesn't make Ann a member,
        // because Bob's guild needs approval.
        Headless.Until(() => Guilds is { ApplyNum: 1, GuildsList: [{ Apply: true }] });
        Assert.False(Guilds.IsInGuild);

        // Ann's application to Bob's guild is still open here. It doesn't keep her from founding a
        // guild herself.
        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "The Reed People" });
        Headless.Until(() => Guilds is { IsInGuild: true, GuildPost: GuildPost.PostPresident, Guild.PresidentName: "Role of ann" });
        // The guild's chat channel appears with the membership and is hidden again after the exit
        // at the end of the test.
        Headless.Until(() => ChatManager.GetInstance().GetBaseChatMsgFromType(ChatChannelType.Union)!.BShow);
        // Bob leaves his own guild before he applies to Ann's. Both messages use the same
        // connection, so the exit is sent first.
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        other.Send(ClientMessageID.ClientGuildReq,
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = Guilds.GetGuildId() });
        Headless.Until(() => Guilds.IsHaveGuildApplication() && Guilds.Guild.Applys is [{ Name: "Bob" }]);

        // Bob can't accept his own request.
        long id = (long)bob.Card.RoleId;
        // Bob's attempt goes out before Ann's request, while his application is still the pending
        // one.
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApplyAgree, Targetroleid = id });
        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildApplyAgree, Targetroleid = id });
        // Founder plus accepted applicant gives 2 members. IsPersonManage takes the role id as
        // text, unlike GetContribution below, which takes the number.
        Headless.Until(() => Guilds.Guild.Members.Count == 2 && Guilds.IsPersonManage($"{id}"));

        // Members can neither kick the president nor change the notice.
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = ann });
        // No refusal is awaited here. The wait for level 2 below also demands an empty notice, so
        // it would never end if Bob's text had been stored.
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildAlterNotice, Notice = "Mine!" });

        // The honour that members earn lets the guild level up.
        realm.Database.Run(() => realm.Guilds.AddHonour(bob.Card.RoleId, 60));
        // Bob's 60 appears twice: as his own contribution and as guild honour that is enough for
        // the next level.
        Headless.Until(() => Guilds.IsCanUpLevelGuild() && Guilds.Guild.GetContribution(id) == 60);
        Ask(new Client_Upgrade_Guildlevel_Req { Guildid = Guilds.GetGuildId() });
        // The upgrade costs 50 honour: 60 - 50 leaves 10, which is too little for another level.
        // IsCanUpLevelGuild therefore has to turn false again.
        Headless.Until(() => Guilds.Guild is { Level: 2, Honor: 10, Notice: "" } && !Guilds.IsCanUpLevelGuild());

        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        // After the exit, Guild is an object with empty values and not null, so code that reads
        // its name or members needs no null check.
        Headless.Until(() => Guilds is { IsInGuild: false, Guild: { GuildName: "", Members.Count: 0, PresidentName: "" } });
        Headless.Until(() => !ChatManager.GetInstance().GetBaseChatMsgFromType(ChatChannelType.Union)!.BShow);

        // Guild requests travel over the lobby connection, not over the one to the room.
        static void Ask<T>(T request) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(request, GLobbyTcpConnect.Name);
    });

    /// <summary>The guild was founded after the list was loaded, or didn't fit into it.</summary>
    [Fact]
    public void GuildFromANameSearch_CanBeJoined() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        // GetChild finds the window by its name among the children of the root. The controls are
        // in its content pane.
        var window = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!;
        using var other = RemotePlayer.EnterLobby(client.Realm, client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        var name = (GTextInput)window.GetChild("called.title")!;
        // The lower-case text has to find "Night Lamps", so the search must ignore case.
        name.Text = "night lamps";
        var people = (GList)window.GetChild("people")!;

        // The first search may arrive before the guild is founded.
        int frames = 0;
        Headless.Until(() =>
        {
            // Submitting the field is what starts a search. It is repeated every 100 evaluations
            // until a result has arrived.
            if (frames++ % 100 == 0)
                name.Bubble(UIEvent.Submit);
            return people.ChildCount == 1;
        });

        // A click on the guild opens a menu. Its first action sends a request to join.
        ((GButton)people.GetChildAt(0)).FireClick();
        // The menu was added last, so it is the last child of the root.
        var menu = (GComponent)GRoot.Instance.GetChildAt(GRoot.Instance.ChildCount - 1);
        ((GButton)((GList)menu.GetChild("list")!).GetChildAt(0)).FireClick();
        // The row is fetched anew in each evaluation, because the list can be redrawn in between.
        // The count is checked first, so that GetChildAt isn't called on an empty list.
        Headless.StepUntil(() => people.ChildCount == 1 && ((GComponent)people.GetChildAt(0)).GetChild("seen")!.Text == LoginDriver.Text("guild.asked"));
    });

    /// <summary>The last invitation arrives while the previous one is still open.</summary>
    [Fact]
    public void GuildInviter_GetsTheAnswer() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        string ann = client.Role.Card.Name;
        var messages = new ReceivedMessages();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        // Only the lobby connection collects into messages. The room connection below is opened
        // without it.
        using var bobConnection = RemotePlayer.EnterLobby(client.Realm, bob, messages);
        using var room = RemotePlayer.Enter(client.Realm, bob);
        bobConnection.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        Invite();
        Click("no");
        // The list pattern demands exactly one reply so far, a refusal.
        Headless.Until(() => Replies(messages) is [false]);
        Invite();
        Invite();

        // The room closes all windows. This doesn't decline the invitation.
        LuaInstance.luaEnv.Run("require('PackManager').ForceCloseWnds()");
        // If closing the windows counted as a refusal, a second false would be sent now, and the
        // final check for exactly one false and one true couldn't succeed.
        Headless.Wait(2);
        Click("yes");
        // Three invitations lead to two replies: the refusal, and a single acceptance for the two
        // invitations that were open together.
        Headless.Until(() => Guilds.IsInGuild && Replies(messages) is [false, true]);

        // Returns only when the invitation has reached the client, so two calls in a row give two
        // separate arrivals. The receiver is added before sending, or else a quick response could
        // be missed. Each call counts in its own variable, which receivers from earlier calls
        // don't touch.
        void Invite()
        {
            int responses = 0;
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Guild_Invite_Rsp), _ => responses++);
            bobConnection.Send(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = ann });
            Headless.Until(() => responses > 0);
        }

        static void Click(string button)
        {
            // The window can open some time after the message, so its arrival isn't enough to
            // click a button.
            Headless.Until(static () => GRoot.Instance.GetChild("InvitationWnd") != null);
            ((GButton)((LuaWindow)GRoot.Instance.GetChild("InvitationWnd")!).ContentPane!.GetChild(button)!).FireClick();

            // Let the window fade out.
            Headless.Step(0.5);
        }
    });

    /// <summary>The inviter's name is also a text id of the game.</summary>
    [Fact]
    public void GuildInvitation_InterruptsNothingAndStopsAfterTwoRefusals() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        string ann = client.Role.Card.Name;
        var messages = new ReceivedMessages();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "85001" })!;
        // The replies to Bob are collected from here on. The test counts them to learn which
        // invitations have been answered.
        using var other = RemotePlayer.EnterLobby(client.Realm, bob, messages);
        using var room = RemotePlayer.Enter(client.Realm, bob);
        other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        // An open question and a focused text field are the two things that the invitation mustn't
        // disturb.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('QuestionWnd', true, { text = 'Really?', yes = 'Yes' })");
        var field = new GTextInput { Text = "So I" };
        GRoot.Instance.AddChild(field);
        field.RequestFocus();
        // The loop variable is also the expected number of replies: 1 after the first round and 2
        // after the second, although each round sends ten invitations.
        for (int refusals = 1; refusals <= 2; refusals++)
        {
            Invite(times: 10);
            // The name must appear literally as 85001. If it were looked up as a text id, other
            // words would stand there.
            Headless.Until(() => Part("text")?.Text == "85001 invites you to join Night Lamps.");
            // With the invitation visible, the player is still typing and the question is still
            // the top window.
            Assert.Equal([true, "QuestionWnd"], LuaInstance.luaEnv.Run("return require('Presses').IsTyping(), uiMgr:TopWindow().name"));
            ((GButton)Part("no")!).FireClick();
            Headless.Until(() => Replies(messages).Length == refusals); // Bob must have the reply before he invites Ann again.
            Headless.Step(0.5); // the window has faded out
            Headless.Wait(2);
        }
        Invite(times: 1);
        // The third invitation is answered without a click, and the next line checks that no
        // window was opened for it.
        Headless.Until(() => Replies(messages).Length >= 3);
        Assert.Null(Part("text"));
        Assert.DoesNotContain(true, Replies(messages));
        Headless.Wait(60); // After a minute, the player is asked again.
        Invite(times: 1);
        Headless.Until(() => Part("text") != null);

        // Sends the invitations in one go and waits until the client has received them all.
        // Whether a window opens isn't checked here, because after two refusals none does.
        void Invite(int times)
        {
            int responses = 0;
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Guild_Invite_Rsp), _ => responses++);
            for (int i = 0; i < times; i++)
                other.Send(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = ann });
            Headless.Until(() => responses == times);
        }

        // Gives null while no invitation is open, since the null-conditional operator skips the
        // rest of the chain. The test uses this to check both that the window is there and that it
        // isn't.
        static GObject? Part(string name) => ((LuaWindow?)GRoot.Instance.GetChild("InvitationWnd"))?.ContentPane!.GetChild(name);
    });

    /// <summary>Ann already has the axe that the quest asks for.</summary>
    [Fact]
    public void FinishedQuest_GivesTheGuildHonourOnce() => FreshClient.Run(static () =>
    {
        // The realm starts with stored records, each given as a path and its JSON. Ann's role has
        // the axe in its bag, and she has contributed 500 to her guild.
        using var world = new TestRealm(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow",
                    "errands": { "done": [2000, 2001] }, "belongings": { "bag": [{ "kind": "axe", "place": 1 }] }
                }
                """),
            ("guilds/1", """{ "id": 1, "name": "Owls", "members": { "7001": { "contribution": 500 } } }"""));
        // The connection is disposed at the end of each pass, so the second pass is a new visit.
        // One reward turns 500 into 510; a second one would make it 520.
        for (int visit = 0; visit < 2; visit++)
        {
            using var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!);
            Headless.Until(() =>
            {
                Headless.Time.Advance(0.1); // The quest is checked on the room's ticks.
                return world.Read("guilds/1").Contains("\"contribution\": 510");
            });
        }
    });

    /// <summary>Some servers send times in milliseconds.</summary>
    [Fact]
    public void EndOfChatBan_IsInTheServersUnitOfTime() => FreshClient.Run(static () =>
    {
        // Far in the past, so a ban of 60,000 ms that starts here ended long ago.
        const long Start = 1_600_000_000_000; // in 2020
        using var client = new ClientInRoom();
        client.Realm.Lobby.Peers.Single().Send(
            ServerMessageID.ServerBanText, new Server_Ban_Text { Isban = true, Startbantime = Start, Bantime = 60_000 });
        // Waits for the message itself. IsBanText is true even though the end of this ban has
        // passed.
        Headless.Until(static () => GuildManager.Instance.IsBanText);
        Assert.Equal(Start + 60_000, GuildManager.Instance.EndBanTextTime);
        // Posting works, because the end is compared with the current time in the same unit. Read
        // as seconds, 1,600,000,060,000 would lie in the far future and the message would be
        // blocked.
        Assert.Equal([true], LuaInstance.luaEnv.Run("return require('Chat').Post 'Hello'"));
    });

    /// <summary>The guild service doesn't know who is online.</summary>
    [Fact]
    public void OnlineMember_StaysOnlineAfterEachGuildUpdate() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = RemotePlayer.EnterLobby(client.Realm, bob);

        // After this response, the lobby's own guild update has arrived.
        FriendInfo? found = null;
        // The search is only a marker: the handler sets found when its answer arrives, and the
        // loop below can then send its updates without an earlier one in between.
        GameEvents.LevelMsg_OnSearchPersonInfo.Add(person => found = person);
        FriendsManager.GetInstance().SendIDSelectFriend("7", SelectFriendMessage.SearchPersonInfo);
        Headless.Until(() => found != null);
        var update = new Server_Guild_Update_Rsp
        {
            Isguild = true,
            Guild = new Guild { Guildid = 1, Members = new GuildMembers { Members = { new MemberInfo { Roleid = (long)bob.Card.RoleId } } } },
        };

        // After each update, the client asks the lobby for the member's status.
        for (int i = 0; i < 2; i++)
        {
            // Requests from the previous pass are dropped, so the count of 1 below belongs to this
            // update alone.
            client.SentMessages.Clear();
            foreach (var peer in client.Realm.Lobby.Peers)
                peer.Send(ServerMessageID.ServerGuildUpdateRsp, update);
            Headless.Until(() => client.SentMessages.Requests(ClientMessageID.ClientQueryRoleInfoByUidreq, Client_QueryRoleInfoByUIDReq.Parser).Length == 1);
            // The update contains only Bob's role id. His name and status must come from the
            // answer to the query, also after the second update has replaced the member list.
            Headless.Until(static () => Guilds.Guild.Members is [{ Name: "Bob", Status: FriendPlace.Valley }]);
        }
    });

    [Fact]
    public void PermanentChatBan_StopsMessages() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // Posting succeeds before the ban, so the false at the end is the effect of the ban.
        Assert.Equal([true], LuaInstance.luaEnv.Run("return require('Chat').Post 'Hello'"));
        // A duration of -1 stands for a ban without end. No start time is sent, so the client
        // can't work out an end by adding the two.
        client.Realm.Lobby.Peers.Single().Send(ServerMessageID.ServerBanText, new Server_Ban_Text { Isban = true, Bantime = -1 });
        Headless.Until(static () => GuildManager.Instance.IsBanText);
        Assert.Equal([false], LuaInstance.luaEnv.Run("return require('Chat').Post 'Hello'"));
    });

    /// <summary>Guilds are picked at random. The last guild whose weight isn't 0 is treated as if its weight were 1 less.</summary>
    [Fact]
    public void RandomGuild_IsDrawnByWeight() => FreshClient.Run(static () =>
    {
        const int draws = 10_000;
        // Starts the app without a realm. The guilds are built by hand below.
        Headless.Start(new GameApp());
        // The index serves as guild id, so that the id of a drawn guild can be used directly as an
        // index into the array of counts.
        Guild[] records = [.. new uint[] { 1, 9, 3 }.Select((level, index) => new Guild { Guildid = index, Level = level })];
        var guilds = records.Select(record =>
        {
            var guild = new GuildClass();
            guild.SetData(record);
            return guild;
        }).ToList();
        // Levels 1, 9 and 3 have the weights 5, 0 and 3, so a higher level doesn't mean a higher
        // weight.
        Assert.Equal([5, 0, 3], guilds.Select(guild => guild.Weights));
        int[] drawn = new int[3];
        for (int i = 0; i < draws; i++)
            drawn[Guilds.GetGuildClassWithProbability(guilds).Id]++;
        // A guild of weight 0 is never drawn, even though it stands between two others.
        Assert.Equal(0, drawn[1]);
        // The expected count is 10,000 × 5 / 7, about 7,143. The bounds allow roughly 6,857 to
        // 7,429, some six standard deviations each way, so chance practically never fails the
        // test.
        Assert.InRange(drawn[0] * 7.0 / draws, 4.8, 5.2); // 5 of 7, because the last weight counts as 2
    });

    [Fact]
    public void NoticeWrittenOnADeadConnection_ReachesTheGuild() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var notice = CreateGuildAndShowNotice();
        var realm = client.Realm;
        // Both connections are cut at the server's end, so the client has to discover the loss
        // itself.
        foreach (var peer in realm.Lobby.Peers.Concat(realm.Games[0].Peers))
            peer.Drop();
        notice.Text = "We meet at dawn.";
        // The edited text is sent when the window closes. At this point, the client hasn't
        // reported yet that it is reconnecting.
        LuaInstance.luaEnv.Run("uiMgr.open.GuildWnd:Close()");
        client.Player.Await("reconnecting");
        client.Player.Await("room");
        // The notice is read from the guild data and not from the field, which had the new text
        // from the beginning.
        Headless.Until(static () => Guilds.Guild.Notice == "We meet at dawn.");
    });

    /// <summary>The player has clicked into the notice, and another leader has changed it in the meantime.</summary>
    [Fact]
    public void UneditedNotice_DoesNotOverwriteANewerOne() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var notice = CreateGuildAndShowNotice();
        // Focus alone must not count as an edit.
        notice.RequestFocus();
        GNetUtil.SendNetMessage(
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildAlterNotice, Notice = "We meet at dawn." }, GLobbyTcpConnect.Name);
        // The field takes over the newer text even while it has the focus.
        Headless.StepUntil(() => notice.HasFocus && notice.Text == "We meet at dawn.");
        // The test itself has just sent a guild request with the new notice. It must not be
        // mistaken for one that closing the window sends.
        client.SentMessages.Clear();
        LuaInstance.luaEnv.Run("uiMgr.open.GuildWnd:Close()");
        client.AssertResponds();
        Assert.Empty(client.SentMessages.Requests(ClientMessageID.ClientGuildReq, Client_Guild_Req.Parser));
    });

    /// <returns>The field for the notice of a guild that the player has just founded.</returns>
    static GTextInput CreateGuildAndShowNotice()
    {
        GNetUtil.SendNetMessage(new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Owls" }, GLobbyTcpConnect.Name);
        // The window is opened only after the membership is known, so the returned field belongs
        // to the guild's page. Callers need a ClientInRoom, because the request uses its lobby
        // connection.
        Headless.Until(static () => Guilds.IsInGuild);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        return (GTextInput)((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!.GetChild("notice")!;
    }

    /// <summary>The guild window shows a few activity levels, each of which starts at a certain activity per member.</summary>
    [Fact]
    public void GuildActivity_IsShownInSteps() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Both sides of the first limit are tested: 9 gives rank 0, and 10 gives rank 1. From 100
        // on, the rank is 3. The last value doesn't fit into 32 bits, so the calculation must be
        // done in 64.
        Assert.Equal([0, 0, 1, 1, 3, 3], new long[] { 0, 9, 10, 39, 100, 5_000_000_000 }.Select(GuildClass.GetActRank));
    });

    [Fact]
    public void GuildWindow_ShowsThePriceAndBans() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!;
        var (cost, barred) = (window.GetChild("cost")!, window.GetChild("barred")!);
        // Until the server has sent the conditions for founding a guild, no price is shown, and
        // without a ban its text is hidden.
        Assert.Equal(("", false), (cost.Text, barred.Visible));

        client.SendFromServer((ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init
        {
            Level = 5, Resource = { new Tovrin.GuildResource { Name = "log", Num = 3 } },
        }));
        client.Realm.Lobby.Peers.Single().Send(ServerMessageID.ServerBanSocial, new Server_Ban_Social { Isban = true, Bantime = -1 });
        // The conditions were sent first and the ban second, so the wait is for the ban.
        Headless.Until(() => barred.Visible);
        // The item name "log" from the message is shown as "Log", and a ban time of -1 selects the
        // text for a permanent ban.
        Assert.Equal(("Requires level 5 and 3 × Log.", LoginDriver.Text("guild.barredForGood")), (cost.Text, barred.Text));
    });

    [Fact]
    public void CrestOfANewGuild_StaysChosen() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        int lists = 0;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Guild_Rsp), _ => lists++);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        // The first list has to arrive before the crest is changed. Otherwise it could be mistaken
        // below for a later one.
        Headless.Until(() => lists > 0);
        var crest = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!.GetChild("crest")!;
        string? before = crest.Icon;
        LuaInstance.luaEnv.Run("uiMgr.open.GuildWnd:NextCrest()");
        string? chosen = crest.Icon;
        Assert.NotEqual(before, chosen);

        // The window requests the list regularly while there are no guilds.
        int received = lists;
        Headless.StepUntil(() => lists > received);
        // Another list has been handled by now, and it must not reset the player's choice.
        Assert.Equal(chosen, crest.Icon);
    });

    [Fact]
    public void GuildFounder_IsShownAsOnline() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!;
        window.GetChild("called.title")!.Text = "Reed People";
        ((GButton)window.GetChild("found")!).FireClick();
        var people = (GList)window.GetChild("people")!;
        // After the founding, the list shows members instead of guilds, and the founder is the
        // only one.
        Headless.StepUntil(() => people.ChildCount == 1);
        Assert.Equal(LoginDriver.Text("friends.there"), ((GComponent)people.GetChildAt(0)).GetChild("seen")!.Text);
    });

    [Fact]
    public void GuildWindow_MarksOnlyThePlayersOwnRow() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Draws the window from example data, so the test needs neither a server nor a guild.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false) uiMgr.open.GuildWnd:Draw(require 'Wnd.GuildWndExample')");
        var window = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!;
        var list = (GList)window.GetChild("people")!;
        // Indices start at 0, so the player's own row is the second.
        Assert.Equal(1, list.SelectedIndex);
        window.GetController("page")!.SelectedPage = "wishes";
        // The other page reuses the same list with 2 rows of its own. The selection must be
        // cleared, or else a wish at the old index would be marked as the player.
        Assert.Equal((2, -1), (list.NumItems, list.SelectedIndex));
    });

    /// <summary>Whether each of the invited players has accepted.</summary>
    static bool[] Replies(ReceivedMessages messages) =>
        [.. messages.All(ServerMessageID.ServerGuildReinviteRsp, Server_Guild_Reinvite_Rsp.Parser).Select(static reply => reply.Isagree)];
}
