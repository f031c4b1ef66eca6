namespace Game;

public partial class LevelManager
{
    /// <summary>For scripts: the land of a home; none elsewhere.</summary>
    public HomeWorldMap? HomeWorldMap => WorldMap as HomeWorldMap;
}
