/*
 * Chooses between the base class's action on a nearby unit and unlocking land. Two game events set
 * or reset groundTipPosition; SetBtnStatus weighs it against the locked unit and stores the
 * outcome in CurrentIsExtendInteraciton, which OnClick follows, so a click does what the button
 * last showed. The other overrides adapt readiness, marking and icons to structures and
 * decorations. The constructor subscribes to the events, so Clear has to end each button's use.
 */
using System.Numerics;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>At home, this button also unlocks land when the player is near the border.</summary>
public sealed class InteractionMainBtn_Home : InteractionMainBtn
{
    // Tabs in the table of structures.
    internal const int BrokenTab = 7;
    const int DecorationTab = 3;

    /// <summary>Where land can be unlocked; null if the player isn't near.</summary>
    Vector3? groundTipPosition;

    public InteractionMainBtn_Home(int id, GComponent btn) : base(id, btn)
    {
        GameEvents.GameMsg_RefreshUnlockTilePosition.Add(UnlockTilePositionCall);
        GameEvents.GameMsg_HideUnlockTileArrow.Add(HideUnlockTipCall);
    }

    /// <summary>Whether a click on the button currently unlocks land.</summary>
    public bool CurrentIsExtendInteraciton { get; private set; }

    protected override int MaxShowNum => 1;

    public void UnlockTilePositionCall(Vector3 position) => groundTipPosition = position;

    public void HideUnlockTipCall() => groundTipPosition = null;

    public override void Clear()
    {
        // Without this, the events would keep the button referenced and go on calling it.
        GameEvents.GameMsg_RefreshUnlockTilePosition.Remove(UnlockTilePositionCall);
        GameEvents.GameMsg_HideUnlockTileArrow.Remove(HideUnlockTipCall);
        base.Clear();
    }

    /// <summary>Lets scripts open the window of the building. Some buildings have no window.</summary>
    public override void PathFindOverCall(UnitBase? unit)
    {
        if (unit is { Alive: true })
            LuaInstance.luaEnv.Run($"require('Model.GenerateMenuModel').OpenHomeBuildingWnd({unit.Data.UserObjId})");
    }

    public override void OnClick()
    {
        if (CurrentIsExtendInteraciton)
            OpenExtendInteraciton();
        else
            base.OnClick();
    }

    /// <summary>
    /// Visitors can use a structure only if its Gustaction is 1; at home, it must have something to
    /// offer. Units that aren't structures follow the base rules.
    /// </summary>
    protected override bool IsReady(UnitBase unit, Com_Actions action) =>
        InteractionManager.StructureOf(unit) is not { } structure ? base.IsReady(unit, action)
        : Host.Data!.IsVisitor != 0 ? structure.Gustaction == 1
        : !InteractionManager.HasNothingYet(unit);

    protected override void HandleFinalePreSelectList()
    {
        base.HandleFinalePreSelectList();
        // The base call has to fill the list first. A decoration whose NameDisplay is 0 then loses
        // its mark, but LockUnit isn't touched here.
        if (Manager.FinalPreSelectList is [var first, ..] && GameApp.Instance.UnitManager.GetUnitByObjId(first) is { Alive: true } unit
            && DBManager.Getinstance().GetResdecorationList().GetItemByPrefabName(unit.Data.Prefab) is { NameDisplay: 0 })
            Manager.FinalPreSelectList.Clear();
    }

    protected override void SetBtnStatus()
    {
        // Land wins ties, but never against reviving or ongoing gathering. With the border 2 away
        // and a living unit 3 away, 9 >= 4 selects the land; with the unit 1 away, 1 >= 4 fails
        // and the unit keeps the button.
        CurrentIsExtendInteraciton = !OnlyGathers && groundTipPosition is { } tip && (LockUnit is not { Alive: true }
            || LockUnitAction != Com_Actions.Backtolife && LockUnit.SqrLengthWithHost >= Vector3.DistanceSquared(Host.Skin!.Position, tip));
        if (CurrentIsExtendInteraciton)
            SetExtendGroundIcon();
        else
            base.SetBtnStatus();
    }

    protected override void ChangeIcon()
    {
        if (LockUnit == null || InteractionManager.StructureOf(LockUnit) is not { } structure)
        {
            Btn.Visible = LockUnitAction is Com_Actions.NpcInteraction or Com_Actions.Npcaction or Com_Actions.Pickup or Com_Actions.Backtolife;
            base.ChangeIcon();
            return;
        }
        // Decorations show the button only if their row exists and has a positive Interaction.
        Btn.Visible = structure.Tab != DecorationTab
            || DBManager.Getinstance().GetResdecorationList().GetItemByPrefabName(structure.Structure) is { Interaction: > 0 };
        ShowAction(LockUnitAction, structure.Tab == BrokenTab ? "ui://Homeland/fixbuild" : "ui://MainWnd/btn_grab");
    }

    void SetExtendGroundIcon()
    {
        // Drops the unit chosen before, so that no mark or target competes with the land.
        Manager.FinalPreSelectList.Clear();
        (LockUnit, LockUnitAction) = (null, Com_Actions.Unlock);
        ShowAction(LockUnitAction, "ui://Homeland/extend");

        // A click still shows which conditions are missing.
        Btn.Grayed = GameApp.Instance.GameData.CurLevelData.CurHomeTileInfo is not
            { ConditionLv: true, ConditionMission: true, ConditionHomeLv: true };
        Btn.Touchable = true;
        // ChangeIcon may have hidden the button earlier.
        Btn.Visible = true;
    }

    void OpenExtendInteraciton()
    {
        // One click opens the window once, even if an earlier action was set to repeat.
        NeedAutoClick = false;
        if (GameApp.Instance.GameData.CurLevelData.CurHomeTileInfo is { } tile)
        {
            LuaInstance.luaEnv.Run($"""
                uiMgr:OpenWindow(UI_Tag.HomeLevelupWnd)
                uiMgr:ExcuteWndFunc(UI_Tag.HomeLevelupWnd, 'SetHomeArea', false, {tile.Index})
                """);
        }
    }
}
