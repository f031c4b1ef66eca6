namespace Tovrin;

/// <summary>The purpose of a walk that a script requests.</summary>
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
