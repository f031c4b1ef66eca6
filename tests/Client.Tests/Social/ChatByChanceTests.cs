/*
 * Plays random evenings in which four people chat while connections break, rooms and teams change
 * and servers are killed, and checks who hears what. TalkingEvening keeps a model beside the real
 * clients and servers: each line knows who has to hear it, who may, and what its speaker was told.
 * Do picks a person and a deed, which acts on the servers and updates the model. Events of the
 * chat clients go to Hear and Confirm, which note the first contradiction in a shared field.
 * Compare then waits until nothing that the model demands is missing, and fails if there was a
 * contradiction.
 */
using chat.client;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Some players talk for an evening, whatever becomes of their lines and of the servers.</summary>
public sealed class ChatByChanceTests
{
    [Fact]
    public void WhatIsSaidIsHeardOnceByThoseWhomItConcerns() => FreshClient.Run(static () =>
    {
        Headless.Start();
        // Each seed gets an evening of its own, because people, lines and servers are kept in its
        // fields.
        for (int seed = 1; seed <= 3; seed++)
            Chance.Play(seed, deeds: 60, static () => new TalkingEvening());
    });
}

/// <summary>
/// A line travels as its number alone, which is its index in the list of lines. By that number the
/// handlers find the model's entry for whatever a client receives.
/// </summary>
sealed class TalkingEvening : IEvening
{
    // As the chat numbers kinds of channels.
    const uint Near = 1;
    const uint Team = 9;
    const uint World = 65;

    /// <summary>
    /// Numbers the folders, since evenings in the same process share the persistent folder and must
    /// not find each other's roles.
    /// </summary>
    static int evenings;

    readonly string root = Path.Combine(Folders.Persistent, $"evening {evenings++}");
    /// <summary>
    /// Held during each change of a file and while Kill copies the files, so a copy shows the disk
    /// between two changes and never in the middle of one.
    /// </summary>
    readonly Lock disk = new();
    readonly Talker[] people;
    /// <summary>
    /// Lines are only ever added, since removing one would shift the numbers of those after it.
    /// </summary>
    readonly List<Line> lines = [];
    /// <summary>
    /// Often is a weight: of 43 chances in all, 12 are for Say and 2 for Kill.
    /// </summary>
    readonly (int Often, Func<Talker, Random, string> Do)[] deeds;

    LocalWorld world;
    /// <summary>
    /// How often the servers have ended. It also names the folder in use.
    /// </summary>
    int kills;
    /// <summary>
    /// The first contradiction that an event handler has found. Handlers only note it, and Compare
    /// raises the failure; later contradictions are often mere consequences, so they don't replace
    /// it.
    /// </summary>
    string? wrong;

    public TalkingEvening()
    {
        people =
        [
            new Talker("Ann", 7001, 0), new Talker("Bob", 7002, 0), new Talker("Cid", 7003, 0), new Talker("Dan", 7001 + (1UL << 28), 1),
        ];
        // The roles have to be on the disk before Begin starts the servers, as Enter relies on
        // finding each of them.
        foreach (var one in people)
        {
            string record = Path.Combine(Folder, one.Realm == 0 ? "Willowmere" : "Emberfen", "roles", $"{one.Role}.json");
            Directory.CreateDirectory(Path.GetDirectoryName(record)!);
            File.WriteAllText(record, $$"""
                { "account": "{{one.Name}}", "card": { "roleId": "{{one.Role}}", "name": "{{one.Name}}" }, "room": "meadow" }
                """);
            Preferences.Remove("unsent " + one.User); // Of the evening before.
            one.Chat.Messages.msgInfoDelegate += line => Hear(one, line.ToType, line.Data);
            one.Chat.Messages.msgInfoListDelegate += list =>
            {
                foreach (var line in list.DataList)
                    Hear(one, list.ToType, line);
            };
            // Reports the outcome of each line by its content, so it needs no callback per line
            // and also covers lines that are sent again later.
            one.Chat.Messages.answered += (line, answer) => Confirm(one, lines[int.Parse(line.Data.Content)], answer.Status);
        }
        // This hook is static and thus outlives the evening, so Dispose puts back one without the
        // lock. It is set before the servers begin, so that none of their writes escapes the lock.
        AtomicFiles.Change = (_, change) =>
        {
            lock (disk)
                change();
        };
        world = Begin();
        deeds =
        [
            (12, Say), (6, SayAsTheLineBreaks), (3, LoseChat), (4, LoseEverything), (8, Return), (4, GoToAnotherRoom), (4, ChangeTeam), (2, Kill),
        ];
    }

