using Engine;
using Engine.Audio;
using Tovrin;

namespace Game;

/// <summary>
/// Reconnects to the lobby and the game server after a lost connection, without a new login. A series has several attempts. Each fails
/// after three seconds without progress.
/// </summary>
/// <remarks>
/// Scripts set the flags for the servers that the player was on, enter the game again after a successful attempt, and decide after a
/// failed series whether to start another one.
/// </remarks>
[ForScripts]
public sealed class GNetReconnectManager : Singleton<GNetReconnectManager>
{
    const float AttemptTimeout = 3;

    /// <summary>Longer frames are a delay of the client, so they only count as this many seconds.</summary>
    const float MaxFrameTime = 0.5f;

    const uint AttemptsPerSeries = 5;
    const uint MaxSeries = 5;
    const int SeriesFailed = 2000002;
    const string WaitText = "50353";
    const string BackInLobbyText = "50354";
    const string WaitingSound = "/new_QZ/UI/reconnect_to_loop";
    const string SuccessSound = "/new_QZ/UI/reconnect_well";

    /// <summary>Whether a series is running.</summary>
    bool isBeginReconnectProgress;

    bool mbNeedShowModalWaitBox;
    bool mbHasPlaySound;

    /// <summary>The result of the current attempt.</summary>
    EmReconnectFlag attemptResult;

    float mfReconnectTime;
    int stepsDone;
    uint seriesDone;
    uint attemptsDone;

    /// <summary>The state of the current series.</summary>
    [ForScripts]
    public enum EmReconnectProgress
    {
        RECONNECT_NONE,
        RECONNECT_AUTO,
        RECONNECT_AUTO_WAITTING,
        RECONNECT_AUTO_SUCCESS,
        RECONNECT_AUTO_FAIL,
        RECONNECT_AUTO_FAIL_WAITTING,
    }

    /// <summary>The result of the current attempt.</summary>
    [ForScripts]
    public enum EmReconnectFlag
    {
        RECONNECT_NOT_BEGIN,
        RECONNECT_BEGIN,
        RECONNECT_SUCCESS,
        RECONNECT_FAIL,
    }

    /// <summary>Whether the player was in the lobby. Set by scripts, like the next three.</summary>
    public bool HasConnectLobbyServer { get; set; }

    /// <summary>Whether the player was on a game server. A reconnect must then reach both servers.</summary>
    public bool HasConnectGameServer { get; set; }

    public bool mAccountHasRole { get; set; }

    /// <summary>Whether the server has kicked the player. There is no attempt to reconnect then.</summary>
    public bool mbKickByServer { get; set; }

    /// <summary>When the latest pong was received, in seconds of <see cref="Clock.SteadyUtcNow"/>.</summary>
    public long mLastPongTime { get; set; }

    public EmReconnectProgress IReconnectProgress { get; set; }

    public bool IsReconnecting => isBeginReconnectProgress;

    static IWaitBox WaitBox => GameApp.Instance.WaitBox;

    static ILoginSession Login => GameApp.Instance.LoginSession;

    static GTCPConnectManager Connections => GameApp.Instance.ConnectManager;

