namespace Game;

public partial class LevelManager
{
    /// <summary>For scripts. Null outside homes.</summary>
    public HomeWorldMap? HomeWorldMap => WorldMap as HomeWorldMap;
}
