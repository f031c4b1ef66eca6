using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The kind of an action.</summary>
[ForScripts]
public enum InteractionType
{
    Normal,

    /// <summary>Build something new from a recipe.</summary>
    Build,

    /// <summary>Place a building from the bag.</summary>
    BuildInstance,
}

/// <summary>The state of an action button.</summary>
[ForScripts]
public enum BtnState
{
    Up,
    Down,
    Click,
}

/// <summary>
/// An action that the player has requested with a button, a click or a window. It is sent to the server once the player is close enough.
/// </summary>
/// <param name="TargetUnit">The target; 0 if there is none.</param>
/// <param name="ConditionItem">The item that is used; 0 if there is none.</param>
/// <param name="Action">Invalid for building, and if only <paramref name="PathFindOverCall"/> follows the walk.</param>
/// <param name="DropPos">The position, for actions on the ground.</param>
/// <param name="SitIndex">The seat, for sitting down.</param>
/// <param name="BtnID">The button that was used; 0 if there was none.</param>
/// <param name="ArrivedDistance">The distance from which the action is possible; 0 for any distance.</param>
/// <param name="Amount">How many items of the stack are used; 0 for the usual number.</param>
/// <param name="PathFindOverCall">Called when the action is sent. Receives the target, or null if there is none.</param>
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
    int Amount = 0,
    Action<UnitBase?>? PathFindOverCall = null);

/// <summary>A building and its position.</summary>
/// <param name="RecipeName">Empty for a building from the bag.</param>
/// <param name="InstanceId">The building from the bag.</param>
[ForScripts]
public readonly record struct BuildCmdInfo(Vector3 BuildPos, string? RecipeName = null, uint InstanceId = 0, int Direction = 0);
