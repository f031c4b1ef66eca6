/*
 * Checks how the client keeps friends, friend requests, invitations, contacts and blocked players,
 * and how its windows and chat follow them. In the tests with a ClientInRoom, one side acts,
 * either the client through FriendsManager or its windows, or a RemotePlayer or lobby peer by
 * sending a message. Headless.Until then repeats a condition until the client's state shows the
 * effect. Answers arrive some time after a request, so a step that builds on one has to wait for
 * it first. The managers are singletons whose lists carry over from step to step, so the order of
 * the steps within a test matters.
 */
using System.Text.Json;
using Engine;
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Counts need care here: FriendsList also holds the NPC Odo, while FriendsNum leaves him out. With
/// Bob as the only friend, the list has two entries and FriendsNum is 1.
/// </summary>
public sealed class FriendsTests
{
    /// <summary>
    /// One long story, in which the later steps need the friendship made at the start. Ann is the
    /// client's own character, and Bob acts only through the messages that the test sends for him.
    /// </summary>
    [Fact]
    public void Friend_CanBeAddedInvitedAndBlocked() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var friends = FriendsManager.GetInstance();
        var realm = client.Realm;
        ulong ann = client.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        using var other = RemotePlayer.EnterLobby(realm, bob);
        other.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{ann}" });
        // The list pattern matches exactly one request, and only once both its name and its status
        // are filled in. The next step can therefore take element 0.
        Headless.Until(() => friends.ApplyFriendsList is [{ Name: "Bob", Status: FriendPlace.Valley }]);

        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        // Two things have to happen: the friend appears, and the request is gone. The pattern also
        // pins the order, Odo first and Bob second, which is why the rest of this test finds Bob
        // at FriendsList[1].
        Headless.Until(() => friends.FriendsList is [{ BNpc: true, Name: "Odo" }, { Name: "Bob", AvatarInfo.ModId: 2 }]
            && friends.ApplyFriendsList.Count == 0);
        Assert.True(FriendsManager.IsOnline(friends.FriendsList[1].Status));

        // Friends are contacts, too.
        Assert.Contains(friends.RecentContactsList, contact => contact.RoleID == friends.FriendsList[1].RoleID);
        Assert.Equal("Bob", ChatManager.GetInstance().GetFriendsChannel(friends.FriendsList[1].RoleID)!.FromUserName);

        // Whether a friend can be invited depends on their room and team.
        var friend = friends.FriendsList[1];
        Headless.Until(() => friends.InviteLists is [{ Name: "Bob", RoomInfo.masterid: 0 }] && FriendsManager.IsCanInvited(friend));

        // Friends who have just declined can't be invited for some seconds.
        friend.BeRefusedTime = 1;
        // The time of 1 set above is still running, so the answer is no. The wait of 2 is longer
        // than that, and afterwards the same call says yes without any message from Bob.
        Assert.False(FriendsManager.IsCanInvited(friend));
        Headless.Wait(2);
        Assert.True(FriendsManager.IsCanInvited(friend));

        // Players can look up others by their id. There is nobody with the id 7.
        FriendInfo? found = null;
        // This handler stays registered for the rest of the test. The invitation steps further
        // down use it again to notice that a lookup was answered.
        GameEvents.LevelMsg_OnSearchPersonInfo.Add(person => found = person);
        friends.SendIDSelectFriend(friend.RoleID, SelectFriendMessage.SearchPersonInfo);
        Headless.Until(() => found is { Name: "Bob", TeamId: "0" });
        friends.SendIDSelectFriend("7", SelectFriendMessage.SearchPersonInfo);
        // An unknown id is answered as well, with the id that was asked for and an empty name.
        // That makes a lookup of 7 usable as a marker later on.
        Headless.Until(() => found is { Name: "", RoleID: "7" });

        // Bob is on the map while both players are in the same room. His details remain known.
        bob.Parts["belongings"] = JsonSerializer.Deserialize<JsonElement>("""{ "worn": [{ "kind": "axe", "place": 1 }] }""");
        // Bob enters the room on a second connection, while his lobby connection stays open.
        // Leaving the block ends only the one in the room, so his icon goes but he remains a
        // friend who is online.
        using (RemotePlayer.Enter(realm, bob))
        {
            // The icon alone isn't enough to wait for: MaxHealth above 0 shows that Bob's details
            // have arrived too, and the next line reads them.
            Headless.PassTimeUntil(() => IsOnMap(bob) && friend.MaxHealth > 0);
            // The axe worn at place 1 comes out as the part "Weapon". Single also fails if
            // anything else is listed as equipped.
            Assert.Equal((100, 100, new EquipWeapon("Weapon", "axe")), (friend.Health, friend.MaxHunger, friend.EquipWeapon.Single()));
        }
        Headless.PassTimeUntil(() => !IsOnMap(bob));

