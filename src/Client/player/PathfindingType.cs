namespace Tovrin;

/// <summary>What scripts let the player's unit walk for.</summary>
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
