using System.Numerics;

namespace Game;

/// <summary>A way that the local player's unit is to go.</summary>
/// <param name="ArriveRd">How near to the end is near enough.</param>
/// <param name="TargetUnit">Whom it goes to.</param>
/// <param name="NeedTransform">The end is the place from which a structure is used.</param>
/// <param name="TransformPrefab">That structure.</param>
/// <param name="Orientation">1: it looks at the camera then.</param>
[ForScripts]
public readonly record struct HeroPathfindingInfo(
    Vector3 EndPos,
    float ArriveRd = 0,
    UnitBase? TargetUnit = null,
    bool NeedTransform = false,
    string TransformPrefab = "",
    int Orientation = 0);
