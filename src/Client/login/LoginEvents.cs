namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent ConnectMsg_Connect_Success = new(GameMessage.ConnectMsg_Connect_Success);
    public static readonly GameEvent ConnectMsg_Connect_Fail = new(GameMessage.ConnectMsg_Connect_Fail);
    public static readonly GameEvent ConnectMsg_Lobby_Success = new(GameMessage.ConnectMsg_Lobby_Success);
    public static readonly GameEvent ConnectMsg_Lobby_Fail = new(GameMessage.ConnectMsg_Lobby_Fail);
    public static readonly GameEvent<int> ConnectMsg_DisConnect = new(GameMessage.ConnectMsg_DisConnect);
    public static readonly GameEvent Game_Reset_Connect = new(GameMessage.Game_Reset_Connect);
    public static readonly GameEvent<double> GameSendPingToLua = new(GameMessage.GameSendPingToLua);
    public static readonly GameEvent GameDisconnectStart = new(GameMessage.GameDisconnectStart);
    public static readonly GameEvent Game_Reconnect_Show_LoginWnd = new(GameMessage.Game_Reconnect_Show_LoginWnd);
    public static readonly GameEvent GameNeedEnterGameAgain = new(GameMessage.GameNeedEnterGameAgain);
    public static readonly GameEvent GameServerReconnectSuccessMsg = new(GameMessage.GameServerReconnectSuccessMsg);
    public static readonly GameEvent GameReconnectOnReturnLoginWnd = new(GameMessage.GameReconnectOnReturnLoginWnd);
    public static readonly GameEvent GameNetNotconnect = new(GameMessage.GameNetNotconnect);
    public static readonly GameEvent GameGetServerUrlSuccess = new(GameMessage.GameGetServerUrlSuccess);
    public static readonly GameEvent GameGetLobbyInfoSuccess = new(GameMessage.GameGetLobbyInfoSuccess);
    public static readonly GameEvent GameReLoginLobbySuccess = new(GameMessage.GameReLoginLobbySuccess);
    public static readonly GameEvent GameEnterServerNeedQueue = new(GameMessage.GameEnterServerNeedQueue);
    public static readonly GameEvent GameGetQueuePingRes = new(GameMessage.GameGetQueuePingRes);
    public static readonly GameEvent<JsonLoginErrorGetInfo?> GameAccountIsBan = new(GameMessage.GameAccountIsBan);
    public static readonly GameEvent Game_Server_List_Initial_End = new(GameMessage.Game_Server_List_Initial_End);
    public static readonly GameEvent<bool> LockRoleChangeOp = new(GameMessage.LockRoleChangeOp);
    public static readonly GameEvent LevelMsg_ServerChangeWorldNewUrl = new(GameMessage.LevelMsg_ServerChangeWorldNewUrl);
}
