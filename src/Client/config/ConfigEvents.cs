namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent GameDataConfigRefreshed = new(GameMessage.GameDataConfigRefreshed);
}
