/*
 * Plays a busy session on a prepared world while CrashPoints saves it without a break and keeps a
 * copy of the records at each change. Every copy then goes into a folder of its own, and a world
 * is started from it, as after a crash at that moment. Guests log in to all these worlds at once
 * and empty their mailboxes, so that things on their way reach a bag. Finally, regular expressions
 * count things in the saved records of each world, and each count has to be the one from before or
 * from after the action.
 */
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.RegularExpressions;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// The servers crash at every moment of a few busy seconds, and restart with what was saved. Actions are either complete then, or haven't
/// happened at all.
/// </summary>
public sealed class CrashTests
{
    /// <summary>
    /// The records below also spell out 7001 and 7002 in their names and JSON, so a changed number
    /// has to be changed there too.
    /// </summary>
    const ulong Ann = 7001, Bob = 7002, Zoe = 7004, Dan = 7005;

    /// <summary>A character of the other realm, whose number is in the id's upper bits.</summary>
    const ulong Cid = 7001 + (1UL << 28);

    const int NoFaults = 0;

    /// <summary>Actions with a regular expression, and how often it matches the records before and after the action.</summary>
    static readonly (string What, string Record, int Before, int After)[] actions =
    [
        ("a letter into the other realm", """ "kind": "axe" """, 1, 1),
        ("a gift to a player who moves on to another room", """ "kind": "spear" """, 1, 1),
        ("an item left in a friend's dungeon", """ "kind": "lantern" """, 1, 1),
        ("a defeated enemy and its loot", """ "(prefab": "capcroak|kind": "mushroom)" """, 1, 1),
        ("a campfire and its materials", """ "kind": "(log|stone|campfire)" """, 2, 1),
        ("a friendship between realms", """ "friends": \[\s*\d """, 0, 2),
        ("the end of a guild", """ "post": "post """, 3, 0),
        ("a deleted character and its guild", """ "name": "(Zoe|Larks)" """, 2, 0),
    ];

    /// <summary>
    /// The counts in the actions start from these records: Ann's log and stone are two matches
    /// until one campfire replaces them, and the Owls have three posts. Where both counts are 1, as
    /// for the axe, 0 would mean that the item is lost and 2 that it exists twice.
    /// </summary>
    static readonly (string Name, string Json)[] records =
    [
        ("Willowmere/roles/7001", Role(Ann, "Ann", """
            { "kind": "axe", "place": 1 }, { "kind": "spear", "place": 2 }, { "kind": "log", "count": 2, "place": 3 }, { "kind": "stone", "count": 4, "place": 4 }
            """)),
        ("Willowmere/roles/7002", Role(Bob, "Bob")),
        ("Willowmere/rooms/cellar%207001", """{ "dropped": [ { "what": { "kind": "lantern" }, "x": 0, "z": 0, "by": 7002 } ] }"""),
        ("Willowmere/guilds/1", """
            { "id": 1, "name": "Owls", "members": { "7001": { "post": "postPresident" }, "7002": { "post": "postMember" }, "7003": { "post": "postMember" } } }
            """),

        // Zoe belongs to Ann's account, so Ann can delete her.
        ($"Willowmere/roles/{Zoe}", Role(Zoe, "Zoe").Replace("\"account\": \"Zoe\"", "\"account\": \"Ann\"")),
        ("Willowmere/guilds/2", $$"""{ "id": 2, "name": "Larks", "members": { "{{Zoe}}": {} } }"""),
        ("Willowmere/friends/7001", $$"""{ "applications": { "{{Cid}}": 9999999999 } }"""),
        ($"Emberfen/roles/{Cid}", Role(Cid, "Cid")),

        // Dan is fighting the last enemy in a room of his dungeon.
        ($"Willowmere/roles/{Dan}", Role(Dan, "Dan").Replace("meadow", Realm.DungeonOf(Dan))),
        ($"Willowmere/rooms/cellar%20{Dan}", $$"""
            { "cellar": { "seed": 4, "chamber": {{new DungeonFloor(floor: 1, seed: 5).Rooms.First(static room => room.Kind == DungeonRoomKind.Normal).Id}},
              "enemies": [ { "prefab": "capcroak", "x": 3, "z": 0, "health": 1 } ] } }
            """),
    ];

