namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent TaskWnd_OnTaskRefreshed = new(GameMessage.TaskWnd_OnTaskRefreshed);
}
