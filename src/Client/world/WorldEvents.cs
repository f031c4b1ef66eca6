namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent LevelMsg_LoadSceneComplete = new(GameMessage.LevelMsg_LoadSceneComplete);
    public static readonly GameEvent LevelMsg_ExitSceneComplete = new(GameMessage.LevelMsg_ExitSceneComplete);
    /// <summary>The server has listed the objects of the whole world.</summary>
    public static readonly GameEvent MinimapGenerate = new(GameMessage.MinimapGenerate);
    /// <summary>Windows with a map show this icon.</summary>
    public static readonly GameEvent<MiniMapIcon> LevelMsg_OnAddIcon = new(GameMessage.LevelMsg_OnAddIcon);
    /// <summary>Windows with a map remove this icon.</summary>
    public static readonly GameEvent<MiniMapIcon> LevelMsg_OnDeleteIcon = new(GameMessage.LevelMsg_OnDeleteIcon);
    public static readonly GameEvent<float> LevelMsg_OnChangeMinimapScale = new(GameMessage.LevelMsg_OnChangeMinimapScale);
    /// <summary>Shows a line of text for developers.</summary>
    public static readonly GameEvent<string> SetMainLogString = new(GameMessage.SetMainLogString);
    public static readonly GameEvent<WeatherData.WeatherTypeE> WeatherMsg_Change_WeatherType =
        new(GameMessage.WeatherMsg_Change_WeatherType);
    /// <summary>Whether there is wind.</summary>
    public static readonly GameEvent<bool> WeatherMsg_Change_BWind = new(GameMessage.WeatherMsg_Change_BWind);
}
