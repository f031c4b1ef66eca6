namespace Game;

public sealed partial class LevelData
{
    /// <summary>The locked tile that the player was shown last.</summary>
    public HomeWorldMap.HomeTileInfo? CurHomeTileInfo { get; set; }
}
