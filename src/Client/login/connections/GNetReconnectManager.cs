using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Reconnects to the lobby and the game server after a lost connection, without a new login. Makes up to five series of five attempts.
/// </summary>
/// <remarks>
/// Scripts set the flags for the servers that the player was on, enter the game again after a successful attempt, and decide after a
/// failed series whether to start another one.
/// </remarks>
[ForScripts]
public sealed class GNetReconnectManager : Singleton<GNetReconnectManager>
{
    const string BackInLobbyText = "50354";
    const string SuccessSound = "/new_QZ/UI/reconnect_well";

    /// <summary>Null unless the game is reconnecting.</summary>
    ReconnectSeries? series;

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

    /// <summary>Can only be changed while the game is reconnecting.</summary>
    public EmReconnectProgress IReconnectProgress
    {
        get => series?.Progress ?? EmReconnectProgress.RECONNECT_NONE;
        set
        {
            if (series != null)
                series.Progress = value;
        }
    }

    public bool IsReconnecting => series != null;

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
    public void Update() => series?.Update();

    /// <summary>Starts a series, unless one is running or the player wasn't on any server.</summary>
    public void OnBeginReconnectProgress()
    {
        if (Connections.Replaying || mbKickByServer || IsReconnecting)
            return;
        if (!HasConnectLobbyServer && !HasConnectGameServer)
            return;
        series = new ReconnectSeries(seriesFailed: 0);
        WriteLog("BeginReconnectProgress");
    }

    /// <summary>Starts the next series after a failed one.</summary>
    public void ReconnectAgain()
    {
        uint seriesFailed = series?.SeriesFailed ?? 0;
        Stop();
        series = new ReconnectSeries(seriesFailed) { Progress = EmReconnectProgress.RECONNECT_AUTO };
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
        series?.End();
        series = null;
    }

    void OnLobbyConnectSuccess(GEvent e)
    {
        if (!IsReconnecting)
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
        if (!IsReconnecting)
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
        GameApp.Instance.WaitBox.Close();
        GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(BackInLobbyText));
        SoundManager.Instance.PlaySfx(SuccessSound);
    }

    void OnConnectSuccess(GEvent e)
    {
        if (!IsReconnecting || !HasRole(nameof(OnConnectSuccess)))
            return;
        var login = Login;
        Connections.SendNetMessage(new Client_AuthGameRequest { RoleId = login.GameRoleId, Token = login.GameToken });
        WriteLog("OnConnectSuccess send Client_AuthGameRequest");
    }

    void OnGameResponse(GEvent e)
    {
        if (!IsReconnecting)
            return;
        if (e.Data is not Server_AuthGameResponse { Code: Server_AuthGameResponse.Types.ResponseCode.Ok })
            OnFail(nameof(OnGameResponse));
        else
            series!.OnGameServerAccepted();
    }

    void OnLobbyConnectFail(GEvent e) => OnFail(nameof(OnLobbyConnectFail));

    void OnConnectFail(GEvent e) => OnFail(nameof(OnConnectFail));

    /// <summary>Outside a series, a failed connection starts one.</summary>
    void OnFail(string handler)
    {
        if (series != null)
        {
            series.OnConnectionFailed();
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

    /// <summary>
    /// Writes the steps of a reconnect to a log file, for reports from players. The texts have to stay as they are: "mReconnectNum"
    /// counts failed attempts, "mProgressNum" counts failed series, and "one progress" is a series.
    /// </summary>
    internal static void WriteLog(string text) => GLogFile.LogFile($"GNetReconnectManager：{text}\r\n");
}
