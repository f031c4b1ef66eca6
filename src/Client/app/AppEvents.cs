namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent ServerSendSettingData = new(GameMessage.ServerSendSettingData);
    public static readonly GameEvent Android_Back_Btn = new(GameMessage.Android_Back_Btn);
}
