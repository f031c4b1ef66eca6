using Engine;
using Engine.Audio;
using Tovrin;

namespace Game;

/// <summary>
/// Brings the player back after the link was lost, without a new login: a series of tries to reach lobby and game
/// server again, each of which ends after three seconds in which it didn't get on.
/// </summary>
/// <remarks>
/// Scripts set the flags that say how far the player had come, enter the game again once a try has succeeded, and
/// decide after a failed series whether there is another.
/// </remarks>
[ForScripts]
public sealed class GNetReconnectManager : Singleton<GNetReconnectManager>
{
    const float TryTime = 3;

    /// <summary>What a longer one takes isn't the servers' fault.</summary>
    const float LongestFrame = 0.5f;

    const uint TriesPerSeries = 5;
    const uint Series = 5;
    const int SeriesFailed = 2000002;
    const string WaitTitle = "50353";
    const string BackAtLobby = "50354";
    const string WaitingSound = "/new_QZ/UI/reconnect_to_loop";
    const string SuccessSound = "/new_QZ/UI/reconnect_well";

    bool isBeginReconnectProgress;
    bool mbNeedShowModalWaitBox;
    bool mbHasPlaySound;
    EmReconnectFlag progress;
    float mfReconnectTime;
    int stepsDone;
    uint seriesDone;
    uint triesDone;

    /// <summary>How far the running series is.</summary>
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

    /// <summary>What came of the current try.</summary>
    [ForScripts]
    public enum EmReconnectFlag
    {
        RECONNECT_NOT_BEGIN,
        RECONNECT_BEGIN,
        RECONNECT_SUCCESS,
        RECONNECT_FAIL,
    }

    /// <summary>The player has been in the lobby. Set by scripts, as are the next three.</summary>
    public bool HasConnectLobbyServer { get; set; }

    /// <summary>The player has been on a game server: a try goes on until there again.</summary>
    public bool HasConnectGameServer { get; set; }

    public bool mAccountHasRole { get; set; }

    /// <summary>The server has thrown the player out; nothing is tried then.</summary>
    public bool mbKickByServer { get; set; }

