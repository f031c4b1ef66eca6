namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent HasGamePublicKey = new(GameMessage.HasGamePublicKey);
    public static readonly GameEvent HasLobbyPublicKey = new(GameMessage.HasLobbyPublicKey);
}
