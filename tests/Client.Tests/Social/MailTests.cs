/*
 * Exercises letters between players from both ends: the client's mail window with its MailManager,
 * and the server's answers to a second, scripted player. A new letter travels as JSON inside a
 * chat message and is answered with the id of a toast, while listing, emptying and deleting
 * letters go through Client_Send_Mail_Req. Some tests use ClientInRoom, which brings a client and
 * its realm, and others talk to a realm through RemotePlayer and read the responses from
 * ReceivedMessages. Answers take time to arrive, so tests wait with Headless.Until before they
 * check results. The helpers at the end and OpenDraft are shared by the tests.
 */
using System.Text.Json;
using Engine;
using Engine.Display;
using Engine.Ui;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class MailTests
{
    // Texts of the server's responses to letters.
    const int Sent = 85001;
    /// <summary>
    /// Also the answer to a reply whose recipient was deleted, even if another player has taken the
    /// name since.
    /// </summary>
    const int UnknownRecipient = 85002;
    const int OwnName = 85042;
    /// <summary>
    /// Covers content that isn't a complete letter, a title without visible characters, and
    /// attachment lists that are too long or don't match their counts.
    /// </summary>
    const int Invalid = 85003;
    /// <summary>
    /// Answers a request for attachments, not a new letter. The items stay in the letter until the
    /// bag has space.
    /// </summary>
    const int BagFull = 85005;
    const int TooLong = 85007;
    /// <summary>
    /// The sender's bag has no item with the given id.
    /// </summary>
    const int MissingItem = 85009;

    /// <summary>
    /// Asks three times for the same attachments and expects them once. The bag is counted again
    /// after the letter is deleted, so a second delivery that comes late is noticed too.
    /// </summary>
    [Fact]
    public void Attachments_CanBeTakenOnce() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var mail = MailManager.Instance;
        Headless.Until(() => mail.GetMails().Count == 1 && mail.IsExistMailRead());
        const int Berries = 116;
        // No letter has this id. It must not keep the server from handling the real letter in the
        // same request.
        const ulong UnknownLetter = 4711;
        ulong letter = mail.GetMails()[0].MailId;
        mail.GetTittleText(letter, out string title, out _);
        Assert.Equal("Welcome to the valley", title);
        int before = Count("berries");
        // Single throws if the berries are split into several entries, so Num is the whole amount.
        uint attached = mail.GetItems(letter).Single(item => item.Itemid == Berries).Num;
        for (int i = 0; i < 3; i++)
            Ask(MailCode.CodeMailAttachments, letter, UnknownLetter);
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1); // attachments are delivered on the room's ticks
            // Both conditions are needed, because the mark on the letter alone doesn't show that
            // the berries have reached the bag.
            return mail.GetMails()[0].IsAttachmentsGet && Count("berries") > before;
        });

        // A letter can be deleted when its attachments are saved in the bag. Without letters, the window hides the button for that.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var remove = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!.GetChild("remove")!;
        Assert.True(remove.Visible);
        int frames = 0;
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1);
            // The server may refuse the deletion at first, so the request is repeated. As frames
            // is compared before it grows, the first request goes out at once and the next one
            // after 100 frames.
            if (frames++ % 100 == 0)
                Ask(MailCode.CodeMailRemove, letter);
            return mail.GetMails().Count == 0;
        });
        Headless.Until(() => !remove.Visible);
        // With 10 berries before and 5 attached, for example, this expects 15, while three
        // deliveries would give 25.
        Assert.Equal(before + (int)attached, Count("berries"));

        static void Ask(MailCode code, params ulong[] letters) =>
            GNetUtil.SendNetMessage(new Client_Send_Mail_Req { Code = code, Mailid = { letters } }, GLobbyTcpConnect.Name);

        static int Count(string prefab) => GameApp.Instance.GameData.Self.BagData.FindItemNum(prefab);
    });

    [Fact]
    public void ManyNewLetters_AreLoadedTogether() => FreshClient.Run(static () =>
    {
        // Together with the welcome letter there are 31 letters, so Count is also the index of the
        // last one.
        const int Count = 30;
        using var client = new ClientInRoom();
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1);
        // Forgets the requests that loaded the welcome letter, so that the check below sees just
        // those for the new letters.
        client.SentMessages.Clear();
        for (int i = 0; i < Count; i++)
            client.Realm.Database.Run(() => client.Realm.Mail.Send(client.Role.Card.RoleId, "worm"));
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1 + Count);
        // Loading the letters one by one would take 30 requests.
        Assert.InRange(client.SentMessages.Requests(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser).Length, 1, 2);

        // The window only creates rows that are visible, and the last letter is far below.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var list = (GList)((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!.GetChild("letters")!;
        Assert.InRange(list.ChildCount, 1, 10);
        // The list has a child only for rows near the visible part, so the index of a letter isn't
        // the index of its child. The row has to be scrolled into view before it can be looked up
        // and clicked.
        list.ScrollToView(Count);
        ((GButton)list.GetChildAt(list.ItemIndexToChildIndex(Count))).FireClick();
        Headless.Until(static () => MailManager.Instance.GetMails()[Count].IsRead);
    });

    [Fact]
    public void TranslatedText_IsShownInThePlayersLanguage() => FreshClient.Run(static () =>
    {
        Headless.Start();
        // The outer elements are languages and the inner ones countries, and both levels can have
        // a default. German has neither a default nor a text for Switzerland.
        const string text = "<root><default>Hello</default><en><default>Hi</default><US>Howdy</US></en><de><AT>Servus</AT></de></root>";
        LanguageManager.Instance.CurLanguage = GameLanguage.english;
        // Without a country, the outer default is used, although there is an English text. With a
        // country, the text is looked up below en: US has its own, and GB gets the default of en,
        // not the outer one.
        Assert.Equal("Hello", Read("", text));
        Assert.Equal("Howdy", Read("US", text));
        Assert.Equal("Hi", Read("GB", text));

        // The only German text is for Austria, so the XML is returned unchanged.
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        Assert.Equal(text, Read("CH", text));
        // A letter can also be plain text. The single < makes this one invalid as XML, and it must
        // come back unchanged instead of causing an exception.
        Assert.Equal("a < b", Read("CH", "a < b"));

        static string Read(string country, string text)
        {
            // GetText has no parameter for language or country, so both must be set before the
            // call: the country here, the language by the test.
            PlatformManager.Instance.Country = country;
            return MailManager.GetText(text);
        }
    });

    [Fact]
    public void LetterFromAPlayer_CarriesItems() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var mail = MailManager.Instance;
        var bag = GameApp.Instance.GameData.Self.BagData;
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        // The bag has to be in place before Bob enters the room below. It has an axe with 40 uses
        // left and a stack of 3 logs, which makes two entries in messages.Bag. Write takes the
        // item ids from there.
        bob.Parts["belongings"] = JsonDocument.Parse(
            """{ "bag": [ { "kind": "axe", "place": 1, "left": 40 }, { "kind": "log", "place": 2, "count": 3 } ] }""").RootElement;
        var messages = new ReceivedMessages();
        using var other = RemotePlayer.Enter(client.Realm, bob, messages);
        Headless.Until(() => messages.Bag.Count == 2 && mail.GetMails().Count == 1);

        // Players can't attach what they don't have, nor write to unknown names.
        const int UnknownItem = 4711;
        Write("Role of ann", UnknownItem);
        Write("Nobody", messages.Bag["axe"]);
        Write("Role of ann", messages.Bag["axe"], letterId: "a");
        // Three answers but only one new letter: the first two letters were rejected, and the
        // third one joins the welcome letter.
        Headless.Until(() => mail.GetMails().Count == 2 && NoticeIds(messages).Length == 3);

        // The client sends the letter with the axe again. After a restart of the servers, the axe's old id could belong to the log.
        Write("Role of ann", messages.Bag["log"], letterId: "a");
        Headless.Until(() => NoticeIds(messages).Length == 4);
        // The repeated letter is answered with Sent like the first one, although it names the log
        // this time. So the sender can't tell the repetition from the first success.
        Assert.Equal([MissingItem, UnknownRecipient, Sent, Sent], NoticeIds(messages));
        // Single throws if the repetition has produced a second letter from Bob.
        var letter = mail.GetMails().Single(letter => letter.SenderId == bob.Card.RoleId);
        mail.GetTittleText(letter.MailId, out string title, out string content);
        Assert.Equal(("For you", "It cuts."), (title, content));

        // The axe is as worn as before.
        GNetUtil.SendNetMessage(
            new Client_Send_Mail_Req { Code = MailCode.CodeMailAttachments, Mailid = { letter.MailId } }, GLobbyTcpConnect.Name);
        Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1);
            return bag.FindItemNum("axe") == 1;
        });
        Assert.Equal(40, bag.GetInventory(bag_type.Inventorybag)!.ItemLst.Single(item => item.Prefab == "axe").UseLeft);
        // The axe must be gone from the sender's bag too, or the letter would have duplicated it.
        Headless.Until(() => !messages.Bag.ContainsKey("axe"));

        // The window lists the newest letter first. Letters from the same second have no order.
        Headless.FrameWithServer(1);

        // Bob's last letter is delivered, even if he leaves at once and never returns.
        Write("Role of ann", messages.Bag["log"], count: 2);
        // No frame passes between the letter and this message, so the server has both before it
        // can answer the letter.
        other.Send(ClientMessageID.ClientLeaveGame, new Client_Leave_Game());
        Headless.Until(() => mail.GetMails().Count == 3);
        Assert.Contains(mail.GetMails(), letter => mail.GetItems(letter.MailId).Any(static item => item.Num == 2)); // Bob keeps the third log.

        // Players can send back what they don't want.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false) uiMgr.open.MailWnd:Child('remove'):FireClick()");
        // The newest letter still has its two logs, so the button asks before it does anything.
        // After the yes below, the letter is gone and the count falls from 3 to 2.
        Assert.Equal(LoginDriver.Text("mail.back"), ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!.GetChild("question")!.Text);
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        Headless.Until(() => mail.GetMails().Count == 2);

        // By its id, the server recognizes a letter that the client sends again.
        void Write(string to, int itemId, string letterId = "", int? count = null) => other.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf
        {
            Content = JsonSerializer.Serialize(
                new { to, title = "For you", text = "It cuts.", things = new[] { itemId }, counts = count is { } pieces ? new[] { pieces } : null, called = letterId }),
        });
    });

    [Fact]
    public void SenderOfALetter_LearnsWhetherItWasSent() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob);
        var messages = new ReceivedMessages();
        // In a TestRealm, Bob has the role id 7002 and Ann 7001. The same numbers appear in the
        // names of their saved files, such as letters/7002.
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        (string Letter, int Answer)[] letters =
        [
            ("", Invalid), ("null", Invalid), ("[]", Invalid), ("""{ "to": "Ann" }""", Invalid), ("""{ "to": null, "title": "Hi", "text": "" }""", Invalid),
            ("""{ "to": "Ann", "title": "\ud83d", "text": "" }""", Invalid), ("""{ "to": "Ann", "title": " \u0001 ", "text": "" }""", Invalid),
            ("""{ "to": "Ann", "title": "Hi", "text": "", "things": [ 1, 2, 3, 4, 5, 6, 7 ] }""", Invalid),
            ("""{ "to": "Ann", "title": "Hi", "text": "", "things": [ 1 ], "counts": [ 1, 1 ] }""", Invalid),
            ("""{ "to": "Ann", "title": "Hi", "text": "", "things": [ -1 ] }""", MissingItem),
            ($$"""{ "to": "Ann", "title": "{{new string('a', 41)}}", "text": "" }""", TooLong),
            ($$"""{ "to": "Ann", "title": "a{{new string('\u0301', 200)}}", "text": "" }""", TooLong),
            ("""{ "to": "Bob", "title": "Hi", "text": "" }""", OwnName), ("""{ "to": "ann ", "title": "Hi", "text": "" }""", Sent),
        ];
        foreach (var (letter, answer) in letters)
        {
            // Otherwise, the notice for the previous letter would end the wait at once and be
            // taken for the answer to this one.
            messages.Clear(ServerMessageID.ServerToastNtf);
            bob.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = letter });
            Headless.Until(() => NoticeIds(messages).Length > 0, letter);
            // The letter is part of both sides so that a failure shows which case it was.
            Assert.Equal((letter, answer), (letter, NoticeIds(messages)[0]));
        }
    });

    /// <summary>
    /// Follows one draft through a forced closing, a rejection, a success, a late confirmation, a
    /// lost connection and a change of players. Each step starts with the state that the previous
    /// one has left, so they can't be reordered freely.
    /// </summary>
    [Fact]
    public void Draft_IsKeptUntilTheLetterIsSent() => FreshClient.Run(static () =>
    {
        // This character takes two chars in a string but counts once for MaxLength. A field with a
        // limit of 100 thus takes 100 of them, and its text has a length of 200.
        const string Emoji = "\U0001F389";
        using var client = new ClientInRoom();
        client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" });
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        OpenDraft().GetChild("to")!.Text = "Bob";
        foreach (string part in new[] { "about", "words" })
        {
            var field = (GTextInput)OpenDraft().GetChild(part)!;
            field.Text = string.Concat(Enumerable.Repeat(Emoji, field.MaxLength));
        }
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FallenWnd', false)"); // The player dies, which closes all windows.
        Assert.Null(GRoot.Instance.GetChild("MailWnd"));
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('FallenWnd', true)");
        // The window was closed in the meantime, so the fields have to be looked up again.
        // SendAndAwait uses this variable too.
        var window = OpenDraft();
        var words = (GTextInput)window.GetChild("words")!;
        string written = words.Text;
        // Shows both that nothing was cut off at the limit and that the text has survived the
        // closing.
        Assert.Equal(words.MaxLength * Emoji.Length, written.Length);

        // The server rejects a text that is longer than the field allows.
        words.MaxLength = 0; // no limit
        words.Text += Emoji;
        SendAndAwait($"{TooLong}");
        words.Text = written;
        SendAndAwait($"{Sent}");
        // The rejection before has left the draft open for corrections. It is hidden when the
        // letter is sent.
        Headless.Until(() => !window.GetChild("draft")!.Visible);
        // The window is still open, so OpenDraft just shows the draft again, and the variables
        // window and words stay usable for the next letter.
        Assert.Equal("", OpenDraft().GetChild("words")!.Text);

        // An earlier letter is confirmed late, because the disk was full. That doesn't confirm the new letter.
        (window.GetChild("to")!.Text, window.GetChild("about")!.Text, words.Text) = ("Nobody", "Hi", "Hello");
        SendAndAwait($"{UnknownRecipient}");
        // The new letter has already been answered with a rejection, so no letter is waiting for
        // this confirmation, and the draft must not be emptied.
        client.SendFromServer(Toast(Sent));
        // Closing and reopening the window makes sure that the stored draft is checked, not just a
        // field that still has its text.
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('MailWnd', true)");
        Assert.Equal("Hello", OpenDraft().GetChild("words")!.Text);

        // If the connection is lost before the server responds, the player is told to send the letter again.
        GameEvents.LevelMsg_LoadSceneComplete.Raise();
        // A finished loading of a scene stands for the new connection here. While no letter is on
        // its way, the player gets no such message.
        Assert.DoesNotContain(LoginDriver.Text("mail.again"), toasts);
        ((GButton)OpenDraft().GetChild("send")!).FireClick();
        // No frame passes after the click, so the server's answer can't have arrived yet.
        GameEvents.LevelMsg_LoadSceneComplete.Raise();
        Assert.Contains(LoginDriver.Text("mail.again"), toasts);

        // The draft is kept, even while somebody else plays on the same computer.
        foreach (var (player, draft) in new[] { ("bob", ""), ("ann", "Hello") })
        {
            client.Player.CallAndAwait("LogOut()", "login");
            client.Player.Enter(player);
            // Bob comes first because Ann's text must survive his turn, and he must not see it.
            Assert.Equal(draft, OpenDraft().GetChild("words")!.Text);
        }

        static (ServerMessageID, IMessage) Toast(int id) => (ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = id });

        void SendAndAwait(string answer)
        {
            ((GButton)window.GetChild("send")!).FireClick();
            // The list of toasts isn't cleared between letters, so each answer can be awaited
            // once. A second wait for Sent would end at once, because the first one is still in
            // the list.
            Headless.Until(() => toasts.Contains(LoginDriver.Text(answer)));
        }
    });

    /// <summary>Otherwise, an L would close the window.</summary>
    [Fact]
    public void LettersTypedAtOnce_GoIntoTheNextEmptyField() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        // ToggleWindow gets L as the key of the window, so a typed L that reaches no field would
        // count as that key.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false) uiMgr:ToggleWindow('MailWnd', 'L')");

        // The second time, this is the same letter, which has a subject by then.
        foreach (var (recipient, subject, field) in new[] { ("", "", "about"), ("", "", "to"), ("Bob", "Re: Harvest", "words") })
        {
            // An empty subject comes first, then an empty recipient, then the text. The first l
            // therefore goes into the subject. When the same empty letter is requested again, that
            // l is still there, so the next one goes to the recipient. With both given, the text
            // is next.
            LuaInstance.luaEnv.Run($"uiMgr.open.MailWnd:Write('{recipient}', '{subject}')");
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyDown, Code: (int)Key.L, Text: "l"));
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyUp, Code: (int)Key.L));
            // There is only one step, so the field must already have the focus when the key
            // arrives in the first frame after Write.
            GameLoop.Step();
            Assert.Equal("l", OpenDraft().GetChild(field)!.Text);
        }
    });

    /// <summary>
    /// When the draft disappears, the button for deleting a letter takes the place of the discard
    /// button, so the second half of a double click lands on it. That half is sent as a click with
    /// the count 2.
    /// </summary>
    [Fact]
    public void DoubleClickOnDiscard_DeletesNoLetter() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        Headless.Until(static () => MailManager.Instance.GetMails().Count == 1);
        LuaInstance.luaEnv.Run("CS.MailManager.Instance:GetMails()[0].IsAttachmentsGet = true"); // Now the letter can be deleted.
        const string Discard = "tear";
        const string Delete = "remove";
        Headless.Step(1); // clicks don't count just after the story of a new player has ended
        var window = OpenDraft();
        Click(Discard, clickCount: 1);
        Assert.False(window.GetChild("draft")!.Visible);
        client.SentMessages.Clear();
        Click(Delete, clickCount: 2); // this button is now where the discard button was
        // Leaves time for a request to be sent, as the check below would otherwise pass too early.
        Headless.Wait(1);
        Assert.Empty(Removals());
        // A single click at the same place does delete, which proves that the button was ready and
        // that the click count made the difference.
        Click(Delete, clickCount: 1);
        Headless.Until(() => Removals().Length > 0);

        // A draft with text is only discarded after a confirmation.
        window = OpenDraft();
        window.GetChild("words")!.Text = "Hello";
        Click(Discard, clickCount: 1);
        Assert.True(window.GetChild("draft")!.Visible);
        LuaInstance.luaEnv.Run("uiMgr.open.QuestionWnd:Child('yes'):FireClick()");
        Assert.False(window.GetChild("draft")!.Visible);

        void Click(string button, int clickCount)
        {
            var part = window.GetChild(button)!;
            // Clicks at a position on the screen, as a mouse would. FireClick would call the
            // button directly and skip both the position and the click count.
            WindowTests.ClickAt(part.LocalToGlobal(part.Size / 2), clickCount);
            Headless.Step(0.1);
        }

        // Other mail requests, such as those for the list, have the same message type, so the code
        // has to be checked as well.
        Client_Send_Mail_Req[] Removals() =>
            [.. client.SentMessages.Requests(ClientMessageID.ClientSendMailReq, Client_Send_Mail_Req.Parser)
                .Where(request => request.Code == MailCode.CodeMailRemove)];
    });

    /// <summary>While the player writes a letter, they use some of the attached items, or all.</summary>
    [Fact]
    public void AttachmentsOfADraft_FollowTheBag() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        OpenDraft();
        // Replaces the function that tells the window what the player owns. For have(nil), the
        // entry has neither id nor amount, which stands for an empty bag.
        LuaInstance.luaEnv.Run("""
            -- The player has this many axes, or none.
            function have(count)
              require('Items').Own = function() return { { id = count and 7, name = 'axe', icon = 'axe', amount = count } } end
            end
            have(5)
            uiMgr.open.MailWnd:DrawAttachments()
            uiMgr.open.MailWnd:Choose('own', 1)
            """);
        var number = (GTextInput)LuaInstance.luaEnv.Run("return uiMgr.open.AmountWnd:Child 'amount.title'")[0]!;
        Assert.True(number.HasFocus);
        // The amount starts with all 5 axes, so one click on less gives 4.
        LuaInstance.luaEnv.Run("uiMgr.open.AmountWnd:Child('amount.less'):FireClick()");
        number.Editor.Insert("3"); // replaces the 4
        LuaInstance.luaEnv.Run("uiMgr.open.AmountWnd:Child('yes'):FireClick()");
        Assert.Equal(3L, AttachedCount());
        // Of the 5 axes, 3 are attached, so 2 are left to choose from.
        Assert.Equal(2L, LuaInstance.luaEnv.Run("return uiMgr.open.MailWnd.rows.own[1].count")[0]);
        LuaInstance.luaEnv.Run("have(2)");
        // Three axes were attached but only two are left, so the attachment shrinks to 2. With
        // none left, it disappears, and the count is null.
        Headless.Until(() => AttachedCount() is 2L);
        LuaInstance.luaEnv.Run("have(nil)");
        Headless.Until(() => AttachedCount() is null);

        object? AttachedCount()
        {
            // The message is empty because it only has to tell the window that the bag has
            // changed. The amounts come from the replaced function, and the timers are run by hand
            // so that pending Lua work is done before the count is read.
            client.SendFromServer((ServerMessageID.ServerUpdateBagList, new Server_Update_BagList()));
            LuaTimers.inst.Update();
            return LuaInstance.luaEnv.Run("return (uiMgr.open.MailWnd.rows.things[1] or {}).count")[0];
        }
    });

    /// <summary>Text that the player adds while the letter is being sent isn't part of that letter.</summary>
    [Fact]
    public void TextAddedWhileSending_StaysInTheDraft() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" });
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        var window = OpenDraft();
        (window.GetChild("to")!.Text, window.GetChild("about")!.Text) = ("Bob", "Harvest");
        ((GButton)window.GetChild("send")!).FireClick();
        // Set right after the click, before a frame could bring the server's answer.
        window.GetChild("words")!.Text = "And bring a basket.";
        Headless.Until(() => toasts.Contains(LoginDriver.Text($"{Sent}")));
        // A sent letter normally hides the draft, but the added text keeps it open.
        Assert.True(window.GetChild("draft")!.Visible);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('MailWnd', true)");
        Assert.Equal("And bring a basket.", OpenDraft().GetChild("words")!.Text);
    });

    /// <summary>The server has the letter and the reader has deleted it, but the sender got no response.</summary>
    [Fact]
    public void LetterResentAfterADisconnect_ArrivesOnce() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        var game = client.Realm.Games[0];
        Peer? dropped = null;
        // The watcher drops the connection when the first letter reaches the server, so the answer
        // can't get back to Ann. Because dropped is set by then, the second attempt passes
        // undisturbed.
        game.Watcher = (id, _) =>
        {
            if (dropped != null || id != ClientMessageID.ClientChatNtf)
                return;
            dropped = game.Peers.Single();
            dropped.Drop();
        };
        var draft = OpenDraft();
        (draft.GetChild("to")!.Text, draft.GetChild("about")!.Text) = ("Bob", "Harvest");
        ((GButton)draft.GetChild("send")!).FireClick();
        // Waits until the client has come back by itself: the game has a peer other than the
        // dropped one, and the client is in its room again.
        Headless.PassTimeUntil(() => dropped != null && game.Peers is [var peer] && peer != dropped
            && client.Player.Stage == "room" && GameApp.Instance.BInLevel);
        Headless.Wait(15);
        var messages = new ReceivedMessages();
        using var reader = RemotePlayer.EnterLobby(client.Realm, bob, messages);
        Ask(MailCode.CodeMailList);
        Headless.Until(() => LetterIds(messages).Length == 2); // including the welcome letter, which can't be deleted before it is emptied
        // Names both listed letters, but only Bob's copy of the new letter can go. The server must
        // still know that letter when it is sent again below.
        Ask(MailCode.CodeMailRemove);
        ((GButton)OpenDraft().GetChild("send")!).FireClick();
        Headless.Until(() => toasts.Contains(LoginDriver.Text($"{Sent}")));
        // Without this, the wait below would end with the list from before the deletion.
        messages.Clear(ServerMessageID.ServerReceMailRsp);
        Ask(MailCode.CodeMailList);
        Headless.Until(() => LetterIds(messages).Length > 0);
        // The welcome letter is the one that is left. A second copy of Ann's letter would make
        // two.
        Assert.Single(LetterIds(messages));

        // The ids come from the latest list that has arrived. For the first request there is none,
        // so no ids are sent.
        void Ask(MailCode code) =>
            reader.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = code, Mailid = { LetterIds(messages) } });
    });

    /// <summary>
    /// Returns the content of the mail window with the draft visible. It opens the window and
    /// clicks the write button only if needed, so it can be called in any of these states and
    /// leaves an open draft as it is. After the window was closed, the result of an earlier call
    /// must not be used any more.
    /// </summary>
    static GComponent OpenDraft()
    {
        if (GRoot.Instance.GetChild("MailWnd") == null)
            LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var opened = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!;
        if (!opened.GetChild("draft")!.Visible)
            ((GButton)opened.GetChild("write")!).FireClick();
        return opened;
    }

    /// <summary>The disk is full for a while.</summary>
    [Fact]
    public void Letter_IsConfirmedOnlyAfterItIsSaved() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob);
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        // Ann's entry should be complete before the disk is full, so that the letter is what can't
        // be saved.
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        world.SetDiskFull(true);
        ann.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Bob", "title": "For you", "text": "" }""" });
        // Once the database has failed, the server has tried to save. Checking for a missing
        // confirmation earlier would prove nothing.
        Headless.Until(() => world.Realm.Database.IsFailing);
        Assert.DoesNotContain(Sent, NoticeIds(messages));
        world.SetDiskFull(false);
        Headless.Until(() => NoticeIds(messages).Contains(Sent));
        Assert.Contains("For you", world.Read("letters/7002"));
    });

    [Fact]
    public void LetterBeforeTheFirstLogin_DoesNotReplaceTheWelcomeLetter() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Bob);
        // Bob has a letter before he has ever entered the lobby. A check for an empty mailbox
        // would then skip the welcome letter, so two letters are expected.
        world.Realm.Database.Run(() => world.Realm.Mail.Send(7002, "worm"));
        var messages = new ReceivedMessages();
        using var reader = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7002)!, messages);
        reader.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => LetterIds(messages).Length > 0);
        Assert.Equal(2, LetterIds(messages).Length);
    });

    [Fact]
    public void UnreadWelcomeLetter_KeepsItsDate() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Bob);
        // Taken before Bob enters. If this number is in his file, the date of the welcome letter
        // was saved although he hasn't read it.
        long start = TestRealm.Now;
        var messages = new ReceivedMessages();
        using var reader = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7002)!, messages);
        reader.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => LetterIds(messages).Length > 0);
        Assert.Contains($"{start}", world.Read("letters/7002"));
    });

    /// <summary>The sender was deleted, and somebody else has the name now.</summary>
    [Fact]
    public void ReplyToADeletedSender_ReachesNobodyElse() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var players = client.Realm.Players;
        ulong bob = players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        // This subject already looks like that of a reply. The check at the end expects that
        // answering it doesn't add the prefix again.
        string subject = LanguageManager.Instance.GetText("mail.re", "Hi");
        // The connection is closed at the end of this block, before Bob's role is deleted.
        using (var other = RemotePlayer.Enter(client.Realm, players.Find(bob)!))
        {
            other.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = $$"""{ "to": "Role of ann", "title": "{{subject}}", "text": "" }""" });
            Headless.Until(() => MailManager.Instance.GetMails().Count == 2);
        }
        Assert.True(players.Delete("bob", bob));
        // The name is free only after the deletion. From here on, a search by name alone would
        // find Eve.
        Assert.NotNull(players.Create("eve", new Role_Base_Info { Name = "Bob" }));
        // The answer Sent would mean that Eve has received a reply that was meant for Bob.
        Assert.Equal(LoginDriver.Text($"{UnknownRecipient}"), Reply());
        Assert.Equal(subject, ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!.GetChild("about")!.Text);
    });

    /// <summary>Odo is an NPC who is in everybody's friends list.</summary>
    [Fact]
    public void LetterToAnNpc_IsAnsweredWithAHint() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        // The friends list arrives some time after the client enters, and Odo has to be in it
        // before the letter is written.
        Headless.Until(static () => FriendsManager.GetInstance().FriendsList.Exists(static friend => friend.BNpc));
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!;
        ((GButton)window.GetChild("write")!).FireClick();
        (window.GetChild("to")!.Text, window.GetChild("about")!.Text) = (" odo ", "Hello");
        ((GButton)window.GetChild("send")!).FireClick();
        // The name was typed as " odo ", but the hint has the proper spelling, so neither case nor
        // outer spaces matter.
        Headless.Until(() => toasts.Contains(LanguageManager.Instance.GetText("mail.npc", "Odo")));
    });

    /// <summary>Ann sends back a letter whose sender still exists, and one whose sender was deleted.</summary>
    [Fact]
    public void DeletedLetter_ReturnsItsAttachments() => FreshClient.Run(static () =>
    {
        // {0} stands for the id of the letter and {1} for the role id of its sender. They are
        // filled in with Replace, because string.Format would stumble over the braces of the JSON.
        const string Letter = """
            { "id": {0}, "writing": { "role": {1}, "from": "Bob", "title": "For you", "content": "", "things": [{ "kind": "axe" }] } }
            """;
        // Letter 1 is from Bob, whose role id is 7002. Letter 2 is from role 9, which doesn't
        // exist in this realm.
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("letters/7001", $$"""
            { "last": 2, "letters": [{{Letter.Replace("{0}", "1").Replace("{1}", "7002")}}, {{Letter.Replace("{0}", "2").Replace("{1}", "9")}}] }
            """));
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7001)!, messages);
        ann.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailRemove, Mailid = { 1, 2 } });
        ann.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => LetterIds(messages).Length > 0);

        // The attachments of the deleted sender return to Ann in a new letter, which isn't from a player.
        var list = LetterList(messages)!;
        // Letters that aren't from a player have the sender 0. The single attachment is the axe of
        // letter 2, as the one of letter 1 goes to Bob.
        Assert.Equal((0ul, 1), (Assert.Single(list.Mail).SenderId, Assert.Single(list.Attachment).Items.Count));

        // Ann and Bob share this collection, so her list has to go before the wait for his.
        messages.Clear(ServerMessageID.ServerReceMailRsp);
        using var bob = RemotePlayer.EnterLobby(world.Realm, world.Realm.Players.Find(7002)!, messages);
        bob.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => LetterIds(messages).Length > 0);
        // Bob can have a welcome letter as well, so the returned one is picked by Ann's role id.
        var returned = LetterList(messages)!.Mail.Single(static letter => letter.SenderId == 7001);
        Assert.Contains("Returned: For you", returned.Contents);
        Assert.Contains("Ann has sent your letter back", returned.Contents);
    });

    /// <summary>In old worlds, the same name can exist in both realms.</summary>
    [Fact]
    public void AmbiguousName_MeansTheFriend() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();

        // Ann and Zoe are friends from different realms. In each realm, Eve's character has the same name as the friend
        // from the other realm.
        var otherRealm = client.Realm.OtherRealms[0];
        var zoe = otherRealm.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })!;
        otherRealm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!.Card.Name = "Role of ann";
        client.Realm.Players.Create("eve", new Role_Base_Info { Name = "Eve" })!.Card.Name = "Zoe";
        var messages = new ReceivedMessages();
        using var lobby = RemotePlayer.EnterLobby(otherRealm, zoe, messages);
        lobby.BecomeFriends();

        using var connection = RemotePlayer.Enter(otherRealm, zoe);
        // In Zoe's own realm, this name belongs to Eve's character. The letter must reach Ann in
        // the other realm nevertheless, because she is the friend, and despite the different case.
        connection.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "role of Ann", "title": "Hi", "text": "" }""" });
        Headless.Until(() => MailManager.Instance.GetMails().Count == 2);
        // The same in the other direction: in Ann's realm, Zoe is the name of Eve's character.
        Assert.Equal(LoginDriver.Text($"{Sent}"), Reply());
        lobby.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        // The welcome letter and Ann's reply. If the reply had gone to Eve, there would be just
        // one.
        Headless.Until(() => LetterIds(messages).Length == 2);
    });

    /// <summary>Replies to the letter that the player has received.</summary>
    /// <returns>The first message on the screen after that.</returns>
    static string Reply()
    {
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MailWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("MailWnd")!).ContentPane!;
        var letters = (GList)window.GetChild("letters")!;
        // Opens one letter after the other until the button for answering appears. The welcome
        // letter has no player to answer, so its place in the list doesn't matter.
        for (int i = 0; !window.GetChild("answer")!.Visible; i++)
            ((GButton)letters.GetChildAt(i)).FireClick();
        ((GButton)window.GetChild("answer")!).FireClick();
        ((GButton)window.GetChild("send")!).FireClick();
        Headless.Until(() => toasts.Count > 0);
        return toasts[0];
    }

    /// <summary>The system clock was set back between the two letters.</summary>
    [Fact]
    public void SameTextSentAgainLater_IsAnotherLetter() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob);
        var messages = new ReceivedMessages();
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        for (int i = 1; i <= 2; i++)
        {
            bob.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = """{ "to": "Ann", "title": "Come!", "text": "" }""" });
            Headless.Until(() => NoticeIds(messages).Length == i);
            // The second letter gets an earlier date than the first one. It must neither be taken
            // for a repetition nor replace the first.
            Headless.Time.Advance(-TimeSpan.FromHours(1).TotalSeconds);
        }
        // Split returns one part more than there are matches: two letters give three parts.
        Assert.Equal(2, world.Read("letters/7001").Split("Come!").Length - 1);
    });

    /// <summary>If the attachments were put on the ground, other players could take them.</summary>
    [Fact]
    public void AttachmentsForAFullBag_WaitForSpace() => FreshClient.Run(static () =>
    {
        const int BagSlots = 35;
        Headless.Start();
        using var database = new Database(Folders.Persistent);
        using var realm = new Realm(database);
        realm.Start();
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        // Puts an axe into each place from 1 to 35, so that no slot is free for the berries of the
        // welcome letter.
        string axes = string.Join(',', Enumerable.Range(1, BagSlots).Select(static slot => $$"""{ "kind": "axe", "place": {{slot}} }"""));
        bob.Parts["belongings"] = JsonDocument.Parse($$"""{ "bag": [ {{axes}} ] }""").RootElement;
        var messages = new ReceivedMessages();
        using var reader = RemotePlayer.EnterLobby(realm, bob, messages);
        reader.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
        Headless.Until(() => LetterIds(messages).Length == 1); // before that, the lobby would kick Bob from his room
        using var player = RemotePlayer.Enter(realm, bob, messages);
        // The collection is keyed by the kind of item, so 35 axes make one entry.
        Headless.Until(() => messages.Bag.Count == 1);
        reader.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailAttachments, Mailid = { LetterIds(messages) } });
        Headless.Until(() => NoticeIds(messages).Contains(BagFull));
        // The berries must not have replaced or pushed out anything.
        Assert.Equal(["axe"], messages.Bag.Keys);

        // Bob drops an axe.
        player.Send(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = messages.Bag["axe"] });
        // Bob doesn't ask again. The free slot is enough for the earlier request to be completed.
        Headless.Until(() => messages.Bag.ContainsKey("berries"));
    });

    /// <summary>The text ids of all notices.</summary>
    static int[] NoticeIds(ReceivedMessages messages) =>
        [.. messages.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).Select(static message => message.ToastId)];

    /// <summary>The ids in the latest list of letters.</summary>
    static ulong[] LetterIds(ReceivedMessages messages) => [.. LetterList(messages)?.Mail.Select(static letter => letter.MailId) ?? []];

    /// <summary>
    /// Other mail requests are answered with the same message type, hence the check of the code.
    /// Before the first list arrives, the result is null, which LetterIds turns into an empty
    /// array.
    /// </summary>
    static Server_Rece_Mail_Rsp? LetterList(ReceivedMessages messages) => messages.All(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser)
        .LastOrDefault(static response => response.Code == MailCode.CodeMailList);
}
