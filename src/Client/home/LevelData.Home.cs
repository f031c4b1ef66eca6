namespace Game;

public sealed partial class LevelData
{
    /// <summary>The closed land that the player was told of last.</summary>
    public HomeWorldMap.HomeTileInfo? CurHomeTileInfo { get; set; }
}