        // Bob declines, then accepts, and then accepts no invitations for a while.
        Invite(new Client_InviteAck(), FriendInviteState.INFUSED);
        // The request goes out although Bob has only just declined: Invite expects WAITING at
        // once, whatever IsCanInvited would say at this moment.
        Invite(new Client_InviteAck { Accept = true }, FriendInviteState.ENTERING);
        // The last lookup left a person in found, so without this reset the wait below would end
        // at once. The lookup of 7 is sent after the one for Bob, and its answer shows that Bob's
        // has been handled, which relies on answers coming in the order of the requests.
        found = null;
        friends.SendIDSelectFriend(friend.RoleID, SelectFriendMessage.UpdateFriendInfo);
        friends.SendIDSelectFriend("7", SelectFriendMessage.SearchPersonInfo);
        Headless.Until(() => found != null); // By now, Bob's latest details have arrived.
        // Fresh details must not touch the state of the invitation, so it's still ENTERING after
        // the update.
        Assert.Equal(FriendInviteState.ENTERING, friends.FriendsList[1].InviteState);

        // Bob enters another room of the same type.
        realm.Database.Run(() => realm.Friends.SendLocation(bob));
        // The news of Bob's location ends ENTERING. The friend then counts as INVITED, with a time
        // that has yet to run out.
        Headless.Until(() => friends.FriendsList[1] is { InviteState: FriendInviteState.INVITED, InviteTime: > 0 });
        Invite(new Client_InviteAck { Block = true }, FriendInviteState.BLOCKED);
        // Sent directly and not through Invite, because Bob gives no reply this time. The client
        // has to end up with BLOCKED and more than 15 left on the clock without him.
        friends.SendInviteFriendReq($"{bob.Card.RoleId}");
        Headless.Until(() => friends.FriendsList[1] is { InviteState: FriendInviteState.BLOCKED, InviteTime: > 15 });
        // InviteTime is read once, before the wait begins. One more than the remaining time makes
        // sure that the block has run out, and the state falls back to INVITED.
        Headless.Wait(friends.FriendsList[1].InviteTime + 1);
        Assert.Equal(FriendInviteState.INVITED, friends.FriendsList[1].InviteState);

        // Players can have more friends from level 20 on.
        Assert.Equal((45, 60, 30), (friends.MaxFriendsNum, friends.MaxBlackListNum, friends.MaxApplyFriendsListNum));
        // Only the level in the character's record is changed. The client has to learn of it while
        // time passes, and then raises its limit from 45 to 50.
        client.Role.Card.Level = 20;
        Headless.PassTimeUntil(() => friends.MaxFriendsNum == 50);

        // All lists show that Bob is offline.
        Headless.Until(() => friends.RecentContactsList is [{ BNpc: true }, { Name: "Bob", Status: FriendPlace.Valley }]);
        // The wait above has made sure that the contacts showed Bob in the Valley, so Offline
        // below is a real change and not a value left from before.
        other.Send(ClientMessageID.ClientLogoutFriendReq, new Client_LogoutFriendReq());
        Headless.Until(() => !FriendsManager.IsOnline(friends.FriendsList[1].Status));
        // Checked without another wait: once FriendsList shows Bob offline, the contacts must show
        // it at the same moment.
        Assert.Equal(FriendPlace.Offline, friends.RecentContactsList[1].Status);

        // Blocking needs a confirmation.
        LuaInstance.luaEnv.Run($$"""
            local window = uiMgr:OpenWindow('FriendsWnd', false)
            for _, action in ipairs(require 'PlayerMenu'.Actions(window, { id = '{{bob.Card.RoleId}}', name = 'Bob' })) do
              if action.title == require 'Text' 'friends.block' then action.act() end
            end
            """);
        var question = ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!;
        Assert.Equal("Block Bob?", question.GetChild("question")!.Text);
        // Choosing the action has only opened the question. Bob is still a friend until "yes" is
        // clicked.
        Assert.Equal(1, friends.FriendsNum);
        ((GButton)question.GetChild("yes")!).FireClick();
        Headless.Until(() => friends.FriendsNum == 0 && friends.IsBlocked($"{bob.Card.RoleId}"));