    [Fact]
    public void CrashAtAnyMoment_LeavesNothingHalfDone() =>
        FreshClient.Run(static () => CrashInSeveralSessions(savesBetweenFaults: NoFaults));

    /// <summary>
    /// With 7, saves 0 to 6 succeed, 7 to 13 fail, 14 to 20 succeed, and so on. The moments
    /// recorded while saves fail have to be as consistent as the others.
    /// </summary>
    [Fact]
    public void CrashWithAFullDisk_LeavesNothingHalfDone() =>
        FreshClient.Run(static () => CrashInSeveralSessions(savesBetweenFaults: 7));

    /// <summary>Repeats the session, because each one is saved at other moments.</summary>
    static void CrashInSeveralSessions(int savesBetweenFaults)
    {
        Headless.Start();
        // The number only names the folder. Sessions differ because the saving thread runs beside
        // the actions with a different timing each time.
        for (int seed = 0; seed < 5; seed++)
            CrashInSession(Path.Combine(Folders.Persistent, $"session {seed}"), savesBetweenFaults);
    }

    static void CrashInSession(string folder, int savesBetweenFaults)
    {
        SavedWorld.Write(folder, records);
        CrashPoints crashes;
        using (var world = new LocalWorld(folder, new TestClock()))
        {
            // The constructor records the first moment, so it has to run before any action for
            // that moment to show the counts from before.
            crashes = new CrashPoints(world.Realms[0].Database, folder, savesBetweenFaults);
            PerformActions(world);
            // Waits for the saving thread, which ends the full disk before it finishes. Only then
            // can the world save while it is disposed, and only this thread adds moments from here
            // on.
            crashes.Stop();
        }
        // Adds what the disposed world has left in the folder, if that differs from the last
        // moment. In this final state, every action has to be complete.
        crashes.RecordMoment();

        // The restarted worlds run at the same time and change their records, so they can't share
        // a folder. The result is indexed by moment first, then by action.
        int[][] results = ReturnAfterCrashes([.. crashes.Moments.Select((savedRecords, number) =>
        {
            string crashed = $"{folder}, crash {number}";
            SavedWorld.Write(crashed, savedRecords);
            return crashed;
        })]);
        foreach (var (number, action) in actions.Index())
        {
            // Collects the counts of one action at all moments, such as 2 2 1 1 for the campfire.
            // A 3 among them would mean that the campfire exists while its materials are still
            // there.
            int[] counts = [.. results.Select(counted => counted[number])];
            // FindIndex returns -1 if every count is allowed, so a negative number means success.
            int wrong = Array.FindIndex(counts, count => count != action.Before && count != action.After);
            Assert.True(wrong < 0, $"{action.What}, at moment {wrong}: {string.Join(' ', counts)}");
            // A session in which nothing happened would pass the check above, because its counts
            // would all be the ones from before. This makes sure that the moments span the whole
            // action.
            Assert.Equal((action.Before, action.After), (counts[0], counts[^1]));
        }
    }

    /// <summary>
    /// The records of Zoe and Dan replace parts of this text, such as "account": "Zoe" with its
    /// single space. If the spelling here changes, Replace finds nothing and silently leaves the
    /// role as it is.
    /// </summary>
    static string Role(ulong id, string name, string bag = "") => $$"""
        { "account": "{{name}}", "card": { "roleId": "{{id}}", "name": "{{name}}" }, "room": "meadow", "belongings": { "bag": [ {{bag}} ] } }
        """;

