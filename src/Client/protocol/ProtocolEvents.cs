namespace Game;

public static partial class GameEvents
{
    /// <summary>The keys for the game server are exchanged, so messages can be sent.</summary>
    public static readonly GameEvent HasGamePublicKey = new(GameMessage.HasGamePublicKey);
    /// <summary>The same for the lobby.</summary>
    public static readonly GameEvent HasLobbyPublicKey = new(GameMessage.HasLobbyPublicKey);
}
