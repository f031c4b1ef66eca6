using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>
/// Opens and closes the connections to the lobby and the game server, exchanges keys, and monitors the connection to the game server.
/// </summary>
[ForScripts]
public sealed partial class GTCPConnectManager
{
    GGameTcpConnect? connect;
    GLobbyTcpConnect? lobbyConnect;
    bool resetFlag;

    /// <param name="game">The game. It is still being created, so GameApp.Instance isn't available yet.</param>
    public GTCPConnectManager(Dispatcher game)
    {
        game.AddEventListener(GameMessage.HasGamePublicKey, onConnected);
        game.AddEventListener(GameMessage.HasLobbyPublicKey, onLobbyConnected);

        // Loading the message classes takes longer than a frame, so it starts before the first connection.
        Task.Run(static () => TovrinReflection.Descriptor);
    }

    /// <summary>Whether a test tool replays a recorded session. New connections then neither send nor handle messages.</summary>
    public bool Replaying { get; set; }

    /// <summary>For test tools: called for each received message, with the type of the connection.</summary>
    public Action<ProtocolStruct, int>? OnDealProtocolEvent { get; set; }

    public GTCPConnect? Connect => connect;

    public GTCPConnect? LobbyConnect => lobbyConnect;

    /// <summary>The progress of both connections: each is connected first, and then encrypted.</summary>
    internal int StepsDone => CompletedSteps(lobbyConnect) + CompletedSteps(connect);

    public bool IsGameServerConnected => connect is { Connected: true };

    /// <summary>The game server's address for the next connection. Set by scripts.</summary>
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

    /// <summary>If the lobby's address is unknown, reopens the existing connection.</summary>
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

    /// <summary>Pauses or resumes the handling of received messages. Each pause must be resumed.</summary>
    /// <param name="connectName">If no connection has this name, all connections are changed.</param>
    public void EnableDealNetMsg(bool bEnable, string connectName)
    {
        if (GNetManager.Instance.GetConnect(connectName) is { } named)
        {
            named.CanBDealNetMsg = bEnable;
            return;
        }
        foreach (var connection in GNetManager.Instance.ConnectMap.Values)
            connection.CanBDealNetMsg = bEnable;
    }

    /// <summary>Raises "Game_Reset_Connect" after the next connection to the game server.</summary>
    public void Reset() => resetFlag = true;

    public bool SendNetMessage<T>(T msg) where T : IMessage<T> =>
        GNetUtil.SendNetMessage(msg, GGameTcpConnect.Name);

    public bool SendLobbyNetMessage<T>(T msg) where T : IMessage<T> =>
        GNetUtil.SendNetMessage(msg, GLobbyTcpConnect.Name);

    /// <summary>Creates the connection to the game server, without opening it.</summary>
    public void Initial()
    {
        GLogManager.Instance.Log("==== 初始化游戏服网络连接"); // "Creating the connection to the game server"
        CloseGameConnect();

        // The recorded game server isn't running, so the replay connects to the lobby.
        var (ip, port) = Replaying && GameApp.Instance.LoginSession.Lobby is { } lobby ? lobby : (serverIp, Port);
        connect = new GGameTcpConnect { socketType = 1, IP = ip, Port = port };
        connect.AddProtocol(new GTovrinProtocolImpl());
        Prepare(connect, GGameTcpConnect.Name, crypto: true, "GameServer", onConnectError);
        connect.AddEventListener(IConnect.EVENT_NET_CONNECT_RECEIVE_PONG, onReceivePong);
        ClearPings();
    }

    /// <summary>Creates the connection to the lobby, without opening it. Does nothing if the lobby's address is unknown.</summary>
    public void InitialLobby()
    {
        if (GameApp.Instance.LoginSession.Lobby is not var (ip, port))
        {
            GLogManager.Instance.Log("初始化大厅网络连接失败，缺少大厅地址"); // "The address of the lobby is missing"
            return;
        }
        GLogManager.Instance.Log("==== 初始化大厅网络连接"); // "Creating the connection to the lobby"
        CloseLobbyConnect();
        lobbyConnect = new GLobbyTcpConnect { IP = ip, Port = port };
        lobbyConnect.AddProtocol(new GGame_ClientProtocolImpl());
        Prepare(lobbyConnect, GLobbyTcpConnect.Name, crypto: false, "LobbyServer", onLobbyConnectError);
    }

    /// <param name="crypto">Whether messages are encrypted. The server can change this in the key exchange.</param>
    void Prepare(GTCPConnect connection, string name, bool crypto, string label, Action<GEvent> onError)
    {
        GNetManager.Instance.AddConnect(name, connection);
        NetCryptMgr.Instance.GetConnectMsg(name).Crypt(
            crypto, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        connection.AddEventListener(IConnect.EVENT_NET_CONNECT_CONNECTED, OnConnectTrueSuccess);
        connection.AddEventListener(IConnect.EVENT_NET_CONNECT_ERROR, onError);
        connection.AddEventListener(IConnect.EVENT_NET_CONNECT_CLOSE, _ => Log.Info(label + " Connect Closed"));
        connection.AddEventListener(IConnect.EVENT_NET_CONNECT_RESET, _ => Log.Info(label + " Connect Reset"));
        connection.AddProtocol(new GTovrinSharedImpl());
        connection.AddProtocol(new GLuaProtocol());
        connection.isRunning = !Replaying;
        connection.OnDealProtocolEvent = OnDealProtocolEvent;
    }

    static void Open(GTCPConnect connection)
    {
        GLogManager.Instance.Log("连接 ", connection.IP); // "Connecting to"
        connection.ConnectAsync();
    }

    static void Close(GTCPConnect? connection, string name)
    {
        if (connection == null)
            return;
        connection.Close(byReset: false);
        GNetManager.Instance.RemoveConnect(name);
        NetCryptMgr.Instance.ClearConnectMsg(name);
    }

    /// <summary>Called when the connection was opened or has failed. If it is open, starts the key exchange.</summary>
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