    /// <summary>
    /// Changes with each kill, from '0' to '1' and so on, so the old servers and their successors
    /// never write to the same files.
    /// </summary>
    string Folder => Path.Combine(root, $"{kills}");

    public string Do(Random chance)
    {
        var who = people[chance.Next(people.Length)];
        // Subtracts the weights in turn until the number falls below zero. 0 to 11 give Say; 13
        // becomes 1 after Say and -5 after the next, so it gives SayAsTheLineBreaks.
        int at = chance.Next(deeds.Sum(static deed => deed.Often));
        var deed = deeds.First(deed => (at -= deed.Often) < 0).Do;
        return $"{who.Name}: {deed.Method.Name} {deed(who, chance)}";
    }

    /// <summary>Who is there has heard all that was said to him, and whether what he has said himself could be.</summary>
    public void Compare()
    {
        // Stops early at a contradiction, because what is missing then might never come. While it
        // waits, it can tell what is still missing.
        Headless.Until(() => wrong != null || Missing == null, seen: () => Missing ?? "");
        Assert.True(wrong == null, wrong);
    }

    /// <summary>
    /// The people log out before their servers end, and the hook for the files is reset last, when
    /// no server of this evening is left to write.
    /// </summary>
    public void Dispose()
    {
        foreach (var one in people)
            one.Dispose();
        world.Dispose();
        AtomicFiles.Change = static (_, change) => change();
    }

    /// <summary>
    /// The first unmet demand, or null. Only those who are there count: a speaker who is away
    /// needn't know his line's fate yet, and an absent hearer isn't deaf. A refused line demands no
    /// hearers.
    /// </summary>
    string? Missing => lines.Select(static line =>
        line is { Status: null, By.IsThere: true } ? $"{line.By.Name} doesn't hear what has become of {line}"
        : line.Status == AckStatus.KOk && line.For.FirstOrDefault(one => one.IsThere && !one.Heard.Contains(line)) is { } deaf
            ? $"{deaf.Name} doesn't hear {line}"
        : null).FirstOrDefault(static what => what != null);

    LocalWorld Begin()
    {
        var begun = new LocalWorld(Folder, new ClientsTime());
        // New servers may listen on other ports, so everyone needs a new line to the chat of his
        // realm. It has no cuts of its own; only the deeds cut it.
        foreach (var one in people)
            one.Line = new CutLine(begun.Realms[one.Realm].Chat.Port, cuts: 0);
        return begun;
    }

    void Hear(Talker who, uint type, MsgData told)
    {
        var line = lines[int.Parse(told.Content)];
        // The line may arrive before its speaker gets the answer, so a status of null is fine
        // here. After a refusal nobody may hear it.
        if (!line.For.Contains(who) && !line.Perhaps.Contains(who)
            || line.Type != type || told.FromUid != line.By.User || line.Status is not (null or AckStatus.KOk))
            wrong ??= $"{who.Name} hears {line} from {told.FromUid}, {line.Status}";
        if (!who.Heard.Add(line))
            wrong ??= $"{who.Name} hears {line} twice";
    }

    void Confirm(Talker who, Line line, AckStatus status)
    {
        line.Status = status;
        // The counterpart to the check in Hear: there the refusal came before the line was heard,
        // here it comes after.
        if (status != AckStatus.KOk && people.FirstOrDefault(one => one.Heard.Contains(line)) is { } other)
            wrong ??= $"{who.Name} hears that {line} couldn't be said, which {other.Name} has heard";
    }

    string Say(Talker who, Random chance)
    {
        uint type = new[] { 0u, Near, Team, World }[chance.Next(4)];
        var partner = people[chance.Next(people.Length)];
        // For a channel, this is the id that the speaker was last told, or null if he is in no
        // channel of that type.
        string? to = type == 0 ? partner.User : who.Channels.GetValueOrDefault(type);
        // Picking oneself as partner also ends it for channels, where the partner plays no other
        // part.
        if (!who.IsThere || to == null || partner == who)
            return "nothing";
        var line = new Line(lines.Count, who, type)
        {
            For = type == 0 ? [partner]
                : [.. people.Where(one => one != who && one.Realm == who.Realm && one.Channels.GetValueOrDefault(type) == to)],
            Perhaps = [.. people.Where(static one => one.MayBeMissed)],
        };
        // Has to come before the sending, since the handlers look the line up by its number.
        lines.Add(line);
        if (type == 0)
            who.Chat.Messages.SendPersonalMsgInfo(to, $"{line.Number}", 0, null, "", MsgType.KMsgTypeText);
        else
            who.Chat.Messages.SendChannelMsgInfo(type, to, $"{line.Number}", null, "", MsgType.KMsgTypeText);
        return $"{line}";
    }

