/*
 * Plays random chat sessions with four players in two realms and checks who receives which line.
 * Each action changes the connections, rooms, teams or servers, or says a line and records who
 * must and who may receive it. The text of a line is just its index in the session's list, by
 * which the chat callbacks find it again and note receipts, responses and the first error. Check
 * then waits until nothing owed to an online player is missing. Players reach the chat through
 * proxies that can be cut, and a crash restarts the servers from a copy of their folder.
 */
using chat.client;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Players chat while connections break and servers crash at random.</summary>
public sealed class RandomChatTests
{
    [Fact]
    public void ChatLines_ArriveOnceDespiteCrashes() => FreshClient.Run(static () =>
    {
        Headless.Start();
        for (int seed = 1; seed <= 3; seed++)
            RandomPlay.Run(seed, actions: 60, static () => new ChatSession());
    });
}

sealed class ChatSession : IRandomSession
{
    // The chat's channel types, and the type of private messages.
    const uint Private = 0;
    const uint Near = 1;
    const uint Team = 9;
    const uint World = 65;

    /// <summary>
    /// Static, so that each session gets a folder of its own and doesn't start from the data of an
    /// earlier one.
    /// </summary>
    static int sessions;

    readonly string root = Path.Combine(Folders.Persistent, $"session {sessions++}");
    readonly ChatPlayer[] players;
    /// <summary>
    /// Only ever appended to, because the index of a line is the text that was sent for it.
    /// </summary>
    readonly List<ChatLine> lines = [];
    readonly (int Weight, Func<ChatPlayer, Random, string> Do)[] actions;

    LocalWorld world;
    int crashes;
    /// <summary>
    /// The first problem found. The callbacks only note it here, and Check makes the test fail.
    /// </summary>
    string? error;

    public ChatSession()
    {
        players =
        [
            new ChatPlayer("Ann", role: 7001, realm: 0), new ChatPlayer("Bob", role: 7002, realm: 0),
            new ChatPlayer("Cid", role: 7003, realm: 0),
            new ChatPlayer("Dan", role: 7001 + (1UL << 28), realm: 1), // The upper bits of the id are the realm.
        ];
        foreach (var player in players)
        {
            // The roles must be on disk before StartServers opens the same folder.
            SavedWorld.Write(Folder, ($"{(player.Realm == 0 ? "Willowmere" : "Emberfen")}/roles/{player.Role}", $$"""
                { "account": "{{player.Name}}", "card": { "roleId": "{{player.Role}}", "name": "{{player.Name}}" }, "room": "meadow" }
                """));
            Preferences.Remove("unsent " + player.User); // Left over from the previous session.
            player.Chat.Messages.msgInfoDelegate += line => Receive(player, line.ToType, line.Data);
            player.Chat.Messages.msgInfoListDelegate += list =>
            {
                foreach (var line in list.DataList)
                    Receive(player, list.ToType, line);
            };
            player.Chat.Messages.answered += (line, response) => Confirm(player, lines[int.Parse(line.Data.Content)], response.Status);
        }
        world = StartServers();
        actions =
        [
            (12, Say), (6, SayDuringDisconnect), (3, DisconnectChat), (4, Disconnect), (8, Reconnect), (4, ChangeRoom), (4, ChangeTeam), (2, CrashServers),
        ];
    }

    /// <summary>
    /// Changes as soon as crashes is incremented, so CrashServers has to remember the old path
    /// first.
    /// </summary>
    string Folder => Path.Combine(root, $"{crashes}");

    public string DoRandomAction(Random chance)
    {
        var player = players[chance.Next(players.Length)];
        int drawn = chance.Next(actions.Sum(static action => action.Weight));
        // Subtracts the weights in turn until the number drops below zero. With 13 drawn, Say
        // leaves 1 and SayDuringDisconnect makes it -5, so that one is chosen; 0 to 11 choose Say.
        var action = actions.First(action => (drawn -= action.Weight) < 0).Do;
        return $"{player.Name}: {action.Method.Name} {action(player, chance)}";
    }

