/*
 * Plays out visits to homes against a running realm and checks who may enter, what guests may do
 * there and where their belongings end up. The first test runs the whole client as Ann, with Bob
 * as two remote connections; the others work on a TestRealm, with PlayerAtHome connections where
 * they need players and an owner's role as third argument when the player is a guest. Answers
 * arrive later than requests, so the steps wait with Headless.Until, Request or Await before they
 * go on. To show that a message was not sent, a test first waits for another one that would arrive
 * after it. Received messages pile up per connection until Clear removes them.
 */
using System.Text.Json;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class VisitTests
{
    /// <summary>Who can visit a home.</summary>
    const int Friends = 0;
    /// <summary>
    /// The client sends this as VisitAttr, and the owner gets it back as text: ActivityConfig "1"
    /// under ActivityType 2.
    /// </summary>
    const int Nobody = 1;

    /// <summary>
    /// These two are the Status of Server_Visitor_Join_Leave_Home. Tests compare whole sequences of
    /// them, so a surplus announcement fails as surely as a missing one.
    /// </summary>
    const int GuestLeft = 0;
    const int GuestJoined = 1;

    /// <summary>The id of a text.</summary>
    const int BagIsFull = 85017;
    /// <summary>
    /// Both ids are compared with the ToastId of Server_Toast_Ntf: this one is expected when a
    /// reward falls to the ground, the one above when picking it up fails.
    /// </summary>
    const int RestIsOnTheGround = 85026;

    // The characters in StartRealmWithFriends.
    const int BobId = 7001;
    /// <summary>
    /// StartWithFriends builds record names from these ids, such as roles/7001 and
    /// rooms/home%207002. Gloombell_HasAQuest also looks up 7001, but in the realm made from
    /// TestRealm.Ann, so the number has to exist there as well.
    /// </summary>
    const int AnnId = 7002;

    /// <summary>
    /// Bob has two connections here: "other" stays in the lobby and handles friends and
    /// invitations, "host" is at his home and changes its settings. Ann is the real client, so her
    /// side is checked through windows, toasts and the current room. The steps build on each other:
    /// each one starts from the room, friendship and visitor setting that the step before has left.
    /// </summary>
    [Fact]
    public void OnlyFriends_CanVisitAHome() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var realm = client.Realm;
        ulong ann = client.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        int home = (int)bob.Card.RoleId;
        // Adds up the error codes rather than counting answers. A first refusal with code 1 gives
        // 1 and a second gives 2, while an answer with code 0 would leave the sum as it is.
        int rejections = 0;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Join_Friend_Home_Rsp),
            e => rejections += ((Server_Join_Friend_Home_Rsp)e.Data!).ErrCode);
        // Ann and Bob aren't friends yet, so this must be refused. It has to come before
        // BecomeFriends.
        Send(new Client_Join_Friend_Home { Roomid = home });
        Headless.Until(() => rejections == 1);

        using var other = RemotePlayer.EnterLobby(realm, bob);
        other.BecomeFriends();

        // When Bob accepts Ann's invitation, she can go home, too.
        const string openMainWindow = "uiMgr:OpenWindow('MainWnd')";
        LuaInstance.luaEnv.Run(openMainWindow);
        FriendsManager.GetInstance().SendInviteFriendReq($"{bob.Card.RoleId}");
        // The invitation must exist on the server before Bob acknowledges it; otherwise his answer
        // could arrive before there is anything to accept.
        Headless.Until(() => realm.Invitations.Find(invitation => invitation.Guest == bob.Card.RoleId) != null);
        other.Send(ClientMessageID.ClientInviteAck, new Client_InviteAck { Inviteduid = $"{ann}", Accept = true });
        AcceptInvitation();
        client.AwaitRoom(Realm.HomeOf(ann));

        // Bob is at home and has a crate.
        const uint crate = 35;
        // The logs are put into the record before Bob enters, so that he has them when he builds
        // the crate.
        bob.Parts["belongings"] = JsonDocument.Parse("""{ "bag": [ { "kind": "log", "place": 1, "count": 16 } ] }""").RootElement;
        using var host = new PlayerAtHome(realm, bob);
        host.Build((crate, -100, -100));
        host.Send(ClientMessageID.ClientRenameHomeReq, new Client_Rename_Home_Req { Name = "Oak Hill" });
        Common_Creature? appearance = null;
        // Registered before Ann sets out, because the crate is announced while she arrives. The
        // clone keeps the creature's state as it was announced, whatever happens to the message
        // afterwards.
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Appear), e =>
        {
            var creature = ((Server_Creature_Appear)e.Data!).Creature;
            if (creature.Prefab == "crate")
                appearance = creature.Clone();
        });
        client.Player.Call($"Visit({home})");
        client.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        // Reaching the room isn't enough: the host's name is filled in separately, so it is
        // awaited before the level data is checked.
        Headless.Until(() => HomeVisitorManager.Instance.HostName == "Bob");
        Assert.False(GameApp.Instance.GameData.CurLevelData.IsMyRoom);

        // Guests are offered no action on the crate, and the server rejects their requests.
        Headless.Until(() => appearance != null);
        Assert.Empty(appearance!.Actions);
        // Null means that no answer has come yet, which must be kept apart from 0, the code for
        // success. The request is sent directly, past the empty list of actions, so that the
        // refusal has to come from the server.
        int? errorCode = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Play_Action_Rsp),
            e => errorCode = ((Server_Play_Action_Rsp)e.Data!).Errorcode);
        Send(new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = (int)appearance.UserObjId });
        Headless.Until(() => errorCode != null);
        Assert.NotEqual(0, errorCode);

        // The list stays subscribed for the rest of the test. It must be registered before the
        // main window opens, since that is when the home's name is shown, and it later catches the
        // message about the closed home.
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        LuaInstance.luaEnv.Run(openMainWindow);
        Assert.Contains("“Oak Hill”", toasts);

        // Guests can't build, and learn it before they choose a place.
        LuaInstance.luaEnv.Run("require('Crafting').Make { id = 'campfire', isPlaceable = true }");
        Assert.Equal(LanguageManager.Instance.GetText("craft.guest"), toasts[^1]);
        Assert.Equal([false], LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'PlaceWnd'"));

        // Bob invites her although she is already there, so she doesn't need to answer.
        other.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = $"{ann}" });
        // The predicate accepts any invitation, so null means that none is pending in the whole
        // realm. Together the conditions say that Bob's permission is recorded although Ann has
        // nothing to answer.
        Headless.Until(() => realm.Friends.HasInvited(bob.Card.RoleId, ann) && realm.Invitations.Find(static _ => true) == null);
        Assert.Equal([false], LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'InvitationWnd'"));

        // Bob closes the home. The guest is kicked with a message, and nobody else can visit.
        host.Send(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = Nobody });
        // The clock moves only after the server has marked the home as closed, so that the step of
        // time falls after the change and lets the room send Ann away.
        Headless.Until(() => realm.Find(Realm.HomeOf(bob.Card.RoleId))!.IsClosed);
        Headless.Time.Advance(1);
        client.AwaitRoom(Realm.FirstRoom);
        LuaInstance.luaEnv.Run(openMainWindow);
        Assert.Contains(LanguageManager.Instance.GetText("home.alone", "Bob"), toasts);

        // Bob receives the setting for visitors (2) with its new value, nobody (1).
        Headless.Until(() => host.Last(ServerMessageID.ServerHomeActivity, Server_Home_Activity.Parser)
            is { Activities: [{ ActivityType: 2, ActivityConfig: "1" }] });
        // Sent past the user interface, so that the server itself must refuse. The sum of error
        // codes goes from 1 to 2.
        Send(new Client_Join_Friend_Home { Roomid = home });
        Headless.Until(() => rejections == 2);

        // Players whom Bob invites can still visit.
        other.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = $"{ann}" });
        AcceptInvitation();
        client.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        // Arriving doesn't prove that Ann may stay, because guests who aren't welcome are sent
        // away only as time passes. So the test waits and then checks that she is still in Bob's
        // home.
        Headless.Wait(1);
        Assert.Equal(Realm.HomeOf(bob.Card.RoleId), GameApp.Instance.GameData.CurLevelData.CurRoomID);
        // The home is already closed to visitors. Sending the same setting again still has an
        // effect: it withdraws the invitation, and with it Ann's only right to be there.
        host.Send(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = Nobody });
        Headless.Until(() => !realm.Friends.HasInvited(bob.Card.RoleId, ann));
        Headless.Time.Advance(1);
        client.AwaitRoom(Realm.FirstRoom);

        // Former friends must leave, too. Their invitation stays invalid when they become friends again.
        host.Send(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = Friends });
        // Ann has no invitation any more, so she can return only once the server has really
        // reopened the home.
        Headless.Until(() => !realm.Find(Realm.HomeOf(bob.Card.RoleId))!.IsClosed);
        client.Player.Call($"Visit({home})");
        client.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        other.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = $"{ann}" });
        Headless.Until(() => realm.Friends.HasInvited(bob.Card.RoleId, ann));
        other.Send(ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = $"{ann}" });
        Headless.Until(() => !realm.Friends.AreFriends(ann, bob.Card.RoleId));
        // Checked without waiting: by the time the friendship is gone, the invitation must be gone
        // too. If it were removed later, a renewed friendship could bring it back to life.
        Assert.False(realm.Friends.HasInvited(bob.Card.RoleId, ann));
        Headless.Time.Advance(1);
        client.AwaitRoom(Realm.FirstRoom);

        // Everybody can visit an NPC.
        client.Player.Call("Visit(1, true)");
        client.AwaitRoom(Realm.NpcHomeOf(1));
        Assert.IsType<NpcHomeLevelManager>(GameApp.Instance.LevelManager);
        Headless.Until(static () => GameApp.Instance.UnitManager.GetNearest("villager") != null);

        // Players who quit at an NPC's home continue at the camp.
        client.Player.CallAndAwait("LeaveRoom()", "roles");
        client.Player.CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
        client.AwaitRoom(Realm.FirstRoom);

        // Sends over the client's own game connection and thus as Ann, without going through Lua
        // or a window.
        static void Send<T>(T message) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(message, GGameTcpConnect.Name);

        static void AcceptInvitation()
        {
            // Run returns a list of results, so the pattern wants exactly one value, true. The
            // wait is needed because the click looks the window up among the open ones.
            Headless.Until(static () => LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'InvitationWnd'") is [true]);
            LuaInstance.luaEnv.Run("uiMgr.open.InvitationWnd:Child('yes'):FireClick()");
        }
    });

    /// <summary>The gloombell at each home has a quest and a reward.</summary>
    [Fact]
    public void Gloombell_HasAQuest() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann);
        var role = world.Realm.Players.Find(BobId)!;
        // The gloombell's quest requires another one, and two feathers.
        role.Parts["errands"] = JsonDocument.Parse("""{ "done": [2013] }""").RootElement;
        role.Parts["belongings"] = JsonDocument.Parse("""{ "bag": [ { "kind": "feather", "place": 1, "count": 2 } ] }""").RootElement;
        using var ann = new PlayerAtHome(world.Realm, role);
        // Single throws unless there is exactly one gloombell, so this also checks that the home
        // has no second one. The key is the id that requests use as their target.
        var (gloombell, creature) = ann.Entities.Single(entity => entity.Value.Prefab == "gloombell");
        // The table keeps the quotation marks as part of the text, hence the escaped ones in the
        // expected value.
        Assert.Equal("\"gloombell\"", DBManager.Getinstance().GetResnpcscript(creature.NpcConfigid)!.Prefabs);
        // The move is sent before the interactions, so that she is at this place when they are
        // handled.
        ann.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = -200, Z = 700, IsIdle = true });
        const int Accepted = 0;
        const int Finished = 4;
        // The same request is sent twice and means something different each time: the first
        // accepts the quest (status 0), the second hands it in (status 4). The second goes out
        // only after the first status has arrived. Earlier messages are kept, but they can't
        // satisfy the second wait, as the status differs.
        foreach (int status in new[] { Accepted, Finished })
        {
            ann.Send(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.NpcInteraction, TargetObjId = (int)gloombell });
            Headless.Until(() => ann.All(ServerMessageID.ServerTaskScheduleNtf, Server_TaskSchedule_Ntf.Parser)
                .SelectMany(message => message.Tasks).Any(task => task.TaskId == 2025 && task.Status == status));
        }
    });

    /// <summary>The gloombell (in messages: elf) has gifts for everybody, and guests can steal ripe carrots.</summary>
    [Fact]
    public void Guests_GetGiftsAndStealALittle() => FreshClient.Run(static () =>
    {
        using var world = StartWithFriends();
        var realm = world.Realm;
        const uint carrots = 52;
        const int carrot = 118;
        using var ann = new PlayerAtHome(realm, """{ "bag": [ { "kind": "seeds", "place": 1, "count": 2 } ] }""");
        Assert.Equal(0u, HomeValue(ann));
        // Build returns one code for each wish, so two zeros mean that both plants were placed.
        // They raise the home's value from 0 to 2, and the guest is later shown the same 2.
        Assert.Equal([0, 0], ann.Build((carrots, 100, 100), (carrots, 200, 100)));
        Headless.Until(() => HomeValue(ann) == 2);
        // Lets the plants ripen. Res is 1 for a ripe plant, and both must have reached it before
        // the guest arrives, as he can only steal ripe carrots.
        Headless.Time.Advance(700);
        Headless.Until(() => ann.ListBuildings().All(building => building.Res == 1));

        var guest = realm.Players.Find(BobId)!;
        using var bob = new PlayerAtHome(realm, guest, realm.Players.RolesOf("Ann")[0]);
        var host = bob.Await(ServerMessageID.ServerAlterList, Server_Alter_List.Parser);
        // In order: the owner's name, the home's level 1, its value 2 from the two plants, a
        // gloombell that has gifts, 5 gifts left, and no like from Bob so far.
        Assert.Equal(("Ann", 1, 2, true, 5, false), (host.Hostname, host.Homelv, host.Homeprosper, host.Elf, host.Elftimes, host.Like));
        // Both sides are sorted, as the order of the two lists isn't part of what is tested.
        Assert.Equal(ann.ListBuildings().Select(building => (int)building.Id).Order(), host.List.Order());

        // Guests can steal one carrot from each plant. The owner gets the rest.
        Assert.Equal([(0, 1, carrot), (1, 1, 0), (0, 2, carrot)], new[] { host.List[0], host.List[0], host.List[1] }.Select(plant =>
        {
            // The three requests go out one after the other as the comparison reads the sequence.
            // The first plant yields a carrot (0, 1, 118). Trying it again fails with code 1,
            // gives nothing and leaves the count at 1. The second plant yields another carrot and
            // raises the count to 2.
            var taken = bob.Request(ClientMessageID.ClientStealResource, new Client_Steal_Resource { Objid = plant },
                ServerMessageID.ServerGetRewardInfo, Server_Get_Reward_Info.Parser);
            return (taken.ErrorCode, taken.Times, taken.Reward);
        }));
        var log = ann.Request(ClientMessageID.ClientGetHomeLogReq, new Client_Get_HomeLog_Req(),
            ServerMessageID.ServerGetVisitorList, Server_Get_Visitor_List.Parser);
        Assert.All(log.Visitors, visit => Assert.Equal((guest.HeadFrame, guest.Card.Level), (visit.Avatarbox, visit.Lv)));
        // An entry without exactly one parameter counts as 0. So the log holds one entry that
        // names no item and then the two thefts; the refused attempt has left no trace.
        Assert.Equal([0, carrot, carrot], log.Visitors.Select(visit => visit.Paras is [var item] ? item.Para : 0));

        // Items that guests drop still belong to them.
        bob.Send(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = bob.IdOf("carrot") });
        Headless.Until(() => bob.Entities.Values.Any(creature => creature.Build == "goods"));
        uint sack = bob.Entities.Single(entity => entity.Value.Build == "goods").Key;
        Assert.Equal(0,
            bob.Request(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Pickup, TargetObjId = (int)sack },
            ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode);

        // Each player gets one gift a day.
        uint gloombell = bob.Entities.Single(entity => entity.Value.Prefab == "gloombell").Key;
        // One request serves twice, and the answer tells the cases apart: the first time Bob gets
        // the gift, the second time only the moment from which he can have the next.
        var greeting = new Client_Play_Action_Req { ActionType = Com_Actions.NpcInteraction, TargetObjId = (int)gloombell };
        bob.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = -200, Z = 700, IsIdle = true });
        Assert.Equal((int)guest.Card.RoleId, bob.Request(ClientMessageID.ClientPlayActionReq, greeting,
            ServerMessageID.ServerGetElfRewardRsp, Server_Get_Elf_Reward_Rsp.Parser).Roleid);
        ulong next = bob.Request(ClientMessageID.ClientPlayActionReq, greeting,
            ServerMessageID.ServerHomeSpawnTime, Server_Home_Spawn_Time.Parser).Spawntime;
        var midnight = new TestClock().GetLocalNow().Date.AddDays(1);
        // The next gift is due at local midnight, while the message counts in UTC. Local time is
        // two hours ahead, so midnight is 22:00 UTC on the day before.
        Assert.Equal(midnight.AddHours(-2), DateTimeOffset.FromUnixTimeSeconds((long)next).UtcDateTime);

        // Only the owner can see the list of visitors.
        bob.Send(ClientMessageID.ClientGetHomeLogReq, new Client_Get_HomeLog_Req());
        Assert.Equal(0, bob.Request(ClientMessageID.ClientAddHomeLikeReq, new Client_Add_Home_Like_Req(),
            ServerMessageID.ServerAddHomeLikeRsp, Server_Add_Home_Like_Rsp.Parser).Err);
        // The request for the log gets no answer that could be awaited. The like was requested
        // after it and has been answered, so a list of visitors would have arrived by now.
        Assert.False(bob.Has(ServerMessageID.ServerGetVisitorList));
        // Bob's like makes the value 1, and his gift reduces the gifts left from 5 to 4.
        Headless.Until(() => ann.Last(ServerMessageID.ServerUpdatePopularity, Server_Update_Popularity.Parser)
            is { Value: 1, Elf: true, Elftimes: 4 });

        // Requests from players who aren't welcome any more are ignored.
        bob.Clear(ServerMessageID.ServerAddHomeLikeRsp);
        // Waits for the confirmation, so that the home is certainly closed before Bob sends his
        // second like. The earlier answer was cleared just before, or the final check would find
        // that one.
        ann.Request(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = Nobody },
            ServerMessageID.ServerHomeActivity, Server_Home_Activity.Parser);
        bob.Send(ClientMessageID.ClientAddHomeLikeReq, new Client_Add_Home_Like_Req());
        // Being sent away is the last thing that Bob hears from this home, so the absence of an
        // answer is checked only after it.
        bob.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        Assert.False(bob.Has(ServerMessageID.ServerAddHomeLikeRsp));

        static uint HomeValue(PlayerAtHome owner)
        {
            owner.ListBuildings(); // By the time of the response, the latest value has arrived, too.
            return owner.Last(ServerMessageID.ServerHomeprosperUpdate, Server_Homeprosper_Update.Parser)!.Prosper;
        }
    });

    /// <summary>A reward that doesn't fit into the guest's bag lies on the ground. The owner must not get it by closing the home.</summary>
    [Fact]
    public void GuestsRewardOnTheGround_IsMailedWhenTheHomeCloses() => FreshClient.Run(static () =>
    {
        // Fills the places 1 to 35 with one bundle of twigs each, so that no place is free for the
        // reward. With two dollar signs, single braces belong to the JSON and double ones insert
        // the number.
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static slot => $$"""{ "kind": "twigs", "place": {{slot}} }"""));
        // The text begins with a comma because StartWithFriends appends it to Bob's record, right
        // after the room.
        using var world = StartWithFriends($$""", "signIn": { "day": 1 }, "belongings": { "bag": [{{bag}}] }""");
        var realm = world.Realm;
        using var ann = new PlayerAtHome(realm, """{ "bag": [] }""");
        using var bob = new PlayerAtHome(realm, realm.Players.Find(BobId)!, realm.Players.RolesOf("Ann")[0]);
        // Bob requests the reward of the day, which is honey. His bag is full.
        bob.Send(ClientMessageID.ClientActivitySignInReq, new Client_Activity_SignIn_Req());
        Headless.Until(() => ann.Entities.Values.Any(static creature => creature.Prefab == "honey"));

        // He is told so, and again when he tries to pick it up.
        AwaitMessage(RestIsOnTheGround);
        // Removes the first notice, so that the next one awaited can only come from the attempt to
        // pick up the honey.
        bob.Clear(ServerMessageID.ServerToastNtf);
        // Ann has seen the honey, but Bob's connection learns of it on its own. The id is 0 until
        // then and would be no valid target.
        Headless.Until(() => bob.EntityIdOf("honey") != 0);
        bob.Send(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Pickup, TargetObjId = bob.EntityIdOf("honey") });
        AwaitMessage(BagIsFull);
        ann.Send(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = Nobody });
        // The honey must both vanish from the ground and turn up in Bob's stored letters. Checking
        // only one of them would miss a reward that is lost or one that is doubled.
        Headless.Until(() => !ann.Entities.Values.Any(static creature => creature.Prefab == "honey"));
        Headless.Until(() => world.Read($"letters/{BobId}").Contains("honey"));

        void AwaitMessage(int text) => bob.Until(
            () => bob.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).Any(notice => notice.ToastId == text));
    });

    /// <summary>
    /// Here nobody closes the home. Ann is still connected when her role is deleted, and the
    /// deletion alone must bring the twigs back to Bob. The sack has to lie on the ground first, or
    /// there would be nothing to send.
    /// </summary>
    [Fact]
    public void GuestsItems_AreMailedWhenTheOwnerIsDeleted() => FreshClient.Run(static () =>
    {
        using var world = StartWithFriends(""", "belongings": { "bag": [ { "kind": "twigs", "place": 1 } ] }""");
        var realm = world.Realm;
        using var ann = new PlayerAtHome(realm, """{ "bag": [] }""");
        using var bob = new PlayerAtHome(realm, realm.Players.Find(BobId)!, realm.Players.RolesOf("Ann")[0]);
        bob.Send(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = bob.IdOf("twigs") });
        Headless.Until(() => ann.Entities.Values.Any(static creature => creature.Build == "goods"));
        realm.Players.Delete("Ann", realm.Players.RolesOf("Ann")[0].Card.RoleId);
        Headless.Until(() => world.Read($"letters/{BobId}").Contains("twigs"));
    });

    /// <summary>During the shutdown, rooms still run for a moment, and would kick guests who aren't welcome.</summary>
    [Fact]
    public void Guests_StayWelcomeWhileTheServersShutDown() => FreshClient.Run(static () =>
    {
        using var world = StartWithFriends();
        world.Realm.Dispose();
        var realm = world.Realm;
        // Asked on purpose after the realm was disposed: the friendship must still be known then,
        // since rooms that are still running go by this answer.
        Assert.True(world.Realm.IsWelcome(BobId, AnnId));
    });

    /// <summary>Guests can enter the house, and the owner still sees them as visitors.</summary>
    [Fact]
    public void Guests_CanEnterTheHouse() => FreshClient.Run(static () =>
    {
        using var world = StartWithFriends(home: """{ "structures": [{ "kind": "cabin", "x": 100, "z": 100 }] }""");
        var realm = world.Realm;
        using var ann = new PlayerAtHome(realm, realm.Players.Find(AnnId)!);
        ulong home = realm.Players.RolesOf("Ann")[0].Card.RoleId;
        using var bob = new PlayerAtHome(realm, realm.Players.Find(BobId)!, realm.Players.RolesOf("Ann")[0]);
        Headless.Until(() => bob.Entities.Values.Any(static creature => creature.Prefab == "cabin"));
        // The id is used by Bob's later connections, too, so it relies on the cabin keeping its
        // number as long as the home is running.
        uint door = bob.Entities.Single(static entity => entity.Value.Prefab == "cabin").Key;
        // The cabin stands at (100, 100), so this is a spot 100 in front of it.
        bob.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100, Z = 0, IsIdle = true });
        Assert.Equal(Realm.HouseInteriorOf(home), bob.Request(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Switchworld, TargetObjId = (int)door },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser).Roomid);
        // The log itself doesn't matter here. Once it has been answered, earlier announcements
        // have arrived as well, so the next line can require exactly one: entering the house must
        // not count as leaving.
        ann.Request(ClientMessageID.ClientGetHomeLogReq, new Client_Get_HomeLog_Req(),
            ServerMessageID.ServerGetVisitorList, Server_Get_Visitor_List.Parser);
        Assert.Equal([GuestJoined], AnnouncedVisits(ann));

        // The guest quits inside the house, and their next login leads to the first room. The next visit is announced again.
        bob.Dispose();
        // Takes the place of the next login, which ends the visit. No departure is announced for
        // it, so the expected sequence shows two arrivals in a row.
        realm.EndVisit(realm.Players.Find(BobId)!);
        using var again = new PlayerAtHome(realm, realm.Players.Find(BobId)!, realm.Players.RolesOf("Ann")[0]);
        Headless.Until(() => AnnouncedVisits(ann).SequenceEqual([GuestJoined, GuestJoined]));

        // A guest who turns round at the door is announced, too.
        again.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100, Z = 0, IsIdle = true });
        var response = again.Request(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Switchworld, TargetObjId = (int)door },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        again.Dispose();
        var messages = new ReceivedMessages();
        // This connection is made by hand with the room and token from the last answer. It lets
        // Bob ask for the way back immediately after he has identified himself, before he has
        // properly entered the house.
        using var doorstep = new RemotePlayer(realm.Find(response.Roomid)!, "Doorstep", messages);
        doorstep.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = BobId, Token = response.Token });
        doorstep.Send(ClientMessageID.ClientJoinFriendHome, new Client_Join_Friend_Home { Roomid = (int)home });
        messages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        using var last = new PlayerAtHome(realm, realm.Players.Find(BobId)!, realm.Players.RolesOf("Ann")[0]);
        Headless.Until(() => AnnouncedVisits(ann).SequenceEqual([GuestJoined, GuestJoined, GuestJoined]));

        // The owner is also notified when the guest goes directly from the house to another room.
        last.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100, Z = 0, IsIdle = true });
        last.Request(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Switchworld, TargetObjId = (int)door },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        last.Dispose();
        // Unlike before, EndVisit isn't called, so Bob continues inside the house. From there he
        // goes straight to the first room without passing through the home, and only this adds
        // GuestLeft.
        using var inside = RemotePlayer.Enter(realm, realm.Players.Find(BobId)!);
        inside.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = Realm.FirstRoom });
        Headless.Until(() => AnnouncedVisits(ann).SequenceEqual([GuestJoined, GuestJoined, GuestJoined, GuestLeft]));

        // Owners who are inside their house are notified, too.
        ann.Dispose();
        inside.Dispose();
        var owner = realm.Players.Find(home)!;
        // The room must be set before Enter, which takes the player to the one in the record.
        owner.Room = Realm.HouseInteriorOf(home);
        messages = new ReceivedMessages();
        using var host = RemotePlayer.Enter(realm, owner, messages);
        // Ann must be ready inside the house before Bob comes, or she could miss his arrival.
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // Creating the player makes Bob arrive, and disposing of it at once makes him leave. This
        // time he quits in the home itself, so his departure is announced, too.
        new PlayerAtHome(realm, realm.Players.Find(BobId)!, owner).Dispose();
        Headless.Until(() => messages.All(ServerMessageID.ServerVisitorJoinLeaveHome, Server_Visitor_Join_Leave_Home.Parser)
            .Select(static visit => visit.Status).SequenceEqual([GuestJoined, GuestLeft]));

        // Returns what this connection has received since it was opened, oldest first. Nothing is
        // cleared in between, so the expected sequences grow from step to step.
        static IEnumerable<int> AnnouncedVisits(PlayerAtHome owner) =>
            owner.All(ServerMessageID.ServerVisitorJoinLeaveHome, Server_Visitor_Join_Leave_Home.Parser)
            .Select(static visit => visit.Status);
    });

    /// <summary>Starts a realm in which Bob and Ann are friends.</summary>
    /// <param name="more">Additional JSON for Bob's record.</param>
    /// <param name="home">The record of Ann's home.</param>
    static TestRealm StartWithFriends(string more = "", string home = "{}") => new(
        ($"roles/{BobId}", $$"""{ "account": "Bob", "card": { "roleId": "{{BobId}}", "name": "Bob" }, "room": "meadow"{{more}} }"""),
        ($"roles/{AnnId}", $$"""{ "account": "Ann", "card": { "roleId": "{{AnnId}}", "name": "Ann" }, "room": "meadow" }"""),
        ($"friends/{BobId}", $$"""{ "friends": [{{AnnId}}] }"""), ($"rooms/home%20{AnnId}", home));
}