    public void Initial()
    {
        Reset();
        GameEvents.ConnectMsg_Lobby_Success.AddListener(OnLobbyConnectSuccess);
        GameEvents.ConnectMsg_Lobby_Fail.AddListener(OnLobbyConnectFail);
        GameEvents.ConnectMsg_Connect_Success.AddListener(OnConnectSuccess);
        GameEvents.ConnectMsg_Connect_Fail.AddListener(OnConnectFail);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerAuthRes, OnLobbyResponse);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerAuthGameResponse, OnGameResponse);
        WriteLog("Initial");
    }

    public void OnDestroy()
    {
        GameEvents.ConnectMsg_Lobby_Success.RemoveListener(OnLobbyConnectSuccess);
        GameEvents.ConnectMsg_Lobby_Fail.RemoveListener(OnLobbyConnectFail);
        GameEvents.ConnectMsg_Connect_Success.RemoveListener(OnConnectSuccess);
        GameEvents.ConnectMsg_Connect_Fail.RemoveListener(OnConnectFail);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerAuthRes, OnLobbyResponse);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerAuthGameResponse, OnGameResponse);
    }

    /// <summary>Called in each frame.</summary>
    public void Update()
    {
        if (!isBeginReconnectProgress)
            return;
        if (mbNeedShowModalWaitBox)
        {
            mbNeedShowModalWaitBox = false;
            WaitBox.Open();
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO;
            WriteLog("ShowModalWaitBox");
            GameEvents.GameDisconnectStart.Raise();
        }
        if (IReconnectProgress == EmReconnectProgress.RECONNECT_AUTO)
            StartAttempt(Connections);
        else if (IReconnectProgress == EmReconnectProgress.RECONNECT_AUTO_WAITTING)
            CheckAttempt(Connections);
        else if (IReconnectProgress == EmReconnectProgress.RECONNECT_AUTO_FAIL)
            OnAttemptFailed();
    }

    /// <summary>Starts a series, unless one is running or the player wasn't on any server.</summary>
    public void OnBeginReconnectProgress()
    {
        if (Connections.Replaying || mbKickByServer || isBeginReconnectProgress)
            return;
        if (!HasConnectLobbyServer && !HasConnectGameServer)
            return;
        Stop();
        StartSeries();
        WriteLog("BeginReconnectProgress");
    }

    /// <summary>Starts the next series after a failed one.</summary>
    public void ReconnectAgain()
    {
        StartSeries();
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO;
        WriteLog("Reconnect Again");
    }

    /// <summary>Called when the player is in the game again.</summary>
    public void ReconnectSuccessEnd()
    {
        ReconnectSuccess();
        if (HasConnectGameServer)
            GameEvents.GameServerReconnectSuccessMsg.Raise();
        GameEvents.bagwnd_OnBagWndClose.Raise();
        GameEvents.LevelMsg_OnCloseContainer.Raise(null);
        WriteLog("Reconnect Success in the end");

        // The connection to the lobby may have been lost again. It is needed for friends, mail and moving to other rooms.
        if (HasConnectLobbyServer && Connections.LobbyConnect is not { Connected: true })
            OnBeginReconnectProgress();
    }

    /// <summary>Ends the series without raising an event.</summary>
    public void ReconnectSuccess()
    {
        Stop();
        WriteLog("Reconnect Success");
    }

    /// <inheritdoc cref="ReconnectSuccess"/>
    public void ReconnectFail()
    {
        Stop();
        WriteLog("Reconnect Fail");
    }

    /// <summary>Asks the game server to let the player enter again.</summary>
    public void SendEnterGameNormalReq()
    {
        if (!HasRole(nameof(SendEnterGameNormalReq)))
            return;
        uint reconnect = GameApp.Instance.UnitManager.Self is { IsGhost: true } ? 2u : 1u;
        Connections.SendNetMessage(new Client_Enter_Game_Normal_Req
        {
            RoleId = Login.GameRoleId,
            Reconnect = reconnect,
        });
        WriteLog($"SendEnterGameNormalReq Reconnect = {reconnect}");
    }

    public void CheckLatestResBackgroud() => GulpenComponent.GetInstance().StartCheckLatestResBackgroud(callback: null);

    public void ReadLocalPrefabData() =>
        WorldMapManager.ReadLocalPrefabData(GameApp.Instance.GameData.CurLevelData.staticPrefabPath);

    public void ResetReconnectManager()
    {
        Reset();
        WriteLog("ResetReconnectManager");
    }

    void Reset()
    {
        Stop();
        HasConnectLobbyServer = false;
        HasConnectGameServer = false;
        mbKickByServer = false;
        mLastPongTime = 0;
    }

    void Stop()
    {
        StopWaitingSound();
        isBeginReconnectProgress = false;
        mbNeedShowModalWaitBox = false;
        attemptResult = EmReconnectFlag.RECONNECT_NOT_BEGIN;
        IReconnectProgress = EmReconnectProgress.RECONNECT_NONE;
        seriesDone = 0;
        attemptsDone = 0;
        mfReconnectTime = 0;
    }

    void StartSeries()
    {
        isBeginReconnectProgress = true;
        mbNeedShowModalWaitBox = true;
        attemptsDone = 0;
        mfReconnectTime = 0;
    }

    void StartAttempt(GTCPConnectManager connections)
    {
        CloseConnections(connections);
        stepsDone = 0;

        // Resets the result, because errors of the old connections may have changed it.
        attemptResult = EmReconnectFlag.RECONNECT_BEGIN;
        connections.ConnectAsyncLobby();
        if (!mbHasPlaySound)
        {
            mbHasPlaySound = true;
            SoundManager.Instance.PlaySfx(WaitingSound);
        }
        WaitBox.SetTitle($"{LanguageManager.Instance.GetText(WaitText)}({attemptsDone + 1}/{AttemptsPerSeries})");
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_WAITTING;
        WriteLog("ReconnectProgress set RECONNECT_AUTO_WAITTING");
    }

    void CheckAttempt(GTCPConnectManager connections)
    {
        mfReconnectTime += Math.Min(Clock.UnscaledFrameTime, MaxFrameTime);
        if (connections.StepsDone > stepsDone)
            (stepsDone, mfReconnectTime) = (connections.StepsDone, 0);
        if (attemptResult == EmReconnectFlag.RECONNECT_SUCCESS)
        {
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_SUCCESS;
            StopWaitingSound();
            // In the log, "too" means that the attempt still had time left.
            WriteLog($"ReconnectProgress set RECONNECT_AUTO_SUCCESS{(mfReconnectTime < AttemptTimeout ? " too" : "")}");
            return;
        }
        if (mfReconnectTime < AttemptTimeout)
            return;
        // Here, "too" means that the time ran out without an error.
        WriteLog($"ReconnectProgress set RECONNECT_AUTO_FAIL{(attemptResult == EmReconnectFlag.RECONNECT_FAIL ? "" : " too")}");
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_FAIL;
        CloseConnections(connections);
        attemptsDone++;
        WriteLog($"mReconnectNum set {attemptsDone}");
    }

    void OnAttemptFailed()
    {
        bool isLastSeries = seriesDone + 1 >= MaxSeries;
        if (attemptsDone < AttemptsPerSeries)
        {
            mfReconnectTime = 0;
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO;
            WriteLog($"Reconnect try again in {(isLastSeries ? "last" : "one")} progress");
            return;
        }
        if (isLastSeries)
        {
            ReconnectFail();
            GameEvents.Game_Reconnect_Show_LoginWnd.Raise();
            GameEvents.GameReconnectOnReturnLoginWnd.Raise();
            WriteLog("Reconnect fail in the end");
            return;
        }
        StopWaitingSound();
        seriesDone++;
        mfReconnectTime = 0;
        attemptResult = EmReconnectFlag.RECONNECT_NOT_BEGIN;
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_FAIL_WAITTING;
        WriteLog($"mProgressNum set {seriesDone}");
        GameEvents.ConnectMsg_DisConnect.Raise(SeriesFailed);
    }

    static void CloseConnections(GTCPConnectManager connections)
    {
        GNetManager.Instance.Destroy();
        connections.Reset();
        connections.CloseAllConnect();
    }

    void OnLobbyConnectSuccess(GEvent e)
    {
        if (!isBeginReconnectProgress)
            return;
        var login = Login;
        Connections.SendLobbyNetMessage(new Client_Auth
        {
            Token = login.Token,
            Accountid = login.Accountid,
            ClientId = login.ClientId,
            OpenId = login.OpenId,
            Platform = login.Platform,
            Logintype = 6, // a reconnect
            Reconnect = 1,
        });
        WriteLog("OnLobbyConnectSuccess send Client_Auth");
        if (HasConnectGameServer)
        {
            Connections.ConnectAsync();
            WriteLog("OnLobbyConnectSuccess beging ConnectGameServer");
        }
    }

    /// <summary>If the player was only in the lobby, the lobby's response ends the series.</summary>
    void OnLobbyResponse(GEvent e)
    {
        if (!isBeginReconnectProgress)
            return;
        if (e.Data is Server_Auth_res { ErrCode: not 0 })
        {
            OnFail(nameof(OnLobbyResponse));
            return;
        }
        if (HasConnectGameServer)
            return;
        if (mAccountHasRole)
            GameEvents.GameNeedEnterGameAgain.Raise();
        ReconnectSuccessEnd();
        WaitBox.Close();
        GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(BackInLobbyText));
        SoundManager.Instance.PlaySfx(SuccessSound);
    }

    void OnConnectSuccess(GEvent e)
    {
        if (!isBeginReconnectProgress || !HasRole(nameof(OnConnectSuccess)))
            return;
        var login = Login;
        Connections.SendNetMessage(new Client_AuthGameRequest { RoleId = login.GameRoleId, Token = login.GameToken });
        WriteLog("OnConnectSuccess send Client_AuthGameRequest");
    }

    void OnGameResponse(GEvent e)
    {
        if (!isBeginReconnectProgress)
            return;
        if (e.Data is not Server_AuthGameResponse { Code: Server_AuthGameResponse.Types.ResponseCode.Ok })
            OnFail(nameof(OnGameResponse));
        else if (attemptResult == EmReconnectFlag.RECONNECT_BEGIN)
            attemptResult = EmReconnectFlag.RECONNECT_SUCCESS;
    }

    void OnLobbyConnectFail(GEvent e) => OnFail(nameof(OnLobbyConnectFail));

    void OnConnectFail(GEvent e) => OnFail(nameof(OnConnectFail));

    /// <summary>During a series, an attempt only fails when its time is over. Outside a series, a failed connection starts one.</summary>
    void OnFail(string handler)
    {
        if (isBeginReconnectProgress)
        {
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_WAITTING;
            attemptResult = EmReconnectFlag.RECONNECT_FAIL;
            WriteLog(handler);
            return;
        }
        WriteLog($"{handler} BeginReconnectProgress");
        OnBeginReconnectProgress();
    }

    static bool HasRole(string sender)
    {
        bool hasRole = Login.GameRoleId != 0;
        if (!hasRole)
            Log.Error($"{sender}: the player has no character on a game server yet, so nothing is sent");
        return hasRole;
    }

    void StopWaitingSound()
    {
        if (!mbHasPlaySound)
            return;
        mbHasPlaySound = false;
        SoundManager.Instance.StopSfx(WaitingSound, StopMode.AllowFadeout);
    }

    /// <summary>
    /// Writes the steps of a reconnect to a log file, for reports from players. The texts have to stay as they are: "mReconnectNum" is
    /// <see cref="attemptsDone"/>, "mProgressNum" is <see cref="seriesDone"/>, and "one progress" is a series.
    /// </summary>
    static void WriteLog(string text) => GLogFile.LogFile($"GNetReconnectManager：{text}\r\n");
}
