namespace Game;

public static partial class GameEvents
{
    /// <summary>A message from the server was lost, so the player must log in again.</summary>
    public static readonly GameEvent InvalidServerMsgNeedBack2Login = new(GameMessage.InvalidServerMsgNeedBack2Login);
}
