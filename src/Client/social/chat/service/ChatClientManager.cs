using System.Net.Http.Json;
using chat.base_define;
using chat.client;
using chat.common;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>
/// Keeps a user logged in to the chat service, and reconnects when the connection is lost. All calls and callbacks are on the main
/// thread, which never waits for the network.
/// </summary>
[NotReplaceable]
public sealed class ChatClientManager
{
    static readonly TimeSpan pingInterval = TimeSpan.FromSeconds(50);
    static readonly HttpClient web = new() { Timeout = TimeSpan.FromSeconds(5) };

    Session? session;

    public ChatClientManager() => (Messages, Channels) = (new MessageManager(this), new ChannelManager(this));

    public enum ConnectStatus
    {
        DisConnected,

        /// <summary>The service has accepted the login.</summary>
        Connect,

        /// <summary>Connecting, for the first time or again.</summary>
        ReConnect,
    }

    public MessageManager Messages { get; }

    public ChannelManager Channels { get; }

    public ConnectStatus Status => session == null ? ConnectStatus.DisConnected
        : session.Socket == null ? ConnectStatus.ReConnect : ConnectStatus.Connect;

    public string AppId => session?.Login.Appid ?? "";

    public string Uid => session?.Login.Uid ?? "";

    /// <summary>Replaces an earlier login.</summary>
    /// <param name="url">The address of the list of servers.</param>
    /// <param name="answered">Called once, with the first response.</param>
    public void AsyncLogin(string url, LoginReq login, Action<LoginRsp>? answered = null)
    {
        Logout();
        Messages.Begin(login.Uid);
        var started = session = new Session(url, login) { Answered = answered };
        _ = Task.Run(() => Run(started));
    }

    public void Logout()
    {
        session?.End.Cancel();
        session = null;
        Messages.Pause();
    }

    /// <returns>False if there is no connection, or too much is waiting to be sent.</returns>
    internal bool Send(CmdClientProtoId id, IMessage message) => session is { Socket: { } socket }
        && NetStream.Write((int)id, message) is { } frame && socket.Send(frame);

    /// <summary>Connects and reconnects until the login ends.</summary>
    async Task Run(Session session)
    {
        var end = session.End.Token;
        ChatServerInfo[] servers = [];
        try
        {
            for (int nextServer = 0; !session.IsOver; await Task.Delay(session.NextPause(), end))
            {
                if (nextServer >= servers.Length)
                {
                    servers = await FindServers(session.Url, end) ?? servers;
                    nextServer = 0;
                }
                if (nextServer < servers.Length && !await RunConnection(session, servers[nextServer]))
                    nextServer++;
            }
        }
        catch (OperationCanceledException)
        {
            // Logged out.
        }
    }

    /// <returns>False if the connection failed; true if it was lost later.</returns>
    async Task<bool> RunConnection(Session session, ChatServerInfo server)
    {
        var end = session.End.Token;
        using var socket = new AsyncSocket();
        try
        {
            await socket.Connect(server.ip, server.port, end);
        }
        catch (Exception e) when (!end.IsCancellationRequested)
        {
            Log.Warning($"The chat service doesn't respond at {server.ip}:{server.port}: {e.Message}");
            return false;
        }
        socket.Send(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, session.Login)!);
        byte[] ping = NetStream.Write((int)CmdCommonProtoId.KChatCommonPing, new Ping())!;
        using (new System.Threading.Timer(_ => socket.Send(ping), null, pingInterval, pingInterval))
        {
            await socket.Run(
                message =>
                {
                    if (message is NetStatusClient { Status: NetStatus.KDisconnect or NetStatus.KTryConnect })
                        throw new IOException("the service wants clients to log in again");
                    session.IsOver |= EndsLogin(message);
                    PostMessage(session, socket, message);
                },
                end);
        }
        PostMessage(session, socket, new NetStatusClient { Status = NetStatus.KDisconnect });
        return true;
    }

    /// <summary>Whether the client mustn't log in again.</summary>
    static bool EndsLogin(IMessage message) =>
        message is NetStatusClient { Status: NetStatus.KKicked } or LoginRsp { Status: LoginStatus.KExpired or LoginStatus.KInvalid };

    /// <summary>The servers by priority.</summary>
    static async Task<ChatServerInfo[]?> FindServers(string url, CancellationToken end)
    {
        try
        {
            using var response = await web.GetAsync(url, end);
            var list = await response.Content.ReadFromJsonAsync<HttpServerReturnInfo>(end);
            return list?.data?.OrderBy(server => server.pri).ToArray();
        }
        catch (Exception e) when (!end.IsCancellationRequested)
        {
            Log.Warning($"ChatClient GetChatServerIP error: {url}: {e.Message}");
            return null;
        }
    }

    /// <summary>Ignores messages of earlier logins.</summary>
    void PostMessage(Session from, AsyncSocket socket, IMessage message) => MainThread.Post(() =>
    {
        if (from == session)
            HandleMessage(from, socket, message);
    });

    void HandleMessage(Session session, AsyncSocket socket, IMessage message)
    {
        switch (message)
        {
            case LoginRsp { Status: LoginStatus.KDefault }:
                session.Socket = socket;
                session.Failures = 0;
                Messages.Resume();
                break;
            case LoginRsp response:
                Log.Warning($"聊天服务器登陆失败,失败类型：{response.Status}"); // "The login to the chat service failed"
                if (EndsLogin(response))
                    Logout();
                break;
            case NetStatusClient { Status: NetStatus.KKicked }:
                Log.Warning("ChatClient NetStatusClient kKicked");
                Logout();
                break;
            case NetStatusClient { Status: NetStatus.KDisconnect }:
                session.Socket = null;
                Messages.Pause();
                break;
            case ChannelChangeMemberRsp response:
                Channels.Handle(response);
                break;
            default:
                Messages.Handle(message);
                break;
        }

        // This must come last, because the callback may log in again.
        if (message is LoginRsp first && session.Answered is { } answered)
        {
            session.Answered = null;
            answered(first);
        }
    }

    sealed class Session(string url, LoginReq login)
    {
        const int MaxPause = 8;

        public string Url => url;

        public LoginReq Login => login;

        public CancellationTokenSource End { get; } = new();

        public Action<LoginRsp>? Answered { get; set; }

        /// <summary>The connection after the login was accepted; null while there is none.</summary>
        public AsyncSocket? Socket { get; set; }

        /// <summary>
        /// Whether the service has ended the login. Set before the main thread handles the message. Otherwise, a kicked client could
        /// reconnect, and kick the client that has replaced it.
        /// </summary>
        public bool IsOver { get; set; }

        /// <summary>Failed attempts since the last accepted login.</summary>
        public int Failures { get; set; }

        /// <summary>The first retry follows at once, later ones after growing pauses.</summary>
        public TimeSpan NextPause() =>
            Failures++ == 0 ? TimeSpan.Zero : TimeSpan.FromSeconds(Math.Min(Math.Pow(2, Failures - 4), MaxPause));
    }

    // The JSON format of the list of servers.
    sealed record HttpServerReturnInfo(ChatServerInfo[]? data);

    sealed record ChatServerInfo(string ip, int port, int pri);
}
