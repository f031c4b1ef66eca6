namespace Game;

/// <summary>The addresses and credentials from the login service and the lobby.</summary>
public interface ILoginSession
{
    /// <summary>The lobby's address; null until the login service has sent it.</summary>
    (string Ip, int Port)? Lobby { get; }

    string Token { get; }

    string Accountid { get; }

    string ClientId { get; }

    string OpenId { get; }

    string Platform { get; }

    /// <summary>The player's character on the game server; 0 if there is none.</summary>
    ulong GameRoleId { get; }

    /// <summary>The token for the game server.</summary>
    string GameToken { get; }
}
