namespace Game;

public static partial class GameEvents
{
    /// <summary>The server's settings have arrived.</summary>
    public static readonly GameEvent ServerSendSettingData = new(GameMessage.ServerSendSettingData);
    /// <summary>The player has pressed Escape, which stands for the back button of phones.</summary>
    public static readonly GameEvent Android_Back_Btn = new(GameMessage.Android_Back_Btn);
}
