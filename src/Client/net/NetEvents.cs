namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent InvalidServerMsgNeedBack2Login = new(GameMessage.InvalidServerMsgNeedBack2Login);
}
