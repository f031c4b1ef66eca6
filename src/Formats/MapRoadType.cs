namespace Game;

/// <summary>The type of a road on a map. Map files contain these numbers.</summary>
public enum MapRoadType
{
    StoneRoad,
    Path,
}
