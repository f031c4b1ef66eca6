using Engine;
using Tovrin;

namespace Game;

// Monitors the connections: sends pings, measures the delay, and reconnects if the game server doesn't respond.
public sealed partial class GTCPConnectManager
{
    /// <summary>How many milliseconds the response to a ping may take.</summary>
    const int PingTimeout = 15000;

    /// <summary>How many seconds the key exchange may take. It is slow on a busy machine.</summary>
    const int KeyExchangeTimeout = 30;

    const int DelaySamples = 5;

    /// <summary>When each ping without a response was sent, the oldest first, in ticks of <see cref="Clock.SteadyUtcNow"/>.</summary>
    readonly List<long> pingtickList = [];

    readonly List<double> gameDelayList = [];
    long lastCheck;
    bool isPingingGame;
    bool isPingingLobby;

    /// <summary>The latest delay to the game server in milliseconds.</summary>
    public double GameDelay { get; set; }

    static long Now => Clock.SteadyUtcNow.Ticks;

    /// <summary>Called in each frame.</summary>
    public void Update()
    {
        if (!IsGameServerConnected)
        {
            GameDelay = PingTimeout;
            gameDelayList.Clear();
        }
        long now = Now;
        if (now - lastCheck <= TimeSpan.TicksPerSecond)
            return;
        lastCheck = now;
        PlatformManager.Instance.GetNetType(); // Raises GameNetDisconnect if the computer has gone offline.
        CheckKeyExchange(connect);
        CheckKeyExchange(lobbyConnect);
        if (IsGameServerConnected)
            CheckPings(now);
    }

    public void SendPing()
    {
        if (IsGameServerConnected && connect!.Send(ControlFlag.Ping, []))
            pingtickList.Add(Now);
    }

    public void SendPingLobby()
    {
        if (lobbyConnect is { Connected: true } && HasKey(lobbyConnect))
            SendLobbyNetMessage(new Client_Ping());
    }

    /// <summary>Whether the connection to the game server is still exchanging keys, so that it can't send other messages yet.</summary>
    public bool IsExchangingKeys => connect is { isRunning: true } && !HasKey(connect);

    /// <summary>Adds a measured delay. Only the latest five are used.</summary>
    public void AddGameDelay(double newDelay)
    {
        if (gameDelayList.Count == DelaySamples)
            gameDelayList.RemoveAt(0);
        gameDelayList.Add(newDelay);
    }

    /// <summary>The average of the latest delays.</summary>
    public double GetGameDelay() => (float)(gameDelayList.Count == 0 ? GameDelay : gameDelayList.Average());

    /// <summary>
    /// Ends a key exchange that takes too long. Otherwise, a server that accepts the connection but never responds would keep the
    /// player waiting forever.
    /// </summary>
    static void CheckKeyExchange(GTCPConnect? connection)
    {
        if (connection is not ({ Connecting: true } or { Connected: true }) || !connection.isRunning)
            return;
        if (!HasKey(connection) && Clock.RealTime - connection.StartConnectTime >= KeyExchangeTimeout)
            connection.Fail("the server doesn't respond");
    }

    /// <summary>Returns 0 without a connection, 1 during the key exchange, and 2 after it.</summary>
    static int CompletedSteps(GTCPConnect? connection) => connection is not { Connected: true } ? 0 : HasKey(connection) ? 2 : 1;

    static bool HasKey(GTCPConnect connection) => NetCryptMgr.Instance.GetConnectMsg(connection.ConnectName).IsReady;

    void CheckPings(long now)
    {
        // The pong may have been received, but not handled yet. While the message queue is full, it can't be received at all.
        if (pingtickList.Count == 0 || connect!.PongTick >= pingtickList[0] || connect.IsFull)
            return;
        GameDelay = (double)(now - pingtickList[0]) / TimeSpan.TicksPerMillisecond;
        var reconnect = GNetReconnectManager.Instance;
        if (GameDelay < PingTimeout || reconnect.IsReconnecting)
            return;
        string message = $"GNetReconnectManager：BeginReconnectProgress GameDelay = {GameDelay}";
        GLogFile.LogFile(message + "\r\n");
        Log.Info(message);
        reconnect.OnBeginReconnectProgress();
        pingtickList.Clear();
    }

    void onReceivePong(GEvent e)
    {
        if (pingtickList.Count == 0)
            return;
        long pong = connect!.PongTick;
        GameDelay = (double)(pong - pingtickList[0]) / TimeSpan.TicksPerMillisecond / 2;
        AddGameDelay(GameDelay);
        PlatformManager.Instance.PostNetworkLatency((int)GameDelay);
        GNetReconnectManager.Instance.mLastPongTime = pong / TimeSpan.TicksPerSecond;
        pingtickList.Clear();
        GameEvents.GameSendPingToLua.Raise(GameDelay);
    }

    void ClearPings()
    {
        pingtickList.Clear();
        gameDelayList.Clear();
    }

    /// <summary>Starts the timer only once, because it is also used for later connections.</summary>
    void StartGamePings()
    {
        if (isPingingGame)
            return;
        isPingingGame = true;
        GCore.Instance!.Timer.CallLater(SendPing, delay: 1, count: -1);
    }

    void StartLobbyPings()
    {
        if (isPingingLobby)
            return;
        isPingingLobby = true;
        GCore.Instance!.Timer.CallLater(SendPingLobby, delay: 30, count: -1);
    }
}
