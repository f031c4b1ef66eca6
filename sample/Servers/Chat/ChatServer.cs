using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using chat.base_define;
using chat.client;
using Tovrin;

namespace Servers;

/// <summary>
/// Carries what players write to each other: in private, or to all who are in a channel. What might not have arrived is sent again
/// when a client comes back, and clients know lines by their numbers. Game servers say who may come, and who is in which channel.
/// </summary>
public partial class ChatServer : JsonServer
{
    /// <summary>So many long ones fit into a message.</summary>
    const int MaxHistory = 40;

    /// <summary>So many users' names do. Who was spoken to by more hears of the others the next time.</summary>
    const int MaxConversations = 2500;

    /// <summary>What went out so shortly before a connection was found to be lost may be lost with it.</summary>
    static readonly TimeSpan doubt = ChatPeer.ClientTimeout + TimeSpan.FromMinutes(1);

    /// <summary>All realms talk with each other.</summary>
    static readonly Lock gate = new();

    readonly CharacterStore players;
    readonly TimeProvider clock;
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly Timer tidying;
    readonly ChatBans bans;
    readonly Dictionary<string, string> tokens = [];
    readonly Dictionary<string, ChatPeer> peers = [];

    /// <summary>Who doesn't want to hear whom.</summary>
    readonly HashSet<(string User, string Other)> blocked = [];

    int lastPeer;

