using Engine;
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class GuildTests
{
    static GuildManager Guilds => GuildManager.Instance;

    [Fact]
    public void WhoFoundsAGuildDecidesWhoJoinsAndWhoGoes() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var realm = visitor.Realm;
        long ann = (long)visitor.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        using var other = Neighbour.EnterLobby(realm, bob);

        // Bob's guild takes nobody by itself.
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        int asked = 0;
        Headless.Until(() =>
        {
            if (asked++ % 100 == 0)
                Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
            return Guilds.GuildsList is [{ GuildName: "Night Lamps", PresidentName: "Bob", Notice: "" }];
        });
        long lamps = Guilds.GuildsList[0].Id;
        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = lamps });
        Headless.Until(() => Guilds is { ApplyNum: 1, GuildsList: [{ Apply: true }] });
        Assert.False(Guilds.IsInGuild);

        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "The Reed People" });
        Headless.Until(() => Guilds is { IsInGuild: true, GuildPost: GuildPost.PostPresident, Guild.PresidentName: "Role of ann" });
        Headless.Until(() => ChatManager.GetInstance().GetBaseChatMsgFromType(ChatChannelType.Union)!.BShow);
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        other.Say(ClientMessageID.ClientGuildReq,
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = Guilds.GetGuildId() });
        Headless.Until(() => Guilds.IsHaveGuildApplication() && Guilds.Guild.Applys is [{ Name: "Bob" }]);

        // He can't let himself in.
        long id = (long)bob.Card.RoleId;
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApplyAgree, Targetroleid = id });
        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildApplyAgree, Targetroleid = id });
        Headless.Until(() => Guilds.Guild.Members.Count == 2 && Guilds.IsPersonManage($"{id}"));
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildRemove, Targetroleid = ann });
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildAlterNotice, Notice = "Mine!" });

        // What members do for others makes the guild grow.
        realm.Lobby.Post(() => realm.Guilds.Honour(bob.Card.RoleId, 60, sum: 100));

        // Whenever he comes, it is told again.
        realm.Lobby.Post(() => realm.Guilds.Honour(bob.Card.RoleId, 60, sum: 100));
        Headless.Until(() => Guilds.IsCanUpLevelGuild() && Guilds.Guild.GetContribution(id) == 60);
        Ask(new Client_Upgrade_Guildlevel_Req { Guildid = Guilds.GetGuildId() });
        Headless.Until(() => Guilds.Guild is { Level: 2, Honor: 10, Notice: "" } && !Guilds.IsCanUpLevelGuild());

        Ask(new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        Headless.Until(() => Guilds is { IsInGuild: false, Guild: { GuildName: "", Members.Count: 0, PresidentName: "" } });
        Headless.Until(() => !ChatManager.GetInstance().GetBaseChatMsgFromType(ChatChannelType.Union)!.BShow);

        static void Ask<T>(T request) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(request, GLobbyTcpConnect.Name);
    });

    /// <summary>It was founded after the list had come, or the list had no room for it.</summary>
    [Fact]
    public void AGuildThatIsFoundByItsNameCanBeJoined() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!;
        using var other = Neighbour.EnterLobby(visitor.Realm, visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        var name = (GTextInput)window.GetChild("called.title")!;
        name.Text = "night lamps";
        var people = (GList)window.GetChild("people")!;
        int asked = 0;
        Headless.Until(() =>
        {
            if (asked++ % 100 == 0)
                name.Bubble(UIEvent.Submit);
            return people.ChildCount == 1;
        });
        ((GButton)people.GetChildAt(0)).FireClick();
        var menu = (GComponent)GRoot.Instance.GetChildAt(GRoot.Instance.ChildCount - 1);
        ((GButton)((GList)menu.GetChild("list")!).GetChildAt(0)).FireClick();
        Headless.Until(() => people.ChildCount == 1 && ((GComponent)people.GetChildAt(0)).GetChild("seen")!.Text == Player.Text("guild.asked"));
    });

    /// <summary>The first invitation still stands there when the second one comes.</summary>
    [Fact]
    public void WhoInvitesHearsWhetherAnybodyComes() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        string ann = visitor.Role.Card.Name;
        var ears = new Ears();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var bobs = Neighbour.EnterLobby(visitor.Realm, bob, ears);
        using var room = Neighbour.Enter(visitor.Realm, bob);
        bobs.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        Invite();
        Click("no");
        Headless.Until(() => Replies(ears) is [false]);
        Invite();
        Invite();

        // Others have been found to go underground with. He is asked again when he has answered them.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('QuestionWnd', true, { text = 'Come down?', yes = 'Yes', act = function() end })");
        Click("no");
        Headless.Wait(2);

        // Nor has he said no when the room ends meanwhile.
        LuaInstance.luaEnv.Run("require('PackManager').ForceCloseWnds()");
        Headless.Wait(2);
        Click("yes");
        Headless.Until(() => Guilds.IsInGuild && Replies(ears) is [false, true]);

        void Invite()
        {
            int heard = 0;
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Guild_Invite_Rsp), _ => heard++);
            bobs.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = ann });
            Headless.Until(() => heard > 0);
        }

        static void Click(string button)
        {
            Headless.Until(static () => GRoot.Instance.GetChild("QuestionWnd") != null);
            ((GButton)((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!.GetChild(button)!).FireClick();

            // Until the window has faded.
            Headless.Time.Advance(0.5);
            GameLoop.Step();
        }
    });

    /// <summary>The one who asks is called like a text of the game.</summary>
    [Fact]
    public void WhatOthersAskWaitsForThePlayersOwnQuestionsAndEndsWithHisNo() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        string ann = visitor.Role.Card.Name;
        var ears = new Ears();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "85001" })!;
        using var other = Neighbour.EnterLobby(visitor.Realm, bob, ears);
        using var room = Neighbour.Enter(visitor.Realm, bob);
        other.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps" });
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('QuestionWnd', true, { text = 'Really?', yes = 'Yes', act = function() agreed = true end })");
        string[] questions = ["Really?", "85001 invites you to join Night Lamps.", "85001 invites you to join Night Lamps."];
        for (int i = 0; i < questions.Length; i++)
        {
            Invite(times: 10);
            Assert.Equal(questions[i], Part("question")!.Text);
            ((GButton)Part(i == 0 ? "yes" : "no")!).FireClick();
            Headless.Until(() => Replies(ears).Length == i); // else he would ask before he has heard that
            Headless.Time.Advance(0.5);
            GameLoop.Step(); // the window has faded
            Headless.Wait(2);
        }
        Assert.Equal(true, LuaInstance.luaEnv.Run("return agreed")[0]);
        Invite(times: 1);
        Headless.Until(() => Replies(ears).Length >= 3);
        Assert.Null(Part("question"));
        Assert.DoesNotContain(true, Replies(ears));
        Headless.Wait(60);

        // He is in the middle of a line.
        new GTextInput { Text = "So I" }.RequestFocus();
        Invite(times: 1);
        Assert.Null(Part("question"));
        Stage.Instance.Focus = null;
        Headless.Wait(2);
        Assert.NotNull(Part("question"));

        void Invite(int times)
        {
            int heard = 0;
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Guild_Invite_Rsp), _ => heard++);
            for (int i = 0; i < times; i++)
                other.Say(ClientMessageID.ClientGuildInviteReq, new Client_Guild_Invite_Req { Player = ann });
            Headless.Until(() => heard == times);
        }

        static GObject? Part(string name) => ((LuaWindow?)GRoot.Instance.GetChild("QuestionWnd"))?.ContentPane!.GetChild(name);
    });

    /// <summary>His leaving can't be written down, and the servers end before it changes again.</summary>
    [Fact]
    public void WhateverTheDiskRefusesNobodyIsInTwoGuilds() => FreshClient.Run(static () =>
    {
        Headless.Start();
        string folder = Path.Combine(Folders.Persistent, "guilds");
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var eves = Neighbour.EnterLobby(realm, realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!);
        eves.Say(ClientMessageID.ClientGuildReq,
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Night Lamps", Autoapproval = true });
        Await(1, "Night Lamps");
        using var bobs = Neighbour.EnterLobby(realm, bob);
        bobs.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildApply, Guildid = 1 });
        Await(1, $"{bob.Card.RoleId}");

        string refused = Directory.CreateDirectory(Path.Combine(folder, "1.json.new")).FullName;
        var ears = new Ears();
        bobs.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildExit });
        using var anns = Neighbour.EnterLobby(realm, realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" })!, ears);
        anns.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
        Headless.Until(() => Listed(ears) is [{ Members.Curnumber: 1 }]);
        Directory.Delete(refused);
        bobs.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "The Reed People" });
        Await(2, $"{bob.Card.RoleId}");
        Assert.DoesNotContain($"{bob.Card.RoleId}", Read(1));

        void Await(int guild, string what) => Headless.Until(() => Read(guild).Contains(what));

        string Read(int guild) => Path.Combine(folder, $"{guild}.json") is var file && File.Exists(file) ? File.ReadAllText(file) : "";
    });

    /// <summary>She has an axe, which is all that she was asked for.</summary>
    [Fact]
    public void WhoseHonourIsLostGoesOnEarningSome() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "meadow", "honour": "damaged",
                    "errands": { "done": [2000, 2001] }, "belongings": { "bag": [{ "kind": "axe", "place": 1 }] }
                }
                """),
            ("guilds/1", """{ "id": 1, "name": "Owls", "members": { "7001": { "contribution": 500, "counted": 500 } } }"""));
        using var line = Neighbour.Enter(world.Realm, world.Realm.Players.Find(7001)!);
        Headless.Until(() =>
        {
            Headless.Time.Advance(0.1);
            return File.ReadAllText(world.FileOf("guilds/1")).Contains("\"contribution\": 510");
        });
    });

    /// <summary>Else nobody could be let in, nor go underground. Who couldn't come, as the servers were off, still leads.</summary>
    [Fact]
    public void WhoeverStillComesLeadsWhenTheLeaderNoLongerDoes() => FreshClient.Run(static () =>
    {
        Headless.Start();

        // Days since Ann, who leads, and Bob were there last, and since somebody came after a pause.
        foreach (var (anns, bobs, pause, leader) in new[] { (0, 0, 99, 7001), (31, 0, 99, 7002), (36, 35, 99, 7001), (36, 0, 1, 7001), (67, 0, 31, 7002) })
        {
            using var world = new Valleyless(
                Valleyless.Ann, Valleyless.Bob, ("friends/7001", $$"""{ "moved": {{Ago(anns)}} }"""),
                ("friends/7002", $$"""{ "moved": {{Ago(bobs)}}, "reopened": {{Ago(pause)}} }"""),
                ("guilds/1", """{ "id": 1, "name": "Owls", "members": { "7001": { "post": "postPresident" }, "7002": {} } }"""),
                ("teams/all", """[{ "id": "a", "members": [7001, 7002] }]"""));
            var bob = world.Realm.Players.Find(7002)!;
            var ears = new Ears();
            using var line = Neighbour.Enter(world.Realm, bob, ears);
            Assert.Equal(leader, ears.Hear(ServerMessageID.ServerSyncInstanceTeam, Server_Sync_Instance_Team.Parser).Team.Masterid);
            using var lobby = Neighbour.EnterLobby(world.Realm, bob, ears);
            Assert.Equal(leader, ears.Hear(ServerMessageID.ServerGuildUpdateRsp, Server_Guild_Update_Rsp.Parser).Guild.President);
        }

        static long Ago(int days) => Valleyless.Now - days * 24 * 60 * 60;
    });

    /// <summary>The machine sleeps with Bob's game, and Ann can't come. When it wakes, his line is lost at first.</summary>
    [Fact]
    public void WhoCouldNotComeWhileTheMachineSleptStillLeads() => FreshClient.Run(static () =>
    {
        const int Slept = 40 * 24 * 60 * 60;
        using var world = new Valleyless(
            Valleyless.Ann, Valleyless.Bob, ("friends/7001", $$"""{ "moved": {{Valleyless.Now}} }"""),
            ("guilds/1", """{ "id": 1, "name": "Owls", "members": { "7001": { "post": "postPresident" }, "7002": {} } }"""));
        var bob = world.Realm.Players.Find(7002)!;
        var ears = new Ears();
        using (Neighbour.EnterLobby(world.Realm, bob, ears))
        {
            ears.Hear(ServerMessageID.ServerGuildUpdateRsp, Server_Guild_Update_Rsp.Parser);
            Headless.Time.Advance(Slept);
        }
        Headless.Until(() =>
        {
            Headless.Frame(1);
            return !world.Realm.Lobby.IsThere(7002);
        });
        ears.Forget(ServerMessageID.ServerGuildUpdateRsp);
        using var line = Neighbour.EnterLobby(world.Realm, bob, ears);
        Assert.Equal(7001, ears.Hear(ServerMessageID.ServerGuildUpdateRsp, Server_Guild_Update_Rsp.Parser).Guild.President);
    });

    /// <summary>While the machine slept, the servers' clock has gone on without that of the game.</summary>
    [Fact]
    public void NobodyIsSilentForAsLongAsTheMachineSlept() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        int now = UtilFunc.ServerNow();
        visitor.Realm.Lobby.Peers.Single().Send(
            ServerMessageID.ServerBanText, new Server_Ban_Text { Isban = true, Startbantime = now + 30_000, Bantime = 60 });
        Headless.Until(static () => GuildManager.Instance.IsBanText);
        Assert.Equal(now + 60, GuildManager.Instance.EndBanTextTime);
    });

    /// <summary>Clients read no message that is longer than a million bytes. After a year, most guilds have nobody who would answer.</summary>
    [Fact]
    public void OfManyGuildsThoseAreListedThatHaveRoomAndPeople() => FreshClient.Run(static () =>
    {
        const int Count = 1200;
        Headless.Start();
        string folder = Directory.CreateDirectory(Path.Combine(Folders.Persistent, "guilds")).FullName;
        string slogan = string.Concat(Enumerable.Repeat("\U0001F389", 200));
        for (int id = 1; id <= Count; id++)
        {
            string members = string.Join(", ",
                Enumerable.Range(1, id >= Count - 1 ? 9 : 10).Select(member => $"\"{id * 10 + member}\": {{ \"contribution\": {Count - id} }}"));
            File.WriteAllText(Path.Combine(folder, $"{id}.json"),
                $$"""{ "id": {{id}}, "name": "Guild {{id}}", "slogan": "{{slogan}}", "members": { {{members}} } }""");
        }
        string friends = Directory.CreateDirectory(Path.Combine(Folders.Persistent, "friends")).FullName;
        File.WriteAllText(Path.Combine(friends, $"{Count * 10 + 9}.json"), $$"""{ "moved": {{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}} }""");
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var ears = new Ears();
        using var ann = Neighbour.EnterLobby(realm, realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" })!, ears);
        ann.Say(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildList });
        Headless.Until(() => Listed(ears).Count > 0);
        Assert.Equal([Count, Count - 1], Listed(ears).Take(2).Select(guild => (int)guild.Guildid));
    });

    /// <summary>The last one that weighs anything has 1 less than its weight.</summary>
    [Fact]
    public void GuildsAreDrawnByTheirWeights() => FreshClient.Run(static () =>
    {
        const int draws = 10_000;
        Headless.Start(new GameApp());
        Guild[] records = [.. new uint[] { 1, 9, 3 }.Select((level, place) => new Guild { Guildid = place, Level = level })];
        var guilds = records.Select(record =>
        {
            var guild = new GuildClass();
            guild.SetData(record);
            return guild;
        }).ToList();
        Assert.Equal([5, 0, 3], guilds.Select(guild => guild.Weights));
        int[] drawn = new int[3];
        for (int i = 0; i < draws; i++)
            drawn[Guilds.GetGuildClassWithProbability(guilds).Id]++;
        Assert.Equal(0, drawn[1]);
        Assert.InRange(drawn[0] * 7.0 / draws, 4.8, 5.2);
    });

    [Fact]
    public void WhatALeaderWroteOnADeadLineIsReadByHisGuild() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var notice = LeadOwls();
        var realm = visitor.Realm;
        foreach (var peer in realm.Lobby.Peers.Concat(realm.Games[0].Peers))
            peer.Drop();
        notice.Text = "We meet at dawn.";
        LuaInstance.luaEnv.Run("uiMgr.open.GuildWnd:Close()");
        visitor.Player.Await("reconnecting");
        visitor.Player.Await("room");
        Headless.Until(static () => Guilds.Guild.Notice == "We meet at dawn.");
    });

    /// <summary>He has clicked there, and another one who leads has written something new meanwhile.</summary>
    [Fact]
    public void WhoHasOnlyReadTheNoticePutsBackNoEarlierOne() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var notice = LeadOwls();
        notice.RequestFocus();
        GNetUtil.SendNetMessage(
            new Client_Guild_Req { Opcode = GuildCode.CodeGuildAlterNotice, Notice = "We meet at dawn." }, GLobbyTcpConnect.Name);
        Headless.Until(() => notice.HasFocus && notice.Text == "We meet at dawn.");
        visitor.Said.Clear();
        LuaInstance.luaEnv.Run("uiMgr.open.GuildWnd:Close()");
        visitor.AssertHears();
        Assert.Empty(visitor.Said.Asked(ClientMessageID.ClientGuildReq, Client_Guild_Req.Parser));
    });

    /// <returns>Where the player, who has founded a guild, can write its notice: its window is open.</returns>
    static GTextInput LeadOwls()
    {
        GNetUtil.SendNetMessage(new Client_Guild_Req { Opcode = GuildCode.CodeGuildCreate, Guildname = "Owls" }, GLobbyTcpConnect.Name);
        Headless.Until(static () => Guilds.IsInGuild);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        return (GTextInput)((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!.GetChild("notice")!;
    }

    [Fact]
    public void ActivityGrowsInSteps() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Assert.Equal([0, 0, 1, 1, 3, 3], new long[] { 0, 9, 10, 39, 100, 5_000_000_000 }.Select(GuildClass.GetActRank));
    });

    [Fact]
    public void TheWindowSaysWhatAGuildCostsAndWhoIsBarred() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('GuildWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("GuildWnd")!).ContentPane!;
        var (cost, barred) = (window.GetChild("cost")!, window.GetChild("barred")!);
        Assert.Equal(("It takes level 1, and costs nothing.", false), (cost.Text, barred.Visible));

        visitor.Tell((ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init
        {
            Level = 5, Resource = { new Tovrin.GuildResource { Name = "log", Num = 3 } },
        }));
        visitor.Realm.Lobby.Peers.Single().Send(ServerMessageID.ServerBanSocial, new Server_Ban_Social { Isban = true, Bantime = -1 });
        Headless.Until(() => barred.Visible);
        Assert.Equal(("It takes level 5 and 3 × Log.", Player.Text("guild.barredForGood")), (cost.Text, barred.Text));
    });

    static IReadOnlyList<Guild> Listed(Ears ears) => ears.Last(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser)?.Guild ?? [];

    /// <summary>Whether those come who were invited.</summary>
    static bool[] Replies(Ears ears) =>
        [.. ears.All(ServerMessageID.ServerGuildReinviteRsp, Server_Guild_Reinvite_Rsp.Parser).Select(static reply => reply.Isagree)];
}
