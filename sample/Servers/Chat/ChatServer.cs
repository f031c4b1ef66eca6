using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using chat.base_define;
using chat.client;
using Tovrin;

namespace Servers;

/// <summary>
/// Carries private messages and those in channels. Lines that a client may have missed are sent again when it reconnects; clients recognize
/// them by their ids. The game servers issue the tokens and decide who is in which channel.
/// </summary>
public partial class ChatServer : JsonServer
{
    /// <summary>The maximum number of chat lines in a response. This many usually fit, even if they are long.</summary>
    const int MaxHistory = 40;

    /// <summary>How long a lost connection can go unnoticed, in milliseconds. Lines sent in this time may not have arrived.</summary>
    static readonly ulong uncertainTime = (ulong)(ChatPeer.ClientTimeout + TimeSpan.FromMinutes(1)).TotalMilliseconds;

    readonly CharacterStore players;
    readonly Database database;
    readonly Records<Conversation> records;
    readonly Records<SavedLine> lines;
    readonly Dictionary<string, Conversation> conversations = [];
    readonly TimeProvider clock;
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly ChatBans bans;

    /// <summary>By user, for the next login.</summary>
    readonly Dictionary<string, string> tokens = [];

    /// <summary>The connections of all users who are logged in.</summary>
    readonly Dictionary<string, ChatPeer> peers = [];

    int lastPeerId;

    public ChatServer(CharacterStore players, Database database, string kind, TimeProvider clock)
    {
        (this.players, this.database, this.clock) = (players, database, clock);
        records = new Records<Conversation>(database, kind);
        lines = new Records<SavedLine>(database, kind + " lines");
        bans = new ChatBans(clock);
        database.Run(LoadConversations);
        OnGet("/proxy", () => new
        {
            return_code = 0,
            return_message = "",
            data = new[] { new { ip = "127.0.0.1", port = Port, pri = 1 } },
        });
    }

    /// <summary>A character was banned from writing for a while.</summary>
    public event Action<ulong>? Banned;

    /// <summary>Whether the first character has blocked the second one, and so gets no private messages from them.</summary>
    internal Func<ulong, ulong, bool> HasBlocked { get; set; } = static (_, _) => false;

    /// <summary>Private messages can go to players in other realms.</summary>
    internal IReadOnlyList<ChatServer> OtherRealms { get; set; } = [];

    /// <summary>The port for chatting. Clients request it from the web address first.</summary>
    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public override void Start(int port = 0)
    {
        listener.Start();
        _ = ConnectionListener.Open(listener, socket => Serve(
            new ChatPeer(socket, ++lastPeerId, (peer, id, body) => database.Run(() => Handle(peer, id, body)))));
        base.Start(port);
    }

    public override void Dispose()
    {
        base.Dispose();
        listener.Dispose();
        database.Run(() =>
        {
            foreach (var peer in peers.Values)
                peer.Drop();
        });
    }

    /// <summary>The character's name as a chat user.</summary>
    public static string UserOf(ulong role) => "#" + role;

    /// <summary>Whether the character is banned from writing, and until when.</summary>
    public Server_Ban_Text BanOf(ulong role) => bans.Describe(UserOf(role));

    /// <returns>The token for the character's login. It replaces the previous one.</returns>
    public string AllowLogin(ulong role)
    {
        string token = RandomNumberGenerator.GetHexString(32);
        AllowLogin(UserOf(role), token);
        return token;
    }

    public void Join(ulong role, uint type, string channel) => Join(UserOf(role), type, channel);

    public void Leave(ulong role, uint type, string channel) => Leave(UserOf(role), type, channel);

    /// <summary>The character stays a member, but gets the lines only when it joins again.</summary>
    public void SetAway(ulong role, uint type, string channel) => Find(UserOf(role), type, channel)?.Away.Add(UserOf(role));

    /// <summary>Joins a channel and leaves all others of the same type.</summary>
    public void JoinOnly(ulong role, uint type, string channel)
    {
        foreach (var conversation in conversations.Values.Where(conversation => conversation.Type == type && conversation.Id != channel).ToArray())
            Leave(role, type, conversation.Id);
        Join(role, type, channel);
    }

    /// <summary>Disconnects a deleted character and removes it from all channels.</summary>
    public void RemoveRole(ulong role)
    {
        string user = UserOf(role);
        tokens.Remove(user);
        if (peers.Remove(user, out var peer))
            Kick(peer);
        foreach (var conversation in conversations.Values.Where(static conversation => conversation.Type != 0).ToArray())
            Leave(user, conversation.Type, conversation.Id);
    }

    /// <summary>
    /// Removes players who have left the game from the public channels. Otherwise, everyone who was ever online would be saved with each line.
    /// </summary>
    /// <param name="online">Characters that are online, or may still reconnect.</param>
    public void RemoveAbsent(IEnumerable<ulong> online)
    {
        var users = online.Select(UserOf).ToHashSet();
        foreach (var conversation in conversations.Values.Where(static conversation => conversation.Type is Near or World or Recruitment).ToArray())
        {
            foreach (string user in conversation.Heard.Keys.Except(users).ToArray())
                Leave(user, conversation.Type, conversation.Id);
        }
    }