    public ChatServer(CharacterStore players, Database database, string kind, TimeProvider clock)
    {
        (this.players, this.database, this.clock) = (players, database, clock);
        records = new Records<Conversation>(database, kind);
        bans = new ChatBans(clock);
        foreach (string name in records.Keys.Where(Conversation.IsChannel))
            Register(name, Load(name));
        tidying = new Timer(_ => Run(UnloadIdle), null, IdleTime, IdleTime);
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
    internal IReadOnlyList<ChatServer> OtherRealms { get; set; } = [];

    /// <summary>For talking; the web address only leads there.</summary>
    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public override void Start(int port = 0)
    {
        listener.Start();
        _ = ConnectionListener.Open(listener, socket => Serve(new ChatPeer(socket, ++lastPeer, Handle)));
        base.Start(port);
    }

    public override void Dispose()
    {
        base.Dispose();
        listener.Dispose();
        tidying.Dispose();
        lock (gate)
        {
            foreach (var peer in peers.Values)
                peer.Drop();
        }
    }

    /// <summary>As the chat calls a role.</summary>
    public static string UserOf(ulong role) => "#" + role;

    /// <summary>Whether a role may not write, and until when, as clients are told.</summary>
    public Server_Ban_Text BanOf(ulong role)
    {
        lock (gate)
            return bans.Describe(UserOf(role));
    }

    /// <returns>The word by which the role's client is let in. An earlier one is worth nothing any more.</returns>
    public string AllowLogin(ulong role)
    {
        string token = RandomNumberGenerator.GetHexString(32);
        AllowLogin(UserOf(role), token);
        return token;
    }

    /// <summary>From now on one role doesn't hear the other in private, or does again.</summary>
    public void Block(ulong role, ulong other, bool isBlocked)
    {
        lock (gate)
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
        lock (gate)
            return blocked.Contains((UserOf(role), UserOf(other)));
    }

    public void Join(ulong role, uint type, string channel) => Join(UserOf(role), type, channel);

    public void Leave(ulong role, uint type, string channel) => Leave(UserOf(role), type, channel);

    /// <summary>The role still belongs there, but isn't there until it joins anew: it hears then what was said meanwhile.</summary>
    public void SetAway(ulong role, uint type, string channel)
    {
        lock (gate)
        {
            if (Find(UserOf(role), type, channel) is { } known)
                known.Away.Add(UserOf(role));
        }
    }

    /// <summary>Takes the role out of all others of that type, too: after a crash, it still belongs to the last one.</summary>
    public void JoinOnly(ulong role, uint type, string channel)
    {
        lock (gate)
        {
            foreach (var known in conversations.Values.Where(known => known.Type == type && known.Id != channel))
                Leave(role, type, known.Id);
            Join(role, type, channel);
        }
    }

    /// <summary>The role was deleted: whoever still has a line in its name neither speaks nor hears.</summary>
    public void RemoveRole(ulong role)
    {
        string user = UserOf(role);
        lock (gate)
        {
            tokens.Remove(user);
            if (peers.Remove(user, out var peer))
                Kick(peer);
            foreach (var known in conversations.Values.Where(static known => known.Type != 0))
                Leave(user, known.Type, known.Id);
        }
    }

    /// <summary>Strangers hear each other while they are in the world. Who may not come back any more has left.</summary>
    public void KeepOnly(IEnumerable<ulong> roles)
    {
        var there = roles.Select(UserOf).ToHashSet();
        lock (gate)
        {
            foreach (var known in conversations.Values.Where(static known => known.Type is Near or World or Recruitment))
            {
                foreach (string user in known.Heard.Keys.Where(user => !there.Contains(user)).ToArray())
                    Leave(user, known.Type, known.Id);
            }
        }
    }

    /// <summary>
    /// Forgets all channels of that type but these, and has their members in them and nobody else: who isn't there hears later what was said
    /// meanwhile, and who has left may not go on listening.
    /// </summary>
    /// <param name="channels">With the roles that belong there; none where that isn't known.</param>
    public void KeepOnly(uint type, Dictionary<string, IEnumerable<ulong>?> channels)
    {
        lock (gate)
        {
            foreach (var known in conversations.Values.Where(known => known.Type == type).ToArray())
            {
                // Whose members aren't known keeps those that it has.
                var members = channels.TryGetValue(known.Id, out var roles) ? roles?.Select(UserOf) ?? known.Heard.Keys : [];
                foreach (string user in known.Heard.Keys.Except(members).ToArray())
                    Leave(user, type, known.Id);
            }
            foreach (var (channel, members) in channels)
            {
                foreach (string user in (members ?? []).Select(UserOf).Where(user => Find(user, type, channel) == null))
                    Join(user, type, channel);
            }
        }
    }

    /// <param name="token">By which the user's client is let in.</param>
    protected void AllowLogin(string user, string token)
    {
        lock (gate)
            tokens[user] = token;
    }

    protected void Join(string user, uint type, string channel)
    {
        lock (gate)
        {
            var joined = Find(new Conversation { Type = type, Id = channel });
            ulong last = joined.LastLine;
            if (joined.Heard.TryAdd(user, last))
                joined.Came[user] = last;
            bool isBack = joined.Away.Remove(user);
            if (!peers.TryGetValue(user, out var peer))
                return;
            if (!isBack)
            {
                SendConversation(peer, joined);
                return;
            }

            // His client takes no second list of a channel.
            foreach (var line in joined.UnreadBy(user))
                Send(peer, joined, line);
        }
    }

    protected void Leave(string user, uint type, string channel)
    {
        lock (gate)
        {
            if (!conversations.TryGetValue(Conversation.NameOf(type, channel), out var left) || !left.Heard.Remove(user))
                return;
            left.Came.Remove(user);
            left.Away.Remove(user);

            // Where nothing was said, nothing is kept of who belongs there.
            if (left.Lines.Count == 0 && !left.IsOver)
                return;
            Save(left);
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
        Run(() =>
        {
            if (peers.GetValueOrDefault(peer.User) != peer)
                return;
            peers.Remove(peer.User);

            // Of large channels, clients don't say what they have heard. A short connection may have brought nothing at all.
            var certain = clock.GetUtcNow() - doubt;
            if (peer.Since > certain)
                return;
            foreach (var channel in conversations.Values.Where(known => known.Type != 0 && known.IsReceiving(peer.User)))
                channel.Heard[peer.User] = Math.Max(channel.Heard[peer.User], NumberAt(certain));
        });
    }

    void Handle(ChatPeer peer, CmdClientProtoId id, byte[] body)
    {
        if (peer.User.Length == 0)
        {
            // Anything else comes again after the login.
            if (id == CmdClientProtoId.KChatClientLoginReq)
                LogIn(peer, LoginReq.Parser.ParseFrom(body));
            return;
        }
        Run(() =>
        {
            // Who has logged in anew speaks only there, and a deleted role nowhere. The client may still have to read why.
            if (peers.GetValueOrDefault(peer.User) != peer || RoleOf(peer.User) == null)
                return;
            if (id == CmdClientProtoId.KChatClientMsgInfo)
            {
                if (HandleLine(peer.User, MsgInfo.Parser.ParseFrom(body)) is { } response)
                    peer.Send(CmdClientProtoId.KChatClientMsgDataServerAck, response);
            }
            else if (id == CmdClientProtoId.KChatClientMsgDataClientAck)
            {
                ConfirmReceived(peer.User, MsgDataClientAck.Parser.ParseFrom(body));
            }
            else if (id == CmdClientProtoId.KChatClientMsgHistoryReq)
            {
                SendHistory(peer, MsgHistoryReq.Parser.ParseFrom(body));
            }
            else if (id == CmdClientProtoId.KChatClientForbidTimeReq)
            {
                int seconds = bans.SecondsLeft(peer.User);
                peer.Send(CmdClientProtoId.KChatClientForbidTimeRsp, new ForbidTimeRsp { Result = seconds > 0, Time = seconds });
            }
            else
            {
                HandleOther(peer, id, body);
            }
        });
    }

    void LogIn(ChatPeer peer, LoginReq login)
    {
        if (HasValidToken(login))
            LoadUnreadFor(login.Uid);
        Run(() =>
        {
            var other = peers.GetValueOrDefault(login.Uid);
            if (other?.Id > peer.Id)
            {
                // The client has given this connection up before its login was read, and is back already.
                peer.Drop();
                return;
            }
            bool isExpected = HasValidToken(login);
            peer.Send(CmdClientProtoId.KChatClientLoginRsp, new LoginRsp
            {
                Appid = login.Appid, Uid = login.Uid, Status = isExpected ? LoginStatus.KDefault : LoginStatus.KInvalid,
            });
            if (!isExpected)
            {
                peer.Dismiss();
                return;
            }
            if (other != null)
                Kick(other);
            (peer.User, peer.Since) = (login.Uid, clock.GetUtcNow());
            peers[login.Uid] = peer;
            var own = conversations.Values.Where(known => known.Heard.ContainsKey(login.Uid)).ToArray();
            var waiting = UnreadConversations(login.Uid, own);
            peer.Send(CmdClientProtoId.KChatClientMsgInfoListHead,
                new MsgInfoListHead { FromUid = { waiting.Select(known => known.PartnerOf(login.Uid)) } });
            foreach (var known in waiting.Concat(own.Where(known => known.Type != 0)))
                SendConversation(peer, known);
        });
    }

    bool HasValidToken(LoginReq login)
    {
        lock (gate)
        {
            return tokens.TryGetValue(login.Uid, out string? token)
                && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(token), Encoding.UTF8.GetBytes(login.Token));
        }
    }

    static void Kick(ChatPeer peer)
    {
        peer.Send(CmdClientProtoId.KChatClientNetStatusClient, new NetStatusClient { Status = NetStatus.KKicked });
        peer.Dismiss();
    }

    /// <summary>
    /// Talks with something new, as many as a client can read before it seems not to. Short ones come first: whoever has written
    /// thousands of lines keeps nobody else from being heard.
    /// </summary>
    static Conversation[] UnreadConversations(string user, Conversation[] own)
    {
        int room = ChatPeer.MaxQueuedBytes / 4;
        return
        [
            .. own.Where(static known => known.Type == 0)
                .Select(known => (Known: known, Size: known.UnreadBy(user).Sum(static line => line.CalculateSize())))
                .Where(static talk => talk.Size > 0)
                .OrderBy(static talk => talk.Size)
                .Take(MaxConversations)
                .TakeWhile(talk => (room -= talk.Size) + talk.Size > 0)
                .Select(static talk => talk.Known),
        ];
    }

    /// <summary>The client waits for a list, however short. What has no room in it follows line by line.</summary>
    static void SendConversation(ChatPeer peer, Conversation known)
    {
        var list = new MsgInfoList { ToType = known.Type, ToId = known.Type == 0 ? known.PartnerOf(peer.User) : known.Id };
        var lines = new Queue<MsgData>(known.UnreadBy(peer.User));
        int size = list.CalculateSize();
        while (lines.TryPeek(out var line) && ChatPeer.Fits(size += line.CalculateSize() + 2 * sizeof(uint)))
            list.DataList.Add(lines.Dequeue());
        peer.Send(CmdClientProtoId.KChatClientMsgInfoList, list);
        foreach (var line in lines)
            Send(peer, known, line);
    }

    static void Send(ChatPeer peer, Conversation known, MsgData line) => peer.Send(CmdClientProtoId.KChatClientMsgInfo,
        new MsgInfo { ToType = known.Type, ToId = known.Type == 0 ? peer.User : known.Id, Data = line });

    void ConfirmReceived(string user, MsgDataClientAck heard)
    {
        if (Find(user, heard.ToType, heard.ToId) is not { } known)
            return;

        // Nobody has heard what will be said.
        known.Heard[user] = Math.Max(known.Heard[user], Math.Min(heard.Mid, known.LastSaved));
        known.Trim();
        Save(known);
    }

    void SendHistory(ChatPeer peer, MsgHistoryReq request)
    {
        var response = new MsgHistoryRsp { ToType = request.ToType, CidUid = request.CidUid };
        if (Find(peer.User, request.ToType, request.CidUid) is { } known)
        {
            response.DataList.Add(known.Lines
                .Where(line => line.Mid > known.Came.GetValueOrDefault(peer.User) && (line.Mid <= known.LastSaved || line.FromUid == peer.User)
                    && (request.BeforeMid == 0 || line.Mid < request.BeforeMid))
                .TakeLast((int)Math.Min(request.Num, MaxHistory)));
            while (!ChatPeer.Fits(response.CalculateSize()))
                response.DataList.RemoveAt(0);
        }
        peer.Send(CmdClientProtoId.KChatClientMsgHistoryRsp, response);
    }

    /// <summary>A talk with another user, or a channel in which the user is.</summary>
    Conversation? Find(string user, uint type, string id)
    {
        string name = type == 0 ? Conversation.NameOf([user, id]) : Conversation.NameOf(type, id);
        return Find(type, name) is { } known && known.IsReceiving(user) ? known : null;
    }

    /// <returns>The chat of the realm in which the user lives; none when there is nobody of that name.</returns>
    ChatServer? ServerOf(string user) => OtherRealms.Prepend(this).FirstOrDefault(chat => chat.RoleOf(user) != null);
}
