namespace Game;

public sealed partial class GameData
{
    /// <summary>Adds what everybody sees around him to the words for what goes on.</summary>
    public void CollectTag(TagKeyProp tag) => CurLevelData.CollectTag(tag);
}

public sealed partial class LevelData
{
    public void CollectTag(TagKeyProp tag) => weatherData.CollectTag(tag);
}