    string SayAsTheLineBreaks(Talker who, Random chance)
    {
        string said = Say(who, chance);
        // Waits for 0 to 3 frames, so the cut can hit the line before it leaves, on its way, or
        // while the answer comes back.
        for (int frames = chance.Next(4); frames > 0; frames--)
            Headless.Frame();
        people[chance.Next(people.Length)].Line.Cut();
        who.Line.Cut();
        return said;
    }

    string LoseChat(Talker who, Random chance)
    {
        // Only the chat breaks. He is still there, so Compare expects that his client reconnects
        // by itself and fetches what he missed.
        who.Line.Cut();
        return "";
    }

    /// <summary>He belongs to the same room still, and may come back.</summary>
    string LoseEverything(Talker who, Random chance)
    {
        who.Chat.Logout();
        who.Room?.Dispose();
        who.Room = null;
        return "";
    }

    string Return(Talker who, Random chance)
    {
        if (!who.IsThere)
            who.Enter(world);
        return "";
    }

    string GoToAnotherRoom(Talker who, Random chance)
    {
        if (!who.IsThere)
            return "nowhere";
        string room = who.Channels[Near] == Realm.FirstRoom ? "harbour" : Realm.FirstRoom;
        // Forgets earlier answers, as the wait below would otherwise end at once with one from the
        // last move.
        who.Forget(ServerMessageID.ServerChangeWorld);
        who.Room!.Say(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = room });
        who.Hear(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        who.Enter(world);
        return room;
    }

