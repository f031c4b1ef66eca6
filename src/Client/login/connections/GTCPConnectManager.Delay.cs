using Engine;
using Tovrin;

namespace Game;

// The watch over the links: pings, the delay they measure, and what is done about a link that gives no answer.
public sealed partial class GTCPConnectManager
{
    /// <summary>Milliseconds that a ping may wait for its answer.</summary>
    const int DeadLink = 15000;

    /// <summary>Seconds until a new line has its keys, which take a busy machine long.</summary>
    const int LongestKeyExchange = 30;

    const int DelaySamples = 5;

    /// <summary>When each ping was sent that has no answer yet, the oldest first: steady UTC ticks.</summary>
    readonly List<long> pingtickList = [];

    readonly List<double> gameDelayList = [];
    long lastCheck;
    bool pingsGame;
    bool pingsLobby;

    /// <summary>Milliseconds from here to the game server, as last measured.</summary>
    public double GameDelay { get; set; }

    static long Now => Clock.SteadyUtcNow.Ticks;

    /// <summary>Once a frame.</summary>
    public void Update()
    {
        if (!IsGameServerConnected)
        {
            GameDelay = DeadLink;
            gameDelayList.Clear();
        }
        long now = Now;
        if (now - lastCheck <= TimeSpan.TicksPerSecond)
            return;
        lastCheck = now;
        PlatformManager.Instance.GetNetType();
        CheckKeyExchange(connect);
        CheckKeyExchange(lobbyConnect);
        if (IsGameServerConnected)
            CheckLink(now);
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

    /// <summary>The line to the game server is new, and carries nothing else before that.</summary>
    public bool IsExchangingKeys => connect is { isRunning: true } && !HasKey(connect);

    /// <summary>Keeps the newest five.</summary>
    public void AddGameDelay(double newDelay)
    {
        if (gameDelayList.Count == DelaySamples)
            gameDelayList.RemoveAt(0);
        gameDelayList.Add(newDelay);
    }

    /// <summary>The mean of the newest delays.</summary>
    public double GetGameDelay() => (float)(gameDelayList.Count == 0 ? GameDelay : gameDelayList.Average());

    /// <summary>A server that takes the call and then says nothing would keep the player waiting for ever.</summary>
    static void CheckKeyExchange(GTCPConnect? open)
    {
        if (open is not ({ Connecting: true } or { Connected: true }) || !open.isRunning)
            return;
        if (!HasKey(open) && Clock.RealTime - open.StartConnectTime >= LongestKeyExchange)
            open.Fail("the server gives no answer");
    }

    static int StepsOf(GTCPConnect? line) => line is not { Connected: true } ? 0 : HasKey(line) ? 2 : 1;

    static bool HasKey(GTCPConnect open) => NetCryptMgr.Instance.GetConnectMsg(open.ConnectName).IsReady;

    void CheckLink(long now)
    {
        // A pong may be in already, behind messages that have not been dealt with; or be kept out by them.
        if (pingtickList.Count == 0 || connect!.PongTick >= pingtickList[0] || connect.IsFull)
            return;
        GameDelay = (double)(now - pingtickList[0]) / TimeSpan.TicksPerMillisecond;
        var reconnect = GNetReconnectManager.Instance;
        if (GameDelay < DeadLink || reconnect.IsReconnecting)
            return;
        string line = $"GNetReconnectManager：BeginReconnectProgress GameDelay = {GameDelay}";
        GLogFile.LogFile(line + "\r\n");
        Log.Info(line);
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

    void ForgetPings()
    {
        pingtickList.Clear();
        gameDelayList.Clear();
    }

    /// <summary>The timers run on through later connections.</summary>
    void StartGamePings()
    {
        if (pingsGame)
            return;
        pingsGame = true;
        GCore.Instance!.Timer.CallLater(SendPing, 1, -1);
    }

    void StartLobbyPings()
    {
        if (pingsLobby)
            return;
        pingsLobby = true;
        GCore.Instance!.Timer.CallLater(SendPingLobby, 30, -1);
    }
}
