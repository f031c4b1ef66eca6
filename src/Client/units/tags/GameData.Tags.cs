namespace Game;

public sealed partial class GameData
{
    /// <summary>Adds the tags for the season, time of day and weather.</summary>
    public void CollectTag(TagKeyProp tag) => CurLevelData.CollectTag(tag);
}

public sealed partial class LevelData
{
    public void CollectTag(TagKeyProp tag) => weatherData.CollectTag(tag);
}
