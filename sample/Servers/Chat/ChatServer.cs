using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using chat.base_define;
using chat.client;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>
/// Carries what players write to each other: in private, or to all who are in a channel. What might not have arrived is sent again
/// when a client comes back, and clients know lines by their numbers. Game servers say who may come, and who is in which channel.
/// </summary>
public class ChatServer : JsonServer
{
    const int LongestLine = 300;
    const int MostAnswersKept = 4096;

    /// <summary>Of what clients call their lines.</summary>
    const int LongestGuid = 64;

    /// <summary>So many lines wait for somebody who isn't there.</summary>
    const int MostUnheard = 1000;

    /// <summary>So many long ones fit into a message.</summary>
    const int LongestHistory = 40;

    /// <summary>So many users' names do. Who was spoken to by more hears of the others the next time.</summary>
    const int MostTalks = 2500;

    /// <summary>Who is masked so often says nothing for a while.</summary>
    const int MostMasked = 3;

    /// <summary>Somebody of the land, whom everybody can ask.</summary>
    const string Villager = "#Npc";

    static readonly TimeSpan banTime = TimeSpan.FromMinutes(1);

    static readonly TimeSpan betweenSaves = TimeSpan.FromSeconds(5);

    /// <summary>In place of a line's number: the member hears everything in another realm.</summary>
    const ulong Elsewhere = ulong.MaxValue;

    /// <summary>What went out so shortly before a connection was found to be lost may be lost with it.</summary>
    static readonly TimeSpan doubt = ChatPeer.Patience + TimeSpan.FromMinutes(1);

    /// <summary>All realms talk with each other.</summary>
    static readonly Lock talk = new();

    /// <summary>Held around the other one, by whoever writes down what was said: nobody else waits for the disk.</summary>
    static readonly Lock writing = new();

    readonly PlayerBook players;
    readonly TimeProvider clock;
    readonly RecordFolder<Conversation> files;
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly Timer saving;
    readonly Dictionary<string, string> words = [];
    readonly Dictionary<string, ChatPeer> peers = [];
    readonly Dictionary<string, Conversation> conversations = [];
    readonly HashSet<Conversation> unsaved = [];

    /// <summary>Lines of which nobody hears before they are written down.</summary>
    readonly List<Said> said = [];
    bool isSaving;

    /// <summary>By user and what he calls his line: it may come again when he hasn't heard the answer.</summary>
    readonly Dictionary<(string User, string Line), MsgDataServerAck> answers = [];
    readonly Queue<(string User, string Line)> answered = [];

    /// <summary>Who doesn't want to hear whom.</summary>
    readonly HashSet<(string User, string Other)> blocked = [];

    /// <summary>By user: how many of his lines were masked, since the last time that he had to be silent.</summary>
    readonly Dictionary<string, int> masked = [];

    /// <summary>By user: since when.</summary>
    readonly Dictionary<string, DateTimeOffset> banned = [];

    ulong lastLine;
    int lastPeer;

    public ChatServer(PlayerBook players, string folder, TimeProvider clock)
    {
        (this.players, this.clock) = (players, clock);
        files = new RecordFolder<Conversation>(folder);
        foreach (var kept in files.Names.Select(files.Load).OfType<Conversation>())
        {
            if (kept.Type != 0 || kept.Heard.Count == 2)
                conversations[kept.Name] = kept;
            else
                Console.Error.WriteLine($"\"{kept.Name}\" is no talk between two, and passed over");
        }

        // The clock may have been put back: what is new would seem to be heard already.
        lastLine = conversations.Values.SelectMany(known => known.Lines).Select(line => line.Mid).DefaultIfEmpty().Max();
        saving = new Timer(_ => Save(), null, betweenSaves, betweenSaves);
        OnGet("/proxy", () => new
        {
            return_code = 0,
            return_message = "",
            data = new[] { new { ip = "127.0.0.1", port = Port, pri = 1 } },
        });
    }

    /// <summary>A role may not say anything for a while.</summary>
    public event Action<ulong>? Banned;

    /// <summary>Of the other realms: what is said in private goes there, too.</summary>
    internal IReadOnlyList<ChatServer> Neighbours { get; set; } = [];

    /// <summary>For talking; the web address only leads there.</summary>
    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public override void Start(int port = 0)
    {
        listener.Start();
        _ = Door.Open(listener, socket => Serve(new ChatPeer(socket, ++lastPeer, Handle)));
        base.Start(port);
    }

