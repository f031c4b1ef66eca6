using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>What the player's unit is to do where it walks to.</summary>
[ForScripts]
public enum InteractionType
{
    Normal,

    /// <summary>By a recipe.</summary>
    Build,

    /// <summary>A building that lies in the bag.</summary>
    BuildInstance,
}

/// <summary>How a button was used.</summary>
[ForScripts]
public enum BtnState
{
    Up,
    Down,
    Click,
}

/// <summary>One thing that the player wants to do. Buttons, taps and windows make it, and the server is asked for it.</summary>
/// <param name="TargetUnit">To whom or what; 0: none.</param>
/// <param name="ConditionItem">With what; 0: none.</param>
/// <param name="Action">None when only somebody waits for the end of the walk.</param>
/// <param name="DropPos">Where, for what is done to the ground.</param>
/// <param name="SitIndex">The seat, for who is to sit down.</param>
/// <param name="BtnID">The button that was used; 0: none.</param>
/// <param name="ArrivedDistance">From how near it can be done; 0: from anywhere.</param>
/// <param name="PathFindOverCall">Told of the target, if there is one, when the server is asked.</param>
[ForScripts]
public readonly record struct NetActionCmdInfo(
    InteractionType ActionType = InteractionType.Normal,
    uint TargetUnit = 0,
    int ConditionItem = 0,
    string? ItemPrefab = null,
    Com_Actions Action = Com_Actions.Invalid,
    BtnState BtnState = BtnState.Up,
    Vector3 DropPos = default,
    int SitIndex = 0,
    BuildCmdInfo BuildInfo = default,
    int BtnID = 0,
    float ArrivedDistance = 0,
    Action<UnitBase?>? PathFindOverCall = null);

/// <summary>What is to be built, and where.</summary>
/// <param name="RecipeName">Empty for one from the bag.</param>
/// <param name="InstanceId">That of the one from the bag.</param>
[ForScripts]
public readonly record struct BuildCmdInfo(Vector3 BuildPos, string? RecipeName = null, uint InstanceId = 0, int Direction = 0);
