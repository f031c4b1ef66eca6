namespace Game;

public static partial class GameEvents
{
    /// <summary>The game server is connected, and the keys are exchanged.</summary>
    public static readonly GameEvent ConnectMsg_Connect_Success = new(GameMessage.ConnectMsg_Connect_Success);
    public static readonly GameEvent ConnectMsg_Connect_Fail = new(GameMessage.ConnectMsg_Connect_Fail);
    /// <summary>The same for the lobby.</summary>
    public static readonly GameEvent ConnectMsg_Lobby_Success = new(GameMessage.ConnectMsg_Lobby_Success);
    public static readonly GameEvent ConnectMsg_Lobby_Fail = new(GameMessage.ConnectMsg_Lobby_Fail);
    /// <summary>Several attempts to reconnect have failed, and scripts decide whether to go on. Carries an error code.</summary>
    public static readonly GameEvent<int> ConnectMsg_DisConnect = new(GameMessage.ConnectMsg_DisConnect);
    /// <summary>The game server is connected again.</summary>
    public static readonly GameEvent Game_Reset_Connect = new(GameMessage.Game_Reset_Connect);
    /// <summary>Carries the delay to the game server in milliseconds.</summary>
    public static readonly GameEvent<double> GameSendPingToLua = new(GameMessage.GameSendPingToLua);
    /// <summary>The client begins to reconnect.</summary>
    public static readonly GameEvent GameDisconnectStart = new(GameMessage.GameDisconnectStart);
    /// <summary>All attempts to reconnect have failed, so the player must log in again.</summary>
    public static readonly GameEvent Game_Reconnect_Show_LoginWnd = new(GameMessage.Game_Reconnect_Show_LoginWnd);
    /// <summary>The lobby is connected again, and the player can enter the game.</summary>
    public static readonly GameEvent GameNeedEnterGameAgain = new(GameMessage.GameNeedEnterGameAgain);
    /// <summary>The player is in the game again after a lost connection.</summary>
    public static readonly GameEvent GameServerReconnectSuccessMsg = new(GameMessage.GameServerReconnectSuccessMsg);
    /// <summary>Raised together with <see cref="Game_Reconnect_Show_LoginWnd"/>.</summary>
    public static readonly GameEvent GameReconnectOnReturnLoginWnd = new(GameMessage.GameReconnectOnReturnLoginWnd);
    /// <summary>The system has returned the saved password, which takes long if it asks the player first.</summary>
    public static readonly GameEvent SavedPasswordFound = new(GameMessage.SavedPasswordFound);
    /// <summary>Another player has logged in, whose preferences are used now.</summary>
    public static readonly GameEvent PlayerSettingsChanged = new(GameMessage.PlayerSettingsChanged);
    /// <summary>A request to the login service has failed.</summary>
    public static readonly GameEvent GameNetNotconnect = new(GameMessage.GameNetNotconnect);
    /// <summary>The addresses of the login service are known.</summary>
    public static readonly GameEvent GameGetServerUrlSuccess = new(GameMessage.GameGetServerUrlSuccess);
    /// <summary>The login was successful, or the player must choose a server first.</summary>
    public static readonly GameEvent GameGetLobbyInfoSuccess = new(GameMessage.GameGetLobbyInfoSuccess);
    /// <summary>The second login, for the chosen server, was successful.</summary>
    public static readonly GameEvent GameReLoginLobbySuccess = new(GameMessage.GameReLoginLobbySuccess);
    /// <summary>The player must wait, because the chosen server is full.</summary>
    public static readonly GameEvent GameEnterServerNeedQueue = new(GameMessage.GameEnterServerNeedQueue);
    /// <summary>The position in the queue is known.</summary>
    public static readonly GameEvent GameGetQueuePingRes = new(GameMessage.GameGetQueuePingRes);
    /// <summary>Why and until when the account is banned.</summary>
    public static readonly GameEvent<JsonLoginErrorGetInfo?> GameAccountIsBan = new(GameMessage.GameAccountIsBan);
    /// <summary>The list of servers has arrived.</summary>
    public static readonly GameEvent Game_Server_List_Initial_End = new(GameMessage.Game_Server_List_Initial_End);
    /// <summary>Despite its name, true when the player can choose another character.</summary>
    public static readonly GameEvent<bool> LockRoleChangeOp = new(GameMessage.LockRoleChangeOp);
    /// <summary>The player moves to a world on another server. Scripts connect to it.</summary>
    public static readonly GameEvent LevelMsg_ServerChangeWorldNewUrl = new(GameMessage.LevelMsg_ServerChangeWorldNewUrl);
}
