using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Attacks the locked enemy, or locks the next one. The attack is repeated until the player moves.</summary>
public class InteractionAttackBtn : InteractionButtonBase
{
    static readonly FilterBehaviour[] enemiesFirst =
    [
        FilterBehaviour.EnemyPlayer, FilterBehaviour.EnemySummon, FilterBehaviour.ReverseHatredUnit,
        FilterBehaviour.CanAttackUnitWithoutWall, FilterBehaviour.Walls, FilterBehaviour.Mercenary, FilterBehaviour.Distance,
    ];

    /// <summary>The player has pressed the button for an enemy. Without one, a held button waits until an enemy comes near.</summary>
    bool hasEnemy;

    public InteractionAttackBtn(int id, GComponent btn) : base(id, btn)
    {
        btn.GetController("c_red")?.SelectedIndex = 0;
        ShowAction(Com_Actions.Attack, btn.Icon);
    }

    /// <summary>All possible targets, including several of the same kind.</summary>
    public List<UnitBase> TargetsHasSamePrefab { get; } = [];

    protected override bool RepeatsAfterRelease => true;

    public override void OnPressDown()
    {
        base.OnPressDown();
        LockNext();
        hasEnemy = Manager.Locked is { Alive: true };
    }

    public override void OnClick()
    {
        if (Press == PressState.Short || Press == PressState.Long && !hasEnemy)
            LockNext();
        if (Manager.Locked is not { Alive: true } enemy)
        {
            // The attacks end with the enemy's death. The player decides whether to fight the next one, which may be harmless.
            NeedAutoClick = Press == PressState.Long && !hasEnemy;
            return;
        }
        hasEnemy = true;
        ChooseTarget(enemy);
        base.OnClick();
    }

    public override float GetInterationDistance(UnitBase unit, Com_Actions action)
    {
        const float Margin = 0.5f;
        float range = Host.Data!.Prop[ValueType.PropAttackRange] / 100f;
        return Host.Data.PhysicsRange + unit.Data!.PhysicsRange + Math.Max(range - Margin, 0);
    }

    protected override void HandleBtnInteractionUnits() => CollectEnemies(Manager.FilterTargetList);

    protected void CollectEnemies(List<UnitBase> units)
    {
        TargetsHasSamePrefab.Clear();
        CollectTargets(units, GetWeaponPreInteracitonDistance());
    }

    protected override bool Accept(UnitBase unit, Com_Actions action)
    {
        if (unit.IsSameCamp(Host))
            return false;
        TargetsHasSamePrefab.Add(unit);
        return true;
    }

    protected override int Compare(UnitBase one, UnitBase other) => TargetOrder.Compare(one, other, enemiesFirst);

    protected override void HandleFinalePreSelectList()
    {
        if (Manager.CurrentLockObjectID != 0)
            Manager.FinalPreSelectList.Add(Manager.CurrentLockObjectID);
        else
            base.HandleFinalePreSelectList();
    }

    protected override void SetBtnStatus()
    {
        bool canAttack = LockUnit != null || Manager.Locked is { Alive: true };
        if (Btn.Enabled == canAttack)
            return;
        Btn.Enabled = canAttack;
        GameEvents.ATTACK_BTN_STATUS.Raise(canAttack);
    }

    void LockNext()
    {
        if (LockUnit is { Alive: true } enemy && (Manager.Locked is not { Alive: true } locked || IsBetter(enemy, locked)))
            Manager.CurrentLockObjectID = enemy.Data.UserObjId;
    }

    /// <summary>An enemy that chases the player comes before a peaceful animal that they have selected.</summary>
    protected virtual bool IsBetter(UnitBase enemy, UnitBase locked) =>
        locked.IsSameCamp(Host) && Manager.HatredLst.Contains(enemy.Data!.UserObjId);

    /// <summary>Ranged weapons have a longer range.</summary>
    float GetWeaponPreInteracitonDistance()
    {
        var weapon = GameApp.Instance.GameData.Self.BagData.GetCurrentWeapon();
        return weapon != null && DBManager.Getinstance().GetResweaponList().GetWeapon(weapon.Prefab) is { Projectile: 1 }
            ? Config.FarRange
            : Config.NearRange;
    }
}
