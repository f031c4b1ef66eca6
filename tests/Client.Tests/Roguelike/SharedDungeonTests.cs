/*
 * Plays several scripted players against a TestRealm to check what a shared dungeon does when they
 * move on, quit, reconnect, fight or leave items behind. DungeonBefore and MeetBoss write the JSON
 * records of two players and of a dungeon that is already under way; other tests write their own.
 * RemotePlayer, PlayerWithBags or a login sent message by message connects the players, who then
 * send client messages. Results are read from ReceivedMessages, from the role records in memory or
 * from the saved records. Received messages pile up, so a test clears a kind before it waits for a
 * new one of that kind.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Several players in the same dungeon, and what happens to their items. The record of Ann's dungeon is called "cellar 7001", after her
/// id. Bob's id is 7002. The seed of a floor is the dungeon's seed plus the number of the floor.
/// </summary>
public sealed class SharedDungeonTests
{
    /// <summary>The id of the message that the team moves on soon.</summary>
    const int TeamMovesOn = 85040;

    /// <summary>The id of the message that others are playing another run than the one that was chosen.</summary>
    const int OthersArePlaying = 85029;

    /// <summary>The owner never returns, and the servers crash soon after the guest has left.</summary>
    [Fact]
    public void ItemsLeftInAFriendsDungeon_AreMailedOnce() => FreshClient.Run(static () =>
    {
        // A realm starts from pairs of a record's path and its JSON. The path writes the space in
        // the dungeon's name as "%20", while a role's "room" has the plain space; both must name
        // the same dungeon. Positions are in hundredths of a floor unit, so an x of 300 is 3
        // units.
        using var world = new TestRealm(
            TestRealm.Ann, ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""),
            ("rooms/cellar%207001", """
                {
                    "dropped": [{ "what": { "kind": "honey" }, "x": 0, "z": 0, "by": 7002 }, { "what": { "kind": "twigs" }, "x": 0, "z": 0, "by": 7001 }],
                    "structures": [
                        { "kind": "chest", "x": 300, "z": 300, "by": 7002, "things": [{ "kind": "gold", "place": 1 }] },
                        { "kind": "prize", "x": 600, "z": 300, "shares": { "7002": [{ "kind": "feather", "place": 1 }] } },
                        { "kind": "crate", "x": 0, "z": 300, "things": [{ "kind": "rope", "place": 1, "by": 7002 }, { "kind": "flint", "place": 2, "by": 7001 }] }
                    ]
                }
                """));
        var messages = new ReceivedMessages();
        // The connection closes at the end of this statement. Waiting for the ready message first
        // makes sure that Bob has arrived, so that his departure is that of a guest who was really
        // there.
        using (RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages))
            messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // The server takes a moment to notice the departure, so the test waits until nobody is
        // connected before it starts a second realm on the same records.
        Headless.Until(() => world.Realm.Find(Realm.DungeonOf(7001))!.Peers.Count == 0);
        // The new realm knows only what the first one has saved. The first one isn't disposed
        // before, so the new dungeon has to find out from the records alone whose items are still
        // to be mailed.
        using var later = new TestRealm(world.Records);
        Headless.Until(() =>
        {
            Headless.Frame(10);

            // The dungeon deletes this record when it has mailed the items of its guests.
            return later.Read("visited/cellar%207001") == "";
        });
        string letters = later.Read("letters/7002");
        // Cutting the letters at a quoted kind gives one piece more than there are matches, so 2
        // pieces mean 1 item and 1 piece means none. Honey and rope carry Bob's id, the gold is in
        // his chest, and the feather is his share of the prize: 1 each. Twigs and flint are Ann's:
        // 0.
        Assert.Equal([1, 0, 1, 1, 1, 0],
            new[] { "honey", "twigs", "gold", "feather", "rope", "flint" }.Select(kind => letters.Split($"\"{kind}\"").Length - 1));
        // The owner's twigs stay in the saved dungeon, but the mailed gold has to be gone. If it
        // remained there, Bob would own it twice.
        Headless.Until(() => later.Read("rooms/cellar%207001") is var dungeon && dungeon.Contains("twigs") && !dungeon.Contains("gold"));
    });

    /// <summary>The next room has a treasure, and both players get a share of it.</summary>
    [Fact]
    public void SlowClient_ArrivesWhereTheTeamHasGone() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Lucky, out var side);
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        var bob = world.Realm.Players.Find(7002)!;
        // Bob logs in message by message because he has to stop halfway: he joins the room, but
        // doesn't say yet that he is ready. That leaves him loading while Ann goes through the
        // door.
        using var slow = new RemotePlayer(world.Realm.Find(bob.Room)!, "Bob", bobMessages);
        slow.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7002, Token = world.Realm.GameTokenFor(7002) });
        slow.Send(ClientMessageID.ClientJoinRoom, new Client_Join_Room());
        var before = bobMessages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        // Without this, the wait for the next room further down could be met by the answer for the
        // old one.
        bobMessages.Clear(ServerMessageID.ServerEnterRoomRsp);
        using var fast = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        fast.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        var next = annMessages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);

        // Bob reports that he is ready in a room that the team has left. The answer is another
        // enter-room message, with the same world that Ann got. He has to report once more, for
        // the new room, before the ready message comes.
        slow.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Assert.Equal(next.World, bobMessages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser).World);
        Assert.NotEqual(next.World, before.World);
        slow.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        bobMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // The prize is looked up in the saved record, which may lag behind the game. As long as
        // there are no structures or no prize, the null-conditional steps give null, which isn't
        // equal to true, so the wait goes on until both players have a share.
        JsonNode? prize = null;
        Headless.Until(() =>
        {
            var structures = JsonNode.Parse(world.Read("rooms/cellar%207001"))!["structures"]?.AsArray();
            prize = structures?.FirstOrDefault(static structure => $"{structure!["kind"]}" == "prize");
            return prize?["shares"]!.AsObject().Select(static share => share.Key).Order().SequenceEqual(["7001", "7002"]) == true;
        });

        // Players who open the chest must not count as waiting at the door behind it.
        var size = new DungeonFloor(floor: 1, seed: 5).Rooms.Single(static room => room.Kind == DungeonRoomKind.Lucky).Size;
        // The record has z in hundredths, so it is divided by 100 to compare it with the door. The
        // chest has to be at least 5 units below the upper door, but no farther away than half the
        // room's height. With a door at 20, for example, z may be at most 1500.
        Assert.InRange(size.DoorAt(Side.Up).Y - (int)prize!["z"]! / 100f, 5, size.Half.Y);
    });

    /// <summary>The door is in the left wall. One behind the other, the players would hide each other.</summary>
    [Fact]
    public void TeamStandsSideBySideBehindADoor() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out var side);
        var (annRecord, bobRecord) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Find(7002)!);
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, annRecord, messages);
        using var bob = RemotePlayer.Enter(world.Realm, bobRecord);
        messages.Clear(ServerMessageID.ServerEnterRoomRsp);
        ann.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        messages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        // These are the server's own positions, in hundredths: the two must be more than 1 unit
        // apart in x and have the same z. A difference in z would put one behind the other.
        Headless.Until(() => Math.Abs(annRecord.X - bobRecord.X) > 100 && annRecord.Z == bobRecord.Z);
    });

    /// <summary>The list of Bob's items stays open when the team moves on.</summary>
    [Fact]
    public void GiftChosenInThePreviousRoom_Arrives() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out var side);
        using var ann = new PlayerWithBags(world.Realm, world.Realm.Players.Find(7001)!);
        using var bob = new PlayerWithBags(world.Realm, world.Realm.Players.Find(7002)!);
        // The id comes from the old room. The request below uses it after the move, as a client
        // does whose list of items has stayed open.
        int axe = bob.IdOf("axe");
        ann.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        // Both have to be ready in the new room before Bob gives the axe away, because the request
        // needs the id under which his client knows Ann there.
        foreach (var player in new[] { ann, bob })
        {
            player.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
            player.Request(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf(), ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        }
        // Ann's id is looked up by name only now, after the arrival, while the axe still goes by
        // the id from before. The server has to accept this mixture of new and old.
        bob.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Givealltoplayer, CondItemObjId = axe,
            TargetObjId = (int)bob.Entities.Single(static entity => entity.Value.Name == "Ann").Key,
        });
        Headless.Until(() => ann.Count("axe") == 1);
    });

    /// <summary>Until the client has left the old room, it would show them there.</summary>
    [Fact]
    public void ObjectsInTheNextRoom_AppearAfterTheArrival() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out var side);
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // Ann has received messages about the first room, and its creatures may be among them.
        // They are cleared once she is ready, so that what follows is about the next room.
        messages.Clear(ServerMessageID.ServerEnterRoomRsp);
        messages.Clear(ServerMessageID.ServerCreatureAppear);
        ann.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        messages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        // If the server had sent a creature ahead of the arrival, it would be here by now. This
        // has to be checked before Ann reports that she is ready, since that is what brings the
        // creatures.
        Assert.False(messages.Has(ServerMessageID.ServerCreatureAppear));
        ann.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        // Without this wait, the test would also pass if the creatures of the next room didn't
        // come at all.
        messages.Await(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser);
    });

    /// <summary>Bob is still busy in the middle of the room.</summary>
    [Fact]
    public void PlayerAtADoor_WaitsForTheOthers() => FreshClient.Run(static () => WaitForBob(isDead: false));

    [Fact]
    public void PlayerAtADoor_WaitsForTheDead() => FreshClient.Run(static () => WaitForBob(isDead: true));

    /// <summary>
    /// Puts Ann at a door and Bob, alive or dead, away from it, and measures how long the team is
    /// held back. Both cases go through the same checks, so a ghost delays the team as long as a
    /// living player does. When the time is up, Bob is taken along although he hasn't come to the
    /// door.
    /// </summary>
    static void WaitForBob(bool isDead)
    {
        const int TimeToGather = 10;
        using var world = DungeonBefore(DungeonRoomKind.Mail, out var side);
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        // The record is altered before Bob connects, so that he begins at the new place.
        // DungeonBefore has put him at the door, and half of both coordinates is away from it:
        // (1000, 2000) would become (500, 1000).
        var bobRecord = world.Realm.Players.Find(7002)!;
        (bobRecord.X, bobRecord.Z) = (bobRecord.X / 2, bobRecord.Z / 2);
        bobRecord.Parts["body"] = JsonSerializer.SerializeToElement(new { ghost = isDead });
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        using var bob = RemotePlayer.Enter(world.Realm, bobRecord, bobMessages);
        bobMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        bobMessages.Clear(ServerMessageID.ServerEnterRoomRsp);
        ann.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        Assert.Equal(TeamMovesOn, bobMessages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);
        // The measurement starts when the first message of the countdown has arrived. The clock
        // counts whole seconds and is read a little late, so the check below allows 9 to 12
        // seconds instead of exactly 10.
        long began = TestRealm.Now;
        Headless.PassTimeUntil(() => bobMessages.Has(ServerMessageID.ServerEnterRoomRsp));
        Assert.InRange(TestRealm.Now - began, TimeToGather - 1, TimeToGather + 2);
        // The countdown goes from 10 down to 2, which makes nine messages; there is none for 1.
        // Comparing the whole list also finds a number that is sent twice or out of order.
        // Messages with another id are left out.
        Assert.Equal(
            ["10", "9", "8", "7", "6", "5", "4", "3", "2"],
            bobMessages.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).Where(static message => message.ToastId == TeamMovesOn)
                .Select(static message => message.Para[0].Value));
    }

    /// <summary>Bob has been at another door in the meantime.</summary>
    [Fact]
    public void PlayerAtADoor_StillWaitsWhenAFriendLeavesAnotherDoor() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out var side);
        // Finds the room where the players stand by the same steps as DungeonBefore: the first
        // neighbour of the first mail room on the floor with seed 4 + 1 = 5. If the two differed,
        // the doors computed here would belong to another room.
        var current = new DungeonFloor(floor: 1, seed: 5).Rooms.First(static next => next.Kind == DungeonRoomKind.Mail).Neighbours.Values.First();
        // The room must have a second door, or First throws.
        var otherSide = current.Neighbours.Keys.First(other => other != side);
        // Floor units become the hundredths that role records and move messages use: a door at 7.5
        // is at 750.
        var (door, middle) = (current.Size.DoorAt(otherSide) * 100, current.Size.Middle * 100);
        var (bobRecord, messages) = (world.Realm.Players.Find(7002)!, new ReceivedMessages());
        (bobRecord.X, bobRecord.Z) = ((int)door.X, (int)door.Y);
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        using var bob = RemotePlayer.Enter(world.Realm, bobRecord);
        messages.Clear(ServerMessageID.ServerEnterRoomRsp);
        ann.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        // Ann and Bob have separate connections, so nothing else fixes the order of their
        // requests. Waiting for the room here lets hers count first, and Bob's comes while the
        // team is already gathering.
        ann.AwaitRoom();
        bob.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)otherSide });
        bob.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = (int)middle.X, Z = (int)middle.Y, IsIdle = true });
        // Bob stands idle in the middle and at no door, so only Ann's request is left to move the
        // team. If his leaving had ended the gathering, this message wouldn't come.
        Headless.PassTimeUntil(() => messages.Has(ServerMessageID.ServerEnterRoomRsp));
    });

    [Fact]
    public void DeadPlayerAtThePortal_DoesNotHurryTheOthers() => FreshClient.Run(static () =>
    {
        // The portal's place is 5 units above the middle of the camp, here in hundredths. Ann's
        // record puts her there as a ghost, before the portal has opened.
        var portal = (DungeonRoom.Camp.Size.Middle + new System.Numerics.Vector2(0, 5)) * 100;
        using var world = new TestRealm(
            ("roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001", "x": {{(int)portal.X}}, "z": {{(int)portal.Y}},
                    "body": { "ghost": true }
                }
                """),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001", "x": 100, "z": 100 }"""),
            ("rooms/cellar%207001", """{ "cellar": { "seed": 4, "chamber": 0, "won": { "7001": {}, "7002": {} } } }"""));
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        bob.Send(ClientMessageID.ClientRoguelikeChooseFloor, new Client_Roguelike_Choose_Floor { Floor = 1 });
        // The portal opens after Bob has chosen a floor, and his client sees it as a creature.
        // Until then nobody can stand at it, and the absence of a message would prove nothing.
        Headless.Until(() =>
            messages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Any(static message => message.Creature.Prefab == "portal03"));
        // The clock counts whole seconds. If it shows 100 now, the wait ends at 102, so at least
        // one full second goes by in which the team could have been told to hurry.
        long began = TestRealm.Now;
        Headless.PassTimeUntil(() => TestRealm.Now > began + 1);
        Assert.DoesNotContain(TeamMovesOn, messages.All(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).Select(static message => message.ToastId));
    });

    /// <summary>Her friends have taken her along, and then left the dungeon.</summary>
    [Fact]
    public void PlayerWhoRespawnsInTheCamp_StaysThere() => FreshClient.Run(static () =>
    {
        // Ann begins as a ghost in chamber 0, which is the camp. Nobody else has a record here, so
        // no friend can take her anywhere.
        using var world = new TestRealm(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001", "body": { "ghost": true } }"""),
            ("rooms/cellar%207001", """{ "cellar": { "seed": 4, "chamber": 0 } }"""));
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        ann.Send(ClientMessageID.ClientRebornRoleReq, new Client_Reborn_Role_Req());
        // The checks below look only at messages that are already there. Waiting for the room lets
        // it deal with the request first; otherwise the last check could pass just because the
        // server hadn't answered yet.
        ann.AwaitRoom();
        Assert.True(messages.Has(ServerMessageID.ServerRebornRoleRsp));
        Assert.False(messages.Has(ServerMessageID.ServerEnterRoomRsp));
    });

    /// <summary>Ann had chosen a higher difficulty, but joined a friend who was still playing.</summary>
    [Fact]
    public void OwnerWhoReconnects_ContinuesTheRun() => FreshClient.Run(static () =>
    {
        // The extra JSON gives floor 1 an entry in the dungeon's record. This shows later which
        // run a player is in: with one entry in the floor list the old run goes on, while a new
        // run has an empty list. The fragment ends with a comma because DungeonBefore puts it in
        // front of other members.
        using var world = DungeonBefore(DungeonRoomKind.Mail, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        var (annRecord, bobRecord, messages) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Find(7002)!, new ReceivedMessages());
        annRecord.Parts["dungeons"] = JsonSerializer.SerializeToElement(new { level = 2 });
        // Ann comes and goes at once. Her visit must neither end the run nor begin the harder one
        // that her record now asks for.
        RemotePlayer.Enter(world.Realm, annRecord).Dispose();
        // Nobody is connected any more when Bob logs in, so the run can't continue merely because
        // somebody is still there.
        Headless.Until(() => world.Realm.Find(annRecord.Room)!.Peers.Count == 0);
        (bobRecord.X, bobRecord.Z) = (0, 0); // Bob has just arrived.
        using var bob = new RemotePlayer(world.Realm.Find(annRecord.Room)!, "Bob", messages);
        bob.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7002, Token = world.Realm.GameTokenFor(7002) });
        bob.Send(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req());
        bob.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        bob.Send(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
        // The one entry is floor 1 from the record, so the run hasn't been replaced.
        Assert.Single(messages.Await(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
    });

    /// <summary>Ann finishes the run, and then plays again. Bob has never stopped.</summary>
    [Fact]
    public void OwnerWhoPlaysAgain_JoinsFriendsWhoAreStillPlaying() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Camp, out _);
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        // The room's id shows the place in the run. It is read from Bob's messages before Ann
        // leaves, and has to be the one that she gets when she comes back.
        uint room = bobMessages.Await(ServerMessageID.ServerRoguelikeAimId, Server_Roguelike_AimID.Parser).Room.Roomid;
        bobMessages.Clear(ServerMessageID.ServerEnterRoomRsp);
        ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        annMessages.Await(ServerMessageID.ServerRoguelikeTotalPrize, Server_Roguelike_Total_Prize.Parser);
        // An earlier message with a room's id would satisfy the wait below, even if Ann's return
        // brought her no new one.
        annMessages.Clear(ServerMessageID.ServerRoguelikeAimId);
        ann.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer });
        ann.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Assert.Equal(room, annMessages.Await(ServerMessageID.ServerRoguelikeAimId, Server_Roguelike_AimID.Parser).Room.Roomid);
        // Bob's older arrivals were cleared before Ann left. One that is here now would mean that
        // her return has moved him to another room.
        Assert.False(bobMessages.Has(ServerMessageID.ServerEnterRoomRsp));
    });

    /// <summary>Bob has closed his game.</summary>
    [Fact]
    public void OwnerWhoPlaysAgainAfterAFriendHasLeft_StartsOver() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!).Dispose();
        // Bob has come and gone. Once the server counts just one connection, which is Ann's,
        // nobody else is playing when she finishes and begins again.
        Headless.Until(() => world.Realm.Find(Realm.DungeonOf(7001))!.Peers.Count == 1);
        ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        ann.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomtype = WorldType.WorldRoguelikeServer });
        ann.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        ann.Send(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
        // The record had an entry for floor 1, so an empty list can only belong to a new run.
        Assert.Empty(messages.Await(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
    });

    /// <summary>Ann leads a team, and chooses a higher difficulty in the middle of a run.</summary>
    [Fact]
    public void TeamThatChoosesAnotherRun_StartsOver() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        ann.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { Name = "Moles", InstanceType = 1 });
        ann.Send(ClientMessageID.ClientInstanceTeamChangeInstanceReq, new Client_Instance_Team_Change_Instance_Req { InstanceType = 1, Difficulty = 2 });
        ann.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = 3 });
        // The server tells the team where to go, and Ann sends this destination back with the
        // room's id as text. The test takes it from the message, so it also checks that what the
        // server announces is enough to get in.
        var destination = messages.Await(ServerMessageID.ServerInstanceTeamNotifyEnter, Server_Instance_Team_Notify_Enter.Parser);
        ann.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req
        {
            Roomtype = (WorldType)destination.Roomtype, Roomid = $"{destination.Roomid}",
        });
        ann.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        ann.Send(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
        // Floor 1 is no longer listed: here the higher difficulty was chosen for the team, and
        // replaces the run that was under way.
        Assert.Empty(messages.Await(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
    });

    /// <summary>Ann has finished the run, and chooses another difficulty for the next one. Bob isn't in her team, so nobody has asked him.</summary>
    [Fact]
    public void FriendWhoReconnects_ContinuesTheRun() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        var (bobRecord, messages) = (world.Realm.Players.Find(7002)!, new ReceivedMessages());
        // The login at the lobby changes this same record object, so Bob's place in the dungeon is
        // kept in a tuple and written back afterwards. Without that, he would connect to another
        // room.
        var place = (bobRecord.Room, bobRecord.X, bobRecord.Z);
        using var bobAtTheLobby = RemotePlayer.EnterLobby(world.Realm, bobRecord);
        (bobRecord.Room, bobRecord.X, bobRecord.Z) = place; // The login has ended his visit.
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        // Bob has to be connected while Ann finishes, so that the run still has another player.
        // His connection closes as soon as she has sent her request.
        using (RemotePlayer.Enter(world.Realm, bobRecord))
            ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        // Ann's connection is the one that remains in the dungeon. Bob is only cut off from it:
        // his connection to the lobby stays open. That is the difference from the test in which he
        // has closed his game and the run starts over.
        Headless.Until(() => world.Realm.Find(Realm.DungeonOf(7001))!.Peers.Count == 1);
        ann.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req
        {
            Roomtype = WorldType.WorldRoguelikeServer, Personworldinfo = new PersonWorldInfo { Charpter = 1, Mode = 2 },
        });
        messages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        ann.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        // Ann has asked for mode 2. She is let in, but is told that another run is going on.
        Assert.Equal(OthersArePlaying, messages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);
        // The variable gets a new collector here, so the wait below can't find anything that Ann
        // has received.
        using var bob = RemotePlayer.Enter(world.Realm, bobRecord, messages = new ReceivedMessages());
        bob.Send(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
        Assert.Single(messages.Await(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
    });

    /// <summary>
    /// Ann has chosen a higher difficulty, but joined Bob, who is still playing. Then he joins her team. When she plays again, nobody has
    /// asked him about another run.
    /// </summary>
    [Fact]
    public void OwnerWhoJoinsTheCurrentRun_DoesNotRestartItLater() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out _);
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        PlayAgain(new PersonWorldInfo { Charpter = 1, Mode = 2 });
        // Ann's choice of mode 2 isn't carried out while Bob is playing. The rest of the test
        // checks that it isn't made up for later.
        Assert.Equal(OthersArePlaying, annMessages.Await(ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId);
        ann.Send(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = 7002 });
        // The server makes up the team's id. Bob reads it from the invitation and has to return it
        // when he accepts.
        string team = bobMessages.Await(ServerMessageID.ServerInstanceTeamInviteNtf, Server_Instance_Team_Invite_Ntf.Parser).Teamid;
        bob.Send(ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = team, Confirm = 1 });
        // Bob must be in the team before Ann plays again, or the second round would only repeat
        // the first one, with a friend outside her team.
        bob.AwaitRoom();
        PlayAgain(choice: null);
        bob.AwaitRoom();
        // A restart would send Bob to another world. Ann's requests and Bob's connection have both
        // been waited for, so such a message would be here by now.
        Assert.False(bobMessages.Has(ServerMessageID.ServerChangeWorld));

        // Ann leaves the run and comes back with a choice, or without one if it is null. She
        // reports that she is ready only after the change of world. Waiting for the room at the
        // end keeps messages on Bob's connection from overtaking hers.
        void PlayAgain(PersonWorldInfo? choice)
        {
            ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
            ann.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req
            {
                Roomtype = WorldType.WorldRoguelikeServer, Personworldinfo = choice,
            });
            ann.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
            ann.AwaitRoom();
        }
    });

    /// <summary>Otherwise, Ann's action buttons would go on waiting for the end of the action.</summary>
    [Fact]
    public void GuestWhoGoesToTheNextRoom_EndsTheOwnersAction() => FreshClient.Run(static () =>
    {
        // Naming the box makes DungeonBefore write Ann's id into it, even though the kind is the
        // default one. Without a name, the crate would belong to nobody.
        using var world = DungeonBefore(DungeonRoomKind.Lucky, out var side, box: "crate");
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!);

        // The crate is the first entity in the room.
        ann.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Hammer, TargetObjId = 2_000_000 });
        // A type other than 0 shows that the hammering has begun. Without this wait, Bob could go
        // through the door before there was an action to end.
        Assert.NotEqual(0, messages.Await(ServerMessageID.ServerActionState, Server_Action_State.Parser).Actiontype);
        messages.Clear(ServerMessageID.ServerEnterRoomRsp);
        bob.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        messages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        // The first state is still among the messages, so the last one counts. It must be 0 by the
        // time the arrival in the next room is there.
        Assert.Equal(0, messages.Last(ServerMessageID.ServerActionState, Server_Action_State.Parser)!.Actiontype);
    });

    /// <summary>The game was updated in the meantime.</summary>
    [Fact]
    public void RemovedTableRows_DoNotLockPlayersIn() => FreshClient.Run(static () =>
    {
        // Dungeon 99, the millstone, offer 99, the talent and the mill refer to rows that the
        // tables no longer have, and DungeonBefore adds errand 99999. They concern different
        // steps, so the test goes through all of them: the login, the door, the next room and the
        // offers.
        using var world = DungeonBefore(DungeonRoomKind.Shop, out var side, """
            "dungeon": 99, "wares": [{ "good": "millstone", "x": 0, "z": 0 }], "camp": { "stall": { "7001": { "offers": [99] } } }, "talents": { "7001": ["milling"] },
            """, structure: "mill");
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);

        // A removed quest doesn't stop the others from expiring.
        const int Expired = 3;
        // The pattern wants exactly one quest in the list. Both 99999 and 2018 have 0 left, and
        // 99999 comes first in the record. If the server stopped there, 2018 wouldn't get status
        // 3.
        Headless.Until(() => messages.Last(ServerMessageID.ServerTaskScheduleNtf, Server_TaskSchedule_Ntf.Parser)
            is { Tasks: [{ TaskId: 2018, Status: Expired }] });
        connection.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        messages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser);
        // The login has already brought a ready message. It is cleared so that the next wait is
        // about the room behind the door, where the mill stands.
        messages.Clear(ServerMessageID.ServerReadyRsp);
        connection.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        connection.Send(ClientMessageID.ClientRoguelikeRequireReq, new Client_Roguelike_Require_Req());
        // The stall in Ann's record has the unknown offer 99. The content of the answer doesn't
        // matter here, only that there is one.
        messages.Await(ServerMessageID.ServerRoguelikeRequireRsp, Server_Roguelike_Require_Rsp.Parser);
    });

    /// <summary>On the next visit, the owner starts over. The guest continues the old run.</summary>
    [Fact]
    public void GuestOfAFinishedRun_ReachesTheCamp() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Camp, out var side, "\"isOver\": true,");
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        connection.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        // The gate to the camp works differently from a door within the floor: the server first
        // announces a change of world, and the enter-room message comes only after Bob has asked
        // to join.
        messages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        connection.Send(ClientMessageID.ClientJoinRoom, new Client_Join_Room());
        Assert.Equal(WorldType.WorldCamp, messages.Await(ServerMessageID.ServerEnterRoomRsp, Server_Enter_Room_Rsp.Parser).Roomtype);
    });

    /// <summary>The owner has finished the run. One guest is still there when another one arrives.</summary>
    [Fact]
    public void NewGuest_DoesNotRestartTheRun() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Camp, out _, "\"isOver\": true,");
        var (bobMessages, eveMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        // Bob has to be in the dungeon before Eve arrives, since the test is about a guest who
        // joins one that is still there.
        bobMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        var eve = world.Create("Eve");
        // Setting the room on the server's record sends Eve's login to Ann's dungeon, without an
        // invitation or a search for a team.
        eve.Room = Realm.DungeonOf(7001);
        using var connection = new RemotePlayer(world.Realm.Find(eve.Room)!, "Eve", eveMessages);
        connection.Send(ClientMessageID.ClientAuthGameRequest,
            new Client_AuthGameRequest { RoleId = eve.Card.RoleId, Token = world.Realm.GameTokenFor(eve.Card.RoleId) });
        connection.Send(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req());
        connection.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        eveMessages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // Once Bob sees Eve, her arrival is complete. Only then does it mean anything that he
        // hasn't been sent to another world.
        Headless.Until(() =>
            bobMessages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Any(static message => message.Creature.Name == "Eve"));
        Assert.False(bobMessages.Has(ServerMessageID.ServerChangeWorld));
    });

    /// <summary>Ann closed the game while it showed her results.</summary>
    [Fact]
    public void OwnerOfAFinishedRun_StartsOver() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Camp, out _);
        var messages = new ReceivedMessages();
        // The connection ends with this block, when the results have been sent and before Ann has
        // asked for another run.
        using (var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages))
        {
            connection.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
            messages.Await(ServerMessageID.ServerRoguelikeTotalPrize, Server_Roguelike_Total_Prize.Parser);
        }
        // The same room object takes the second login, so the test also covers what the dungeon
        // still holds in memory, and not only its saved record.
        var dungeon = world.Realm.Find(Realm.DungeonOf(7001))!;
        Headless.Until(() => dungeon.Peers.Count == 0);
        // The new collector rules out that the last check reads the room's id from Ann's first
        // visit.
        using var next = new RemotePlayer(dungeon, "Ann", messages = new ReceivedMessages());
        next.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7001, Token = world.Realm.GameTokenFor(7001) });
        next.Send(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req { Reconnect = 1 });
        next.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        // The record had placed Ann in the exit room. Room 1 shows that she is at the beginning of
        // a run again, although her client says that it reconnects.
        Assert.Equal(1u, messages.Await(ServerMessageID.ServerRoguelikeAimId, Server_Roguelike_AimID.Parser).Room.Roomid);
    });

    /// <summary>The crate belongs to nobody, and the players don't return to the room.</summary>
    [Fact]
    public void ItemsInACrate_ReturnToTheirOwner() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Camp, out var side);
        var bob = world.Realm.Players.Find(7002)!;
        var messages = new ReceivedMessages();
        using (var connection = RemotePlayer.Enter(world.Realm, bob, messages))
        {
            // The crate is the first entity in the room, and the axe the first item in Bob's bag.
            const int crate = 2_000_000;
            connection.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = crate });
            connection.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = 1 });
            // The move must have succeeded before Bob leaves. If it had been refused, the axe
            // would still be in his bag, and the last check would pass for the wrong reason.
            Assert.Equal(Game_ErrorCode.Success, messages.Await(ServerMessageID.ServerClickChangeItemRsp, Server_Click_Change_Item_Rsp.Parser).ErrorCode);
            connection.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
            messages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        }
        // Bob has passed through the gate without taking the axe out, so it can only be with him
        // because the server has returned it.
        Assert.Contains("axe", Inventory.CountEverything(bob).Keys);
    });

    /// <summary>Ann takes the crate apart.</summary>
    [Fact]
    public void ItemsInAFriendsBox_ReturnToTheirOwner() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Camp, out var side, box: "crate");
        var (annRecord, bobRecord) = (world.Realm.Players.Find(7001)!, world.Realm.Players.Find(7002)!);
        var (bobMessages, annMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var bob = RemotePlayer.Enter(world.Realm, bobRecord, bobMessages);

        // The crate is the first entity in the room, and the axe the first item in Bob's bag.
        const int crate = 2_000_000;
        bob.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = crate });
        bob.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = 1 });
        // The axe has to be in the crate before Ann arrives and breaks it, or there would be
        // nothing to return.
        Assert.Equal(Game_ErrorCode.Success, bobMessages.Await(ServerMessageID.ServerClickChangeItemRsp, Server_Click_Change_Item_Rsp.Parser).ErrorCode);
        using var ann = RemotePlayer.Enter(world.Realm, annRecord, annMessages);
        ann.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Hammer, TargetObjId = crate });
        // The log comes out of the broken crate, so its appearance shows that Ann has finished.
        // Hammering takes a while, and the test has to let game time pass for it.
        Headless.PassTimeUntil(() => annMessages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser)
            .Any(static message => message.Creature.Prefab == "log"));
        ann.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        annMessages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        // Either way, Bob has his axe back: it may be among his belongings or in a letter to him.
        // The check is repeated because the server may not have saved the letter yet.
        Headless.Until(() => Inventory.CountEverything(bobRecord).ContainsKey("axe") || world.Read("letters/7002").Contains("axe"));
        // The crate was Ann's, so its material goes to her, even though the thing inside it goes
        // to Bob.
        Assert.Contains("log", Inventory.CountEverything(annRecord).Keys);
    });

    /// <summary>Both players have the mailbox open at the same time. Ann returns to the room later.</summary>
    [Fact]
    public void Mailbox_SendsItemsOfEachPlayerOnce() => FreshClient.Run(static () =>
    {
        const int boxId = 2_000_000; // the first entity in the room
        const int done = 0;
        const int rejected = 1;
        // The given JSON takes the place of the default empty list of things, so the mailbox holds
        // nothing but the shares: honey for Ann and rope for Bob, each at place 1 of its own list.
        using var world = DungeonBefore(DungeonRoomKind.Camp, out _, box: "bitten_mailbox", inside: """
            "shares": { "7001": [{ "kind": "honey", "place": 1 }], "7002": [{ "kind": "rope", "place": 1 }] }
            """);
        var (annRecord, annMessages, bobMessages) = (world.Realm.Players.Find(7001)!, new ReceivedMessages(), new ReceivedMessages());
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        using (var ann = RemotePlayer.Enter(world.Realm, annRecord, annMessages))
        {
            // Bob opens the mailbox first and doesn't open it again. Ann's two attempts therefore
            // come between his opening and his mailing, and must not spoil his share.
            Open(bob);
            Open(ann);
            Assert.Equal(done, Mail(ann, annMessages));
            Open(ann);
            // Ann's honey is gone, so the same slot has nothing more for her. Bob's rope is at
            // place 1 as well, and must not be sent in its stead.
            Assert.Equal(rejected, Mail(ann, annMessages));
        }
        annMessages = new ReceivedMessages();
        using var returned = RemotePlayer.Enter(world.Realm, annRecord, annMessages);
        // The first value is Ann's, the second Bob's. Nothing is left for her, so the mailbox
        // doesn't appear when she returns. For Bob, whose rope is still in it, it has to stay.
        Assert.Equal((false, true), (Sees(annMessages), Sees(bobMessages)));
        Assert.Equal(done, Mail(bob, bobMessages));
        Headless.Until(() => world.Read("letters/7001").Contains("honey") && world.Read("letters/7002").Contains("rope"));
        // Once both letters are written, neither item may remain in the saved dungeon, from where
        // it could be handed out again.
        Assert.DoesNotMatch("honey|rope", world.Read("rooms/cellar%207001"));

        static void Open(RemotePlayer player) => player.Send(
            ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = boxId });

        // Asks for the item in slot 1 to be mailed and returns the server's result. Ann calls this
        // twice: without the clearing, the second call could return the first answer, 0, although
        // the server now answers 1.
        static int Mail(RemotePlayer player, ReceivedMessages messages)
        {
            messages.Clear(ServerMessageID.ServerRoguelikeMail);
            player.Send(ClientMessageID.ClientRoguelikeMail, new Client_Roguelike_Mail { List = { new RlMailItem { Type = bag_type.Container, Slot = 1 } } });
            return messages.Await(ServerMessageID.ServerRoguelikeMail, Server_Roguelike_Mail.Parser).Ret;
        }

        // The mailbox counts as seen if it has appeared and hasn't disappeared. The order isn't
        // looked at, so one that went and came back would count as gone. Ann's second visit
        // therefore has a collector of its own.
        static bool Sees(ReceivedMessages messages) =>
            messages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Any(static message => message.Creature.UserObjId == boxId)
            && !messages.All(ServerMessageID.ServerCreatureDisappear, Server_Creature_Disappear.Parser).Any(static message => message.ObjId == boxId);
    });

    /// <summary>Ann and Bob both have honey in Ann's campfire, and Bob has cooked there.</summary>
    [Fact]
    public void MixedItemsOfTheSameKind_ReturnToTheirOwners() => FreshClient.Run(static () =>
    {
        // The fire begins with 3 honey that are Ann's and with a meal of 2 portions that is Bob's.
        // Bob brings 1 honey in his bag instead of the usual axe.
        using var world = DungeonBefore(DungeonRoomKind.Camp, out var side, box: "campfire", bag: "honey", inside: """
            "things": [{ "kind": "honey", "place": 1, "count": 3, "by": 7001 }], "meal": { "dish": "roast", "portions": 2, "ready": 1e9, "by": 7002 }
            """);
        var bob = world.Realm.Players.Find(7002)!;
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.Enter(world.Realm, bob, messages);

        // The fire is the first entity in the room. Its honey is the first item, and the honey in Bob's bag the second one.
        connection.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Rummage, TargetObjId = 2_000_000 });
        connection.Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = 2 });
        Assert.Equal(Game_ErrorCode.Success, messages.Await(ServerMessageID.ServerClickChangeItemRsp, Server_Click_Change_Item_Rsp.Parser).ErrorCode);
        connection.Send(ClientMessageID.ClientRoguelikeEnterDoor, new Client_Roguelike_EnterDoor { Door = (uint)side });
        messages.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        // Bob's 1 honey joins Ann's 3, which makes 4 of a kind in the fire. He must get back just
        // the 1 that he put in, and his 2 portions. Sorting makes the order of his belongings
        // irrelevant.
        Assert.Equal([("honey", 1), ("roast", 2)], Inventory.CountEverything(bob).Select(static own => (own.Key, own.Value)).Order());
    });

    [Fact]
    public void GuestWhoQuits_ReturnsToTheEntranceInTheValley() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(("roles/7002", """
            {
                "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001", "x": 100, "z": 100,
                "dungeons": { "aboveX": 20000, "aboveZ": 3500 }
            }
            """));
        var bob = world.Realm.Players.Find(7002)!;
        // The visit is ended by a direct call instead of a client message, so Bob needn't be
        // connected. The change is made inside Database.Run, like the tests' other direct calls
        // that change the realm's data.
        world.Realm.Database.Run(() => world.Realm.EndVisit(bob));
        // Bob's position changes from (100, 100) in the dungeon to the one that his record keeps
        // under "dungeons".
        Assert.Equal((Realm.FirstRoom, 20000, 3500), (bob.Room, bob.X, bob.Z));
    });

    [Fact]
    public void LateGuest_GetsNoRewardForEarlierFloors() => FreshClient.Run(static () =>
    {
        const int rewardWaits = 1;
        using var world = DungeonBefore(DungeonRoomKind.Camp, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        // DungeonBefore lists only 7001 and 7002 under "won". Eve isn't there, so the entry for
        // floor 1 must not promise her a reward.
        var eve = world.Create("Eve");
        eve.Room = Realm.DungeonOf(7001);
        // Both ask about the same floor. Bob's connection closes before Eve's opens, and each has
        // an own collector, so neither answer can be taken for the other.
        foreach (var (role, gets) in new[] { (world.Realm.Players.Find(7002)!, true), (eve, false) })
        {
            var messages = new ReceivedMessages();
            using var connection = RemotePlayer.Enter(world.Realm, role, messages);
            connection.Send(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
            // Eve sees the floor as well. What differs is the flag for the reward, not the length
            // of the list.
            var floor = Assert.Single(messages.Await(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
            Assert.Equal(gets, floor.PrizeFlag == rewardWaits);
        }
    });

    [Fact]
    public void OffersInTheCamp_BelongToEachPlayer() => FreshClient.Run(static () =>
    {
        // Ann's bag must hold enough to pay for offer 1, or the purchase below wouldn't go
        // through. Bob only refreshes his offers, and needs no goods for that.
        using var world = new TestRealm(
            ("roles/7001", """
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001", "belongings": { "bag": [
                        { "kind": "gold", "place": 1, "count": 20 }, { "kind": "mushroom", "place": 2, "count": 9 }, { "kind": "meat", "place": 3, "count": 9 },
                        { "kind": "feather", "place": 4, "count": 9 }, { "kind": "stone", "place": 5, "count": 9 }
                    ] }
                }
                """),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""),
            ("rooms/cellar%207001", """{ "cellar": { "seed": 4, "chamber": 0 } }"""));
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        const uint None = 0;
        // Ann's offers are noted before Bob refreshes his, so that a change to hers would show
        // later.
        uint[] offers = Goods(Buy(None));
        bob.Send(ClientMessageID.ClientRoguelikeCampShopRefreshReq, new Client_Roguelike_CampShop_Refresh_Req());
        // One refresh leaves Bob with 1. Ann hasn't refreshed anything and still has 2 below, so
        // the number is counted for each player separately.
        Assert.Equal(1, bobMessages.Await(ServerMessageID.ServerRoguelikeRequireRsp, Server_Roguelike_Require_Rsp.Parser).RefreshDayTimes);
        var sold = Buy(1);
        Assert.Equal((2, 1), (sold.RefreshDayTimes, sold.RoguelikeRequireList.Count(static offer => offer.IsbuyPrefab)));
        // The goods are the same and in the same order: neither Bob's refresh nor Ann's purchase
        // has changed them. The offer that she has bought stays in the list and is only marked.
        Assert.Equal(offers, Goods(sold));

        static uint[] Goods(Server_Roguelike_Require_Rsp stall) => [.. stall.RoguelikeRequireList.Select(static offer => offer.RewardItem.PrefabId)];

        // Buys an offer, or only requests the list.
        Server_Roguelike_Require_Rsp Buy(uint offerId)
        {
            // This is called twice. A leftover answer would show the offers as they were before
            // the purchase.
            annMessages.Clear(ServerMessageID.ServerRoguelikeRequireRsp);
            ann.Send(ClientMessageID.ClientRoguelikeRequireReq, new Client_Roguelike_Require_Req { Ret = offerId });
            return annMessages.Await(ServerMessageID.ServerRoguelikeRequireRsp, Server_Roguelike_Require_Rsp.Parser);
        }
    });

    [Fact]
    public void DisconnectedFighter_IsInTheResultsAndGetsAShareOfTheReward() => FreshClient.Run(static () =>
    {
        using var world = MeetBoss();
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        // Bob stays connected just until one of his attacks has hurt the boss. That hit is what
        // makes him a fighter.
        using (var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages))
            Strike(bob, bobMessages, () => HitsOnBoss(bobMessages).Length > 0);
        // Bob must really be gone before the others arrive, since the test is about a fighter who
        // isn't there when the boss falls.
        Headless.Until(() => world.Realm.Find(Realm.DungeonOf(7001))!.Peers.Count == 0);

        // Eve has left the run, and is still looking at her results. She gets nothing.
        var eveRecord = world.Create("Eve");
        eveRecord.Room = Realm.DungeonOf(7001);
        using var eve = RemotePlayer.Enter(world.Realm, eveRecord);
        eve.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        // Bob's hit happened before Ann came. She goes on attacking until the server announces
        // what the boss has dropped.
        Strike(ann, annMessages, () => annMessages.Has(ServerMessageID.ServerInstanceTeamBossDrop));
        ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        // Bob isn't connected any more, but has to be in the results. Contains leaves open who
        // else is listed.
        Assert.Contains(7002, annMessages.Await(ServerMessageID.ServerDungeonEndInfo, Server_Dungeon_End_Info.Parser)
            .TeamInfo.Select(static member => member.PlayerUUID));
        string dungeon = "";
        // The reward is saved some time after the boss has fallen. Assigning the text inside the
        // condition keeps the version that passed, so the next lines examine the same one.
        Headless.Until(() => (dungeon = world.Read("rooms/cellar%207001")).Contains("\"prize\""));
        var prize = JsonNode.Parse(dungeon)!["structures"]!.AsArray().Single(static structure => $"{structure!["kind"]}" == "prize");
        // The shares go to both fighters, whether connected or not, and to nobody else: Eve's id
        // would make the list longer and fail the comparison.
        Assert.Equal(["7001", "7002"], prize!["shares"]!.AsObject().Select(static share => share.Key).Order());
    });

    /// <summary>Bob has hit the boss, but finished the run before Ann defeats it. The servers restart in the meantime.</summary>
    [Fact]
    public void FighterWhoHasFinishedTheRun_GetsNoShareOfTheReward() => FreshClient.Run(static () =>
    {
        using var world = MeetBoss();
        var messages = new ReceivedMessages();
        using (var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages))
        {
            Strike(bob, messages, () => HitsOnBoss(messages).Length > 0);
            bob.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
            // The server has to deal with Bob's exit before his connection closes. Otherwise, he
            // could pass for a fighter who was only cut off, and who does get a share.
            bob.AwaitRoom();
        }
        // The new realm knows about Bob's hit and his exit only from the records, so it matters
        // that the dungeon saves both.
        using var later = new TestRealm(world.Records);
        using var ann = RemotePlayer.Enter(later.Realm, later.Realm.Players.Find(7001)!, messages = new ReceivedMessages());
        Strike(ann, messages, () => messages.Has(ServerMessageID.ServerInstanceTeamBossDrop));
        string dungeon = "";
        Headless.Until(() => (dungeon = later.Read("rooms/cellar%207001")).Contains("\"prize\""));
        var prize = JsonNode.Parse(dungeon)!["structures"]!.AsArray().Single(static structure => $"{structure!["kind"]}" == "prize");
        // Only Ann is left. Bob's hit alone would have earned him a share, as the test above
        // shows, but his exit cancels it.
        Assert.Equal(["7001"], prize!["shares"]!.AsObject().Select(static share => share.Key));
    });

    /// <summary>Otherwise, a crash of the servers would heal Bob, but not the boss.</summary>
    [Fact]
    public void Wounds_AreSavedDuringTheFight() => FreshClient.Run(static () =>
    {
        using var world = MeetBoss();
        var messages = new ReceivedMessages();
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        // Bob doesn't attack here and Ann isn't connected, so the damage is what he suffers
        // himself. MeetBoss has given him a health of 9000, and that number must be gone from his
        // saved record while the fight is still on.
        Headless.PassTimeUntil(() => messages.Has(ServerMessageID.ServerShowTakeDamage));
        Assert.DoesNotContain("\"health\": 9000", world.Read("roles/7002"));
    });

    [Fact]
    public void Loot_IsDividedEvenly() => FreshClient.Run(static () =>
    {
        using var world = MeetBoss();
        var (annMessages, bobMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annMessages);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobMessages);
        // Both have to hurt the boss to count as fighters. Bob stops after his first hit and Ann
        // does the rest, so an even division can't have followed the damage that each has done.
        Strike(bob, bobMessages, () => HitsOnBoss(bobMessages).Length > 0);
        Strike(ann, annMessages, () => annMessages.Has(ServerMessageID.ServerInstanceTeamBossDrop));
        ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
        // The boss leaves 8 items in all. Waiting for the total of both players means that nothing
        // is still on its way when Ann's half, 4, is checked.
        Headless.Until(() => Received(annMessages) + Received(bobMessages) == 8);
        Assert.Equal(4, Received(annMessages));

        // Only bag messages that give a pickup as their reason count. An item may come as a stack,
        // so the numbers are added and not the entries: a stack of 3 and a single item make 4.
        static int Received(ReceivedMessages messages) => messages.All(ServerMessageID.ServerBagNtf, Server_Bag_Ntf.Parser)
            .Where(static message => message.ReasonType == item_reason_type.PickUp).SelectMany(static message => message.Addinfo)
            .Sum(static item => item.Num);
    });

    /// <summary>The client names the boss several times as a target, and then claims to have just entered the room.</summary>
    [Fact]
    public void Skill_HitsEachEnemyOnceAndCoolsDown() => FreshClient.Run(static () =>
    {
        using var world = MeetBoss();
        var messages = new ReceivedMessages();
        using var connection = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, messages);
        Strike(connection, messages, () => HitsOnBoss(messages).Length > 0);
        // The spear's damage is the yardstick: a hit on the boss with another number counts as one
        // by the skill. This needs a skill whose damage differs from the spear's.
        int spearDamage = HitsOnBoss(messages)[0];
        // The skill's id comes from what the server says that Bob has learnt. The boss is listed
        // five times, so a server that struck once for each entry would show five hits.
        var skill = new Client_Player_Attack_Req
        {
            Skillid = messages.All(ServerMessageID.ServerLearnSkillRsp, Server_LearnSkill_Rsp.Parser)[0].Skill.Skillid,
            TargetObjIds = { Enumerable.Repeat((int)BossOf(messages), 5) },
        };
        // The second round asks for the skill again while it is cooling down, right after the
        // claim to have entered the room. Waiting for i answers keeps the rounds apart, so the
        // second request can't come before the first one is settled.
        for (int i = 1; i <= 2; i++)
        {
            connection.Send(ClientMessageID.ClientPlayerAttackReq, skill);
            connection.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
            Headless.Until(() => messages.All(ServerMessageID.ServerPlayerAttackRsp, Server_Player_Attack_Rsp.Parser).Count == i);
        }
        // Two requests with five targets each would make ten hits if they were taken at their
        // word. Only one is allowed: the repeated targets count once, and the second request does
        // no damage.
        Assert.Single(HitsOnBoss(messages), hit => hit != spearDamage);

        // A client that sends the request too early is told how long the cooldown still takes.
        var cooldowns = messages.All(ServerMessageID.ServerUpdateSkillRsp, Server_UpdateSkill_Rsp.Parser);
        Assert.Equal(2, cooldowns.Count);
        Assert.All(cooldowns, static cooldown => Assert.True(Assert.Single(cooldown.Skills).Skillleftcd > 0));
    });

    /// <summary>It takes two seconds to bind wounds. Bob freezes to death before that.</summary>
    [Fact]
    public void DeadPlayer_DoesNotFinishASlowSkill() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "cellar 7001" }"""),
            ("roles/7002", """
            { "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001", "body": { "health": 1, "warmth": -99 } }
            """),
            ("rooms/cellar%207001", """{ "cellar": { "seed": 4, "chamber": 1 } }"""));
        var (annsMessages, bobsMessages) = (new ReceivedMessages(), new ReceivedMessages());
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, annsMessages);
        using var bob = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!, bobsMessages);
        double start = Clock.GameTime;
        Headless.PassTimeUntil(() => Clock.GameTime > start + 3);
        var bindWounds = new Client_Player_Attack_Req { Skillid = 2 };
        bob.Send(ClientMessageID.ClientPlayerAttackReq, bindWounds);
        // The result 0 shows that the skill was accepted and has begun. If it had been refused,
        // the test would prove nothing, as there would be nothing to finish.
        Assert.Equal(0, bobsMessages.Await(ServerMessageID.ServerPlayerAttackRsp, Server_Player_Attack_Rsp.Parser).Result);
        Headless.PassTimeUntil(() => bobsMessages.Has(ServerMessageID.ServerGhostFlagChange));

        // Ann begins later. When she has finished, Bob would have, too.
        ann.Send(ClientMessageID.ClientPlayerAttackReq, bindWounds);
        // The update of a skill comes when its action is finished, which makes Ann's a clock for
        // Bob's.
        Headless.PassTimeUntil(() => annsMessages.Has(ServerMessageID.ServerUpdateSkillRsp));
        bob.AwaitRoom();
        // Waiting for Bob's connection comes first, so that a late update of his skill couldn't
        // slip past this check.
        Assert.False(bobsMessages.Has(ServerMessageID.ServerUpdateSkillRsp));
    });

    /// <summary>Ann and Bob face the boss in Ann's dungeon. They have far more health than usual.</summary>
    static TestRealm MeetBoss()
    {
        // The second half of both role records, with the closing brace. It is appended to a first
        // half that ends with a comma, so further members would have to go in front of it.
        const string Fighter = """
            "room": "cellar 7001", "body": { "health": 9000 }, "belongings": { "worn": [{ "kind": "spear", "place": 1 }] } }
            """;
        // The record below has seed 4, and this is floor 1, hence 5 here. The two must agree, or
        // the id would belong to a room of another layout. First throws if the floor has no room
        // with a boss.
        int lair = new DungeonFloor(floor: 1, seed: 5).Rooms.First(static dungeonRoom => dungeonRoom.Kind == DungeonRoomKind.Boss).Id;
        return new TestRealm(
            ("roles/7001", """{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, """ + Fighter),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, """ + Fighter),
            ("rooms/cellar%207001", $$"""{ "cellar": { "seed": 4, "chamber": {{lair}} } }"""));
    }

    /// <summary>
    /// Returns the id by which this player's client knows the boss. The announcement names only a
    /// prefab, so the id comes from the last creature that has appeared with it. Neither kind of
    /// message may be cleared before this is called, as it is called again for each blow.
    /// </summary>
    static uint BossOf(ReceivedMessages messages)
    {
        string prefab = messages.Await(ServerMessageID.ServerInstanceTeamBossSpawnNtf, Server_Instance_Team_Boss_Spawn_Ntf.Parser).Prefab;
        return messages.All(ServerMessageID.ServerCreatureAppear, Server_Creature_Appear.Parser).Last(message => message.Creature.Prefab == prefab).Creature.UserObjId;
    }

    /// <summary>The damage of each hit.</summary>
    static int[] HitsOnBoss(ReceivedMessages messages) => [.. messages.All(ServerMessageID.ServerShowTakeDamage, Server_Show_Take_Damage.Parser)
        .Where(hit => hit.ObjId == BossOf(messages)).Select(static hit => hit.Damage)];

    /// <summary>Attacks until the condition is met. The boss has to come close first.</summary>
    static void Strike(RemotePlayer by, ReceivedMessages messages, Func<bool> isOver)
    {
        // The condition is checked before each blow, so none is struck if it already holds. After
        // a blow, it is checked again only when the server has answered.
        while (!isOver())
        {
            // An old answer would end the wait below at once, and the attacks would be sent
            // without waiting for each other.
            messages.Clear(ServerMessageID.ServerPlayActionRsp);
            by.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req { ActionType = Com_Actions.Attack, TargetObjId = (int)BossOf(messages) });
            Headless.Until(() =>
            {
                // The small steps let game time go on during the wait, so that the boss can walk
                // up to the player and the blow can be carried out.
                Headless.Frame(0.05);
                return messages.Has(ServerMessageID.ServerPlayActionRsp);
            });
        }
    }

    /// <summary>Bob joined Ann before she blocked him, and is still in her dungeon.</summary>
    [Fact]
    public void BlockedGuest_IsKicked() => FreshClient.Run(static () =>
    {
        // Ann isn't connected in this test. Her saved list of blocked players must be enough.
        using var world = new TestRealm(
            TestRealm.Ann, ("friends/7001", """{ "blocked": { "7002": 1 } }"""),
            ("roles/7002", """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "cellar 7001" }"""));
        var bob = world.Realm.Players.Find(7002)!;
        using var connection = RemotePlayer.Enter(world.Realm, bob);
        // The check is on Bob's record, so he must be placed in the first room, and not merely
        // lose his connection to the dungeon.
        Headless.Until(() => bob.Room == Realm.FirstRoom);
    });

    /// <summary>
    /// Ann's game runs the servers. She has finished, and closes it while Bob is still playing. After the restart, she is back before Bob's
    /// client has reconnected, and starts another run.
    /// </summary>
    [Fact]
    public void GuestWhoseRunIsOverAfterARestart_IsNotTakenIntoTheNextOne() => FreshClient.Run(static () =>
    {
        using var world = DungeonBefore(DungeonRoomKind.Mail, out _, "\"floors\": { \"1\": { \"seconds\": 60 } },");
        var messages = new ReceivedMessages();
        // Both connections are still open when the realm is disposed inside the block. Bob
        // therefore doesn't quit the dungeon himself before the servers stop.
        using (RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!))
        using (var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages))
        {
            ann.Send(ClientMessageID.ClientRoguelikeExit, new Client_Roguelike_Exit());
            // The results show that the server has dealt with Ann's exit. Without this wait, the
            // servers could stop while she still counted as playing.
            messages.Await(ServerMessageID.ServerRoguelikeTotalPrize, Server_Roguelike_Total_Prize.Parser);
            world.Realm.Dispose();
        }
        using var later = new TestRealm(world.Records);
        using var owner = new RemotePlayer(AssignRoom(7001), "Ann", messages = new ReceivedMessages());
        owner.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = 7001, Token = later.Realm.GameTokenFor(7001) });
        owner.Send(ClientMessageID.ClientEnterGameNormalReq, new Client_Enter_Game_Normal_Req());
        owner.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        owner.Send(ClientMessageID.ClientRoguelikeInfoReq, new Client_Roguelike_Info_Req());
        // Ann doesn't get the finished run back: the entry for floor 1 is gone.
        Assert.Empty(messages.Await(ServerMessageID.ServerRoguelikeInfo, Server_Roguelike_Info.Parser).FloorInfoList);
        // This is asked only now, when Ann's new run has begun. Bob's old run is over, so he has
        // to go to the first room instead of the dungeon that he was in.
        Assert.Equal(Realm.FirstRoom, AssignRoom(7002).RoomId);

        // Asks the realm which room a role is to connect to. The call has to run inside
        // Database.Run, so the result is passed out through the captured variable. It must be set
        // when Run returns, and the last line relies on that.
        GameServer AssignRoom(ulong role)
        {
            GameServer? room = null;
            later.Realm.Database.Run(() => room = later.Realm.AssignRoom(later.Realm.Players.Find(role)!));
            return room!;
        }
    });

    /// <summary>Ann and Bob stand at a door in Ann's dungeon.</summary>
    /// <param name="next">The room behind the door.</param>
    /// <param name="more">Additional parts of the dungeon's record, as JSON.</param>
    /// <param name="structure">A structure in the next room.</param>
    /// <param name="box">A structure that Ann has built at the door; by default a crate that belongs to nobody.</param>
    /// <param name="inside">Additional parts of the box's record, as JSON.</param>
    /// <param name="bag">The item in Bob's bag.</param>
    static TestRealm DungeonBefore(
        DungeonRoomKind next, out Side side, string more = "", string? structure = null, string? box = null, string inside = "\"things\": []",
        string bag = "axe")
    {
        // Builds the floor that the server will build, so that ids and doors can be computed here:
        // seed 4 in the record plus floor 1 makes 5. If the seed in the record is changed, this
        // one must follow.
        var floor = new DungeonFloor(floor: 1, seed: 5);

        // The camp isn't one of the floor's rooms. It is behind the gate in the exit room.
        var goal = floor.Rooms.FirstOrDefault(dungeonRoom => dungeonRoom.Kind == next) ?? DungeonRoom.Camp;
        // The players stand in the first neighbour of the room that comes next. For the camp, no
        // neighbour is found, and the exit room is taken.
        var current = goal.Neighbours.Values.FirstOrDefault() ?? floor.Rooms.First(static dungeonRoom => dungeonRoom.Kind == DungeonRoomKind.Exit);
        // Looks for the side on which the next room lies. The camp isn't among the neighbours of
        // the exit room, so in that case the default pair supplies the side of the gate.
        side = current.Neighbours.FirstOrDefault(neighbour => neighbour.Value == goal, new(current.Gate ?? 0, goal)).Key;
        var door = current.Size.DoorAt(side) * 100;
        // The structure is listed under the id of the room behind the door, not of the one where
        // the players stand. Like the other additional parts, the fragment ends with a comma,
        // because another member follows it in the record.
        string structures = structure == null ? "" : $$"""
            "things": { "{{goal.Id}}": [{ "kind": "{{structure}}", "x": 0, "z": 0 }] },
            """;
        // The invariant format writes a decimal point whatever the culture of the machine is. With
        // a decimal comma, 12.5 would become 12,5 and break the JSON. Both players get the same
        // position, right at the door.
        string position = FormattableString.Invariant($"\"room\": \"cellar 7001\", \"x\": {door.X}, \"z\": {door.Y}");
        // All rooms of the floor are listed as done, so no unfinished room stands in the players'
        // way. Ann has a hammer for taking boxes apart, and Bob one item that can be put into
        // them. Without a named box, the crate's "by" is 0, otherwise 7001. The box stands at the
        // door, where both players can reach it.
        return new TestRealm(
            ("roles/7001", $$"""
                {
                    "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, {{position}},
                    "errands": { "open": { "2018": {} }, "left": { "99999": 0, "2018": 0 } },
                    "belongings": { "worn": [{ "kind": "hammer", "place": 1 }] }
                }
                """),
            ("roles/7002", $$"""
                {
                    "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, {{position}},
                    "belongings": { "bag": [{ "kind": "{{bag}}", "place": 1 }] }
                }
                """),
            ("rooms/cellar%207001", $$"""
                {
                    "structures": [{
                        "kind": "{{box ?? "crate"}}", "x": {{(int)door.X}}, "z": {{(int)door.Y}}, "by": {{(box == null ? 0 : 7001)}}, {{inside}}
                    }],
                    "cellar": {
                        "seed": 4, "chamber": {{current.Id}}, {{more}} {{structures}} "won": { "7001": {}, "7002": {} },
                        "done": [{{string.Join(',', floor.Rooms.Select(static dungeonRoom => dungeonRoom.Id))}}]
                    }
                }
                """));
    }
}