    /// <summary>The whole second of the latest pong, of steady UTC ticks.</summary>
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
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerAuthRes, OnLobbyAnswer);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerAuthGameResponse, OnGameAnswer);
        Note("Initial");
    }

    public void OnDestroy()
    {
        GameEvents.ConnectMsg_Lobby_Success.RemoveListener(OnLobbyConnectSuccess);
        GameEvents.ConnectMsg_Lobby_Fail.RemoveListener(OnLobbyConnectFail);
        GameEvents.ConnectMsg_Connect_Success.RemoveListener(OnConnectSuccess);
        GameEvents.ConnectMsg_Connect_Fail.RemoveListener(OnConnectFail);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerAuthRes, OnLobbyAnswer);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerAuthGameResponse, OnGameAnswer);
    }

    /// <summary>One step of the running series, once a frame.</summary>
    public void Update()
    {
        if (!isBeginReconnectProgress)
            return;
        if (mbNeedShowModalWaitBox)
        {
            mbNeedShowModalWaitBox = false;
            WaitBox.Open();
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO;
            Note("ShowModalWaitBox");
            GameEvents.GameDisconnectStart.Raise();
        }
        if (IReconnectProgress == EmReconnectProgress.RECONNECT_AUTO)
            BeginTry(Connections);
        else if (IReconnectProgress == EmReconnectProgress.RECONNECT_AUTO_WAITTING)
            AwaitTry(Connections);
        else if (IReconnectProgress == EmReconnectProgress.RECONNECT_AUTO_FAIL)
            AfterFailedTry();
    }

    /// <summary>Starts a series, unless one runs or there is nothing to come back to.</summary>
    public void OnBeginReconnectProgress()
    {
        if (Connections.Replaying || mbKickByServer || isBeginReconnectProgress)
            return;
        if (!HasConnectLobbyServer && !HasConnectGameServer)
            return;
        Stop();
        BeginSeries();
        Note("BeginReconnectProgress");
    }

    /// <summary>Starts the next series after a failed one.</summary>
    public void ReconnectAgain()
    {
        BeginSeries();
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO;
        Note("Reconnect Again");
    }

    /// <summary>The player is back in the game.</summary>
    public void ReconnectSuccessEnd()
    {
        ReconnectSuccess();
        if (HasConnectGameServer)
            GameEvents.GameServerReconnectSuccessMsg.Raise();
        GameEvents.bagwnd_OnBagWndClose.Raise();
        GameEvents.LevelMsg_OnCloseContainer.Raise(null);
        Note("Reconnect Success in the end");

        // The lobby's line may have broken again meanwhile. Without it no friend, letter or room could be reached any more.
        if (HasConnectLobbyServer && Connections.LobbyConnect is not { Connected: true })
            OnBeginReconnectProgress();
    }

    /// <summary>Ends the series without telling anybody else.</summary>
    public void ReconnectSuccess()
    {
        Stop();
        Note("Reconnect Success");
    }

    /// <inheritdoc cref="ReconnectSuccess"/>
    public void ReconnectFail()
    {
        Stop();
        Note("Reconnect Fail");
    }

    /// <summary>Asks the game server to take the role back in.</summary>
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
        Note($"SendEnterGameNormalReq Reconnect = {reconnect}");
    }

    public void CheckLatestResBackgroud() => GulpenComponent.GetInstance().StartCheckLatestResBackgroud(null);

    public void ReadLocalPrefabData() =>
        WorldMapManager.ReadLocalPrefabData(GameApp.Instance.GameData.CurLevelData.staticPrefabPath);

    public void ResetReconnectManager()
    {
        Reset();
        Note("ResetReconnectManager");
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
        progress = EmReconnectFlag.RECONNECT_NOT_BEGIN;
        IReconnectProgress = EmReconnectProgress.RECONNECT_NONE;
        seriesDone = 0;
        triesDone = 0;
        mfReconnectTime = 0;
    }

    void BeginSeries()
    {
        isBeginReconnectProgress = true;
        mbNeedShowModalWaitBox = true;
        triesDone = 0;
        mfReconnectTime = 0;
    }

    void BeginTry(GTCPConnectManager connections)
    {
        TearDown(connections);
        stepsDone = 0;

        // Both lines may have failed before the first try; that says nothing about it.
        progress = EmReconnectFlag.RECONNECT_BEGIN;
        connections.ConnectAsyncLobby();
        if (!mbHasPlaySound)
        {
            mbHasPlaySound = true;
            SoundManager.Instance.PlaySfx(WaitingSound);
        }
        WaitBox.SetTitle($"{LanguageManager.Instance.GetText(WaitTitle)}({triesDone + 1}/{TriesPerSeries})");
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_WAITTING;
        Note("ReconnectProgress set RECONNECT_AUTO_WAITTING");
    }

    void AwaitTry(GTCPConnectManager connections)
    {
        mfReconnectTime += Math.Min(Clock.UnscaledFrameTime, LongestFrame);
        if (connections.StepsDone > stepsDone)
            (stepsDone, mfReconnectTime) = (connections.StepsDone, 0);
        if (progress == EmReconnectFlag.RECONNECT_SUCCESS)
        {
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_SUCCESS;
            StopWaitingSound();
            Note($"ReconnectProgress set RECONNECT_AUTO_SUCCESS{(mfReconnectTime < TryTime ? " too" : "")}");
            return;
        }
        if (mfReconnectTime < TryTime)
            return;
        Note($"ReconnectProgress set RECONNECT_AUTO_FAIL{(progress == EmReconnectFlag.RECONNECT_FAIL ? "" : " too")}");
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_FAIL;
        TearDown(connections);
        triesDone++;
        Note($"mReconnectNum set {triesDone}");
    }

    void AfterFailedTry()
    {
        bool last = seriesDone + 1 >= Series;
        if (triesDone < TriesPerSeries)
        {
            mfReconnectTime = 0;
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO;
            Note($"Reconnect try again in {(last ? "last" : "one")} progress");
            return;
        }
        if (last)
        {
            ReconnectFail();
            GameEvents.Game_Reconnect_Show_LoginWnd.Raise();
            GameEvents.GameReconnectOnReturnLoginWnd.Raise();
            Note("Reconnect fail in the end");
            return;
        }
        StopWaitingSound();
        seriesDone++;
        mfReconnectTime = 0;
        progress = EmReconnectFlag.RECONNECT_NOT_BEGIN;
        IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_FAIL_WAITTING;
        Note($"mProgressNum set {seriesDone}");
        GameEvents.ConnectMsg_DisConnect.Raise(SeriesFailed);
    }

    static void TearDown(GTCPConnectManager connections)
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
            Logintype = 6,
            Reconnect = 1,
        });
        Note("OnLobbyConnectSuccess send Client_Auth");
        if (HasConnectGameServer)
        {
            Connections.ConnectAsync();
            Note("OnLobbyConnectSuccess beging ConnectGameServer");
        }
    }

    /// <summary>Who was in the lobby only is back when it agrees.</summary>
    void OnLobbyAnswer(GEvent e)
    {
        if (!isBeginReconnectProgress)
            return;
        if (e.Data is Server_Auth_res { ErrCode: not 0 })
        {
            OnFail(nameof(OnLobbyAnswer));
            return;
        }
        if (HasConnectGameServer)
            return;
        if (mAccountHasRole)
            GameEvents.GameNeedEnterGameAgain.Raise();
        ReconnectSuccessEnd();
        WaitBox.Close();
        GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(BackAtLobby));
        SoundManager.Instance.PlaySfx(SuccessSound);
    }

    void OnConnectSuccess(GEvent e)
    {
        if (!isBeginReconnectProgress || !HasRole(nameof(OnConnectSuccess)))
            return;
        var login = Login;
        Connections.SendNetMessage(new Client_AuthGameRequest { RoleId = login.GameRoleId, Token = login.GameToken });
        Note("OnConnectSuccess send Client_AuthGameRequest");
    }

    void OnGameAnswer(GEvent e)
    {
        if (!isBeginReconnectProgress)
            return;
        if (e.Data is not Server_AuthGameResponse { Code: Server_AuthGameResponse.Types.ResponseCode.Ok })
            OnFail(nameof(OnGameAnswer));
        else if (progress == EmReconnectFlag.RECONNECT_BEGIN)
            progress = EmReconnectFlag.RECONNECT_SUCCESS;
    }

    void OnLobbyConnectFail(GEvent e) => OnFail(nameof(OnLobbyConnectFail));

    void OnConnectFail(GEvent e) => OnFail(nameof(OnConnectFail));

    /// <summary>A failure within a series is judged when the try's time is over.</summary>
    void OnFail(string handler)
    {
        if (isBeginReconnectProgress)
        {
            IReconnectProgress = EmReconnectProgress.RECONNECT_AUTO_WAITTING;
            progress = EmReconnectFlag.RECONNECT_FAIL;
            Note(handler);
            return;
        }
        Note($"{handler} BeginReconnectProgress");
        OnBeginReconnectProgress();
    }

    static bool HasRole(string sender)
    {
        bool hasRole = Login.GameRoleId != 0;
        if (!hasRole)
            Log.Error($"{sender}: no role has been handed over to a game server yet; nothing is sent");
        return hasRole;
    }

    void StopWaitingSound()
    {
        if (!mbHasPlaySound)
            return;
        mbHasPlaySound = false;
        SoundManager.Instance.StopSfx(WaitingSound, StopMode.AllowFadeout);
    }

    /// <summary>The milestones of a reconnect go to a file, for a player's report.</summary>
    static void Note(string text) => GLogFile.LogFile($"GNetReconnectManager：{text}\r\n");
}