    /// <summary>
    /// Sends all actions in quick succession, so that saves fall between and into them. The guests
    /// are disposed when the method returns, while the saving thread still runs.
    /// </summary>
    static void PerformActions(LocalWorld world)
    {
        var realm = world.Realms[0];
        using var ann = new Guest(realm, Ann);
        using var bob = new Guest(realm, Bob);
        using var dan = new Guest(realm, Dan);
        // The requests below need the ids of Ann's items and of Bob, which are known only after
        // her four stacks and his character have arrived.
        Headless.Until(() => ann.Bag.Count == 4 && ann.Others.ContainsKey("Bob"));
        ann.Room.Send(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf
        {
            Content = JsonSerializer.Serialize(new { to = "Cid", role = Cid, title = "For you", text = "It cuts.", things = new[] { ann.Bag["axe"] } }),
        });
        ann.Room.Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
        {
            ActionType = Com_Actions.Givealltoplayer, TargetObjId = ann.Others["Bob"], CondItemObjId = ann.Bag["spear"],
        });
        ann.Room.Send(ClientMessageID.ClientManufactureReq, new Client_Manufacture_Req { RecipeName = "campfire", X = 150 });
        ann.Lobby.Send(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = $"{Cid}" });
        ann.Lobby.Send(ClientMessageID.ClientGuildReq, new Client_Guild_Req { Opcode = GuildCode.CodeGuildDisband });
        ann.Lobby.Send(ClientMessageID.ClientRoleDel, new Client_RoleDel { RoleId = Zoe });
        // Waits for the outcome of each request. Bob in particular must hold the spear before he
        // changes rooms, because that is the case under test.
        Headless.PassTimeUntil(() => bob.Bag.ContainsKey("spear") && ann.Others.ContainsKey("goods.campfire")
            && ann.Has(ServerMessageID.ServerAgreeApplicationRsp) && ann.Has(ServerMessageID.ServerGuildRsp)
            && ann.Has(ServerMessageID.ServerRoleDelRes));
        bob.Room.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = "harbour" });
        realm.Find(Realm.DungeonOf(Ann)); // Starts the dungeon. When it shuts down, it mails Bob the lantern that he has left there.
        Headless.PassTimeUntil(() =>
        {
            // The condition sends another attack each time it is checked, until the server reports
            // that Dan's room is finished.
            dan.Room.Send(ClientMessageID.ClientPlayActionReq,
                new Client_Play_Action_Req { ActionType = Com_Actions.Attack, TargetObjId = dan.Others["capcroak"] });
            return bob.Has(ServerMessageID.ServerChangeWorld)
                && dan.Last(ServerMessageID.ServerRoguelikeAimIdDoorStatus, Server_Roguelike_AimID_Door_Status.Parser) is { Roomfinish: true };
        });
    }

    /// <summary>One after the other, the players return, take the attachments of their letters, and delete the letters.</summary>
    /// <returns>For each folder, how often the expression of each of the <see cref="actions"/> matches the records afterwards.</returns>
    static int[][] ReturnAfterCrashes(string[] folders)
    {
        // All worlds are open together, so each wait below serves every crash at once instead of
        // being repeated for each folder.
        LocalWorld[] worlds = [.. folders.Select(static folder => new LocalWorld(folder, new TestClock()))];
        foreach (ulong role in new[] { Cid, Bob, Ann })
        {
            // Cid lives in another realm than Bob and Ann, so the realm is the first one that
            // knows the role.
            Guest[] all = [.. worlds.Select((world, number) => new Guest(world.Realms.First(realm => realm.Players.Find(role) != null), role, number))];
            // Each of the three characters needs at least one letter in every world, or this wait
            // can't succeed.
            Headless.Until(() => all.All(static guest => guest.Letters.Count > 0));
            Array.ForEach(all, static guest => guest.Request(MailCode.CodeMailAttachments));
            // Counts the checks of the condition below. Deletion is requested at 0, 20, 40 and so
            // on, because a request that comes before the attachments have arrived has no effect
            // and must be repeated.
            int frames = 0;
            Headless.PassTimeUntil(() =>
            {
                // The server deletes a letter only after its attachments have reached the bag.
                foreach (var guest in all.Where(guest => guest.Letters.Count > 0 && frames % 20 == 0))
                    guest.Request(MailCode.CodeMailRemove);
                frames++;
                return all.All(static guest => guest.Letters.Count == 0);
            });
            Array.ForEach(all, static guest => guest.Dispose());
        }
        foreach (var world in worlds)
        {
            world.Realms[0].Find(Realm.DungeonOf(Ann)); // The dungeon only mails the lantern if it has started.
            world.Dispose();
        }
        // The records are read only now, after the worlds are disposed, so that they include the
        // lantern's letter and the last changes.
        return [.. folders.Select(static folder =>
        {
            // Joining the records of both realms makes a count independent of where a thing is:
            // the axe counts once in Ann's bag, in a letter or in Cid's bag. Records marked as
            // deleted would otherwise keep Zoe and the Larks in the count.
            string all = string.Concat(SavedWorld.All(folder).Where(static record => !record.Name.Contains("(deleted)")).Select(static record => record.Json));
            return actions.Select(action => Regex.Count(all, action.Record.Trim())).ToArray();
        })];
    }

    /// <summary>A player who enters the room in which the character was last.</summary>
    sealed class Guest : ReceivedMessages, IDisposable
    {
        /// <param name="world">A number for each world, because several have the same characters.</param>
        public Guest(Realm realm, ulong role, int world = 0)
        {
            var character = realm.Players.Find(role)!;
            Lobby = new RemotePlayer(realm.Lobby, $"{world} {character.Card.Name} at the lobby", this);
            Lobby.Send(ClientMessageID.ClientAuth, new Client_Auth { Accountid = character.Account, Token = realm.LobbyTokenFor(character.Account) });
            Lobby.Send(ClientMessageID.ClientLoginFriendReq, new Client_LoginFriendReq { Uid = $"{role}" });
            Request(MailCode.CodeMailList);
            Headless.Until(() => Has(ServerMessageID.ServerAuthRes)); // The login kicks the character from its room.
            // The room is assigned only after the lobby has answered, since the login would
            // otherwise kick the character out again.
            var room = realm.AssignRoom(character);
            Room = new RemotePlayer(room, $"{world} {character.Card.Name}", this);
            Room.Send(ClientMessageID.ClientAuthGameRequest, new Client_AuthGameRequest { RoleId = role, Token = realm.GameTokenFor(role) });
            Room.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        }

        public RemotePlayer Lobby { get; }

        public RemotePlayer Room { get; }

        public List<ulong> Letters { get; } = [];

        /// <summary>The ids of other players, objects and creatures in view, by name or prefab.</summary>
        public Dictionary<string, int> Others { get; } = [];

        /// <summary>
        /// The initializer adds the current ids to the request, so it concerns all letters known at
        /// this moment. For the first list, there are none.
        /// </summary>
        public void Request(MailCode code) =>
            Lobby.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = code, Mailid = { Letters } });

        public override bool DealProtocol(ProtocolStruct frame)
        {
            byte[] body = frame.Body.ToArray();
            switch ((ServerMessageID)frame.protoId)
            {
                case ServerMessageID.ServerReceMailRsp:
                    var response = Server_Rece_Mail_Rsp.Parser.ParseFrom(body);
                    // Adds before it removes, so that a letter which is both listed and deleted in
                    // one response doesn't stay. RemoveAll also drops an id that was listed twice.
                    Letters.AddRange(response.Mail.Select(static letter => letter.MailId));
                    if (response.Code == MailCode.CodeMailRemove)
                        Letters.RemoveAll(response.MailIds.Contains);
                    break;
                case ServerMessageID.ServerCreatureAppear:
                    var creature = Server_Creature_Appear.Parser.ParseFrom(body).Creature;
                    // Players are found by name, such as "Bob", and nameless things by prefab,
                    // such as "goods.campfire". A later creature with the same key replaces the
                    // earlier one.
                    Others[creature.Name.Length > 0 ? creature.Name : creature.Prefab] = (int)creature.UserObjId;
                    break;
            }
            return base.DealProtocol(frame);
        }

        public void Dispose()
        {
            Room.Dispose();
            Lobby.Dispose();
        }
    }
}
