using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>
/// Owns the connections to lobby and game server: opens and closes them, exchanges keys, and keeps watch over the
/// link to the game server.
/// </summary>
[ForScripts]
public sealed partial class GTCPConnectManager
{
    GGameTcpConnect? connect;
    GLobbyTcpConnect? lobbyConnect;
    bool resetFlag;

    /// <param name="game">Is being made, too, so that nobody else can be asked for it.</param>
    public GTCPConnectManager(Dispatcher game)
    {
        game.AddEventListener(GameMessage.HasGamePublicKey, onConnected);
        game.AddEventListener(GameMessage.HasLobbyPublicKey, onLobbyConnected);

        // Loading the message classes takes longer than a frame may, so it begins before a connection needs them.
        Task.Run(static () => TovrinReflection.Descriptor);
    }

    /// <summary>A test tool plays back what it recorded: new connections neither send nor deal with anything.</summary>
    public bool Replaying { get; set; }

    /// <summary>A test tool's view of every received message, with the connection's kind.</summary>
    public Action<ProtocolStruct, int>? OnDealProtocolEvent { get; set; }

    public GTCPConnect? Connect => connect;

    public GTCPConnect? LobbyConnect => lobbyConnect;

    /// <summary>How far the lines are open: each is connected first, and enciphered then.</summary>
    internal int StepsDone => StepsOf(lobbyConnect) + StepsOf(connect);

    public bool IsGameServerConnected => connect is { Connected: true };

    /// <summary>The game server's address for the next connect; scripts set it.</summary>
    public string serverIp { get; set; } = Preferences.GetText("GameServerIp");

    public int Port { get; set; } = 8850;

    public string userName { get; set; } = "";

    public string passWord { get; set; } = "";

    public string serverID { get; set; } = "";

    public string izoneAreaID { get; set; } = "";

    public string FriendsServerIp { get; set; } = "";

    public int FriendsPort { get; set; } = 60000;

    public void ConnectAsync()
    {
        Initial();
        Open(connect!);
    }

    /// <summary>Without an address it takes up the connection that there was, if any.</summary>
    public void ConnectAsyncLobby()
    {
        InitialLobby();
        if (lobbyConnect != null)
            Open(lobbyConnect);
    }

    public void CloseGameConnect()
    {
        Close(connect, GGameTcpConnect.Name);
        connect = null;
    }

    public void CloseLobbyConnect()
    {
        Close(lobbyConnect, GLobbyTcpConnect.Name);
        lobbyConnect = null;
    }

    public void CloseAllConnect()
    {
        CloseGameConnect();
        CloseLobbyConnect();
    }

    /// <summary>Pauses or resumes the handling of received messages; as many resumes are needed as there were pauses.</summary>
    /// <param name="connectName">A name that no connection has means all of them.</param>
    public void EnableDealNetMsg(bool bEnable, string connectName)
    {
        if (GNetManager.Instance.GetConnect(connectName) is { } named)
        {
            named.CanBDealNetMsg = bEnable;
            return;
        }
        foreach (var any in GNetManager.Instance.ConnectMap.Values)
            any.CanBDealNetMsg = bEnable;
    }

    /// <summary>The next connect to the game server is followed by "Game_Reset_Connect".</summary>
    public void Reset() => resetFlag = true;

    public bool SendNetMessage<T>(T msg) where T : IMessage<T> =>
        GNetUtil.SendNetMessage(msg, GGameTcpConnect.Name);

    public bool SendLobbyNetMessage<T>(T msg) where T : IMessage<T> =>
        GNetUtil.SendNetMessage(msg, GLobbyTcpConnect.Name);

    /// <summary>Makes the connection to the game server, without opening it.</summary>
    public void Initial()
    {
        GLogManager.Instance.Log("==== 初始化游戏服网络连接");
        CloseGameConnect();

        // Of a recorded game server only the address is left, so the lobby takes the call.
        var (ip, port) = Replaying && GameApp.Instance.LoginSession.Lobby is { } lobby ? lobby : (serverIp, Port);
        connect = new GGameTcpConnect { socketType = 1, IP = ip, Port = port };
        connect.AddProtocol(new GTovrinProtocolImpl());
        Prepare(connect, GGameTcpConnect.Name, crypto: true, "GameServer", onConnectError);
        connect.AddEventListener(IConnect.EVENT_NET_CONNECT_RECEIVE_PONG, onReceivePong);
        ForgetPings();
    }

