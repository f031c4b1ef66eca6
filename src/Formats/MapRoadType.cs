namespace Game;

/// <summary>What a road is made of.</summary>
public enum MapRoadType
{
    StoneRoad,
    Path,
}