    /// <summary>Players who are online must have received every line meant for them, and a response to each of their own.</summary>
    public void Check()
    {
        // An error ends the wait at once, as a wrong or repeated delivery can't be undone by
        // waiting.
        Headless.Until(() => error != null || MissingLine == null, seen: () => MissingLine ?? "");
        Assert.True(error == null, error);
    }

    public void Dispose()
    {
        foreach (var player in players)
            player.Dispose();
        world.Dispose();
    }

    /// <summary>
    /// Describes the first line that is still owed something, or null. Offline players are owed
    /// nothing until they return, and a line with a failure status needs no receiver.
    /// </summary>
    string? MissingLine => lines.Select(static line =>
        line is { Status: null, Sender.IsOnline: true } ? $"{line.Sender.Name} got no response to {line}"
        : line.Status == AckStatus.KOk && line.Receivers.FirstOrDefault(player => player.IsOnline && !player.Received.Contains(line)) is { } unreached
            ? $"{unreached.Name} didn't receive {line}"
        : null).FirstOrDefault(static problem => problem != null);

    LocalWorld StartServers()
    {
        var started = new LocalWorld(Folder, new TestClock());
        // Each start needs new proxies, because they point to the chat port of the servers just
        // started.
        foreach (var player in players)
            player.Proxy = new CuttingProxy(started.Realms[player.Realm].Chat.Port, cuts: 0);
        return started;
    }

    void Receive(ChatPlayer player, uint type, MsgData received)
    {
        var line = lines[int.Parse(received.Content)];
        // A line may arrive before its sender gets the response, so a missing status is fine here,
        // but a failure isn't.
        if (!line.Receivers.Contains(player) && !line.PossibleReceivers.Contains(player)
            || line.Type != type || received.FromUid != line.Sender.User || line.Status is not (null or AckStatus.KOk))
            error ??= $"{player.Name} received {line} from {received.FromUid}, {line.Status}";
        // Received is kept across reconnects and crashes, so a line that is delivered again after
        // a restart counts as a duplicate.
        if (!player.Received.Add(line))
            error ??= $"{player.Name} received {line} twice";
    }

    void Confirm(ChatPlayer player, ChatLine line, AckStatus status)
    {
        line.Status = status;
        // Catches a receipt before the failure response; Receive catches the opposite order.
        if (status != AckStatus.KOk && players.FirstOrDefault(candidate => candidate.Received.Contains(line)) is { } other)
            error ??= $"{player.Name} was told that {line} failed, but {other.Name} received it";
    }

    /// <summary>
    /// Offline players can be receivers too: a private partner, or members whose channel is still
    /// recorded. They are owed the line once they are back.
    /// </summary>
    string Say(ChatPlayer player, Random chance)
    {
        uint type = new[] { Private, Near, Team, World }[chance.Next(4)];
        var partner = players[chance.Next(players.Length)];
        string? to = type == Private ? partner.User : player.Channels.GetValueOrDefault(type);
        if (!player.IsOnline || to == null || partner == player)
            return "nothing";
        var line = new ChatLine(lines.Count, player, type)
        {
            Receivers = type == Private ? [partner]
                : [.. players.Where(other => other != player && other.Realm == player.Realm && other.Channels.GetValueOrDefault(type) == to)],
            PossibleReceivers = [.. players.Where(static other => other.HasYetToReturn)],
        };
        // Must precede sending, since the callbacks look the line up by its index.
        lines.Add(line);
        if (type == Private)
            player.Chat.Messages.SendText(to, $"{line.Number}");
        else
            player.Chat.Messages.SendTextToChannel(type, to, $"{line.Number}");
        return $"{line}";
    }

    string SayDuringDisconnect(ChatPlayer player, Random chance)
    {
        string action = Say(player, chance);
        // After zero to three frames the cut can hit the line before, during or after its
        // delivery.
        for (int frames = chance.Next(4); frames > 0; frames--)
            Headless.Frame();
        players[chance.Next(players.Length)].Proxy.CutAll();
        player.Proxy.CutAll();
        return action;
    }

