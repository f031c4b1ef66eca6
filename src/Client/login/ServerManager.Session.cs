using Tovrin;

namespace Game;

/// <summary>Where the lobby, or a game server that a player leaves, sends the player's role next.</summary>
[ForScripts]
public sealed class GameServerRoleInfo
{
    public ulong role_id { get; set; }

    public uint room_type { get; set; }

    public string url { get; set; } = "";

    public string token { get; set; } = "";
}

// What the connections need to know of the answers.
public sealed partial class ServerManager : ILoginSession
{
    /// <summary>The account's id as the lobby gives it.</summary>
    public string m_strAccountId { get; set; } = "";

    /// <summary>None before the first hand-over; later ones overwrite it.</summary>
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
            HandOver(message.RoleId, message.RoomType, message.Url, message.Token);
    }

    public void SetGameServerRoleInfo(Server_Change_World? message)
    {
        if (message != null)
            HandOver(message.RoleId, (uint)message.Roomtype, message.Url, message.Token);
    }

    void HandOver(ulong role, uint roomType, string url, string token)
    {
        mGameServerRoleInfo ??= new GameServerRoleInfo();
        (mGameServerRoleInfo.role_id, mGameServerRoleInfo.room_type) = (role, roomType);
        (mGameServerRoleInfo.url, mGameServerRoleInfo.token) = (url, token);
    }
}
