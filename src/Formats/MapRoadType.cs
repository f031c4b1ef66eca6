namespace Game;

public enum MapRoadType
{
    StoneRoad,
    Path,
}
