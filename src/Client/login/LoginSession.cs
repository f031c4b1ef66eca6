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

/// <summary>The latest successful login, and the player's game server. A login that fails later doesn't change them.</summary>
[NotReplaceable]
sealed class LoginSession : ILoginSession
{
    public (string Ip, int Port)? Lobby { get; private set; }

    public string Token { get; private set; } = "";

    public string Accountid { get; private set; } = "";

    public string ClientId { get; private set; } = "";

    public string OpenId { get; private set; } = "";

    public string Platform { get; private set; } = "";

    /// <summary>Null until the lobby has moved the player to a game server.</summary>
    public GameServerRoleInfo? GameServer { get; private set; }

    public ulong GameRoleId => GameServer?.role_id ?? 0;

    public string GameToken => GameServer?.token ?? "";

    /// <exception cref="InvalidDataException">The response has no lobby. Nothing has changed.</exception>
    public void Start(JsonLoginPostInfo request, JsonLobbyData? response)
    {
        if (response?.Lobbies?.FirstOrDefault() is not { Ip: { Length: > 0 } ip } lobby)
            throw new InvalidDataException("the login succeeded, but there is no lobby");
        Lobby = (ip, lobby.Port);
        (Token, Accountid) = (response.Token ?? "", response.Accountid ?? "");
        (ClientId, OpenId, Platform) = (request.ClientId ?? "", request.OpenId ?? "", request.Platform ?? "");
    }

    public void SetGameServer(ulong role, uint roomType, string url, string token)
    {
        GameServer ??= new GameServerRoleInfo();
        (GameServer.role_id, GameServer.room_type, GameServer.url, GameServer.token) = (role, roomType, url, token);
    }
}