    string DisconnectChat(ChatPlayer player, Random chance)
    {
        // Room stays set, so the player still counts as online and Check expects their lines,
        // although nothing here logs them in again.
        player.Proxy.CutAll();
        return "";
    }

    /// <summary>The player still belongs to the room, and may reconnect.</summary>
    string Disconnect(ChatPlayer player, Random chance)
    {
        // Channels is kept, so lines said in the meantime are still owed to the player. Room may
        // already be null when CrashServers calls this.
        player.Chat.Logout();
        player.Room?.Dispose();
        player.Room = null;
        return "";
    }

    string Reconnect(ChatPlayer player, Random chance)
    {
        if (!player.IsOnline)
            player.Enter(world);
        return "";
    }

    string ChangeRoom(ChatPlayer player, Random chance)
    {
        if (!player.IsOnline)
            return "offline";
        // The id of the near channel is compared with room names, so it tells where the player is
        // and the two rooms alternate.
        string room = player.Channels[Near] == Realm.FirstRoom ? "harbour" : Realm.FirstRoom;
        // Cleared before the request, so that the wait can't be satisfied by an earlier room
        // change.
        player.Clear(ServerMessageID.ServerChangeWorld);
        player.Room!.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = room });
        player.Await(ServerMessageID.ServerChangeWorld, Server_Change_World.Parser);
        player.Enter(world);
        return room;
    }

    string ChangeTeam(ChatPlayer player, Random chance)
    {
        if (!player.IsOnline)
            return "offline";
        const int OpenToAll = 1;
        bool leaves = player.Channels.ContainsKey(Team);
        if (leaves)
            player.Room!.Send(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = TeamOperation.Leave });
        else if (players.FirstOrDefault(other => other.Realm == player.Realm && other.Channels.ContainsKey(Team)) is { } teammate)
            player.Room!.Send(ClientMessageID.ClientInstanceTeamJoinApplyReq,
                new Client_Instance_Team_Join_Apply_Req { Teamid = teammate.Channels[Team] });
        else
            player.Room!.Send(ClientMessageID.ClientCreateInstanceTeam, new Client_Create_Instance_Team { PublicType = OpenToAll });
        // Waits for the servers to report the change: the team channel must vanish when leaving
        // and appear when joining or creating.
        Headless.Until(() => player.Channels.ContainsKey(Team) != leaves);
        foreach (var line in lines.Where(line => leaves && line.Type == Team))
            line.Receivers.Remove(player);
        return leaves ? "leaves" : "joins";
    }

    /// <summary>Ends the servers at a random moment and restarts them with the saved data. Everyone has to log in again.</summary>
    string CrashServers(ChatPlayer player, Random chance)
    {
        world.Realms[0].Database.Save(); // The check relies on the current teams, so the crash must not undo a change.
        string action = Say(player, chance);
        // Zero to nineteen frames pass, so the crash can come before or after the line is stored,
        // delivered or answered.
        for (int frames = chance.Next(20); frames > 0; frames--)
            Headless.Frame();
        string before = Folder;
        // With the proxies gone, players can't receive anything through them that the copied data
        // doesn't know about.
        foreach (var other in players)
            other.Proxy.Dispose();
        crashes++;
        // Copied before the old servers are disposed, so nothing they write while closing reaches
        // the restarted ones.
        SavedWorld.Copy(before, Folder);
        world.Dispose();
        foreach (var other in players)
        {
            Disconnect(other, chance);
            other.HasYetToReturn = true;
            // The team channel stays recorded, so confirmed team lines remain owed. These two are
            // reported again when the player enters.
            other.Channels.Remove(Near);
            other.Channels.Remove(World);
        }
        foreach (var line in lines)
        {
            // Lines without a response are sent again when the sender is back, to everyone who is there then. Players who return
            // may be in another room, so they needn't receive the lines of the previous one.
            line.PossibleReceivers.UnionWith(line.Status == null ? players : line.Receivers);
            if (line.Status == null || line.Type == Near)
                line.Receivers.Clear();
        }
        world = StartServers();
        return action;
    }

    sealed class ChatLine(int number, ChatPlayer sender, uint type)
    {
        public int Number => number;

        public ChatPlayer Sender => sender;

        public uint Type => type;

        /// <summary>Players who must receive the line.</summary>
        public required HashSet<ChatPlayer> Receivers { get; init; }

        /// <summary>Players who may receive the line, but don't have to.</summary>
        public required HashSet<ChatPlayer> PossibleReceivers { get; init; }

        /// <summary>The response that the sender got. Null until then.</summary>
        public AckStatus? Status { get; set; }

        /// <summary>
        /// Lists the current receivers, so after a crash or a departure from the team it can name
        /// fewer than when the line was said.
        /// </summary>
        public override string ToString() => $"line {number} of {sender.Name} ({type}) to {string.Join(", ", Receivers.Select(static player => player.Name))}";
    }

    /// <summary>A player who chats the way a client does.</summary>
    sealed class ChatPlayer(string name, ulong role, int realm) : ReceivedMessages, IDisposable
    {
        public string Name => name;

        public ulong Role => role;

        /// <summary>The index of the player's realm.</summary>
        public int Realm => realm;

        public string User => ChatServer.UserOf(role);

        public ChatClientManager Chat { get; } = new();

        /// <summary>The connection to the chat, which can be cut.</summary>
        public CuttingProxy Proxy { get; set; } = null!;

        public RemotePlayer? Room { get; set; }

        public bool IsOnline => Room != null;

        /// <summary>The servers have restarted and the player hasn't reconnected yet. They may still be members of channels.</summary>
        public bool HasYetToReturn { get; set; }

        /// <summary>The player's channel of each type, as reported by the servers.</summary>
        public Dictionary<uint, string> Channels { get; } = [];

        public HashSet<ChatLine> Received { get; } = [];

        public override bool DealProtocol(ProtocolStruct frame)
        {
            if (frame.protoId == (int)ServerMessageID.ServerWorldChannel)
            {
                var channel = Server_World_Channel.Parser.ParseFrom(frame.Body.ToArray()).ChannelInfo;
                Channels[channel.Ctype] = channel.Cid;
            }
            else if (frame.protoId == (int)ServerMessageID.ServerChannelInfo)
            {
                var channel = Server_Channel_Info.Parser.ParseFrom(frame.Body.ToArray());
                // Operator 0 sets the player's channel of this type; any other value removes it.
                if (channel.Operator == 0)
                    Channels[channel.ChannelInfo.Ctype] = channel.ChannelInfo.Cid;
                else
                    Channels.Remove(channel.ChannelInfo.Ctype);
            }
            // The base class gets the handled messages as well, because Enter waits for the world
            // channel through it.
            return base.DealProtocol(frame);
        }

        /// <summary>
        /// Enters the room first, because the chat token comes with the room's messages. Passing
        /// this as the receiver lets DealProtocol fill Channels on the way.
        /// </summary>
        public void Enter(LocalWorld world)
        {
            const uint WorldRequest = 1; // In requests, the channel types have other numbers.
            var home = world.Realms[realm];
            Room?.Dispose();
            Clear(ServerMessageID.ServerReadyRsp);
            Clear(ServerMessageID.ServerWorldChannel);
            Room = RemotePlayer.Enter(home, home.Players.Find(role)!, this);
            Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
            Room.Send(
                ClientMessageID.ClientChangeChannelReq, new Client_Change_Channel_Req { NewWorldChannelId = 1, Ctype = WorldRequest });
            Await(ServerMessageID.ServerWorldChannel, Server_World_Channel.Parser);
            // Only now is the world channel known, so from here on Say can tell from Channels what
            // the player must receive.
            HasYetToReturn = false;
            string token = Last(ServerMessageID.ServerChatTokenRsp, Server_Chat_Token_Rsp.Parser)!.ChatToken;
            // Reads Proxy at this moment, so a login after a crash goes to the new servers.
            Chat.AsyncLogin(Proxy.Url + "/proxy", new LoginReq { Uid = User, Token = token });
        }

        public void Dispose()
        {
            Chat.Logout();
            Room?.Dispose();
            Proxy.Dispose();
        }
    }
}
