namespace Game;

/// <summary>What the login service and the lobby have told the player's client: where to connect, and as whom.</summary>
public interface ILoginSession
{
    /// <summary>The lobby's address; none before the login service has named one.</summary>
    (string Ip, int Port)? Lobby { get; }

    string Token { get; }

    string Accountid { get; }

    string ClientId { get; }

    string OpenId { get; }

    string Platform { get; }

    /// <summary>The role that the lobby has handed over to a game server.</summary>
    ulong GameRoleId { get; }

    /// <summary>What the role proves itself with there.</summary>
    string GameToken { get; }
}
