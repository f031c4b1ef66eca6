using Tovrin;

namespace Game;

/// <summary>The game server to which the lobby, or another game server, has moved the player.</summary>
[ForScripts]
public sealed class GameServerRoleInfo
{
    public ulong role_id { get; set; }

    public uint room_type { get; set; }

    public string url { get; set; } = "";

    public string token { get; set; } = "";
}

// The data that the connections need.
public sealed partial class ServerManager : ILoginSession
{
    /// <summary>The account's id from the lobby.</summary>
    public string m_strAccountId { get; set; } = "";

    /// <summary>Null until the lobby has moved the player to a game server.</summary>
    public GameServerRoleInfo? mGameServerRoleInfo { get; private set; }

    public (string Ip, int Port)? Lobby =>
        JsonGetLobbyInfo?.data?.Lobbies?.FirstOrDefault() is { Ip: { Length: > 0 } ip } lobby ? (ip, lobby.Port) : null;

    string ILoginSession.Token => JsonGetLobbyInfo?.data?.Token ?? "";

    string ILoginSession.Accountid => JsonGetLobbyInfo?.data?.Accountid ?? "";

    string ILoginSession.ClientId => JsonLoginInfo?.ClientId ?? "";

    string ILoginSession.OpenId => JsonLoginInfo?.OpenId ?? "";

    string ILoginSession.Platform => JsonLoginInfo?.Platform ?? "";

    ulong ILoginSession.GameRoleId => mGameServerRoleInfo?.role_id ?? 0;

    string ILoginSession.GameToken => mGameServerRoleInfo?.token ?? "";

    public void SetGameServerRoleInfo(Server_EnterGame_res? message)
    {
        if (message != null)
            SetGameServer(message.RoleId, message.RoomType, message.Url, message.Token);
    }

    public void SetGameServerRoleInfo(Server_Change_World? message)
    {
        if (message != null)
            SetGameServer(message.RoleId, (uint)message.Roomtype, message.Url, message.Token);
    }

    void SetGameServer(ulong role, uint roomType, string url, string token)
    {
        mGameServerRoleInfo ??= new GameServerRoleInfo();
        (mGameServerRoleInfo.role_id, mGameServerRoleInfo.room_type) = (role, roomType);
        (mGameServerRoleInfo.url, mGameServerRoleInfo.token) = (url, token);
    }
}