    string ChangeTeam(Talker who, Random chance)
    {
        if (!who.IsThere)
            return "not";
        bool leaves = who.Channels.ContainsKey(Team);
        if (leaves)
            who.Room!.Say(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = 1 });
        else if (people.FirstOrDefault(one => one.Realm == who.Realm && one.Channels.ContainsKey(Team)) is { } mate)
            who.Room!.Say(ClientMessageID.ClientInstanceTeamJoinApplyReq, new Client_Instance_Team_Join_Apply_Req { Teamid = mate.Channels[Team] });
        else
            who.Room!.Say(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { PublicType = 1 });
        // The change counts only when the server has told him, which updates Channels in
        // DealProtocol.
        Headless.Until(() => who.Channels.ContainsKey(Team) != leaves);
        // Once he has left, no team line is demanded of him any more, including those said before.
        foreach (var line in lines.Where(line => leaves && line.Type == Team))
            line.For.Remove(who);
        return leaves ? "leaves" : "comes";
    }

    /// <summary>The servers end at any moment, and begin anew with what is on the disk. All have to log in.</summary>
    string Kill(Talker who, Random chance)
    {
        // A line is said first, and 0 to 19 frames pass, so that the kill can catch it at any
        // stage between sending and answer.
        string said = Say(who, chance);
        for (int frames = chance.Next(20); frames > 0; frames--)
            Headless.Frame();
        // Has to be read before the count of kills goes up, as that changes Folder.
        string before = Folder;
        lock (disk)
        {
            // With the connections gone before the files are copied, no client can learn of
            // anything that the old servers do afterwards and the copy lacks.
            foreach (var one in people)
                one.Line.Dispose();
            kills++;
            // The second asterisk also takes files with something after '.json' in their names.
            foreach (string file in Directory.GetFiles(before, "*.json*", SearchOption.AllDirectories))
            {
                string copy = Path.Combine(Folder, Path.GetRelativePath(before, file));
                Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
                File.Copy(file, copy);
            }
        }
        // Whatever the old servers still write when they end goes to the old folder and is lost to
        // the new ones, as in a crash.
        world.Dispose();
        foreach (var one in people)
        {
            LoseEverything(one, chance);
            // Adds him to Perhaps of each new line until he enters again, as the new servers may
            // still count him as a member.
            one.MayBeMissed = true;
            // He is told the ids of these two anew when he comes back. The entry for the team
            // stays, so he still counts as its member meanwhile.
            one.Channels.Remove(Near);
            one.Channels.Remove(World);
        }
        foreach (var line in lines)
        {
            // What nobody has heard of yet is said to those who are there when its speaker is back. Who comes into another room needn't hear
            // what was said in the last one.
            line.Perhaps.UnionWith(line.Status == null ? people : line.For);
            // Must follow the union above, which reads For: those who had to hear the line now
            // merely may.
            if (line.Status == null || line.Type == Near)
                line.For.Clear();
        }
        world = Begin();
        return said;
    }

    /// <param name="type">Of the channel; 0: to one alone.</param>
    sealed class Line(int number, Talker by, uint type)
    {
        public int Number => number;

        public Talker By => by;

        public uint Type => type;

        /// <summary>Who has to hear it.</summary>
        public required HashSet<Talker> For { get; init; }

        /// <summary>Who may hear it, too.</summary>
        public required HashSet<Talker> Perhaps { get; init; }

        /// <summary>As its speaker was told; none before.</summary>
        public AckStatus? Status { get; set; }

        public override string ToString() => $"line {number} of {by.Name} ({type}) to {string.Join(", ", For.Select(static one => one.Name))}";
    }

    /// <summary>Somebody who plays, and talks as his client does.</summary>
    sealed class Talker(string name, ulong role, int realm) : Ears, IDisposable
    {
        public string Name => name;

        public ulong Role => role;

        /// <summary>The number of the one in which he lives.</summary>
        public int Realm => realm;

        public string User => ChatServer.UserOf(role);

        public ChatClientManager Chat { get; } = new();

        /// <summary>To the chat; it can be cut.</summary>
        public CutLine Line { get; set; } = null!;

        public Neighbour? Room { get; set; }

        public bool IsThere => Room != null;

        /// <summary>The servers have ended, and he hasn't come back: he may still belong to channels.</summary>
        public bool MayBeMissed { get; set; }

        /// <summary>By kind: that in which he is, as he was told.</summary>
        public Dictionary<uint, string> Channels { get; } = [];

        /// <summary>
        /// Never emptied, so a line that comes again after a restart of the servers is noticed as
        /// heard twice.
        /// </summary>
        public HashSet<Line> Heard { get; } = [];

        public override bool DealProtocol(ProtocolStruct frame)
        {
            // Keeps Channels as the servers tell it, from two kinds of messages. The base class
            // gets each frame as well, which Hear and Last depend on.
            if (frame.protoId == (int)ServerMessageID.ServerWorldChannel)
            {
                var told = Server_World_Channel.Parser.ParseFrom(frame.Body.ToArray()).ChannelInfo;
                Channels[told.Ctype] = told.Cid;
            }
            else if (frame.protoId == (int)ServerMessageID.ServerChannelInfo)
            {
                var told = Server_Channel_Info.Parser.ParseFrom(frame.Body.ToArray());
                // Operator 0 means that he is in the channel from now on; any other value takes
                // him out.
                if (told.Operator == 0)
                    Channels[told.ChannelInfo.Ctype] = told.ChannelInfo.Cid;
                else
                    Channels.Remove(told.ChannelInfo.Ctype);
            }
            return base.DealProtocol(frame);
        }

        public void Enter(LocalWorld world)
        {
            var home = world.Realms[realm];
            Room?.Dispose();
            // Old answers have to go before the new connection opens, or the waits below would
            // take them for new ones.
            Forget(ServerMessageID.ServerReadyRsp);
            Forget(ServerMessageID.ServerWorldChannel);
            Room = Neighbour.Enter(home, home.Players.Find(role)!, this);
            Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
            Room.Say(ClientMessageID.ClientChangeChannelReq, new Client_Change_Channel_Req { NewWorldChannelId = 1, Ctype = 1 });
            Hear(ServerMessageID.ServerWorldChannel, Server_World_Channel.Parser);
            // From here on the model knows his channels again, so lines are demanded of him by
            // channel and no longer excused.
            MayBeMissed = false;
            // The token isn't waited for: it has to arrive before the answers above, or Last would
            // find none.
            string token = Last(ServerMessageID.ServerChatTokenRsp, Server_Chat_Token_Rsp.Parser)!.ChatToken;
            Chat.AsyncLogin(Line.Url + "/proxy", new LoginReq { Uid = User, Token = token });
        }

        public void Dispose()
        {
            Chat.Logout();
            Room?.Dispose();
            Line.Dispose();
        }
    }
}
