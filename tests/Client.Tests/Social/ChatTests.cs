using chat.client;
using Engine;
using Engine.Display;
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Chat between players, from one client to the other.</summary>
public sealed class ChatTests
{
    /// <summary>Shown when a line wasn't sent because the player has left the channel.</summary>
    internal static string NotSent => LoginDriver.Text("84226");

    [Fact]
    public void PlayersInTheSameRoom_CanChat() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        var world = chat.GetBaseChatMsgFromType(ChatChannelType.World)!;
        Headless.Until(() => near.ChannelType != 0 && world.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        var lines = new List<string>();
        GameEvents.LevelMsg_OnTopMessage.Add(line => lines.Add(line.ChatContent));

        // Another player claims to be called Ann.
        var (other, received) = (new ChatClientManager(), new List<MsgInfo>());
        ulong role = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        client.Realm.Database.Run(() => client.Realm.Chat.Join(role, near.ChannelType, near.DisplayName));
        other.Messages.msgInfoDelegate += received.Add;
        other.AsyncLogin(client.Realm.Chat.Url + "/proxy",
            new LoginReq { Uid = ChatServer.UserOf(role), Token = client.Realm.ChatTokenFor(role) });
        other.Messages.SendChannelMsgInfo(
            near.ChannelType, near.DisplayName, "Hello!", null, """{"FromUserName":"Ann"}""", MsgType.KMsgTypeText);
        Headless.Until(() => chat.GetChatMsg(near.DisplayName)?.Count == 2); // The first line of a conversation shows the time.
        var greeting = chat.GetChatMsg(near.DisplayName)![1];
        Assert.Equal(["Bob", "Hello!"], [greeting.FromUserName, greeting.Content]);
        Assert.True(near.IsHaveNewMessage);

        // By default, the small chat doesn't show lines from the same room.
        Assert.Empty(chat.MiniChatMsgs);
        chat.SetMiniChat(ChatChannelType.Current, isShown: true);
        chat.SetCurrentChatTarget(near);
        chat.SendMessage("Hello, Bob!");
        Headless.Until(() => received.Count == 1 && lines.Count == 1);
        Assert.Equal(["Hello, Bob!", "Hello, Bob!", "Hello, Bob!"], [received[0].Data.Content, lines[0], chat.MiniChatMsgs[^1].Content]);

        // Players can't pass their lines off as those of an NPC.
        other.Messages.SendChannelMsgInfo(near.ChannelType, near.DisplayName, "I am the mayor.", null, "", (MsgType)ChatContentType.NPC);
        Headless.Until(() => chat.MiniChatMsgs[^1].Content == "I am the mayor.");
        Assert.Equal("I am the mayor.", LuaInstance.luaEnv.Run(
            "local lines = require('Chat').Lines(CS.ChatManager.GetInstance():GetMiniChatMsgs()) return lines[#lines].text")[0]);

        // Messages can be sent even if the script for portrait frames is missing.
        LuaInstance.luaEnv.Run("package.loaded['Model.HeadBoaderModel'], package.preload['Model.HeadBoaderModel'] = nil, error");

        // Private messages wait until the other player is back.
        other.Logout();
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel($"{role}", "Bob"));
        chat.SendMessage("Are you there?");
        Headless.Until(() => chat.GetFriendsChatMsgs($"{role}").Count == 2);
        other.Messages.msgInfoListDelegate += list => received.AddRange(list.DataList.Select(line => new MsgInfo { Data = line }));
        other.AsyncLogin(client.Realm.Chat.Url + "/proxy",
            new LoginReq { Uid = ChatServer.UserOf(role), Token = client.Realm.ChatTokenFor(role) });
        Headless.Until(() => received.Count == 2);
        Assert.Equal("Are you there?", received[1].Data.Content);

        // Bob writes while Ann is offline. This makes him her latest contact, instead of player 2.
        FriendsManager.GetInstance().AddRecentContacts("2");
        chat.Logout();
        bool isSent = false;
        other.Messages.SendText(ChatServer.UserOf(client.Role.Card.RoleId), "I am.", _ => isSent = true);
        Headless.Until(() => isSent);
        other.Logout();
        SendChatToken(client);
        Headless.Until(() => chat.GetFriendsChatMsgs($"{role}") is [.., { Content: "I am.", MsgType: ChatMsgType.OFFLINE }]);
        Assert.Equal($"{role}", FriendsManager.GetInstance().RecentContactsList.MaxBy(static contact => contact.Time)!.RoleID);