    public override void Dispose()
    {
        base.Dispose();
        listener.Dispose();
        saving.Dispose();
        lock (talk)
        {
            foreach (var peer in peers.Values)
                peer.Drop();
        }
        Save();
    }

    /// <summary>As the chat calls a role.</summary>
    public static string UserOf(ulong role) => "#" + role;

    /// <summary>Whether a role may not write, and until when, as clients are told.</summary>
    public Server_Ban_Text BanOf(ulong role)
    {
        lock (talk)
        {
            return SecondsOfSilence(UserOf(role)) == 0 ? new Server_Ban_Text() : new Server_Ban_Text
            {
                Isban = true, Startbantime = banned[UserOf(role)].ToUnixTimeSeconds(), Bantime = (int)banTime.TotalSeconds,
            };
        }
    }

    /// <returns>The word by which the role's client is let in. An earlier one is worth nothing any more.</returns>
    public string Expect(ulong role)
    {
        string word = RandomNumberGenerator.GetHexString(32);
        Expect(UserOf(role), word);
        return word;
    }

    /// <summary>From now on one role doesn't hear the other in private, or does again.</summary>
    public void Block(ulong role, ulong other, bool isBlocked)
    {
        lock (talk)
        {
            var both = (UserOf(role), UserOf(other));
            if (isBlocked)
                blocked.Add(both);
            else
                blocked.Remove(both);
        }
    }

    /// <summary>Whether a role doesn't want to hear the other.</summary>
    public bool IsBlocked(ulong role, ulong other)
    {
        lock (talk)
            return blocked.Contains((UserOf(role), UserOf(other)));
    }

    public void Join(ulong role, uint type, string channel) => Join(UserOf(role), type, channel);

    public void Leave(ulong role, uint type, string channel) => Leave(UserOf(role), type, channel);

    /// <summary>Takes the role out of all others of that type, too: when the power failed, it couldn't leave the last one.</summary>
    public void JoinOnly(ulong role, uint type, string channel)
    {
        lock (talk)
        {
            foreach (var known in conversations.Values.Where(known => known.Type == type && known.Id != channel))
                Leave(role, type, known.Id);
            Join(role, type, channel);
        }
    }

    /// <summary>Forgets all channels of that type but these.</summary>
    public void KeepOnly(uint type, IEnumerable<string> channels)
    {
        lock (talk)
        {
            var kept = channels.ToHashSet();
            foreach (var known in conversations.Values.Where(known => known.Type == type && !kept.Contains(known.Id)).ToArray())
            {
                conversations.Remove(known.Name);
                known.IsOver = true;
                unsaved.Add(known);
            }
        }
    }

    /// <param name="word">By which the user's client is let in.</param>
    protected void Expect(string user, string word)
    {
        lock (talk)
            words[user] = word;
    }

    protected void Join(string user, uint type, string channel)
    {
        lock (talk)
        {
            var joined = Find(new Conversation { Type = type, Id = channel });
            joined.Heard.TryAdd(user, lastLine = Math.Max(lastLine, NumberAt(clock.GetUtcNow())));
            if (peers.TryGetValue(user, out var peer))
                Open(peer, joined);
        }
    }

    protected void Leave(string user, uint type, string channel)
    {
        lock (talk)
        {
            // Where nothing was said, nothing is kept of who belongs there.
            if (conversations.TryGetValue(Conversation.NameOf(type, channel), out var left) && left.Heard.Remove(user) && left.Lines.Count > 0)
                unsaved.Add(left);
        }
    }

    /// <summary>What only some servers do for a user.</summary>
    private protected virtual void HandleOther(ChatPeer peer, CmdClientProtoId id, byte[] body) { }

    /// <summary>Who a user is; none when nobody is called so.</summary>
    private protected virtual RoleRecord? RoleOf(string user) =>
        user.StartsWith('#') && ulong.TryParse(user.AsSpan(1), out ulong role) && user == UserOf(role) ? players.Find(role) : null;

    /// <summary>Numbers grow with time, also when the server begins anew.</summary>
    static ulong NumberAt(DateTimeOffset time) => (ulong)time.ToUnixTimeMilliseconds() * 1000;

    async Task Serve(ChatPeer peer)
    {
        await peer.Run();
        lock (talk)
        {
            if (peers.GetValueOrDefault(peer.User) != peer)
                return;
            peers.Remove(peer.User);

            // Of large channels, clients don't say what they have heard. A short connection may have brought nothing at all.
            var certain = clock.GetUtcNow() - doubt;
            if (peer.Since > certain)
                return;
            foreach (var channel in conversations.Values.Where(known => known.Type != 0 && known.Heard.ContainsKey(peer.User)))
                channel.Heard[peer.User] = Math.Max(channel.Heard[peer.User], NumberAt(certain));
        }
    }

