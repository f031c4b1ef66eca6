using Game;

namespace Tovrin;

/// <summary>For scripts: an action and the unit that it is aimed at.</summary>
[ForScripts]
public sealed class AnimTargetInfo(game_action_type action, uint tag, UnitBase? unit)
{
    readonly WeakReference<UnitBase?> target = new(unit);

    public game_action_type actionType { get; set; } = action;

    /// <summary>Free for the script's use.</summary>
    public uint tag { get; set; } = tag;

    /// <summary>Null once the unit is gone.</summary>
    public UnitBase? targetUnit
    {
        get => target.TryGetTarget(out var unit) && unit.Alive ? unit : null;
        set => target.SetTarget(value);
    }

    /// <summary>The unit selected last, even when it is gone.</summary>
    public UnitBase? lastUnit { get; set; } = unit;

    public void ClearLastSelectUnit() => lastUnit = null;
}
