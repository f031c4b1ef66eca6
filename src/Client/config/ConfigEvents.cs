namespace Game;

public static partial class GameEvents
{
    /// <summary>Newer config tables were downloaded.</summary>
    public static readonly GameEvent GameDataConfigRefreshed = new(GameMessage.GameDataConfigRefreshed);
}