        // A client that restarts loads the conversation again.
        ForgetConversations(client);
        SendChatToken(client);
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.BuildFriendsChannel($"{role}", "Bob");
        Headless.Until(() => chat.GetFriendsChatMsgs($"{role}") is [_, { Content: "Are you there?" }, { Content: "I am." }]);
        client.SendFromServer((ServerMessageID.ServerChannelInfo, new Server_Channel_Info
        {
            ChannelInfo = new Channel_Info { Ctype = near.ChannelType, Cid = near.DisplayName },
        }));
        near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        chat.SendMessage("Where were we?", type: near.Type);
        Headless.Until(() => chat.LinesOf(near) is [.., { Content: "Where were we?" }]);
        chat.AskForEarlier(near);
        Headless.Until(() =>
            chat.LinesOf(near) is [_, { Content: "Hello!" }, { Content: "Hello, Bob!" }, .., { Content: "Where were we?" }]);
    });

    /// <summary>
    /// The service receives the player's line, but the connection is lost before its response arrives. The client sends the line again
    /// after another player has written.
    /// </summary>
    [Fact]
    public void LineConfirmedLate_KeepsItsPlace() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        Headless.Until(() => near.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.SendMessage("First!", type: near.Type);
        Headless.AwaitOthers(
            () => client.Realm.Database.KeysOf("Willowmere/chat lines").Any(line => line.StartsWith($"{near.ChannelType} {near.DisplayName} ")),
            static () => "");
        chat.Logout();

        var (other, isSent) = (new ChatClientManager(), false);
        ulong bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        client.Realm.Database.Run(() => client.Realm.Chat.Join(bob, near.ChannelType, near.DisplayName));
        other.AsyncLogin(client.Realm.Chat.Url + "/proxy",
            new LoginReq { Uid = ChatServer.UserOf(bob), Token = client.Realm.ChatTokenFor(bob) });
        other.Messages.SendTextToChannel(near.ChannelType, near.DisplayName, "Second.", _ => isSent = true);
        Headless.Until(() => isSent);
        SendChatToken(client);
        Headless.Until(() => chat.LinesOf(near) is [.., { Content: "First!" }, { Content: "Second." }]);
    });

    [Fact]
    public void LongConversation_LoadsCompletelyAndCanBeCleared() => FreshClient.Run(static () =>
    {
        const int Lines = 50;
        const int LinesPerRequest = 40;
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        ulong me = client.Role.Card.RoleId;
        string bob = $"{client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId}";
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel(bob, "Bob"));
        for (int line = 0; line < Lines - 1; line++)
            chat.SendMessage($"{line}");
        Headless.Until(() => Said().Length == Lines - 1);

        // The last line waits until the client is connected to the chat again.
        chat.Logout();
        chat.SendMessage($"{Lines - 1}");

        // The service first sends the latest lines, and earlier ones on request.
        ForgetConversations(client);
        SendChatToken(client);
        var partner = chat.BuildFriendsChannel(bob, "Bob");
        Headless.Until(() => Said().Length == LinesPerRequest);

        // The player requests earlier lines twice, because nothing happens at once. When the next line is confirmed, both requests have
        // been answered.
        chat.AskForEarlier(partner);
        chat.AskForEarlier(partner);
        chat.SetCurrentChatTarget(partner);
        chat.SendMessage($"{Lines}");
        Headless.Until(() => chat.GetFriendsChatMsgs(bob) is [.., { Mid: > 0 } last] && last.Content == $"{Lines}");
        Assert.Equal(Enumerable.Range(0, Lines + 1).Select(line => $"{line}"), Said());

        // NPCs can be asked as well, whatever conversation is selected. Scripts create the entry.
        chat.CurrentNpcBaseMsg = new BaseChatMsg { DisplayName = "Npc", FromUserID = "Npc", FromUserName = "Odo" };
        chat.SendMessage("What grows here?");
        Headless.Until(() => chat.GetFriendsChatMsgs("Npc") is [_, { Content: "What grows here?" }]);
        chat.AddNpcAnswerMessage("Reed.");
        Assert.Equal("Reed.", chat.GetFriendsChatMsgs("Npc")[^1].Content);

        client.SendFromServer((ServerMessageID.ServerClearUserChatNtf, new Server_Clear_User_Chat_Ntf { UserId = (int)me }));
        Headless.Until(() => Said().Length == 0);
        Assert.Equal("Reed.", chat.GetFriendsChatMsgs("Npc")[^1].Content);

        string[] Said() => [.. chat.GetFriendsChatMsgs(bob).Where(line => line.MsgType != ChatMsgType.TIME).Select(line => line.Content)];
    });

    [Fact]
    public void InterruptedLoadingOfAConversation_IsCompletedAfterTheNextLogin() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        ulong me = client.Role.Card.RoleId;
        ulong bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect);
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel($"{bob}", "Bob"));
        chat.SendMessage("Hello!");
        Headless.Until(() => Said().Count > 0);
        chat.Logout();
        var (other, isSent) = (new ChatClientManager(), false);
        other.AsyncLogin(client.Realm.Chat.Url + "/proxy",
            new LoginReq { Uid = ChatServer.UserOf(bob), Token = client.Realm.ChatTokenFor(bob) });
        other.Messages.SendText(ChatServer.UserOf(me), "Hello yourself!", _ => isSent = true);
        Headless.Until(() => isSent);

        // After a login, Ann gets Bob's line at once, and her own earlier line a moment later. Her second login interrupts this.
        ForgetConversations(client);
        for (int logins = 0; logins < 2; logins++)
        {
            chat.Logout();
            client.SendFromServerWithoutWaiting((ServerMessageID.ServerChatTokenRsp,
                new Server_Chat_Token_Rsp { ChatToken = client.Realm.ChatTokenFor(me) }));
            Headless.Until(() => Said().Count > 0);
        }
        Headless.Until(() => Said() is [_, { Content: "Hello!" }, { Content: "Hello yourself!" }]);

        List<ChatMsg> Said() => chat.GetFriendsChatMsgs($"{bob}");
    });

    [Fact]
    public void UndeliverableLine_ReturnsToTheInputField() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        ulong me = client.Role.Card.RoleId;
        Headless.Until(() => near.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        chat.SetCurrentChatTarget(near);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!;
        var (field, send) = ((GTextInput)window.GetChild("say.title")!, (GButton)window.GetChild("send")!);

        // The player is on the way to another room.
        client.Realm.Database.Run(() => client.Realm.Chat.Leave(me, near.ChannelType, near.DisplayName));
        Say("One");
        Say("Two");
        Headless.Until(() => toasts.Count(static toast => toast == NotSent) == 2 && field.Text == "One");
        client.Realm.Database.Run(() => client.Realm.Chat.Join(me, near.ChannelType, near.DisplayName));
        send.FireClick();
        Headless.Until(() => chat.LinesOf(near) is [.., { Content: "One" }] && field.Text == "Two");

        // All that fits into the field can be sent, even if it is full of emojis, which take two UTF-16 characters each.
        string cheers = string.Concat(Enumerable.Repeat("\U0001F389", field.MaxLength));
        Say(cheers);
        Headless.Until(() => chat.LinesOf(near)[^1].Content == cheers);

        void Say(string line)
        {
            field.Text = line;
            send.FireClick();
        }
    });

    /// <summary>
    /// The player was offline for too long to reconnect automatically. Meanwhile, somebody else plays on the same machine.
    /// </summary>
    [Fact]
    public void ChatDrafts_SurviveANewLogin() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var friend = client.Realm.Players.Create("friend", new Role_Base_Info { Name = "Friend" })!;
        chat.BuildFriendsChannel($"{friend.Card.RoleId}", "Friend").Draft = "Dear friend, I";
        chat.BuildFriendsChannel("7", "Bob").IsHaveNewMessage = true;
        chat.SetCurrentBaseMsg(ChatChannelType.Union);
        chat.SendMessage("Is anybody there?");
        client.Player.CallAndAwait("LogOut()", "login");
        client.Player.Enter("bob");
        Assert.DoesNotContain(chat.BaseMsgs.Concat(chat.Partners), static target => target.HasUnsaid);
        client.Player.CallAndAwait("LogOut()", "login");
        client.Player.Enter();
        var unfinished = chat.Partners.Single(static partner => partner.HasUnsaid);
        Assert.Equal(("Dear friend, I", "Friend"), (unfinished.Draft, unfinished.FromUserName));
        Assert.Equal("Bob", chat.Partners.Single(static partner => partner.IsHaveNewMessage).FromUserName);
        Assert.Equal("Is anybody there?", chat.GetBaseChatMsgFromType(ChatChannelType.Union)!.RestoreDraft());
    });

    /// <summary>The player is kicked from a team while writing to it, and unfriended by a player while writing to them.</summary>
    [Fact]
    public void DraftForALostChannel_IsNotSentElsewhere() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var (chat, friends) = (ChatManager.GetInstance(), FriendsManager.GetInstance());
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        Headless.Until(() => near.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!;
        var (field, send) = ((GTextInput)window.GetChild("say.title")!, (GButton)window.GetChild("send")!);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);

        const uint TeamChannel = 9;
        const uint HasLeft = 1;
        var team = new Channel_Info { Ctype = TeamChannel, Cid = "team" };
        client.SendFromServer((ServerMessageID.ServerChannelInfo, new Server_Channel_Info { ChannelInfo = team }));
        chat.SetCurrentBaseMsg(ChatChannelType.Team);
        field.Text = "Let us go without Eve: ";
        client.SendFromServer((ServerMessageID.ServerChannelInfo, new Server_Channel_Info { ChannelInfo = team, Operator = HasLeft }));
        field.Text += "she snores.";
        send.FireClick();
        Headless.Until(() => toasts.Contains(NotSent));
        Assert.Same(near, chat.CurrentBaseMsg);
        Assert.Equal("Let us go without Eve: she snores.", chat.GetBaseChatMsgFromType(ChatChannelType.Team)!.RestoreDraft());

        // Ann and Bob have both sent a friend request. When one of them accepts, both requests are settled.
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        string id = $"{bob.Card.RoleId}";
        var messages = new ReceivedMessages();
        using var other = RemotePlayer.EnterLobby(client.Realm, bob, messages);
        other.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = chat.CurrentUserID });
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendApplication(id);
        messages.Await(ServerMessageID.ServerApplicationNotify, Server_ApplicationNotify.Parser);
        other.Send(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = chat.CurrentUserID });
        Headless.Until(() => friends.FriendsNum == 1 && friends.ApplyFriendsList.Count == 0);

        chat.SetCurrentChatTarget(chat.BuildFriendsChannel(id, "Bob"));
        field.Text = "I like you, ";
        other.Send(ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = chat.CurrentUserID });
        Headless.Until(() => friends.FriendsNum == 0);
        field.Text += "Bob.";
        send.FireClick();
        Headless.Until(() => chat.GetFriendsChatMsgs(id) is [.., { Content: "I like you, Bob." }]);
        Assert.Empty(chat.LinesOf(near));
    });

    [Fact]
    public void DraftDeletedInTheFriendsWindow_DisappearsFromTheMainWindow() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var say = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("chat.say")!;
        Stage.Instance.Focus = say;
        ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.Text, Text: "c"));
        GameLoop.Step();
        Assert.Equal("c", say.Text);
        Stage.Instance.Focus = null;

        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var field = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!.GetChild("say.title")!;
        Assert.Equal("c", field.Text);
        field.RequestFocus();
        ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyDown, Code: (int)Key.Backspace));
        GameLoop.Step();
        Assert.Equal("", field.Text);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('FriendsWnd', true)");
        Headless.Until(() => say.Text == "");
    });

    [Fact]
    public void PlayerWhoIsTyping_GoesOnInTheNextRoom() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        foreach (var (window, part, room) in new[] { ("MainWnd", "chat.say", "next"), ("FriendsWnd", "say.title", "last") })
        {
            LuaInstance.luaEnv.Run($"uiMgr:OpenWindow('MainWnd') uiMgr:OpenWindow('{window}'):Child('{part}'):RequestFocus()");
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.Text, Text: "c"));
            GameLoop.Step();
            client.SendFromServer((ServerMessageID.ServerChangeWorld, new Server_Change_World { Issame = true }));
            client.SendFromServer((ServerMessageID.ServerEnterRoomRsp, client.RoomNamed(room)));
            client.AwaitRoom(room);
            LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
            var say = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("chat.say");
            Assert.Equal(say, Stage.Instance.Focus);
        }
    });

    [Fact]
    public void QuestionForOdo_DisappearsFromAllInputFields() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false) uiMgr:OpenWindow('FriendsWnd', false)");
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel("Npc", "Odo"));
        var window = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!;
        foreach (string question in new[] { "Why is the moon so large?", "How do I get through the night?" })
        {
            window.GetChild("say.title")!.Text = question;
            ((GButton)window.GetChild("send")!).FireClick();
            Assert.Equal("", window.GetChild("say.title")!.Text);
            Assert.Equal("", ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("chat.say")!.Text);
        }
        string name = client.Role.Card.Name;
        Assert.Equal(
            [
                (name, "Why is the moon so large?"), ("Odo", "I don't know about that."), (name, "How do I get through the night?"),
                ("Odo", "Stay by a fire, carry a torch, or sleep in a tent until morning. The dark bites."),
            ],
            chat.GetFriendsChatMsgs("Npc").Where(static line => line.MsgType != ChatMsgType.TIME).Select(static line => (line.FromUserName, line.Content)));
    });

    /// <summary>What new players ask first, and the topic or item of the answer.</summary>
    static readonly (GameLanguage Language, (string Question, string Answer)[] Questions)[] questionsForOdo =
    [
        (GameLanguage.english,
        [
            ("How do I build a house?", "house"), ("how to make an AXE", "axe"), ("How do I make a stone axe?", "axe"), ("im hungry", "food"),
            ("How do I survive the night?", "night"), ("How do I make a fire?", "fire"), ("How do I build a campfire?", "Campfire"),
            ("Is this multiplayer?", "friends"), ("Where is the dungeon?", "dungeon"), ("What now?", "quest"), ("what should i do", "quest"),
            ("How do I kill the frog?", "fight"), ("Where is Mira?", "people"), ("How do I get wood?", "wood"), ("Where do I find stones?", "boulders"),
            ("How do I make a torch?", "Torch"), ("how do I craft", "craft"), ("How do I heal?", "health"), ("Where is the map?", "map"), ("Hi!", "greeting"),
            ("How do I log out?", "save"), ("Is there a log outside?", "felled trees"),
            ("How high is that hill?", "I don't know"),
        ]),
        (GameLanguage.german,
        [
            ("Wie baue ich ein Haus?", "house"), ("Wie bekomme ich eine Axt?", "axe"), ("wie mache ich eine steinaxt", "axe"), ("Ich habe Hunger", "food"),
            ("Wie überlebe ich die Nacht?", "night"), ("Wie mache ich Feuer?", "fire"), ("Wie baue ich ein Lagerfeuer?", "Lagerfeuer"),
            ("Kann ich mit Freunden spielen?", "friends"), ("Wo ist der Dungeon?", "dungeon"), ("Was jetzt?", "quest"), ("was soll ich machen", "quest"),
            ("wie greife ich an", "fight"), ("Wo ist Bram?", "people"), ("Wo finde ich Holz?", "wood"), ("Wo gibt es Steine?", "Felsbrocken"),
            ("Wie mache ich eine Fackel?", "Fackel"), ("Wie stelle ich etwas her?", "craft"), ("Wie heile ich mich?", "health"), ("Hallo", "greeting"),
            ("Äxte?", "axe"), ("HÖHLE", "dungeon"), ("Übernachten?", "night"), ("Wie logge ich mich aus?", "save"),
            ("Wie beende ich eine Aufgabe?", "quest"), ("Wie beende ich das Spiel?", "save"), ("Kann ich das Spiel einfach beenden?", "save"),
        ]),
        (GameLanguage.chinese_s,
        [
            ("怎么盖房子？", "house"), ("我想造一个家", "house"), ("怎么做斧头？", "axe"), ("我饿了", "food"), ("晚上怎么办？", "night"), ("怎么生火？", "fire"),
            ("怎么做篝火", "篝火"), ("能和朋友一起玩吗", "friends"), ("地下城在哪？", "dungeon"), ("现在做什么？", "quest"), ("怎么打怪", "fight"),
            ("米拉在哪里？", "people"), ("哪里有木头？", "wood"), ("石头在哪里？", "大石头"), ("怎么做火把？", "火把"), ("怎么制作东西？", "craft"),
            ("怎么回血？", "health"), ("地图在哪？", "map"), ("你好", "greeting"),
            ("晚上好", "greeting"), ("晚上危险吗？", "night"), ("怎么过晚上？", "night"),
        ]),
    ];

    [Fact]
    public void QuestionsOfNewPlayers_AreUnderstoodInAllLanguages() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var wrong = new List<string>();
        foreach (var (language, questions) in questionsForOdo)
        {
            LanguageManager.Instance.CurLanguage = language;
            foreach (var (question, topic) in questions)
            {
                string answer = (string)LuaInstance.luaEnv.Run($"return require('Advice').For [[{question}]]")[0]!;
                if (answer != LanguageManager.Instance.GetText($"npc.answer.{topic}") && !answer.Contains(topic))
                    wrong.Add($"{question} {answer}");
            }
        }
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
    });

    [Fact]
    public void LookAtAnotherChannel_DoesNotChangeWhereThePlayerWrites() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false) uiMgr:OpenWindow('FriendsWnd', false)");
        var main = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        var (say, recipient) = ((GTextInput)main.GetChild("chat.say")!, main.GetChild("chat.to")!);
        Assert.StartsWith("World", RecipientAfter(ChatChannelType.World));
        Assert.StartsWith("Recruit", RecipientAfter(ChatChannelType.Recruit));
        Close();
        Assert.Equal("Nearby:", recipient.Text);

        // The player's last message went to the world, and the next one will, too.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        RecipientAfter(ChatChannelType.World);
        LuaInstance.luaEnv.Run("require 'Chat'.Post('Hello!')");
        RecipientAfter(ChatChannelType.Current);
        Close();
        Assert.StartsWith("World", recipient.Text);

        // Neither the arrows nor Tab take the focus away from the text.
        say.RequestFocus();
        foreach (var key in new[] { Key.Up, Key.Tab })
        {
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyDown, Code: (int)key));
            GameLoop.Step();
            Assert.True(say.HasFocus, $"{key}");
        }

        static void Close()
        {
            LuaInstance.luaEnv.Run("uiMgr:CloseWindow('FriendsWnd', true)");
            Headless.Until(() => GRoot.Instance.GetChild("FriendsWnd") == null);
        }

        string RecipientAfter(ChatChannelType type)
        {
            LuaInstance.luaEnv.Run($$"""
                for place, channel in ipairs(uiMgr.open.FriendsWnd.rows.channels) do
                  if channel.target.Type == CS.ChatChannelType.{{type}} then uiMgr.open.FriendsWnd:Choose('channels', place) end
                end
                """);
            return recipient.Text;
        }
    });

    [Fact]
    public void PlayerWhoWritesToNobody_LearnsIt() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var notices = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(notices.Add);
        LuaInstance.luaEnv.Run("require 'Chat'.Post('Hello!')");
        Headless.Until(() => notices.Count > 0);

        using var bob = RemotePlayer.Enter(client.Realm, "Bob");
        var answers = Headless.Received<Server_Room_Playerlist_Rsp>();
        LuaInstance.luaEnv.Run("require 'Chat'.Post('Hello, Bob!')");
        Headless.Until(() => answers.Count > 0);
        Headless.Frame();
        Assert.Equal("Nobody else is here to read this.", Assert.Single(notices));
    });

    /// <summary>In a slow frame, several keys arrive at once. Fast typists also press the next key before they release Enter.</summary>
    [Fact]
    public void LettersTypedRightAfterEnter_ReachTheChat() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var say = (GTextInput)((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("chat.say")!;
        var window = (ScriptedWindow)Screen.Window;
        window.Enqueue(new(InputKind.KeyDown, Code: (int)Key.Enter));
        window.Enqueue(new(InputKind.KeyDown, Code: (int)Key.Enter, Clicks: 1));
        window.Enqueue(new(InputKind.KeyDown, Code: (int)Key.T, Text: "t"));
        window.Enqueue(new(InputKind.KeyUp, Code: (int)Key.Enter));
        window.Enqueue(new(InputKind.KeyDown, Code: (int)Key.O, Text: "o"));
        GameLoop.Step();
        Assert.Equal("to", say.Text);
        Assert.True(say.HasFocus);
    });

    /// <summary>Otherwise, letters would go into the chat again after the player has opened and closed a window.</summary>
    [Fact]
    public void ClickBesideTheChat_EndsTyping() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var main = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        var say = (GTextInput)main.GetChild("chat.say")!;
        say.RequestFocus();
        Press(say);
        Assert.True(say.HasFocus);
        Press(main.GetChild("tasks")!);
        Headless.StepUntil(static () => GRoot.Instance.GetChild("TaskWnd") != null);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('TaskWnd', true)");
        Headless.StepUntil(static () => GRoot.Instance.GetChild("TaskWnd") == null);
        Assert.False(say.HasFocus);

        // The same applies to a click beside a window that has opened while the player was typing.
        say.RequestFocus();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        Headless.Step(1);
        Press(main.GetChild("portrait")!);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('FriendsWnd', true)");
        Assert.False(say.HasFocus);

        // A click on the recipient opens a menu with all of them.
        Press(main.GetChild("chat.to")!);
        Press(((GList)((GComponent)GRoot.Instance.GetChildAt(GRoot.Instance.ChildCount - 1)).GetChild("list")!).GetChildAt(0));
        Assert.StartsWith("World", main.GetChild("chat.to")!.Text);

        // Although the field is open then, the player may press Enter first.
        Assert.Equal((true, false), (IsOpenAfterEnter(), IsOpenAfterEnter()));
        Press(say);
        Press(main.GetChild("portrait")!);
        Assert.Equal((true, false), (IsOpenAfterEnter(), IsOpenAfterEnter()));

        bool IsOpenAfterEnter()
        {
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyDown, Code: (int)Key.Enter));
            ((ScriptedWindow)Screen.Window).Enqueue(new(InputKind.KeyUp, Code: (int)Key.Enter));
            GameLoop.Step();
            return say.HasFocus;
        }

        static void Press(GObject part)
        {
            var at = part.LocalToGlobal(part.Size / 2);
            foreach (var kind in new[] { InputKind.PointerDown, InputKind.PointerUp })
                ((ScriptedWindow)Screen.Window).Enqueue(new(kind, at.X, at.Y, Code: 1, Clicks: 1));
            GameLoop.Step();
        }
    });

    /// <summary>The window only shows a few conversations at a time. Players reach the others with the mouse wheel.</summary>
    [Fact]
    public void ManyConversations_CanBeScrolled() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        for (int partner = 1; partner <= 20; partner++)
            chat.BuildFriendsChannel($"{partner}", $"Partner {partner}");
        chat.SetCurrentChatTarget(chat.GetFriendsChannel("20"));
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var tabs = (GList)((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!.GetChild("channels")!;
        Assert.Equal(72, tabs.GetChildAt(0).Width); // The tabs keep their size, however many there are.
        Assert.True(tabs.ScrollPane!.PosX > 0); // The selected conversation is the last one.
        Assert.InRange(tabs.ChildCount, 5, 10);

        // A new message doesn't scroll the list back.
        tabs.ScrollPane.PosX = 0;
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
        Headless.Frame();
        Assert.Equal(0, tabs.ScrollPane.PosX);
    });

    [Fact]
    public void OlderMessages_StayInViewWhenOthersArrive() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        chat.SetCurrentChatTarget(near);
        Add(first: 1000, count: 60);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var list = (GList)((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!.GetChild("lines")!;
        Headless.Frame();
        Assert.Contains("1059", Title(list.ChildCount - 1));

        list.ScrollPane!.PosY = 500;
        Headless.Frame();
        var reading = View();
        Add(first: 2000, count: 1);
        Assert.Equal(reading, View());
        Add(first: 1, count: 40, index: 0); // earlier messages, which the player has requested
        Assert.Equal(reading, View());

        list.ScrollPane.PosY = 0; // Above the messages is a row that loads earlier ones.
        Headless.Frame();
        string oldest = Title(1);
        Add(first: 100, count: 40, index: 0);
        Assert.Equal(oldest, Title(1));

        // At the end, the list follows new messages.
        list.ScrollPane.PercentY = 1;
        Headless.Frame();
        Add(first: 3000, count: 1);
        Assert.Contains("3000", Title(list.ChildCount - 1));

        void Add(int first, int count, int? index = null)
        {
            var lines = chat.LinesOf(near);
            lines.InsertRange(index ?? lines.Count, Enumerable.Range(first, count).Select(number => new ChatMsg
            {
                // Some messages are longer than one line.
                FromUserName = "Bob", Content = string.Join(' ', Enumerable.Repeat($"{number}", number % 5 == 0 ? 40 : 1)),
            }));
            chat.DispatchChannelMsg();
            Headless.Frame();
        }

        string Title(int row) => ((GComponent)list.GetChildAt(row)).GetChild("title")!.Text;

        // The first message in view, and how much of it is above the view.
        (string, int) View() => (Title(0), (int)MathF.Round(list.ScrollPane.PosY - list.GetChildAt(0).Y));
    });

    /// <summary>All earlier conversations arrive at once, and windows show each of them.</summary>
    [Fact]
    public void ManyNewConversations_RedrawWindowsOnlyAFewTimes() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        Headless.Until(() => near.ChannelType != 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        int drawn = 0;
        GameEvents.LevelMsg_NewChatMessage.Add(_ => drawn++);
        for (int partner = 1; partner <= 100; partner++)
            chat.BuildFriendsChannel($"{partner}", $"Partner {partner}");
        chat.SendMessage("Hello!", type: ChatChannelType.Current);
        Headless.Until(() => chat.LinesOf(near) is [.., { Content: "Hello!" }]);
        Assert.InRange(drawn, 1, 4);
    });

    [Fact]
    public void NewRoom_HasNoUnreadLines() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var chat = ChatManager.GetInstance();
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        Enter("valley");
        near.IsHaveNewMessage = true;
        Enter("valley"); // after a lost connection
        Assert.True(near.IsHaveNewMessage);
        Enter("home");
        Assert.False(near.IsHaveNewMessage);

        void Enter(string room) => chat.SetBaseMsgs(new BaseChatMsg { Type = near.Type, ChannelType = 1, DisplayName = room });
    });

    /// <summary>
    /// Each language has its own world channel. When the player chooses another language, the client doesn't tell the server which
    /// channel to leave, because a restarted client doesn't know it.
    /// </summary>
    [Fact]
    public void NewWorldChannel_ReplacesThePreviousOne() => FreshClient.Run(static () =>
    {
        const uint WorldChannel = 1;
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        foreach (uint language in new uint[] { 7, 8 })
        {
            GNetUtil.SendNetMessage(
                new Client_Change_Channel_Req { NewWorldChannelId = language, Ctype = WorldChannel }, GGameTcpConnect.Name);
            Headless.Until(() => chat.CurrentWorldChannelIndex == language && chat.status == ChatClientManager.ConnectStatus.Connect);
        }
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        var world = chat.GetBaseChatMsgFromType(ChatChannelType.World)!;
        chat.SendMessage("Hello!", type: ChatChannelType.World);
        Headless.Until(() => chat.LinesOf(world) is [.., { Content: "Hello!" }]);
        // The player can't write in the previous channel any more.
        world.DisplayName = "world_7";
        chat.SendMessage("Hallo!", type: ChatChannelType.World);
        Headless.Until(() => toasts.Count > 0);
        Assert.Equal([NotSent], toasts);
    });

    [Fact]
    public void RecruitmentChannel_IsSharedByAllLanguages() => FreshClient.Run(static () =>
    {
        const uint RecruitmentChannel = 2;
        using var world = new TestRealm();
        using var ann = new PlayerWithBags(world.Realm, "Ann", "{}");
        Assert.Single(new uint[] { 1, 2 }.Select(language => ann.Request(
            ClientMessageID.ClientChangeChannelReq,
            new Client_Change_Channel_Req { NewWorldChannelId = language, Ctype = RecruitmentChannel },
            ServerMessageID.ServerWorldChannel, Server_World_Channel.Parser).ChannelInfo.Cid).Distinct());
    });

    [Fact]
    public void Dates_AreInThePlayersLanguage() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        var now = Engine.Clock.SteadyUtcNow;
        Assert.StartsWith("Gestern ", Describe(now.AddHours(-25)));
        Assert.Equal($"{now.Year - 1}/6/15", Describe(new DateTime(now.Year - 1, 6, 15, 12, 0, 0, DateTimeKind.Utc)));

        static string Describe(DateTime then) =>
            (string)LuaInstance.luaEnv.Run($"return require 'FormatTime'({new DateTimeOffset(then).ToUnixTimeMilliseconds()})")[0]!;
    });

    [Fact]
    public void LogEntryOfALine_KeepsItsFieldOrder() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        ServerManager.Instance.JsonLoginInfo!.ClientInfo!.dtEventTime = "2026-12-24 20:00:00";
        string entry = ChatManager.GetQlogXMLString(new ChatMsg
        {
            IsChannel = true, Type = ChatChannelType.World, ContentType = ChatContentType.TEXT,
            FromUserName = "A|nn", Content = "hi there|x", // The separator | is removed from both, and spaces from the content.
        }, receiver: "");
        Assert.Equal(26, entry.Count(letter => letter == '|'));
        Assert.Equal("2026-12-24 20:00:00", entry.Split('|')[1]);
        Assert.Equal("Ann", entry.Split('|')[11]);
        Assert.EndsWith("|0|0|0|1|hitherex||0|0|0|0|", entry);
    });

    /// <summary>The client logs in to the chat again when it gets a new token.</summary>
    static void SendChatToken(ClientInRoom client) => client.SendFromServer((ServerMessageID.ServerChatTokenRsp,
        new Server_Chat_Token_Rsp { ChatToken = client.Realm.ChatTokenFor(client.Role.Card.RoleId) }));

    /// <summary>Switches to another player and back. After that, the client knows no more lines than after a restart.</summary>
    static void ForgetConversations(ClientInRoom client)
    {
        ChatManager.GetInstance().Init(4711, "Somebody else");
        ChatManager.GetInstance().Init((long)client.Role.Card.RoleId, "Ann");
    }
}
