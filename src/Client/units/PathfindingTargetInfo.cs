using System.Numerics;
using Game;

namespace Tovrin;

/// <summary>An action that a window requests from the player's unit. It doesn't keep its target alive.</summary>
[ForScripts]
public sealed class PathfindingTargetInfo
{
    readonly WeakReference<UnitBase?> weakTarget = new(null);
    bool hasTarget;

    /// <summary>Squared distance within which the player needn't walk.</summary>
    public float ArriveRd { get; set; }

    /// <summary>The item that is used; 0 if there is none.</summary>
    public int itemObjId { get; set; }

    public string itemPrefab { get; set; } = "";

    /// <summary>The requested action.</summary>
    public Com_Actions actionTypes { get; set; }

    /// <summary>For scripts. The client doesn't use it.</summary>
    public game_action_type actionType { get; set; }

    /// <summary>0: clicked, 1: pressed, 2: released.</summary>
    public int buttonState { get; set; }

    /// <summary>The position, for actions on the ground.</summary>
    public Vector3 dropPosition { get; set; }

    /// <summary>Free for the script's use.</summary>
    public bool tempTrapTag { get; set; }

    /// <summary>Null once the unit is gone.</summary>
    public UnitBase? targetUnit
    {
        get => weakTarget.TryGetTarget(out var unit) && unit.Alive ? unit : null;
        set
        {
            hasTarget = value != null;
            weakTarget.SetTarget(value);
        }
    }

    internal bool IsTargetGone => hasTarget && targetUnit == null;
}