    void Handle(ChatPeer peer, CmdClientProtoId id, byte[] body)
    {
        lock (talk)
        {
            // Who has logged in anew speaks only there. The other client may still have to read why.
            if (peer.User.Length > 0 && peers.GetValueOrDefault(peer.User) != peer)
                return;
            if (peer.User.Length == 0)
            {
                // Anything else comes again after the login.
                if (id == CmdClientProtoId.KChatClientLoginReq)
                    Welcome(peer, LoginReq.Parser.ParseFrom(body));
            }
            else if (id == CmdClientProtoId.KChatClientMsgInfo)
            {
                if (Answer(peer.User, MsgInfo.Parser.ParseFrom(body)) is { } answer)
                    peer.Send(CmdClientProtoId.KChatClientMsgDataServerAck, answer);
            }
            else if (id == CmdClientProtoId.KChatClientMsgDataClientAck)
            {
                Note(peer.User, MsgDataClientAck.Parser.ParseFrom(body));
            }
            else if (id == CmdClientProtoId.KChatClientMsgHistoryReq)
            {
                Remember(peer, MsgHistoryReq.Parser.ParseFrom(body));
            }
            else if (id == CmdClientProtoId.KChatClientForbidTimeReq)
            {
                int seconds = SecondsOfSilence(peer.User);
                peer.Send(CmdClientProtoId.KChatClientForbidTimeRsp, new ForbidTimeRsp { Result = seconds > 0, Time = seconds });
            }
            else
            {
                HandleOther(peer, id, body);
            }
        }
    }

