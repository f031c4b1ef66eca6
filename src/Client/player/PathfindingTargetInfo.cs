using System.Numerics;
using Game;

namespace Tovrin;

/// <summary>Something that a window wants the player's unit to do. It doesn't keep its target alive.</summary>
[ForScripts]
public sealed class PathfindingTargetInfo
{
    readonly WeakReference<UnitBase?> weakTarget = new(null);
    bool hasTarget;

    /// <summary>Squared: who is nearer needs not walk.</summary>
    public float ArriveRd { get; set; }

    /// <summary>With what; 0: with nothing.</summary>
    public int itemObjId { get; set; }

    public string itemPrefab { get; set; } = "";

    public Com_Actions actionTypes { get; set; }

    public game_action_type actionType { get; set; }

    /// <summary>0: clicked, 1: pressed, 2: let go.</summary>
    public int buttonState { get; set; }

    /// <summary>Where, for what is done to the ground.</summary>
    public Vector3 dropPosition { get; set; }

    /// <summary>For scripts.</summary>
    public bool tempTrapTag { get; set; }

    /// <summary>None once it is gone.</summary>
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
