using Engine.Ui;

namespace Game;

/// <summary>Attacks the weakest or the nearest enemy, without staying on a target.</summary>
public sealed class InteractionAttackBtnUnLock(int id, GComponent btn) : InteractionAttackBtn(id, btn)
{
    static readonly Comparison<UnitBase> weakerFirst = static (one, other) =>
        (TargetOrder.HpPct(one), one.SqrLengthWithHost).CompareTo((TargetOrder.HpPct(other), other.SqrLengthWithHost));

    static readonly FilterBehaviour[] hpFirstSort = OrderBy(FilterBehaviour.HP);
    static readonly FilterBehaviour[] disFirstSort = OrderBy(FilterBehaviour.Distance);

    readonly List<UnitBase> tempSortTargets = [];

    static bool WeakestFirst => Manager.UnLockModelSelectType == 0;

    /// <summary>Each press chooses a new target, and its repetitions stay on it.</summary>
    protected override bool IsBetter(UnitBase enemy, UnitBase locked) => Press == PressState.Short;

    protected override void HandleBtnInteractionUnits()
    {
        if (!WeakestFirst)
        {
            base.HandleBtnInteractionUnits();
            return;
        }

        // Only the first unit of each kind becomes a target, so the weakest must come first.
        tempSortTargets.Clear();
        tempSortTargets.AddRange(Manager.FilterTargetList);
        tempSortTargets.Sort(weakerFirst);
        CollectEnemies(tempSortTargets);
    }

    protected override int Compare(UnitBase one, UnitBase other) =>
        TargetOrder.Compare(one, other, WeakestFirst ? hpFirstSort : disFirstSort);

    protected override void HandleFinalePreSelectList()
    {
        if (LockUnit is { Alive: true })
            Manager.FinalPreSelectList.Add(LockUnit.Data.UserObjId);
    }

    static FilterBehaviour[] OrderBy(FilterBehaviour second) =>
    [
        FilterBehaviour.EnemyPlayer, second, FilterBehaviour.EnemySummon, FilterBehaviour.ReverseHatredUnit,
        FilterBehaviour.CanAttackUnitWithoutWall, FilterBehaviour.Walls,
    ];
}
