using Engine;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>At home, this button upgrades the building that is the main button's target.</summary>
public sealed class InteractionAttackBtn_Home : InteractionButtonBase
{
    /// <summary>Frames between two checks whether the building can be upgraded.</summary>
    const int CheckInterval = 100;

    string lastCheckedPrefab = "";

    public InteractionAttackBtn_Home(int id, GComponent btn) : base(id, btn)
    {
        ShowAction(Com_Actions.Upgrade, "ui://Homeland/upgradebuild");
        btn.GetController("c_red")?.SelectedIndex = 1; // the look for building instead of fighting
    }

    static InteractionMainBtn_Home? HomeMainBtn => Manager.Find(InteractionManager.MainButton) as InteractionMainBtn_Home;

    /// <summary>Takes over the main button's target.</summary>
    public override void Update()
    {
        if (HomeMainBtn is not { } main)
            return;
        LockUnit = Manager.IsFriendHome ? null : main.LockUnit;
        if (!Host.InControl())
            SetBtnStatus();
    }

    /// <summary>The distance for using the building, not for upgrading it.</summary>
    public override float GetInterationDistance(UnitBase unit, Com_Actions action) =>
        base.GetInterationDistance(unit, HomeMainBtn?.LockUnitAction ?? action);

    public override void PathFindOverCall(UnitBase? unit)
    {
        if (unit is { Alive: true } && InteractionManager.StructureOf(unit) is { } structure)
            GameEvents.FUI_OpenHomeLevelupWnd.Raise(new SendLuaValues(structure.ID, unit.Data.UserObjId, unit.Skin.Position));
    }

    protected override void SetBtnStatus()
    {
        var structure = LockUnit is { Alive: true } ? InteractionManager.StructureOf(LockUnit) : null;
        Btn.Visible = structure is { Tab: not InteractionMainBtn_Home.BrokenTab }
            && DBManager.Getinstance().GetReshomestructurelevel(structure.ID) != null;
        if (!Btn.Visible || structure!.Structure == lastCheckedPrefab && Clock.Frame % CheckInterval != 0)
            return;
        lastCheckedPrefab = structure.Structure;
        Btn.Enabled = LuaInstance.luaEnv.Run($"return require('Model.HomeStructureModel').CanLevelUp({structure.ID})") is [true, ..];
    }
}
