using System.Numerics;

namespace Game;

/// <summary>Where the local player's unit is to walk.</summary>
/// <param name="ArriveRd">The distance from the end at which the unit stops.</param>
/// <param name="TargetUnit">The unit to walk to.</param>
/// <param name="NeedTransform">Walk to the position from which a structure is used.</param>
/// <param name="TransformPrefab">The prefab of that structure.</param>
/// <param name="Orientation">1 to face the camera at the end.</param>
[ForScripts]
public readonly record struct HeroPathfindingInfo(
    Vector3 EndPos,
    float ArriveRd = 0,
    UnitBase? TargetUnit = null,
    bool NeedTransform = false,
    string TransformPrefab = "",
    int Orientation = 0);
