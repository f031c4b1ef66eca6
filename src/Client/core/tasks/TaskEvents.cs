namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<int> CdOverMessage = new(GameMessage.CdOverMessage);
}