    protected void AllowLogin(string user, string token) => tokens[user] = token;

    protected void Join(string user, uint type, string channel)
    {
        var conversation = FindOrAdd(new Conversation { Type = type, Id = channel });
        if (conversation.Heard.TryAdd(user, conversation.LastLine))
        {
            conversation.Came[user] = conversation.Heard[user];
            Save(conversation);
        }
        bool isBack = conversation.Away.Remove(user);
        if (!peers.TryGetValue(user, out var peer))
            return;
        if (!isBack)
        {
            SendConversation(peer, conversation);
            return;
        }

        // Clients ignore a second list for the same channel.
        foreach (var line in conversation.UnreadBy(user))
            Send(peer, conversation, line);
    }

    protected void Leave(string user, uint type, string channel)
    {
        if (!conversations.TryGetValue(Conversation.NameOf(type, channel), out var conversation) || !conversation.Heard.Remove(user))
            return;
        conversation.Came.Remove(user);
        conversation.Away.Remove(user);
        Save(conversation);
    }

    /// <summary>Handles messages that not all chat servers support.</summary>
    private protected virtual void HandleOther(ChatPeer peer, CmdClientProtoId id, byte[] body) { }

    /// <returns>Null if there is no such user.</returns>
    private protected virtual RoleRecord? RoleOf(string user) =>
        user.StartsWith('#') && ulong.TryParse(user.AsSpan(1), out ulong role) && user == UserOf(role) ? players.Find(role) : null;

    /// <summary>Line ids begin with the time, so they are higher than all earlier ones after a restart, too.</summary>
    static ulong LineIdAt(ulong time) => time * 1000;

    /// <summary>Milliseconds since 1970.</summary>
    ulong Now => (ulong)clock.GetUtcNow().ToUnixTimeMilliseconds();

    void LoadConversations()
    {
        foreach (var (name, conversation) in records.All)
        {
            conversations[name] = conversation;
            if (conversation.Lines.Count == 0)
                continue;
            foreach (var line in conversation.Lines)
                Save(conversation, line);
            Save(conversation);
        }
        foreach (var (key, saved) in lines.All.OrderBy(static saved => saved.Record.Line.Mid))
            conversations.GetValueOrDefault(key[..key.LastIndexOf(' ')])?.Add(saved.Line, saved.Guid);
        foreach (var conversation in conversations.Values)
            conversation.LastSaved = conversation.LastLine;
    }

    async Task Serve(ChatPeer peer)
    {
        await peer.Run();
        database.Run(() =>
        {
            if (peers.GetValueOrDefault(peer.User) != peer)
                return;
            peers.Remove(peer.User);

            // Clients don't confirm lines in public channels. Only those before this time have certainly arrived.
            ulong lastCertain = Now - uncertainTime;
            if (peer.LoginTime > lastCertain)
                return;
            foreach (var channel in conversations.Values.Where(conversation => conversation.Type != 0 && conversation.IsReceiving(peer.User)))
            {
                channel.Heard[peer.User] = Math.Max(channel.Heard[peer.User], LineIdAt(lastCertain));
                Save(channel);
            }
        });
    }

    void Handle(ChatPeer peer, CmdClientProtoId id, byte[] body)
    {
        if (peer.User.Length == 0)
        {
            // Clients send everything else again after the login.
            if (id == CmdClientProtoId.KChatClientLoginReq)
                LogIn(peer, LoginReq.Parser.ParseFrom(body));
            return;
        }

        // Ignore replaced connections and those of deleted characters. They stay open so that the client can read why it was kicked.
        if (peers.GetValueOrDefault(peer.User) != peer || RoleOf(peer.User) == null)
            return;
        switch (id)
        {
            case CmdClientProtoId.KChatClientMsgInfo:
                if (HandleLine(peer.User, MsgInfo.Parser.ParseFrom(body)) is { } response)
                    peer.Send(CmdClientProtoId.KChatClientMsgDataServerAck, response);
                break;
            case CmdClientProtoId.KChatClientMsgDataClientAck:
                ConfirmReceived(peer.User, MsgDataClientAck.Parser.ParseFrom(body));
                break;
            case CmdClientProtoId.KChatClientMsgHistoryReq:
                SendHistory(peer, MsgHistoryReq.Parser.ParseFrom(body));
                break;
            case CmdClientProtoId.KChatClientForbidTimeReq:
                int seconds = bans.SecondsLeft(peer.User);
                peer.Send(CmdClientProtoId.KChatClientForbidTimeRsp, new ForbidTimeRsp { Result = seconds > 0, Time = seconds });
                break;
            default:
                HandleOther(peer, id, body);
                break;
        }
    }