    void Welcome(ChatPeer peer, LoginReq login)
    {
        var other = peers.GetValueOrDefault(login.Uid);
        if (other?.Number > peer.Number)
        {
            // The client has given this connection up before its login was read, and is back already.
            peer.Drop();
            return;
        }
        bool isExpected = words.TryGetValue(login.Uid, out string? word)
            && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(word), Encoding.UTF8.GetBytes(login.Token));
        peer.Send(CmdClientProtoId.KChatClientLoginRsp, new LoginRsp
        {
            Appid = login.Appid, Uid = login.Uid, Status = isExpected ? LoginStatus.KDefault : LoginStatus.KInvalid,
        });
        if (!isExpected)
        {
            peer.Dismiss();
            return;
        }
        other?.Send(CmdClientProtoId.KChatClientNetStatusClient, new NetStatusClient { Status = NetStatus.KKicked });
        other?.Dismiss();
        (peer.User, peer.Since) = (login.Uid, clock.GetUtcNow());
        peers[login.Uid] = peer;
        var own = conversations.Values.Where(known => known.Heard.ContainsKey(login.Uid)).ToArray();
        var waiting = own.Where(known => known.Type == 0 && known.NewFor(login.Uid).Any()).Take(MostTalks).ToArray();
        peer.Send(CmdClientProtoId.KChatClientMsgInfoListHead,
            new MsgInfoListHead { FromUid = { waiting.Select(known => known.PartnerOf(login.Uid)) } });
        foreach (var known in waiting.Concat(own.Where(known => known.Type != 0)))
            Open(peer, known);
    }

    /// <summary>The client waits for a list, however short. What has no room in it follows line by line.</summary>
    static void Open(ChatPeer peer, Conversation known)
    {
        var list = new MsgInfoList { ToType = known.Type, ToId = known.Type == 0 ? known.PartnerOf(peer.User) : known.Id };
        var lines = new Queue<MsgData>(known.NewFor(peer.User));
        int size = list.CalculateSize();
        while (lines.TryPeek(out var line) && ChatPeer.Fits(size += line.CalculateSize() + 2 * sizeof(uint)))
            list.DataList.Add(lines.Dequeue());
        peer.Send(CmdClientProtoId.KChatClientMsgInfoList, list);
        foreach (var line in lines)
            Tell(peer, known, line);
    }

    static void Tell(ChatPeer peer, Conversation known, MsgData line) => peer.Send(CmdClientProtoId.KChatClientMsgInfo,
        new MsgInfo { ToType = known.Type, ToId = known.Type == 0 ? peer.User : known.Id, Data = line });

    /// <returns>None when the answer comes later: the line is still to be written down.</returns>
    MsgDataServerAck? Answer(string user, MsgInfo line)
    {
        if (line.Guid.Length > LongestGuid)
            return new MsgDataServerAck { Guid = line.Guid, Status = AckStatus.KParamError };
        if (answers.TryGetValue((user, line.Guid), out var answer))
            return said.Exists(one => one.Answer == answer) ? null : answer;
        answer = new MsgDataServerAck { Guid = line.Guid };
        string content = string.Concat((line.Data?.Content ?? "").Where(letter => !char.IsControl(letter))).Trim();
        if (SecondsOfSilence(user) > 0)
            answer.Status = AckStatus.KForbidden;
        else if (content.Length == 0)
            answer.Status = AckStatus.KParamError;
        else if (content.Length > LongestLine)
            answer.Status = AckStatus.KTooLong;
        else if ((HomeOf(line.ToId) ?? this).blocked.Contains((line.ToId, user)))
            answer.Status = AckStatus.KBlacked;
        else if (Address(user, line) is not [_, ..] places)
            answer.Status = line.ToType == 0 ? AckStatus.KParamError : AckStatus.KNotInChannel;
        else if (places.Any(place => place.Known.Lines.Count >= MostUnheard))
            answer.Status = AckStatus.KTooQuick;
        else
        {
            string clean = WordFilter.Mask(content);
            if (clean != content)
            {
                answer.Content = clean;
                Count(user);
            }
            Spread(user, answer, places, line.Data!.MsgType, clean);
        }
        answers[(user, line.Guid)] = answer;
        answered.Enqueue((user, line.Guid));
        if (answered.Count > MostAnswersKept)
            answers.Remove(answered.Dequeue());
        return answer.Status == AckStatus.KOk ? null : answer;
    }

    /// <summary>None when the clock was put back meanwhile: nobody is silent for hours.</summary>
    int SecondsOfSilence(string user) => banned.TryGetValue(user, out var since) && since <= clock.GetUtcNow()
        ? (int)Math.Ceiling(Math.Max(0, (since + banTime - clock.GetUtcNow()).TotalSeconds))
        : 0;

    /// <summary>The user has written what had to be masked.</summary>
    void Count(string user)
    {
        masked[user] = masked.GetValueOrDefault(user) + 1;
        if (masked[user] < MostMasked)
            return;
        masked.Remove(user);
        banned[user] = clock.GetUtcNow();
        Banned?.Invoke(RoleOf(user)!.Card.RoleId);
    }

    /// <returns>Where the line is kept: in both realms when two of different ones talk. Nowhere if the user doesn't belong there.</returns>
    (ChatServer Server, Conversation Known)[] Address(string user, MsgInfo line)
    {
        if (line.ToType != 0)
            return Find(user, line.ToType, line.ToId) is { } channel ? [(this, channel)] : [];
        if (line.ToId == Villager)
            return [(this, Find(new Conversation { Heard = { [user] = 0, [Villager] = Elsewhere } }))];
        if (line.ToId == user || HomeOf(line.ToId) is not { } home)
            return [];
        if (home == this)
            return [(this, Find(new Conversation { Heard = { [user] = 0, [line.ToId] = 0 } }))];
        return
        [
            (this, Find(new Conversation { Heard = { [user] = 0, [line.ToId] = Elsewhere } })),
            (home, home.Find(new Conversation { Heard = { [user] = Elsewhere, [line.ToId] = 0 } })),
        ];
    }

    /// <summary>
    /// Who has written it is said here: clients could say anything. Where the line is already, since before the server began anew, it
    /// isn't said twice.
    /// </summary>
    void Spread(string user, MsgDataServerAck answer, (ChatServer Server, Conversation Known)[] places, MsgType type, string content)
    {
        var role = RoleOf(user)!;
        var line = new MsgData
        {
            MsgType = type,
            FromUid = user,
            CreateTime = (ulong)clock.GetUtcNow().ToUnixTimeMilliseconds(),
            Content = content,
            Extra = JsonSerializer.Serialize(new { FromUserName = role.Card.Name, HeadIcon = role.Card.IconMd5, role.HeadFrame }),
        };
        var told = new List<(ChatServer, Conversation, MsgData)>();
        foreach (var (server, known) in places)
        {
            if (known.Find(user, answer.Guid) == null)
                told.Add((server, known, server.Add(known, line.Clone(), answer.Guid)));
        }
        answer.Mid = places[0].Known.Find(user, answer.Guid)!.Mid;
        said.Add(new Said(user, answer, told));
        if (isSaving)
            return;
        isSaving = true;
        Task.Run(Save);
    }

    MsgData Add(Conversation to, MsgData line, string called)
    {
        line.Mid = lastLine = Math.Max(lastLine + 1, NumberAt(clock.GetUtcNow()));
        to.Add(line, called);
        unsaved.Add(to);
        return line;
    }

    /// <summary>Whom it concerns hears it, and the user that it is kept.</summary>
    void Tell(Said one)
    {
        foreach (var (server, known, line) in one.Lines)
        {
            foreach (string member in known.Heard.Keys)
            {
                if (member != one.User && server.peers.TryGetValue(member, out var peer))
                    Tell(peer, known, line);
            }
        }
        peers.GetValueOrDefault(one.User)?.Send(CmdClientProtoId.KChatClientMsgDataServerAck, one.Answer);
    }

    void Note(string user, MsgDataClientAck heard)
    {
        if (Find(user, heard.ToType, heard.ToId) is not { } known)
            return;

        // Nobody has heard what will be said.
        ulong last = Math.Max(lastLine, NumberAt(clock.GetUtcNow()));
        known.Heard[user] = Math.Max(known.Heard[user], Math.Min(heard.Mid, last));
        known.Forget();
        unsaved.Add(known);
    }

    void Remember(ChatPeer peer, MsgHistoryReq request)
    {
        var answer = new MsgHistoryRsp { ToType = request.ToType, CidUid = request.CidUid };
        if (Find(peer.User, request.ToType, request.CidUid) is { } known)
        {
            answer.DataList.Add(known.Lines
                .Where(line => request.BeforeMid == 0 || line.Mid < request.BeforeMid)
                .TakeLast((int)Math.Min(request.Num, LongestHistory)));
            while (!ChatPeer.Fits(answer.CalculateSize()))
                answer.DataList.RemoveAt(0);
        }
        peer.Send(CmdClientProtoId.KChatClientMsgHistoryRsp, answer);
    }

    /// <summary>A talk with another user, or a channel to which the user belongs.</summary>
    Conversation? Find(string user, uint type, string id)
    {
        string name = type == 0 ? Conversation.NameOf([user, id]) : Conversation.NameOf(type, id);
        return conversations.TryGetValue(name, out var known) && known.Heard.ContainsKey(user) ? known : null;
    }

    Conversation Find(Conversation otherwise)
    {
        if (!conversations.TryGetValue(otherwise.Name, out var known))
            conversations[otherwise.Name] = known = otherwise;
        return known;
    }

    /// <returns>The chat of the realm in which the user lives; none when there is nobody of that name.</returns>
    ChatServer? HomeOf(string user) => Neighbours.Prepend(this).FirstOrDefault(chat => chat.RoleOf(user) != null);

    /// <summary>What can't be written now is tried again the next time, and keeps nothing else from being written.</summary>
    void Save()
    {
        lock (writing)
        {
            Said[] told;
            (ChatServer Server, Conversation Known, byte[]? Record)[] records;
            lock (talk)
            {
                isSaving = false;
                told = [.. said];
                records = [.. from server in Neighbours.Prepend(this) from known in server.unsaved
                    select (server, known, Describe(known))];
                foreach (var server in Neighbours.Prepend(this))
                    server.unsaved.Clear();
            }
            var failed = records.Where(one => one.Record == null || !one.Server.TryWrite(one.Known, one.Record)).ToArray();
            lock (talk)
            {
                foreach (var (server, known, _) in failed)
                    server.unsaved.Add(known);
                foreach (var one in told.Where(one => !one.Lines.Exists(line => failed.Any(lost => lost.Known == line.Known))))
                {
                    said.Remove(one);
                    Tell(one);
                }
            }
        }
    }

    static byte[]? Describe(Conversation known)
    {
        try
        {
            return RecordFolder<Conversation>.Describe(known);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What was said in \"{known.Name}\" can't be written down: {e.Message}");
            return null;
        }
    }

    bool TryWrite(Conversation known, byte[] record)
    {
        try
        {
            if (known.IsOver)
                files.Remove(known.Name);
            else
                AtomicFiles.Replace([files.Write(known.Name, record)]);
            return true;
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"What was said in \"{known.Name}\" can't be kept: {e.Message}");
            return false;
        }
    }

    /// <param name="Answer">For the user.</param>
    /// <param name="Lines">It may stand in two realms.</param>
    sealed record Said(string User, MsgDataServerAck Answer, List<(ChatServer Server, Conversation Known, MsgData Line)> Lines);
}