        // Plays one invitation from request to outcome. Bob replies only after the service has
        // confirmed the request to Ann, so his reply can't overtake the invitation that it belongs
        // to.
        void Invite(Client_InviteAck reply, FriendInviteState outcome)
        {
            bool isInvited = false;
            // The flag belongs to this one call of Invite, so a receiver left from an earlier call
            // sets only its own flag and can't end this wait too early.
            GNetManager.Instance.AddNetMsgReceiver(typeof(Server_InviteFriendRsp), _ => isInvited = true);
            friends.SendInviteFriendReq($"{bob.Card.RoleId}");
            // Checked before any answer can be awaited: the client itself sets WAITING as soon as
            // it sends the request.
            Assert.Equal(FriendInviteState.WAITING, friends.FriendsList[1].InviteState);
            Headless.Until(() => isInvited);
            // The reply names the player who sent the invitation, which is Ann, and not Bob who
            // answers it.
            reply.Inviteduid = $"{ann}";
            other.Send(ClientMessageID.ClientInviteAck, reply);
            Headless.Until(() => friends.FriendsList[1].InviteState == outcome);
        }

        static bool IsOnMap(RoleRecord friend) =>
            GameApp.Instance.LevelManager!.WorldMap!.MiniMap!.GetMapIconById((int)friend.Card.RoleId) != null;
    });

    /// <summary>
    /// The window is opened once and stays open, so whatever follows has to reach rows that are
    /// already on the screen.
    /// </summary>
    [Fact]
    public void OpenFriendsWindow_ShowsLaterChanges() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var friends = FriendsManager.GetInstance();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        var messages = new ReceivedMessages();
        using var other = RemotePlayer.EnterLobby(client.Realm, bob, messages);
        // The request has to be there before the window opens, because the first row's "accept"
        // button is clicked right afterwards.
        RequestFriendship();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var list = (GList)((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!.GetChild("list")!;
        ((GButton)((GComponent)list.GetChildAt(0)).GetChild("accept")!).FireClick();
        Headless.Until(() => friends.FriendsNum == 1 && friends.ApplyFriendsList.Count == 0);
        Headless.StepUntil(() => list.SelectedIndex == 0 // Bob stays above Odo.
            && ((GComponent)list.GetChildAt(0)).GetController("state")!.SelectedPage == "there");

        // Bob founds a guild and leaves it.
        foreach (var (change, guildName) in new[] { (GuildCode.CodeGuildCreate, "Bakers"), (GuildCode.CodeGuildExit, "") })
        {
            // Both rounds wait for the same kind of message. Without clearing, the second round
            // could take the answer to the founding for the answer to the leaving.
            messages.Clear(ServerMessageID.ServerGuildRsp);
            // Leaving sends the name "Bakers" as well, but the friend's GuildName is expected to
            // be empty afterwards.
            other.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = change, Guildname = "Bakers" });
            Assert.Equal(GuildErrorCode.ErrGuildOk, messages.Await(ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode);
            for (int second = 0; second < 7; second++) // the open window refreshes regularly
            {
                Headless.Step(1);
                Headless.FrameWithServer(0);
            }
            Headless.Until(() => friends.GetFriendWithRoleID($"{bob.Card.RoleId}")?.GuildName == guildName);
        }

        // The open window also changes its language at once.
        var texts = LanguageManager.Instance;
        texts.CurLanguage = texts.CurLanguage == GameLanguage.german ? GameLanguage.english : GameLanguage.german;
        // Lua counts from 1, so this is the second row, Odo, below Bob. The text is compared
        // without a wait, and as the language was switched to the other of the two, a note left in
        // the old one would differ.
        Assert.Equal(texts.GetText("friends.npc"), LuaInstance.luaEnv.Run("return uiMgr.open.FriendsWnd.friends.friends[2].note")[0]);

        // Blocking Bob also removes his request.
        friends.SendDeleteFriend(friends.GetFriendWithRoleID($"{bob.Card.RoleId}")!);
        Headless.Until(() => friends.FriendsNum == 0);
        // Bob is no longer a friend by now, so he can ask again. This gives the blocking below a
        // pending request to remove.
        RequestFriendship();
        // The action and the click on "yes" run in one script, so the question window has to be
        // open as soon as act returns.
        LuaInstance.luaEnv.Run($$"""
            for _, action in ipairs(require 'PlayerMenu'.Actions(uiMgr.open.FriendsWnd, { id = '{{bob.Card.RoleId}}', name = 'Bob' })) do
              if action.title == require 'Text' 'friends.block' then action.act() end
            end
            uiMgr.open.QuestionWnd:Child 'yes':FireClick()
            """);
        Headless.Until(() => friends.IsBlocked($"{bob.Card.RoleId}") && friends.ApplyFriendsList.Count == 0);

        void RequestFriendship()
        {
            other.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{client.Role.Card.RoleId}" });
            Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        }
    });

    [Fact]
    public void NearbyPlayers_AreListedWithTheirOwnLookAndCanBeAdded() => FreshClient.Run(static () =>
    {
        const int Braid = 12;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!;
        window.GetController("people")!.SelectedPage = "near";
        var list = (GList)window.GetChild("list")!;
        var bob = client.Realm.Players.Create(
            "bob", new Role_Base_Info { Name = "Bob", ModId = 2, Avatarstate = { new AvatarState { State = true, SkinId = Braid } } })!;
        using (RemotePlayer.Enter(client.Realm, bob))
        {
            // The order of the conditions matters: Face asks for row 0, so it may run only once
            // the list has a row. The skin that Bob was created with must show up as the build
            // "player_braid", which proves that the row doesn't draw a default figure.
            Await(() => list.ChildCount == 1 && Face() is JAnimRender face && face.OverrideBuild.Contains("player_braid"));

            // "Add" sends a friend request to the selected player.
            string asked = "";
            // The receiver is registered before the click, so the response can't be missed. It
            // keeps the id that was asked, which shows that the request went to the selected
            // player.
            GNetManager.Instance.AddNetMsgReceiver(
                typeof(Server_SendApplicationRsp), e => asked = ((Server_SendApplicationRsp)e.Data!).Queryuid);
            ((GButton)list.GetChildAt(0)).FireClick();
            ((GButton)window.GetChild("add")!).FireClick();
            Await(() => asked == $"{bob.Card.RoleId}");
        }
        // Bob has left the room at the end of the block, and the open window must drop his row
        // without being reopened.
        Await(() => list.ChildCount == 0);

        static object? Face() => LuaInstance.luaEnv.Run(
            "return uiMgr.open.FriendsWnd:Child('list'):GetChildAt(0):GetChild('face.figure').Wrapper.Shown:Get(CS.JAnimRender)")[0];

        // The open window refreshes regularly.
        static void Await(Func<bool> condition) => Headless.Until(() =>
        {
            // The condition itself moves time on: each check steps the client by half a second and
            // lets the server run a frame of no length. Merely repeating the check wouldn't give
            // the window a reason to refresh.
            Headless.Step(0.5);
            Headless.FrameWithServer(seconds: 0);
            return condition();
        });
    });

    [Fact]
    public void DeletedCharacter_DisappearsFromFriendLists() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var friends = FriendsManager.GetInstance();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        using var other = RemotePlayer.EnterLobby(client.Realm, bob);
        other.BecomeFriends();
        // Bob deletes his own character. Ann's client asks for nothing, and yet has to lose the
        // friend.
        other.Send(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = bob.Card.RoleId });
        Headless.Until(() => friends.FriendsNum == 0);
    });

    [Fact]
    public void ShortDisconnect_IsHiddenFromFriends() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        List<NotifyType> received = [];
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_FriendNotify), e => received.Add(((Server_FriendNotify)e.Data!).Type));
        using (var connection = RemotePlayer.EnterLobby(client.Realm, bob))
            connection.BecomeFriends();
        // One peer left means that only Ann is connected, so the service has noticed that Bob's
        // first connection ended. Clearing the list after that drops the messages from the
        // befriending.
        Headless.Until(() => client.Realm.Lobby.Peers.Count == 1);
        received.Clear();
        using (RemotePlayer.EnterLobby(client.Realm, bob))
            Headless.Until(() => received.Count > 0);
        // Bob's second connection has ended by now, and this time nobody comes back, so a second
        // message is due. Had the first disconnect been reported late, an additional Offline would
        // stand in the list.
        Headless.PassTimeUntil(() => received.Count > 1);
        Assert.Equal([FriendPlace.Valley, FriendPlace.Offline], received); // Only the second disconnect lasted long enough to be reported.
    });

    [Fact]
    public void RecentContacts_SurviveANewLogin() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var friends = FriendsManager.GetInstance();
        var chat = ChatManager.GetInstance();
        var bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!;
        string id = $"{bob.Card.RoleId}";
        friends.AddRecentContacts(id);
        // The contact was added by id alone. Its name has to come from the service, and must reach
        // both the list of contacts and the chat channel.
        Headless.Until(() => friends.RecentContactsList is [.., { Name: "Bob" }] && chat.GetFriendsChannel(id)!.FromUserName == "Bob");

        // Another character's contacts don't overwrite them, whether the service accepts that login or not.
        foreach (bool isAccepted in new[] { false, true })
        {
            // Switches to another character, which must start without Bob. In the first round no
            // acceptance is sent for this login; in the second the peer sends a successful one by
            // hand.
            friends.Login(1);
            if (isAccepted)
            {
                client.Realm.Lobby.Peers.Single().Send(
                    ServerMessageID.ServerLoginFriendRsp, new Server_LoginFriendRsp { Res = ClientRspStatus.Success });
                Headless.Until(() => friends.FriendsList.Count == 1);
            }
            friends.AddRecentContacts("2");
            Assert.DoesNotContain(friends.RecentContactsList, person => person.RoleID == id);
            friends.Login((long)client.Role.Card.RoleId);
            // The pattern allows only Odo and Bob, so the contact "2" that was added for the other
            // character must not turn up here.
            Headless.Until(() => friends.RecentContactsList is [{ BNpc: true }, { Name: "Bob" }]);
        }

        // The list of former teammates is full after 30. Then the earliest are dropped, but not Bob, who is in each team.
        for (int other = 1; other <= 30; other++)
        {
            // Bob joins after each of the others and so moves back to the front. That makes 31
            // people for 30 places: Bob, then 30 down to 2. Index 0 is Bob, index 1 is "30", index
            // 29 is "2", and "1" has been dropped.
            friends.AddRecentTeam(other);
            friends.AddRecentTeam((long)bob.Card.RoleId);
        }
        // The last two teammates and the first.
        Assert.Equal([id, "30", "2"], friends.RecentTeamList.Select(person => person.RoleID).Where((_, index) => index is < 2 or 29));

        // Contacts whose character was deleted have no name, and aren't shown.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var window = ((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!;
        window.GetController("people")!.SelectedPage = "near";
        // The teammates 2 to 30 were added as bare numbers, without a character behind them, so
        // Bob is the only one with a name to show.
        Headless.StepUntil(() => Titles("list") is ["Bob"]);
        Assert.DoesNotContain("", Titles("channels"));

        // Blocking removes the conversation only if it was one with a friend.
        friends.SendAddBlock(id);
        Headless.Until(() => friends.IsBlocked(id));
        // Bob was a contact here but never a friend, so both his entry and his channel outlive the
        // blocking.
        Assert.Contains(friends.RecentContactsList, person => person.RoleID == id);
        Assert.NotNull(chat.GetFriendsChannel(id));

        // The number of blocked players is limited, and the player is told so.
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        // Starts at 1 because Bob is blocked already. With a limit of 60, Bob and 59 others fill
        // the list, and the player after the loop is the one too many.
        for (int other = 1; other < friends.MaxBlackListNum; other++)
            friends.SendAddBlock($"{client.Realm.Players.Create($"{other}", new Role_Base_Info { Name = $"Other {other}" })!.Card.RoleId}");
        friends.SendAddBlock($"{client.Realm.Players.Create("one more", new Role_Base_Info { Name = "One more" })!.Card.RoleId}");
        Headless.Until(() => toasts.Contains(LoginDriver.Text("friends.noMore")));
        Assert.Equal(friends.MaxBlackListNum, friends.BlackList.Count);

        // Reads the rows anew on each call, so it can be used in a condition that is repeated
        // while the window fills.
        string[] Titles(string name)
        {
            var list = (GList)window.GetChild(name)!;
            return [.. Enumerable.Range(0, list.ChildCount).Select(row => ((GComponent)list.GetChildAt(row)).GetChild("title")!.Text)];
        }
    });

    [Fact]
    public void FriendRequestDuringADisconnect_IsAnnouncedAfterwards() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var friends = FriendsManager.GetInstance();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var button = (GComponent)((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("friends")!;
        Headless.Until(() => MailManager.Instance.GetMails().Count == 1); // The client has logged in to the lobby.
        friends.LogoutReconnect();
        // Bob may send his request only after the service has noticed the logout. Otherwise it
        // could still reach Ann directly, and nothing would be left to announce later.
        Headless.Until(() => !client.Realm.Lobby.Online.Any());
        using var other = RemotePlayer.EnterLobby(client.Realm, client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!);
        other.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{client.Role.Card.RoleId}" });
        // That nothing arrives can't be waited for as a condition, so the test gives a message a
        // second's time before it checks that the mark is still hidden.
        Headless.Wait(1);
        Assert.False(button.GetChild("news")!.Visible);
        friends.LoginReconnect();
        Headless.Until(() => button.GetChild("news")!.Visible);

        // Without the second call, the player is online again from the next room on.
        friends.LogoutReconnect();
        // Stands in for entering the next room. A login of a character who is already logged in
        // does nothing, so this works only because the call above has ended the earlier login.
        friends.Login((long)client.Role.Card.RoleId);
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
    });

    [Fact]
    public void NewFriend_MarksTheButtonUntilTheWindowWasOpen() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd', false)");
        var mark = ((GComponent)((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.GetChild("friends")!).GetChild("news")!;
        // The message is made up by the service's side, and no player 7 needs to exist. The mark
        // depends on the notification alone.
        client.Realm.Lobby.Peers.Single().Send(
            ServerMessageID.ServerFriendNotify, new Server_FriendNotify { Type = NotifyType.FriendAdd, ActionUID = "7" });
        Headless.Until(() => mark.Visible);
        FunctionStateTipManager.Instance.Init(); // as when the player enters the next room
        // Showing the main window again brings its marks up to date. The mark for the new friend
        // must survive both this and the Init before it.
        LuaInstance.luaEnv.Run("uiMgr.open.MainWnd:Shown()");
        Assert.True(mark.Visible);
        // Opening the friends window is what counts as having seen the news. It's closed again at
        // once, and the mark is checked after the fade.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false) uiMgr.open.FriendsWnd:Close()");
        Headless.Step(0.5); // the window has faded out
        Assert.False(mark.Visible);
    });

    [Fact]
    public void FriendsInOtherRealms_CanChatAndBeLiked() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var friends = FriendsManager.GetInstance();
        var realm = client.Realm.OtherRealms[0];
        var zoe = realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoë" })!;
        string id = $"{zoe.Card.RoleId}";
        using var other = RemotePlayer.EnterLobby(realm, zoe);
        string ann = $"{client.Role.Card.RoleId}";
        ClientRspStatus? result = null;
        GameEvents.LevelMsg_OnSendApplicationRsp.Add(response => result = response.Res);

        // Names are unique in all realms.
        Assert.Null(client.Realm.Players.Create("eve", new Role_Base_Info { Name = "ZOË" }));
        // Registered before the search, because it continues the chain: the name leads to a
        // person, the person's id to a request, and the response to that request fills result.
        GameEvents.LevelMsg_OnSearchFriend.Add(found => friends.SendApplication(found!.RoleID));
        friends.SendNameSelectFriend("zoe\u0308"); // "zoë", with the dots as a separate character
        Headless.Until(() => result != null);
        Assert.Equal(ClientRspStatus.Success, result);
        other.Send(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = ann });
        // Friends from another realm are kept in GlobalFriendsList. AreaId 1 is the realm that Zoë
        // was created in.
        Headless.Until(() => friends.GlobalFriendsList is [{ Name: "Zoë", AreaId: 1 } friend] && FriendsManager.IsOnline(friend.Status));

        // Null means that no answer has come yet, which sets it apart from an answer of zero
        // thumbs.
        ulong? thumbs = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_GetThumbsRsp), e => thumbs = ((Server_GetThumbsRsp)e.Data!).Thumbs);
        friends.SendThumbsUpReq((long)zoe.Card.RoleId);
        Headless.Until(() => thumbs == 1);

        // Zoë gets the message in the other realm, and can reply from there.
        var chat = ChatManager.GetInstance();
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect);
        // SendMessage takes no recipient, so the target has to be set first.
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel(id, "Zoë"));
        chat.SendMessage("Hello!");
        Headless.Until(() => chat.GetFriendsChatMsgs(id) is [_, { Content: "Hello!" }]);
        // Zoë has no game client here, so a second chat client speaks for her. It logs in only
        // after "Hello!" was sent, so the service has to keep the message until then. The delegate
        // is attached before the login, or the message could arrive unseen.
        var zoesChat = new ChatClientManager();
        var received = new List<string>();
        zoesChat.Messages.msgInfoListDelegate += list => received.AddRange(list.DataList.Select(line => line.FromUid + line.Content));
        zoesChat.AsyncLogin(realm.Chat.Url + "/proxy", new chat.client.LoginReq
        {
            Uid = ChatServer.UserOf(zoe.Card.RoleId), Token = realm.ChatTokenFor(zoe.Card.RoleId),
        });
        Headless.Until(() => received.Count > 0);
        Assert.Equal([ChatServer.UserOf(client.Role.Card.RoleId) + "Hello!"], received);
        zoesChat.Messages.SendText("#" + ann, "Hello yourself!");
        Headless.Until(() => chat.GetFriendsChatMsgs(id) is [.., { Content: "Hello yourself!", FromUserName: "Zoë" }]);
        zoesChat.Logout();

        // After the next login, Zoë is listed again, even if the player logs in twice in a row.
        for (int logins = 0; logins < 2; logins++)
        {
            friends.Login(1); // Another character, because a second login of the same one does nothing.
            friends.Login((long)client.Role.Card.RoleId);
        }
        // The pattern matches a single entry, so the two logins in a row must neither lose Zoë nor
        // list her twice. The same goes for Odo in the next check.
        Headless.Until(() => friends.GlobalFriendsList is [{ Name: "Zoë" }]);
        Assert.Single(friends.FriendsList, friend => friend.BNpc);
        friends.SendDeleteFriend(friends.GlobalFriendsList[0]);
        Headless.Until(() => friends.GlobalFriendsList.Count == 0);
        // Deleting a friend also removes the conversation, unlike blocking someone who was only a
        // contact.
        Assert.Null(chat.GetFriendsChannel(id));
    });

    [Fact]
    public void FriendBeyondTheContactLimit_HasAChat() => FreshClient.Run(static () =>
    {
        // Has to agree with the limit that the client applies to its contacts. The loop adds 31
        // friends, one more than fit.
        const int MaxContacts = 30;
        Headless.Start(new GameApp());
        var friends = FriendsManager.GetInstance();
        for (int friend = 1; friend <= MaxContacts + 1; friend++)
            friends.AddFriendsList(new FriendInfo { RoleID = $"{friend}" });
        Assert.Equal(MaxContacts, friends.RecentContactsList.Count);
        // Friend 31 finds no place among the 30 contacts, but must still have a channel to chat
        // in.
        Assert.NotNull(ChatManager.GetInstance().GetFriendsChannel($"{MaxContacts + 1}"));
    });

    [Fact]
    public void LatestChatPartner_ComesFirst() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var friends = FriendsManager.GetInstance();
        AddFriends();
        // The latest partner moves to the front, so 2, 4 and 3 lead to the contacts 3, 4, 2, 1.
        // The friends follow the same order without 4: 3, 2, 1.
        foreach (string partner in new[] { "2", "4", "3" }) // 4 isn't a friend.
            friends.AddRecentContacts(partner);
        // Only the friends are cleared, while the contacts stay. They are what the order can be
        // restored from when the friends are added again as 1, 2, 3.
        friends.FriendsList.Clear();
        AddFriends(); // The service sends them again after a lost connection.
        friends.UpdateFriendsInfo(friends.FriendsList[0]);
        Assert.Equal(["3", "2", "1"], friends.FriendsList.Select(static friend => friend.RoleID));
        Assert.Equal(["3", "4", "2", "1"], friends.RecentContactsList.Select(static contact => contact.RoleID));

        void AddFriends()
        {
            for (int friend = 1; friend <= 3; friend++)
                friends.AddFriendsList(new FriendInfo { RoleID = $"{friend}" });
        }
    });

    [Fact]
    public void RequestAcceptedWithAFullList_IsKept() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        foreach (var result in new[] { ClientRspStatus.FriendsFullSelf, ClientRspStatus.AlreadyFriend })
        {
            // The responses are made up, and each carries the name of its result as the id. A
            // deletion therefore tells which of the two responses caused it.
            client.Realm.Lobby.Peers.Single().Send(
                ServerMessageID.ServerAgreeApplicationRsp, new Server_AgreeApplicationRsp { Res = result, Queryuid = $"{result}" });
        }
        // Both results are announced to the player, but only AlreadyFriend may lead to a deletion.
        // FriendsFullSelf is sent first, and two toasts show that both responses were handled.
        Headless.Until(() => toasts.Count == 2 && Deleted().Length > 0);
        Assert.Equal([$"{ClientRspStatus.AlreadyFriend}"], Deleted());

        string[] Deleted() =>
        [
            .. client.SentMessages.Requests(ClientMessageID.ClientDeleteApplicationReq, Client_DeleteApplicationReq.Parser)
                .Select(request => request.Queryuid),
        ];
    });

    /// <summary>
    /// Works on a FriendInfo alone, with neither a running client nor a service.
    /// </summary>
    [Fact]
    public void FriendDetails_AreParsed()
    {
        const int RealmShift = 28; // The upper bits of an id name the realm.
        // 7 shifted by 28 bits is 1879048192, and AreaId has to get the 7 back from it.
        var friend = new FriendInfo { RoleID = $"{7L << RealmShift}" };
        Assert.Equal((7u, 0, false), (friend.AreaId, friend.IsTeam, FriendsManager.IsFriendInPersonWorld(friend)));
        // The null entries in avatar_color and role_id_list are there on purpose: they must not
        // keep the other fields from being read.
        friend.SetInfoData(Read("""
            {"name": "Bob", "new_level": 4, "max_health": 90, "attack_speed": 1.5, "armor": 3, "teamid": "1234", "avatar_color": [null],
             "critter": {"critter_prefab": "frog"}, "equip_weapon": [{"part": "hand", "equip": "axe"}], "perks": [{"perkid": 2, "state": true}],
             "RoomInfo": {"masterid": 5, "charpter": 1, "role_id_list": [null, {"role_id": 5}]}}
            """));
        friend.SetStatus(FriendPlace.PersonalWorld);
        // IsTeam was 0 before the data came and is 1 now that there is a teamid.
        Assert.Equal(("Bob", 4u, 90, 1.5f, 3u, "1234", 1),
            (friend.Name, friend.Level, friend.MaxHealth, friend.AttackSpeed, friend.Armor, friend.TeamId, friend.IsTeam));
        Assert.Equal(("frog", "axe", 2), (friend.Critter!.critter_prefab, friend.EquipWeapon[0].equip, friend.Perks[0].perkid));
        Assert.True(FriendsManager.IsFriendInPersonWorld(friend));
        // Text that isn't JSON must neither throw nor wipe what is known, so the name from the
        // earlier data remains.
        friend.SetInfoData(Read("no JSON"));
        Assert.Equal("Bob", friend.Name);

        static FriendInfoData? Read(string text) => FriendsManager.GetFriendInfoData(Google.Protobuf.ByteString.CopyFromUtf8(text));
    }

    [Fact]
    public void VisitToAPrivateHome_IsVisibleToFriendsOnly() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("friends/7001", """{ "friends": [7002] }"""));
        // Player 7001 is put into the home of 7002. The same question about 7001 is then asked by
        // 7002, who is listed as a friend, and by Zoe, who isn't.
        world.Realm.Players.Find(7001)!.Room = Realm.HomeOf(7002);
        var friend = world.Realm.Players.Find(7002)!;
        var stranger = world.Realm.Players.Create("zoe", new Role_Base_Info { Name = "Zoe" })!;
        string?[] rooms = [.. new[] { friend, stranger }.Select(reader =>
        {
            var messages = new ReceivedMessages();
            using var connection = RemotePlayer.EnterLobby(world.Realm, reader, messages);
            connection.Send(ClientMessageID.ClientQueryRoleInfoByUidreq, new Client_QueryRoleInfoByUIDReq { Uid = "7001" });
            var response = messages.Await(ServerMessageID.ServerQueryRoleInfoByUidrsp, Server_QueryRoleInfoByUIDRsp.Parser);
            // The stranger gets an answer too, with details that can be parsed, but without the
            // name of a room. That is the null in the expected result.
            return FriendsManager.GetFriendInfoData(response.RoleInfo)!.RoomInfo?.name;
        })];
        Assert.Equal([Realm.HomeOf(7002), null], rooms);
    });

    [Fact]
    public void HigherLevel_AllowsMoreFriends() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var friends = FriendsManager.GetInstance();
        // The id 7 has to match the ObjId of the event below, which reports the level of this
        // player.
        friends.Init(7);

        // Each step is a level, and the number of friends from that level on.
        (string Steps, int Level, int Max)[] cases =
        [
            ("", 20, 45), ("1,45;20,50;40,60", 0, 45), ("1,45;20,50;40,60", 19, 45), ("1,45;20,50;40,60", 20, 50),
            ("1,45;20,50;40,60", 45, 60), ("10,47;abc;20", 45, 47),
        ];
        foreach (var (steps, level, max) in cases)
        {
            // The steps are replaced in the loaded table, so they must be read again before the
            // level is reported. The highest step not above the level counts: with
            // "1,45;20,50;40,60", level 19 gives 45, level 20 gives 50 and level 45 gives 60. An
            // empty text or a level below the first step gives 45. In "10,47;abc;20" the
            // incomplete parts are skipped, which leaves 47.
            DBManager.Getinstance().GetResfriend(1)!.Value = steps;
            friends.ReadFriendsExcelData();
            var data = new PropData { ObjId = 7, [ValueType.PropLevel] = level };
            GameApp.Instance.DispatchOnePropChangeEvent(7, ValueType.PropLevel, data);
            Assert.Equal(max, friends.MaxFriendsNum);
        }
    });
}
