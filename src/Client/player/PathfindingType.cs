namespace Tovrin;

/// <summary>The reasons for which scripts let the player's unit walk.</summary>
[ForScripts]
public enum PathfindingType
{
    MainBtn,
    SubBtn,
    Feed,
    Cook,
    Burn,
    Fuel,
    Attack,
    Throw,
    building,
    building_instance,
    Plant,
    Fertilize,
    Tend,
}
