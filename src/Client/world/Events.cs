/*
 * Declares the level, log and weather events as static fields, each wrapping the GameMessage
 * member of the same name; a type argument fixes the payload that raisers and listeners share.
 */
namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent LevelMsg_LoadSceneComplete = new(GameMessage.LevelMsg_LoadSceneComplete);
    public static readonly GameEvent LevelMsg_ExitSceneComplete = new(GameMessage.LevelMsg_ExitSceneComplete);
    public static readonly GameEvent<string> SetMainLogString = new(GameMessage.SetMainLogString);
    public static readonly GameEvent<WeatherData.WeatherTypeE> WeatherMsg_Change_WeatherType =
        new(GameMessage.WeatherMsg_Change_WeatherType);
    public static readonly GameEvent<bool> WeatherMsg_Change_BWind = new(GameMessage.WeatherMsg_Change_BWind);
}