    void LogIn(ChatPeer peer, LoginReq login)
    {
        string user = login.Uid;
        var other = peers.GetValueOrDefault(user);
        if (other?.Id > peer.Id)
        {
            // The client has already replaced this connection with a newer one.
            peer.Drop();
            return;
        }
        bool isAccepted = tokens.TryGetValue(user, out string? token)
            && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(token), Encoding.UTF8.GetBytes(login.Token));
        peer.Send(CmdClientProtoId.KChatClientLoginRsp, new LoginRsp
        {
            Appid = login.Appid, Uid = user, Status = isAccepted ? LoginStatus.KDefault : LoginStatus.KInvalid,
        });
        if (!isAccepted)
        {
            peer.Dismiss();
            return;
        }
        if (other != null)
            Kick(other);
        (peer.User, peer.LoginTime) = (user, Now);
        peers[user] = peer;
        var own = conversations.Values.Where(conversation => conversation.Heard.ContainsKey(user)).ToArray();
        var unread = own.Where(conversation => conversation.Type == 0 && conversation.UnreadBy(user).Any()).ToArray();
        var channels = own.Where(static conversation => conversation.Type != 0);
        peer.Send(CmdClientProtoId.KChatClientMsgInfoListHead,
            new MsgInfoListHead { FromUid = { unread.Select(conversation => conversation.PartnerOf(user)) } });
        foreach (var conversation in unread.Concat(channels))
            SendConversation(peer, conversation);
    }

    static void Kick(ChatPeer peer)
    {
        peer.Send(CmdClientProtoId.KChatClientNetStatusClient, new NetStatusClient { Status = NetStatus.KKicked });
        peer.Dismiss();
    }

    /// <summary>Clients expect a list, even if it is empty. Lines that don't fit into it follow one by one.</summary>
    static void SendConversation(ChatPeer peer, Conversation conversation)
    {
        string id = conversation.Type == 0 ? conversation.PartnerOf(peer.User) : conversation.Id;
        var list = new MsgInfoList { ToType = conversation.Type, ToId = id };
        var lines = new Queue<MsgData>(conversation.UnreadBy(peer.User));
        const int maxLineHeader = 2 * sizeof(uint);
        int size = list.CalculateSize();
        while (lines.TryPeek(out var line) && ChatPeer.Fits(size += line.CalculateSize() + maxLineHeader))
            list.DataList.Add(lines.Dequeue());
        peer.Send(CmdClientProtoId.KChatClientMsgInfoList, list);
        foreach (var line in lines)
            Send(peer, conversation, line);
    }

    static void Send(ChatPeer peer, Conversation conversation, MsgData line) => peer.Send(CmdClientProtoId.KChatClientMsgInfo,
        new MsgInfo { ToType = conversation.Type, ToId = conversation.Type == 0 ? peer.User : conversation.Id, Data = line });

    void ConfirmReceived(string user, MsgDataClientAck receipt)
    {
        if (Find(user, receipt.ToType, receipt.ToId) is not { } conversation)
            return;

        // Clients can't confirm lines that they haven't received yet.
        conversation.Heard[user] = Math.Max(conversation.Heard[user], Math.Min(receipt.Mid, conversation.LastSaved));
        Save(conversation);
    }

    void SendHistory(ChatPeer peer, MsgHistoryReq request)
    {
        var response = new MsgHistoryRsp { ToType = request.ToType, CidUid = request.CidUid };
        if (Find(peer.User, request.ToType, request.CidUid) is { } conversation)
        {
            response.DataList.Add(conversation.Lines
                .Where(line => line.Mid > conversation.Came.GetValueOrDefault(peer.User)
                    && (line.Mid <= conversation.LastSaved || line.FromUid == peer.User)
                    && (request.BeforeMid == 0 || line.Mid < request.BeforeMid))
                .TakeLast((int)Math.Min(request.Num, MaxHistory)));
            while (!ChatPeer.Fits(response.CalculateSize()))
                response.DataList.RemoveAt(0);
        }
        peer.Send(CmdClientProtoId.KChatClientMsgHistoryRsp, response);
    }

    /// <returns>Null if the user isn't a member.</returns>
    Conversation? Find(string user, uint type, string id) =>
        conversations.GetValueOrDefault(Conversation.NameOf(user, type, id)) is { } conversation && conversation.IsReceiving(user)
            ? conversation : null;

    /// <returns>The same conversation if there already is one.</returns>
    Conversation FindOrAdd(Conversation started) => conversations.GetValueOrDefault(started.Name) ?? (conversations[started.Name] = started);

    /// <summary>A channel without members is deleted.</summary>
    void Save(Conversation conversation)
    {
        if (conversation.Heard.Count > 0)
        {
            records.Save(conversation.Name, conversation);
            return;
        }
        conversations.Remove(conversation.Name);
        records.DeleteForGood(conversation.Name);
        foreach (var line in conversation.Lines)
            lines.DeleteForGood(KeyOf(conversation, line));
    }

    void Save(Conversation conversation, MsgData line) =>
        lines.Save(KeyOf(conversation, line), new SavedLine(conversation.Called.GetValueOrDefault(line.Mid, ""), line));

    static string KeyOf(Conversation conversation, MsgData line) => $"{conversation.Name} {line.Mid}";

    /// <returns>The chat server of the user's realm; null if there is no such user.</returns>
    ChatServer? ServerOf(string user) => OtherRealms.Prepend(this).FirstOrDefault(chat => chat.RoleOf(user) != null);
}