    /// <summary>Makes the connection to the lobby, without opening it, unless the lobby's address is unknown.</summary>
    public void InitialLobby()
    {
        if (GameApp.Instance.LoginSession.Lobby is not var (ip, port))
        {
            GLogManager.Instance.Log("初始化大厅网络连接失败，缺少大厅地址");
            return;
        }
        GLogManager.Instance.Log("==== 初始化大厅网络连接");
        CloseLobbyConnect();
        lobbyConnect = new GLobbyTcpConnect { IP = ip, Port = port };
        lobbyConnect.AddProtocol(new GGame_ClientProtocolImpl());
        Prepare(lobbyConnect, GLobbyTcpConnect.Name, crypto: false, "LobbyServer", onLobbyConnectError);
    }

    /// <param name="crypto">Only until the server has said whether it enciphers.</param>
    void Prepare(GTCPConnect made, string name, bool crypto, string label, Action<GEvent> onError)
    {
        GNetManager.Instance.AddConnect(name, made);
        NetCryptMgr.Instance.GetConnectMsg(name).Crypt(
            crypto, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        made.AddEventListener(IConnect.EVENT_NET_CONNECT_CONNECTED, OnConnectTrueSuccess);
        made.AddEventListener(IConnect.EVENT_NET_CONNECT_ERROR, onError);
        made.AddEventListener(IConnect.EVENT_NET_CONNECT_CLOSE, _ => Log.Info(label + " Connect Closed"));
        made.AddEventListener(IConnect.EVENT_NET_CONNECT_RESET, _ => Log.Info(label + " Connect Reset"));
        made.AddProtocol(new GTovrinSharedImpl());
        made.AddProtocol(new GLuaProtocol());
        made.isRunning = !Replaying;
        made.OnDealProtocolEvent = OnDealProtocolEvent;
    }

    static void Open(GTCPConnect made)
    {
        GLogManager.Instance.Log("连接 ", made.IP);
        made.ConnectAsync();
    }

    static void Close(GTCPConnect? open, string name)
    {
        if (open == null)
            return;
        open.Close(byReset: false);
        GNetManager.Instance.RemoveConnect(name);
        NetCryptMgr.Instance.ClearConnectMsg(name);
    }

    /// <summary>The line to the server stands or failed; if it stands, the key exchange begins.</summary>
    static void OnConnectTrueSuccess(GEvent e)
    {
        if (e.Data is not true)
            return;
        string name = ((GTCPConnect)e.Sender!).ConnectName;
        var publicKey = NetCryptMgr.Instance.GetConnectMsg(name).GenerateClientPublicKey();
        GNetUtil.SendNetMessage(new Client_ExchangeKeyRequest { PublicKey = publicKey }, name);
    }

    void onConnected(GEvent e)
    {
        GameEvents.ConnectMsg_Connect_Success.Raise();
        if (resetFlag)
        {
            resetFlag = false;
            GameEvents.Game_Reset_Connect.Raise();
        }
        GLogManager.Instance.Log("Game server Connected.");
        StartGamePings();
    }

    void onLobbyConnected(GEvent e)
    {
        GameEvents.ConnectMsg_Lobby_Success.Raise();
        GLogManager.Instance.Log("Lobby server Connected.");
        StartLobbyPings();
    }

    void onConnectError(GEvent e)
    {
        Log.Info($"onConnectError Msg:{e.Data}");
        CloseGameConnect();
        GameEvents.ConnectMsg_Connect_Fail.Raise();
    }

    void onLobbyConnectError(GEvent e)
    {
        Log.Info($"onLobbyConnectError Msg:{e.Data}");
        CloseLobbyConnect();
        GameEvents.ConnectMsg_Lobby_Fail.Raise();
    }
}
