using System.Text.Json;
using Engine;
using Engine.Ui;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class VisitTests
{
    /// <summary>Only friends are let in, and they leave everything as it is.</summary>
    [Fact]
    public void FriendsLookAtEachOthersHomes() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var realm = client.Realm;
        var friends = FriendsManager.GetInstance();
        ulong ann = client.Role.Card.RoleId;
        var bob = realm.Players.Create("bob", new Role_Base_Info { Name = "Bob", ModId = 2 })!;
        int home = (int)bob.Card.RoleId;
        int refusals = 0;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Join_Friend_Home_Rsp),
            e => refusals += ((Server_Join_Friend_Home_Rsp)e.Data!).ErrCode);
        Say(new Client_Join_Friend_Home { Roomid = home });
        Headless.Until(() => refusals == 1);

        using var other = RemotePlayer.EnterLobby(realm, bob);
        other.Send(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{ann}" });
        Headless.Until(() => friends.ApplyFriendsList.Count == 1);
        friends.SendAgreeApplication(friends.ApplyFriendsList[0]);
        Headless.Until(() => friends.FriendsNum == 1);

        // There is a crate at Bob's, and he is there.
        const uint crate = 35;
        bob.Parts["belongings"] = JsonDocument.Parse("""{ "bag": [ { "kind": "log", "place": 1, "count": 16 } ] }""").RootElement;
        using var host = new Settler(realm, bob);
        host.Build((crate, -100, -100));
        Common_Creature? seen = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Appear), e =>
        {
            var one = ((Server_Creature_Appear)e.Data!).Creature;
            if (one.Prefab == "crate")
                seen = one.Clone();
        });
        client.Player.Decide($"Visit({home})");
        client.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        Headless.Until(() => HomeVisitorManager.Instance.HostName == "Bob");
        Assert.False(GameApp.Instance.GameData.CurLevelData.IsMyRoom);

        // The crate offers nothing to a guest, and nothing comes of what he asks for all the same.
        Headless.Until(() => seen != null);
        Assert.Empty(seen!.Actions);
        int? answer = null;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Play_Action_Rsp),
            e => answer = ((Server_Play_Action_Rsp)e.Data!).Errorcode);
        Say(new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = (int)seen.UserObjId });
        Headless.Until(() => answer != null);
        Assert.NotEqual(0, answer);

        // He wants to be alone now: who is there goes and hears why, and nobody else comes.
        const string look = "uiMgr:OpenWindow('MainWnd', false)";
        LuaInstance.luaEnv.Run(look);
        var toasts = new List<string>();
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        host.Say(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = 1 });
        Headless.Until(() => realm.Find(Realm.HomeOf(bob.Card.RoleId))!.IsClosed);
        Headless.Time.Advance(1);
        client.AwaitRoom(Realm.FirstRoom);
        LuaInstance.luaEnv.Run(look);
        Assert.Contains(LanguageManager.Instance.GetText("home.alone", "Bob"), toasts);
        Headless.Until(() => host.Heard.Exists(heard => heard.Id == ServerMessageID.ServerHomeActivity
            && Server_Home_Activity.Parser.ParseFrom(heard.Body).Activities is [{ ActivityType: 2, ActivityConfig: "1" }]));
        Say(new Client_Join_Friend_Home { Roomid = home });
        Headless.Until(() => refusals == 2);

        // But for whom he invites.
        other.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = $"{ann}" });
        Headless.Until(static () => GRoot.Instance.GetChild("QuestionWnd") != null);
        ((GButton)((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!.GetChild("yes")!).FireClick();
        client.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        Headless.Wait(1);
        Assert.Equal(Realm.HomeOf(bob.Card.RoleId), GameApp.Instance.GameData.CurLevelData.CurRoomID);
        host.Say(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = 1 });
        Headless.Until(() => !realm.Friends.HasInvited(bob.Card.RoleId, ann));
        Headless.Time.Advance(1);
        client.AwaitRoom(Realm.FirstRoom);

        // Nor does anybody stay who is no friend any more, and his invitation has ended when they make up again.
        host.Say(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = 0 });
        Headless.Until(() => !realm.Find(Realm.HomeOf(bob.Card.RoleId))!.IsClosed);
        client.Player.Decide($"Visit({home})");
        client.AwaitRoom(Realm.HomeOf(bob.Card.RoleId));
        other.Send(ClientMessageID.ClientInviteFriendReq, new Client_InviteFriendReq { Inviteuid = $"{ann}" });
        Headless.Until(() => realm.Friends.HasInvited(bob.Card.RoleId, ann));
        other.Send(ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = $"{ann}" });
        Headless.Until(() => !realm.Friends.AreFriends(ann, bob.Card.RoleId));
        Assert.False(realm.Friends.HasInvited(bob.Card.RoleId, ann));
        Headless.Time.Advance(1);
        client.AwaitRoom(Realm.FirstRoom);

        // One of the land's people is at home to everybody.
        client.Player.Decide("Visit(1, true)");
        client.AwaitRoom(Realm.HostOf(1));
        Assert.IsType<NpcHomeLevelManager>(GameApp.Instance.LevelManager);
        Headless.Until(static () => GameApp.Instance.UnitManager.GetNearest("villager") != null);

        // Who goes out from there begins again where everybody is.
        client.Player.Do("LeaveRoom()", "roles");
        client.Player.Do("EnterGame(flow.roles[1].role_id)", "room");
        client.AwaitRoom(Realm.FirstRoom);

        static void Say<T>(T message) where T : Google.Protobuf.IMessage<T> => GNetUtil.SendNetMessage(message, GGameTcpConnect.Name);
    });

    /// <summary>The home's gloombell asks for something, and has something for it.</summary>
    [Fact]
    public void SomebodyAtHomeHasAWish() => FreshClient.Run(static () =>
    {
        Headless.Start();
        using var realm = new Realm(Folders.Persistent, clock: new ClientsTime());
        realm.Start();
        var role = realm.Players.Create("Ann", new Role_Base_Info { Name = "Ann" })!;
        role.Parts["errands"] = JsonDocument.Parse("""{ "done": [2013] }""").RootElement;
        role.Parts["belongings"] = JsonDocument.Parse("""{ "bag": [ { "kind": "feather", "place": 1, "count": 2 } ] }""").RootElement;
        using var ann = new Settler(realm, role);
        var (elf, seen) = ann.Seen.Single(one => one.Value.Prefab == "gloombell");
        Assert.Equal("\"gloombell\"", DBManager.Getinstance().GetResnpcscript(seen.NpcConfigid)!.Prefabs);
        ann.Say(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = -200, Z = 700, IsIdle = true });
        foreach (int status in new[] { 0, 4 })
        {
            ann.Say(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.NpcInteraction, TargetObjId = (int)elf });
            Headless.Until(() => ann.Heard.Exists(heard => heard.Id == ServerMessageID.ServerTaskScheduleNtf
                && Server_TaskSchedule_Ntf.Parser.ParseFrom(heard.Body).Tasks.Any(task => task.TaskId == 2025 && task.Status == status)));
        }
    });

    /// <summary>The home's gloombell gives something to everybody, and ripe carrots are there for guests too.</summary>
    [Fact]
    public void GuestsHelpThemselvesToALittle() => FreshClient.Run(static () =>
    {
        using var realm = BefriendBob();
        const uint carrots = 52;
        const int carrot = 118;
        using var ann = new Settler(realm, """{ "bag": [ { "kind": "seeds", "place": 1, "count": 2 } ] }""");
        Assert.Equal(0u, Worth(ann));
        Assert.Equal([0, 0], ann.Build((carrots, 100, 100), (carrots, 200, 100)));
        Headless.Until(() => Worth(ann) == 2);
        Headless.Time.Advance(700);
        Headless.Until(() => ann.Standing().All(one => one.Res == 1));

        var guest = realm.Players.Find(7001)!;
        using var bob = new Settler(realm, guest, realm.Players.RolesOf("Ann")[0]);
        var host = bob.Await(ServerMessageID.ServerAlterList, Server_Alter_List.Parser);
        Assert.Equal(("Ann", 1, 2, true, 5, false), (host.Hostname, host.Homelv, host.Homeprosper, host.Elf, host.Elftimes, host.Like));
        Assert.Equal(ann.Standing().Select(one => (int)one.Id).Order(), host.List.Order());

        // One of each plant, and the owner still has the rest.
        Assert.Equal([(0, 1, carrot), (1, 1, 0), (0, 2, carrot)], new[] { host.List[0], host.List[0], host.List[1] }.Select(plant =>
        {
            var taken = bob.Tell(ClientMessageID.ClientStealResource, new Client_Steal_Resource { Objid = plant },
                ServerMessageID.ServerGetRewardInfo, Server_Get_Reward_Info.Parser);
            return (taken.ErrorCode, taken.Times, taken.Reward);
        }));
        var log = ann.Tell(ClientMessageID.ClientGetHomeLogReq, new Client_Get_HomeLog_Req(),
            ServerMessageID.ServerGetVisitorList, Server_Get_Visitor_List.Parser);
        Assert.All(log.Visitors, visit => Assert.Equal((guest.HeadFrame, guest.Card.Level), (visit.Avatarbox, visit.Lv)));
        Assert.Equal([0, carrot, carrot], log.Visitors.Select(visit => visit.Paras is [var what] ? what.Para : 0));

        // What a guest puts down stays his.
        int mine = bob.Heard.Where(heard => heard.Id == ServerMessageID.ServerUpdateBagList)
            .SelectMany(heard => Server_Update_BagList.Parser.ParseFrom(heard.Body).Updatelist).Last(change => change.Additem != null).Additem.ItemObjid;
        bob.Say(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = mine });
        Headless.Until(() => bob.Seen.Values.Any(one => one.Animname == "sack"));
        uint sack = bob.Seen.Single(one => one.Value.Animname == "sack").Key;
        Assert.Equal(0, bob.Tell(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Pickup, TargetObjId = (int)sack },
            ServerMessageID.ServerPlayActionRsp, Server_Play_Action_Rsp.Parser).Errorcode);

        // Each greets it once a day.
        uint elf = bob.Seen.Single(one => one.Value.Prefab == "gloombell").Key;
        var greeting = new Client_Play_Action_Req { ActionType = Com_Actions.NpcInteraction, TargetObjId = (int)elf };
        bob.Say(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = -200, Z = 700, IsIdle = true });
        Assert.Equal((int)guest.Card.RoleId, bob.Tell(ClientMessageID.ClientPlayActionReq, greeting,
            ServerMessageID.ServerGetElfRewardRsp, Server_Get_Elf_Reward_Rsp.Parser).Roleid);
        ulong next = bob.Tell(ClientMessageID.ClientPlayActionReq, greeting,
            ServerMessageID.ServerHomeSpawnTime, Server_Home_Spawn_Time.Parser).Spawntime;
        Assert.Equal(Headless.Time.UtcNow.Date.AddDays(1), DateTimeOffset.FromUnixTimeSeconds((long)next).UtcDateTime);

        // Who else was there is only the owner's business.
        bob.Say(ClientMessageID.ClientGetHomeLogReq, new Client_Get_HomeLog_Req());
        Assert.Equal(0, bob.Tell(ClientMessageID.ClientAddHomeLikeReq, new Client_Add_Home_Like_Req(),
            ServerMessageID.ServerAddHomeLikeRsp, Server_Add_Home_Like_Rsp.Parser).Err);
        Assert.DoesNotContain(bob.Heard, static heard => heard.Id == ServerMessageID.ServerGetVisitorList);
        Headless.Until(() => ann.Heard.Exists(heard => heard.Id == ServerMessageID.ServerUpdatePopularity
            && Server_Update_Popularity.Parser.ParseFrom(heard.Body) is { Value: 1, Elf: true, Elftimes: 4 }));

        // Nothing comes any more of what somebody asks for who isn't welcome now.
        bob.Heard.Clear();
        ann.Tell(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = 1 },
            ServerMessageID.ServerHomeActivity, Server_Home_Activity.Parser);
        bob.Say(ClientMessageID.ClientAddHomeLikeReq, new Client_Add_Home_Like_Req());
        bob.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        Assert.DoesNotContain(bob.Heard, static heard => heard.Id == ServerMessageID.ServerAddHomeLikeRsp);

        static uint Worth(Settler settler)
        {
            settler.Standing();
            return Server_Homeprosper_Update.Parser
                .ParseFrom(settler.Heard.Last(heard => heard.Id == ServerMessageID.ServerHomeprosperUpdate).Body).Prosper;
        }
    });

    /// <summary>The owner could close his home and keep it.</summary>
    [Fact]
    public void WhatAGuestHadNoRoomForComesAfterHim() => FreshClient.Run(static () =>
    {
        string bag = string.Join(", ", Enumerable.Range(1, 35).Select(static place => $$"""{ "kind": "twigs", "place": {{place}} }"""));
        using var realm = BefriendBob($$""", "signIn": { "day": 1 }, "belongings": { "bag": [{{bag}}] }""");
        using var ann = new Settler(realm, """{ "bag": [] }""");
        using var bob = new Settler(realm, realm.Players.Find(7001)!, realm.Players.RolesOf("Ann")[0]);
        bob.Say(ClientMessageID.ClientActivitySignInReq, new Client_Activity_SignIn_Req());
        Headless.Until(() => ann.Seen.Values.Any(static one => one.Prefab == "honey"));
        ann.Say(ClientMessageID.ClientSetVisitHomeAttr, new Client_Set_VisitHome_Attr { VisitAttr = 1 });
        Headless.Until(() => !ann.Seen.Values.Any(static one => one.Prefab == "honey"));
        string letters = Path.Combine(Folders.Persistent, "letters", "7001.json");
        Headless.Until(() => File.Exists(letters) && File.ReadAllText(letters).Contains("honey"));
    });

    [Fact]
    public void WhatAGuestHasPutDownComesAfterHimWhenItsHomeIsNobodysAnyMore() => FreshClient.Run(static () =>
    {
        using var realm = BefriendBob(""", "belongings": { "bag": [ { "kind": "twigs", "place": 1 } ] }""");
        using var ann = new Settler(realm, """{ "bag": [] }""");
        using var bob = new Settler(realm, realm.Players.Find(7001)!, realm.Players.RolesOf("Ann")[0]);
        int twigs = bob.Heard.Where(static heard => heard.Id == ServerMessageID.ServerAllBagNtf)
            .SelectMany(static heard => Server_All_Bag_Ntf.Parser.ParseFrom(heard.Body).Info).Single(static thing => thing.PrefabName == "twigs").ItemObjid;
        bob.Say(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = twigs });
        Headless.Until(() => ann.Seen.Values.Any(static one => one.Animname == "sack"));
        realm.Players.Delete("Ann", realm.Players.RolesOf("Ann")[0].Card.RoleId);
        string letters = Path.Combine(Folders.Persistent, "letters", "7001.json");
        Headless.Until(() => File.Exists(letters) && File.ReadAllText(letters).Contains("twigs"));
    });

    /// <summary>Rooms live on for a moment, in which they would lead all guests away.</summary>
    [Fact]
    public void NobodyIsTurnedOutOfAHomeBecauseTheServersEnd() => FreshClient.Run(static () =>
    {
        var realm = BefriendBob();
        realm.Dispose();
        Assert.True(realm.IsWelcome(7001, 7002));
    });

    [Fact]
    public void WhoComesAndGoesAllTheTimeIsSoonNoNews() => FreshClient.Run(static () =>
    {
        using var realm = BefriendBob();
        using var ann = new Settler(realm, """{ "bag": [] }""");
        for (int i = 0; i < 20; i++)
        {
            using (new Settler(realm, realm.Players.Find(7001)!, realm.Players.RolesOf("Ann")[0])) { }
        }
        Assert.InRange(ann.Heard.Count(static heard => heard.Id == ServerMessageID.ServerVisitorJoinLeaveHome), 1, 20);
    });

    /// <summary>His friend would have to pick it all up before she can build there.</summary>
    [Fact]
    public void NobodyLittersAFriendsHome() => FreshClient.Run(static () =>
    {
        string litter = string.Join(", ", Enumerable.Range(0, 30).Select(static place =>
            $$"""{ "what": { "kind": "{{(place < 10 ? "twigs" : "flint")}}" }, "x": {{place * 50}}, "z": 0, "by": 7002 }"""));
        using var world = new TestRealm(
            TestRealm.Ann, TestRealm.Bob,
            ("rooms/home%207001", $$"""{ "dropped": [{ "what": { "kind": "honey" }, "x": 0, "z": 0, "by": 7001 }, {{litter}}] }"""));
        using var ann = new Settler(world.Realm, world.Realm.Players.Find(7001)!);
        Headless.Until(() => ann.Seen.Values.Count(static one => one.Animname == "sack") == 21);
        Headless.Until(() => File.Exists(world.FileOf("letters/7002")) && File.ReadAllText(world.FileOf("letters/7002")).Split("twigs").Length == 11);
    });

    /// <summary>They go in and out as they like, and are still there for the owner.</summary>
    [Fact]
    public void GuestsUseTheDoors() => FreshClient.Run(static () =>
    {
        using var realm = BefriendBob();
        const uint cabin = 2;
        using var ann = new Settler(realm, """
            {
                "bag": [
                    { "kind": "log", "place": 1, "count": 16 }, { "kind": "plank", "place": 2, "count": 8 },
                    { "kind": "rope", "place": 3, "count": 2 }
                ]
            }
            """);
        Assert.Equal([0], ann.Build((cabin, 100, 100)));
        ulong home = realm.Players.RolesOf("Ann")[0].Card.RoleId;
        using var bob = new Settler(realm, realm.Players.Find(7001)!, realm.Players.RolesOf("Ann")[0]);
        Headless.Until(() => bob.Seen.Values.Any(static one => one.Prefab == "cabin"));
        uint door = bob.Seen.Single(static one => one.Value.Prefab == "cabin").Key;
        bob.Say(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100, Z = 0, IsIdle = true });
        Assert.Equal(Realm.ParlourOf(home), bob.Tell(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Switchworld, TargetObjId = (int)door },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser).Roomid);
        ann.Tell(ClientMessageID.ClientGetHomeLogReq, new Client_Get_HomeLog_Req(),
            ServerMessageID.ServerGetVisitorList, Server_Get_Visitor_List.Parser);
        Assert.Equal([1], Told(ann));

        // His game ends there. When he comes again, she hears of him.
        bob.Dispose();
        realm.Return(realm.Players.Find(7001)!);
        using var again = new Settler(realm, realm.Players.Find(7001)!, realm.Players.RolesOf("Ann")[0]);
        Headless.Until(() => Told(ann).SequenceEqual([1, 1]));

        // Nor does he come unannounced when he turns round on the doorstep.
        again.Say(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100, Z = 0, IsIdle = true });
        var way = again.Tell(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Switchworld, TargetObjId = (int)door },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        again.Dispose();
        var messages = new ReceivedMessages();
        using var doorstep = new RemotePlayer(realm.Find(way.Roomid)!, "Doorstep", messages);
        doorstep.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7001, Token = way.Token });
        doorstep.Send(ClientMessageID.ClientJoinFriendHome, new Client_Join_Friend_Home { Roomid = (int)home });
        messages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        using var last = new Settler(realm, realm.Players.Find(7001)!, realm.Players.RolesOf("Ann")[0]);
        Headless.Until(() => Told(ann).SequenceEqual([1, 1, 1]));

        // From inside he goes on to another place.
        last.Say(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 100, Z = 0, IsIdle = true });
        last.Tell(ClientMessageID.ClientPlayActionReq,
            new Client_Play_Action_Req { ActionType = Com_Actions.Switchworld, TargetObjId = (int)door },
            ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        last.Dispose();
        using var inside = RemotePlayer.Enter(realm, realm.Players.Find(7001)!);
        inside.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = Realm.FirstRoom });
        Headless.Until(() => Told(ann).SequenceEqual([1, 1, 1, 0]));

        // She hears it in her house, too.
        ann.Dispose();
        inside.Dispose();
        var owner = realm.Players.Find(home)!;
        owner.Room = Realm.ParlourOf(home);
        messages = new ReceivedMessages();
        using var host = RemotePlayer.Enter(realm, owner, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        new Settler(realm, realm.Players.Find(7001)!, owner).Dispose();
        Headless.Until(() => messages.All(ServerMessageID.ServerVisitorJoinLeaveHome, Server_Visitor_Join_Leave_Home.Parser)
            .Select(static visit => visit.Status).SequenceEqual([1, 0]));

        static IEnumerable<int> Told(Settler owner) => owner.Heard.Where(static heard => heard.Id == ServerMessageID.ServerVisitorJoinLeaveHome)
            .Select(static heard => Server_Visitor_Join_Leave_Home.Parser.ParseFrom(heard.Body).Status);
    });

    /// <summary>A world in which he, number 7001, is a friend of Ann.</summary>
    /// <param name="more">Of his record.</param>
    static Realm BefriendBob(string more = "")
    {
        Headless.Start();
        foreach (var (file, record) in new[]
        {
            ("roles/7001", $$"""{ "account": "Bob", "card": { "roleId": "7001", "name": "Bob" }, "room": "meadow"{{more}} }"""),
            ("roles/7002", """{ "account": "Ann", "card": { "roleId": "7002", "name": "Ann" }, "room": "meadow" }"""),
            ("friends/7001", """{ "friends": [7002] }"""),
        })
        {
            string path = Path.Combine(Folders.Persistent, file + ".json");
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllText(path, record);
        }
        var realm = new Realm(Folders.Persistent, clock: new ClientsTime());
        realm.Start();
        return realm;
    }
}
