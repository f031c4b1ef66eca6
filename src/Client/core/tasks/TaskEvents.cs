namespace Game;

public static partial class GameEvents
{
    /// <summary>A cooldown has ended. Carries its id.</summary>
    public static readonly GameEvent<int> CdOverMessage = new(GameMessage.CdOverMessage);
}
