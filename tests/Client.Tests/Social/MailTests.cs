using System.Text.Json;
using Engine;
using Engine.Ui;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class MailTests
{
    [Fact]
    public void WhatLiesInALetterIsTakenOnce() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var mail = MailManager.Instance;
        Headless.Until(() => mail.GetMails().Count == 1 && mail.IsExistMailRead());
        ulong letter = mail.GetMails()[0].MailId;
        mail.GetTittleText(letter, out string title, out _);
        Assert.Equal("Welcome to the valley", title);
        int before = Count("berries");
        uint inside = mail.GetItems(letter).Single(thing => thing.Itemid == 116).Num;
        for (int i = 0; i < 3; i++)
            Ask(MailCode.CodeMailAttachments, letter, 4711);
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1); // the parcel is brought in the room's own time
            return mail.GetMails()[0].IsAttachmentsGet && Count("berries") > before;
        });

        // It can't be thrown away before the server has kept what was in it. Then there is nothing to be seen of it.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var remove = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!.GetChild("remove")!;
        Assert.True(remove.Visible);
        int asked = 0;
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1);
            if (asked++ % 100 == 0)
                Ask(MailCode.CodeMailRemove, letter);
            return mail.GetMails().Count == 0;
        });
        Headless.Until(() => !remove.Visible);
        Assert.Equal(before + (int)inside, Count("berries"));

        static void Ask(MailCode code, params ulong[] letters) =>
            GNetUtil.SendNetMessage(new Client_Send_Mail_Req { Code = code, Mailid = { letters } }, GLobbyTcpConnect.Name);

        static int Count(string prefab) => GameApp.Instance.GameData.Self.BagData.FindItemNum(prefab);
    });

    [Fact]
    public void ManyLettersInAMomentAreAskedForTogether() => FreshClient.Run(static () =>
    {
        const int Count = 30;
        using var visitor = new Visitor();
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1);
        visitor.Said.Clear();
        for (int i = 0; i < Count; i++)
            visitor.Realm.Letters.Send(visitor.Role.Card.RoleId, "worm");
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1 + Count);
        Assert.InRange(visitor.Said.Asked(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser).Length, 1, 2);

        // The window makes rows only for those in sight, and the last letter lies far below.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var list = (GList)((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!.GetChild("letters")!;
        Assert.InRange(list.ChildCount, 1, 10);
        list.ScrollToView(Count);
        ((GButton)list.GetChildAt(list.ItemIndexToChildIndex(Count))).FireClick();
        Headless.Until(static () => MailManager.Instance.GetMails()[Count].IsRead);
    });

    [Fact]
    public void ATextForManyCountriesIsReadInThePlayersOwn() => FreshClient.Run(static () =>
    {
        Headless.Start();
        const string text = "<root><default>Hello</default><en><default>Hi</default><US>Howdy</US></en><de><AT>Servus</AT></de></root>";
        LanguageManager.Instance.CurLanguage = GameLanguage.english;
        Assert.Equal("Hello", Read("", text));
        Assert.Equal("Howdy", Read("US", text));
        Assert.Equal("Hi", Read("GB", text));
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        Assert.Equal(text, Read("CH", text));
        Assert.Equal("a < b", Read("CH", "a < b"));

        static string Read(string country, string text)
        {
            PlatformManager.Instance.Country = country;
            return MailManager.GetText(text);
        }
    });

    [Fact]
    public void PlayersWriteToEachOtherAndPutThingsIn() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var mail = MailManager.Instance;
        var bag = GameApp.Instance.GameData.Self.BagData;
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        bob.Parts["belongings"] = JsonDocument.Parse(
            """{ "bag": [ { "kind": "axe", "place": 1, "left": 40 }, { "kind": "log", "place": 2, "count": 3 } ] }""").RootElement;
        var ears = new Ears();
        using var other = Neighbour.Enter(visitor.Realm, bob, ears);
        Headless.Until(() => ears.Bag.Count == 2 && mail.GetMails().Count == 1);

        // What he doesn't have he can't send, and to nobody nothing is sent.
        Write("Role of ann", 4711);
        Write("Nobody", ears.Bag["axe"]);
        Write("Role of ann", ears.Bag["axe"], called: "a");
        Headless.Until(() => mail.GetMails().Count == 2 && Notices(ears).Length == 3);

        // He sends it again. Since the servers have begun anew, his log has the number that the axe had.
        Write("Role of ann", ears.Bag["log"], called: "a");
        Headless.Until(() => Notices(ears).Length == 4);
        Assert.Equal([85009, 85002, 85001, 85001], Notices(ears));
        var letter = mail.GetMails().Single(letter => letter.SenderId == bob.Card.RoleId);
        mail.GetTittleText(letter.MailId, out string title, out string content);
        Assert.Equal(("For you", "It cuts."), (title, content));

        // It is as worn as it was.
        GNetUtil.SendNetMessage(
            new Client_Send_Mail_Req { Code = MailCode.CodeMailAttachments, Mailid = { letter.MailId } }, GLobbyTcpConnect.Name);
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1);
            return bag.FindItemNum("axe") == 1;
        });
        Assert.Equal(40, bag.GetInventory(bag_type.Inventorybag)!.ItemLst.Single(item => item.Prefab == "axe").UseLeft);
        Headless.Until(() => !ears.Bag.ContainsKey("axe"));

        // The last one goes out, though he leaves at once and may never come back. Of letters, those of a later second stand above others.
        Headless.FrameWithServer(1);
        Write("Role of ann", ears.Bag["log"]);
        other.Say(ClientMessageID.ClientLeaveGame, new Client_Leave_Game());
        Headless.Until(() => mail.GetMails().Count == 3);

        // Nobody has to have what another one sends him.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false) uiMgr.open.MailWnd:Child('remove'):FireClick()");
        Assert.Equal(Player.Text("mail.back"), ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!.GetChild("question")!.Text);
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        Headless.Until(() => mail.GetMails().Count == 2);

        void Write(string to, int thing, string called = "") => other.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf
        {
            Content = JsonSerializer.Serialize(new { to, title = "For you", text = "It cuts.", things = new[] { thing }, called }),
        });
    });

    [Fact]
    public void WhoeverRefusesALetterSaysWhy() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" });
        var ears = new Ears();
        using var bob = Neighbour.Enter(realm, realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!, ears);
        (string Letter, int Answer)[] letters =
        [
            ("", 85003), ("null", 85003), ("[]", 85003), ("""{ "to": "Ann" }""", 85003), ("""{ "to": null, "title": "Hi", "text": "" }""", 85003),
            ("""{ "to": "Ann", "title": "\ud83d", "text": "" }""", 85003), ("""{ "to": "Ann", "title": " \u0001 ", "text": "" }""", 85003),
            ("""{ "to": "Ann", "title": "Hi", "text": "", "things": [ 1, 2, 3, 4, 5, 6, 7 ] }""", 85003),
            ("""{ "to": "Ann", "title": "Hi", "text": "", "things": [ -1 ] }""", 85009),
            ($$"""{ "to": "Ann", "title": "{{new string('a', 41)}}", "text": "" }""", 85007),
            ($$"""{ "to": "Ann", "title": "a{{new string('\u0301', 200)}}", "text": "" }""", 85007),
            ("""{ "to": "Bob", "title": "Hi", "text": "" }""", 85002), ("""{ "to": "ann ", "title": "Hi", "text": "" }""", 85001),
        ];
        foreach (var (letter, answer) in letters)
        {
            ears.Forget(ServerMessageID.ServerToastNtf);
            bob.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = letter });
            Headless.Until(() => Notices(ears).Length > 0, letter);
            Assert.Equal((letter, answer), (letter, Notices(ears)[0]));
        }
    });

    [Fact]
    public void ALetterWaitsForItsWriterAndIsCountedAsInItsFields() => FreshClient.Run(static () =>
    {
        const string Emoji = "\U0001F389";
        using var visitor = new Visitor();
        visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" });
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        OpenDraft().GetChild("to")!.Text = "Bob";
        foreach (string part in new[] { "about", "words" })
        {
            var field = (GTextInput)OpenDraft().GetChild(part)!;
            field.Text = string.Concat(Enumerable.Repeat(Emoji, field.MaxLength));
        }
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('MailWnd', true)");
        var window = OpenDraft();
        var words = (GTextInput)window.GetChild("words")!;
        string written = words.Text;
        Assert.Equal(words.MaxLength * Emoji.Length, written.Length);
        words.MaxLength = 0;
        words.Text += Emoji;
        Send("85007");
        words.Text = written;
        Send("85001");
        Headless.Until(() => !window.GetChild("draft")!.Visible);
        Assert.Equal("", OpenDraft().GetChild("words")!.Text);

        // An earlier one, for whose reader there was no room on the disk, goes out now. That says nothing of this one.
        (window.GetChild("to")!.Text, window.GetChild("about")!.Text, words.Text) = ("Nobody", "Hi", "Hello");
        Send("85002");
        visitor.Tell(Toast(85001));
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('MailWnd', true)");
        Assert.Equal("Hello", OpenDraft().GetChild("words")!.Text);

        // Of another one the server says nothing before he is there again after a lost line.
        GameEvents.LevelMsg_LoadSceneComplete.Raise();
        Assert.DoesNotContain(Player.Text("mail.again"), toasts);
        ((GButton)OpenDraft().GetChild("send")!).FireClick();
        GameEvents.LevelMsg_LoadSceneComplete.Raise();
        Assert.Contains(Player.Text("mail.again"), toasts);

        // It is kept, also while somebody else plays.
        foreach (var (player, draft) in new[] { ("bob", ""), ("ann", "Hello") })
        {
            visitor.Player.Do("LogOut()", "login");
            visitor.Player.Enter(player);
            Assert.Equal(draft, OpenDraft().GetChild("words")!.Text);
        }

        static (ServerMessageID, IMessage) Toast(int id) => (ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = id });

        void Send(string answer)
        {
            ((GButton)window.GetChild("send")!).FireClick();
            Headless.Until(() => toasts.Contains(Player.Text(answer)));
        }
    });

    [Fact]
    public void TwoClicksOnTheDraftTearUpNoLetter() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        Headless.Until(static () => MailManager.Instance.GetMails().Count == 1);
        LuaInstance.luaEnv.Run("CS.MailManager.Instance:GetMails()[0].IsAttachmentsGet = true");
        var window = OpenDraft();
        Click("tear", 1);
        Assert.False(window.GetChild("draft")!.Visible);
        visitor.Said.Clear();
        Click("remove", 2); // it lies there now
        Headless.Wait(1);
        Assert.Empty(Removals());
        Click("remove", 1);
        Headless.Until(() => Removals().Length > 0);

        // What he has written is torn up only when he really means it.
        window = OpenDraft();
        window.GetChild("words")!.Text = "Hello";
        Click("tear", 1);
        Assert.True(window.GetChild("draft")!.Visible);
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        Assert.False(window.GetChild("draft")!.Visible);

        void Click(string button, int count)
        {
            Stage.Instance.LastInput.ClickCount = count;
            ((GButton)window.GetChild(button)!).FireClick();
        }

        Client_Send_Mail_Req[] Removals() =>
            [.. visitor.Said.Asked(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser).Where(asked => asked.Code == MailCode.CodeMailRemove)];
    });

    /// <summary>A friend has given the player more of the same, or he has eaten it.</summary>
    [Fact]
    public void WhatGoesWithALetterIsSeenAsItIsNow() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        OpenDraft();
        LuaInstance.luaEnv.Run("""
            function have(count)
              require('Things').Own = function() return { { id = count and 7, icon = 'axe', count = count } } end
            end
            have(3)
            uiMgr.open.MailWnd:DrawThings()
            uiMgr.open.MailWnd:Choose('own', 1)
            """);
        Assert.Equal(3L, Inside());
        LuaInstance.luaEnv.Run("have(20)");
        Headless.Until(() => Inside() is 20L);
        LuaInstance.luaEnv.Run("have(nil)");
        Headless.Until(() => Inside() is null);

        object? Inside()
        {
            visitor.Tell((ServerMessageID.ServerUpdateBagList, new Server_Update_BagList()));
            LuaTimers.inst.Update();
            return LuaInstance.luaEnv.Run("return (uiMgr.open.MailWnd.rows.things[1] or {}).count")[0];
        }
    });

    /// <summary>What he adds while the letter is on its way isn't in it.</summary>
    [Fact]
    public void WhoGoesOnWritingWhileHisLetterGoesOutKeepsThat() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" });
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        var window = OpenDraft();
        (window.GetChild("to")!.Text, window.GetChild("about")!.Text) = ("Bob", "Harvest");
        ((GButton)window.GetChild("send")!).FireClick();
        window.GetChild("words")!.Text = "And bring a basket.";
        Headless.Until(() => toasts.Contains(Player.Text("85001")));
        Assert.True(window.GetChild("draft")!.Visible);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('MailWnd', true)");
        Assert.Equal("And bring a basket.", OpenDraft().GetChild("words")!.Text);
    });

    /// <summary>The server has the letter, its reader has thrown it away, and its writer doesn't hear of it.</summary>
    [Fact]
    public void WhoSendsALetterAgainAfterHisLineWasLostHasWrittenOne() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var bob = visitor.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        var game = visitor.Realm.Games[0];
        bool isHeard = false;
        game.Watcher = (id, _) =>
        {
            if (isHeard || id != ClientMessageID.ClientChatNtf)
                return;
            isHeard = true;
            game.Peers.Single().Drop();
        };
        var draft = OpenDraft();
        (draft.GetChild("to")!.Text, draft.GetChild("about")!.Text) = ("Bob", "Harvest");
        ((GButton)draft.GetChild("send")!).FireClick();
        Headless.Until(() => isHeard && game.Peers.Count == 0);
        Headless.Until(() =>
        {
            Headless.Frame(0.05);
            return game.Peers.Count == 1 && visitor.Player.Stage == "room" && GameApp.Instance.BInLevel;
        });
        Headless.Wait(15);
        var ears = new Ears();
        using var reader = Neighbour.EnterLobby(visitor.Realm, bob, ears);
        Ask(MailCode.CodeMailList);
        Headless.Until(() => Letters(ears).Length == 2); // with everybody's first one, which can't be thrown away while it is full
        Ask(MailCode.CodeMailRemove);
        ((GButton)OpenDraft().GetChild("send")!).FireClick();
        Headless.Until(() => toasts.Contains(Player.Text("85001")));
        ears.Forget(ServerMessageID.ServerReceMailRsp);
        Ask(MailCode.CodeMailList);
        Headless.Until(() => Letters(ears).Length > 0);
        Assert.Single(Letters(ears));

        void Ask(MailCode what) =>
            reader.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = what, Mailid = { Letters(ears) } });
    });

    static GComponent OpenDraft()
    {
        if (GRoot.Instance.GetChild("MailWnd") == null)
            LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var opened = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!;
        if (!opened.GetChild("draft")!.Visible)
            ((GButton)opened.GetChild("write")!).FireClick();
        return opened;
    }

    /// <summary>Else a power cut would leave its things with both.</summary>
    [Fact]
    public void NoLetterGoesOutBeforeWhatItsSenderHasIsKept() => FreshClient.Run(static () => Send(isReaderDeleted: false));

    [Fact]
    public void ALetterComesBackWhenItsReaderIsDeletedBeforeItGoesOut() => FreshClient.Run(static () => Send(isReaderDeleted: true));

    /// <summary>A letter, while the disk keeps nothing for a while.</summary>
    static void Send(bool isReaderDeleted)
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var ann = realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" })!;
        var bob = new Owner(realm, "Bob", """{ "bag": [ { "kind": "axe", "place": 1 } ] }""");
        ulong sender = realm.Players.Find("Bob")!.Card.RoleId;
        string letters = Path.Combine(Folders.Persistent, "letters", $"{(isReaderDeleted ? sender : ann.Card.RoleId)}.json");
        string record = Path.Combine(Folders.Persistent, "roles", $"{sender}.json");
        bob.Catch();
        Headless.Until(() => File.ReadAllText(record).Contains("axe"));
        File.Delete(record);
        Directory.CreateDirectory(record);
        var letter = new Client_Chat_Ntf
        {
            Content = JsonSerializer.Serialize(new { to = "Ann", title = "For you", text = "It cuts.", things = new[] { bob.IdOf("axe") } }),
        };
        bob.Ask(ClientMessageID.ClientChatNtf, letter);

        // Said twice, it is the same one. Another one is refused until it is gone.
        bob.Ask(ClientMessageID.ClientChatNtf, letter);
        letter = new Client_Chat_Ntf { Content = """{ "to": "Ann", "title": "And this", "text": "" }""" };
        Assert.Equal(85008, bob.Ask(ClientMessageID.ClientChatNtf, letter, ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);

        // The server tries again and again.
        File.Delete(record + ".new");
        Headless.Until(() => File.Exists(record + ".new"));
        Assert.False(File.Exists(letters));
        if (isReaderDeleted)
            realm.Players.Delete("ann", ann.Card.RoleId);
        Directory.Delete(record);
        Headless.Until(() => File.Exists(letters));
        Assert.Contains("axe", File.ReadAllText(letters));
    }

    /// <summary>Else a power cut would take it, and what lies in it.</summary>
    [Fact]
    public void ALetterIsSentWhenItsReadersBoxIsWrittenDown() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var ann = realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" })!;
        string box = Path.Combine(Folders.Persistent, "letters", $"{ann.Card.RoleId}.json");
        Directory.CreateDirectory(box);
        var ears = new Ears();
        using var bob = Neighbour.Enter(realm, realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!, ears);
        bob.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Ann", "title": "For you", "text": "" }""" });

        // The server tries again and again.
        for (int i = 0; i < 2; i++)
        {
            File.Delete(box + ".new");
            Headless.Until(() => File.Exists(box + ".new"));
        }

        // Nobody else waits for it.
        var others = new Ears();
        using var cid = Neighbour.Enter(realm, realm.Players.Create("cid", new Role_Base_Info { Name = "Cid" })!, others);
        cid.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Bob", "title": "And you", "text": "" }""" });
        Headless.Until(() => Notices(others).Length > 0);
        Assert.Equal([85001], Notices(others));
        Assert.Empty(Notices(ears));
        bob.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Cid", "title": "And you", "text": "" }""" });
        Headless.Until(() => Notices(ears).Length > 0);
        Assert.Equal([85001], Notices(ears));
        Directory.Delete(box);
        Headless.Until(() => Notices(ears).Length > 1);
        Assert.Contains("For you", File.ReadAllText(box));
    });

    /// <summary>Roles remember which letters they have emptied, and a box that begins anew knows nothing of them.</summary>
    [Fact]
    public void WhoHasLostHisLettersGetsWhatLiesInNewOnes() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        bob.Parts["letters"] = JsonDocument.Parse("""{ "letters": [ 1 ] }""").RootElement;
        var ears = new Ears();
        using var reader = Neighbour.EnterLobby(realm, bob, ears);
        reader.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => Letters(ears).Length == 1);
        using var player = Neighbour.Enter(realm, bob, ears);
        reader.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailAttachments, Mailid = { Letters(ears) } });
        Headless.Until(() => ears.Bag.ContainsKey("berries"));
    });

    [Fact]
    public void WhoIsWrittenToBeforeHeComesFindsHisFirstLetterToo() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        realm.Letters.Send(bob.Card.RoleId, "worm");
        var ears = new Ears();
        using var reader = Neighbour.EnterLobby(realm, bob, ears);
        reader.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => Letters(ears).Length > 0);
        Assert.Equal(2, Letters(ears).Length);
    });

    /// <summary>Its writer is gone, and somebody else has his name.</summary>
    [Fact]
    public void AnAnswerGoesToNobodyButTheWriter() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var players = visitor.Realm.Players;
        ulong bob = players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        string subject = LanguageManager.Instance.GetText("mail.re", "Hi");
        using (var other = Neighbour.Enter(visitor.Realm, players.Find(bob)!))
        {
            other.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = $$"""{ "to": "Role of ann", "title": "{{subject}}", "text": "" }""" });
            Headless.Until(() => MailManager.Instance.GetMails().Count == 2);
        }
        Assert.True(players.Delete("bob", bob));
        Assert.NotNull(players.Create("eve", new Role_Base_Info { Name = "Bob" }));
        Assert.Equal(Player.Text("85002"), Answer());
        Assert.Equal(subject, ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!.GetChild("about")!.Text);
    });

    /// <summary>The player keeps them all. Of strangers, a few would leave no room for any other.</summary>
    [Fact]
    public void FriendsWhoseLettersAreReadCanWriteMore() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var letters = visitor.Realm.Letters;
        ulong ann = visitor.Role.Card.RoleId;
        for (int i = 0; i < 20; i++)
        {
            letters.Send(ann, new Writing(Guid.NewGuid(), 2, "Bob", "Hi", "", []) { Account = "bob", IsFriends = true });
            letters.Send(ann, new Writing(Guid.NewGuid(), 3, "Eve", "Hi", "", []) { Account = "eve" });
        }
        Headless.Until(static () => MailManager.Instance.GetMails().Count == 41);
        Assert.False(letters.HasRoom(ann, "bob", isFriend: true));
        var read = new Client_Send_Mail_Req { Code = MailCode.CodeMailDetail, Mailid = { MailManager.Instance.GetMails().Select(static letter => letter.MailId) } };
        GNetUtil.SendNetMessage(read, GLobbyTcpConnect.Name);
        Headless.Until(() => letters.HasRoom(ann, "bob", isFriend: true));
        Assert.False(letters.HasRoom(ann, "eve", isFriend: false));
        Assert.True(letters.HasRoom(ann, "zoe", isFriend: false));
    });

    /// <summary>In an old world somebody may have the name of each of them in the other's realm.</summary>
    [Fact]
    public void ANameMeansAFriendFirstWhereverHeLives() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var there = visitor.Realm.Neighbours[0];
        var zoe = there.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })!;
        there.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!.Card.Name = "Role of ann";
        visitor.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!.Card.Name = "Zoe";
        var ears = new Ears();
        using var lobby = Neighbour.EnterLobby(there, zoe, ears);
        lobby.Say(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{visitor.Role.Card.RoleId}" });
        var friends = FriendsManager.GetInstance();
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.GlobalFriendsList.Count == 1);

        using var line = Neighbour.Enter(there, zoe);
        line.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "role of Ann", "title": "Hi", "text": "" }""" });
        Headless.Until(() => MailManager.Instance.GetMails().Count == 2);
        Assert.Equal(Player.Text("85001"), Answer());
        lobby.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => Letters(ears).Length == 2);
    });

    /// <summary>Writes back to who has written to the player.</summary>
    /// <returns>What he is told then.</returns>
    static string Answer()
    {
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!;
        var letters = (GList)window.GetChild("letters")!;
        for (int i = 0; !window.GetChild("answer")!.Visible; i++)
            ((GButton)letters.GetChildAt(i)).FireClick();
        ((GButton)window.GetChild("answer")!).FireClick();
        ((GButton)window.GetChild("send")!).FireClick();
        Headless.Until(() => toasts.Count > 0);
        return toasts[0];
    }

    /// <summary>The clock was put back in between.</summary>
    [Fact]
    public void TheSameWordsOnAnotherDayAreAnotherLetter() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent, clock: new ClientsTime());
        realm.Start();
        ulong ann = realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" })!.Card.RoleId;
        var ears = new Ears();
        using var bob = Neighbour.Enter(realm, realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!, ears);
        for (int i = 1; i <= 2; i++)
        {
            bob.Say(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Ann", "title": "Come!", "text": "" }""" });
            Headless.Until(() => Notices(ears).Length == i);
            Headless.Time.Advance(-TimeSpan.FromHours(1).TotalSeconds);
        }
        Assert.Equal(2, File.ReadAllText(Path.Combine(Folders.Persistent, "letters", $"{ann}.json")).Split("Come!").Length - 1);
    });

    /// <summary>On the ground others would find it.</summary>
    [Fact]
    public void WhatFindsNoRoomInTheBagWaitsForSome() => FreshClient.Run(static () =>
    {
        const int Places = 35;
        Headless.Start();
        using var realm = new Realm(Folders.Persistent);
        realm.Start();
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        string axes = string.Join(',', Enumerable.Range(1, Places).Select(static place => $$"""{ "kind": "axe", "place": {{place}} }"""));
        bob.Parts["belongings"] = JsonDocument.Parse($$"""{ "bag": [ {{axes}} ] }""").RootElement;
        var ears = new Ears();
        using var reader = Neighbour.EnterLobby(realm, bob, ears);
        reader.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => Letters(ears).Length == 1); // before that, the lobby would send him out of his room
        using var player = Neighbour.Enter(realm, bob, ears);
        Headless.Until(() => ears.Bag.Count == 1);
        reader.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailAttachments, Mailid = { Letters(ears) } });
        Headless.Until(() => Notices(ears).Contains(85005));
        Assert.Equal(["axe"], ears.Bag.Keys);
        player.Say(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = ears.Bag["axe"] });
        Headless.Until(() => ears.Bag.ContainsKey("berries"));
    });

    /// <summary>The disk keeps nothing for a while, and the power fails as soon as the letter is there.</summary>
    [Fact]
    public void WhatSomebodyHasLeftInTheCellarComesOnce() => FreshClient.Run(static () =>
    {
        Headless.Start();
        string before = Path.Combine(Folders.Persistent, "before"), after = Path.Combine(Folders.Persistent, "after");
        string letters = "";
        using (var realm = new Realm(before))
        {
            realm.Start();
            var ann = realm.Players.Create("ann", new Role_Base_Info { Name = "Ann" })!;
            ulong bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
            ann.Room = Realm.CellarOf(ann.Card.RoleId);
            realm.Players.Save(ann);
            Directory.CreateDirectory(Path.Combine(before, "rooms"));
            File.WriteAllText(Path.Combine(before, "rooms", Uri.EscapeDataString(ann.Room) + ".json"), $$"""
                { "cellar": { "lying": { "3": [ { "what": { "kind": "potion" }, "x": 0, "z": 0, "by": {{bob}} } ] } } }
                """);
            letters = Path.Combine("letters", $"{bob}.json");
            string box = Path.Combine(before, letters);
            Directory.CreateDirectory(box);
            using var line = BeginFloorAnew(realm);
            Headless.Until(() => File.Exists(box + ".new"));
            Directory.Delete(box);
            Headless.Until(() => File.Exists(box));
            foreach (string record in Directory.GetFiles(before, "*.json", SearchOption.AllDirectories))
            {
                string copy = Path.Combine(after, Path.GetRelativePath(before, record));
                Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
                File.Copy(record, copy);
            }
        }
        using (var realm = new Realm(after))
        {
            realm.Start();
            BeginFloorAnew(realm).Dispose();
        }
        Assert.Single(File.ReadAllText(Path.Combine(after, letters)).Split("potion").Skip(1));

        static Neighbour BeginFloorAnew(Realm realm)
        {
            var ears = new Ears();
            var line = Neighbour.Enter(realm, realm.Players.Find("Ann")!, ears);
            line.Say(ClientMessageID.ClientRoguelikeResetFloor, new Client_Roguelike_Reset_Floor());
            Headless.Until(() => ears.HasHeard(ServerMessageID.ServerEnterRoomRsp));
            line.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
            return line;
        }
    });

    /// <summary>By their numbers in the text table.</summary>
    static int[] Notices(Ears ears) => [.. ears.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).Select(static notice => notice.ToastId)];

    /// <summary>As he was told last.</summary>
    static ulong[] Letters(Ears ears) =>
    [
        .. ears.All(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser)
            .LastOrDefault(static told => told.Code == MailCode.CodeMailList)?.Mail.Select(static letter => letter.MailId) ?? [],
    ];
}
