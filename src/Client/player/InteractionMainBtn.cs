using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Takes, opens, talks and revives: whatever can be done with the nearest thing without a tool.</summary>
public class InteractionMainBtn(int id, GComponent btn) : InteractionButtonBase(id, btn)
{
    const int CraneFriendship = 4;
    const int HatSlot = 3;

    /// <summary>They only talk to those whom cranes love, or who look like one.</summary>
    static readonly string[] shyWalruses = ["walrus01_npc", "walrus02_npc", "walrus03_npc"];

    /// <summary>Of how many things it shows at once that it could act on them.</summary>
    protected virtual int MaxShowNum => Manager.MainBtnInteracitonCount;

    protected override bool RepeatsWhileHeld => true;

    public override void OnClick()
    {
        if (LockUnitAction == Com_Actions.Npcaction && Host.InFightState())
            Host.ShowTalk_ntf(InteractionManager.NoTalkInFight);
        else
            base.OnClick();
    }

    /// <summary>Who stands with somebody, or was sent to him, wants to talk, though a bench or a fire may be nearer.</summary>
    protected override void HandleFirstUnit()
    {
        const float earshot = 2.4f;
        base.HandleFirstUnit();
        if (LockUnitAction is not (Com_Actions.Sitdown or Com_Actions.Rummage or Com_Actions.Openhomebuilding))
            return;
        foreach (var unit in AllMyTargets)
        {
            bool isWanted = LockUnitAction == Com_Actions.Sitdown && unit.SqrLengthWithHost < earshot * earshot
                || GameApp.Instance.TaskManager.LeadsTo(unit.Data!.Prefab);
            if (isWanted && HasAction(unit, out var action) && action == Com_Actions.Npcaction)
            {
                (LockUnit, LockUnitAction) = (unit, action);
                return;
            }
        }
    }

    /// <summary>The living revive whom they know.</summary>
    protected override bool Accept(UnitBase unit) =>
        !unit.Data!.CanAction(Com_Actions.Backtolife) || !Host.IsGhost && Manager.IsTeammate(unit);

    protected override void HandleFinalePreSelectList()
    {
        int left = MaxShowNum;
        foreach (var unit in AllMyTargets)
        {
            if (left-- <= 0)
                return;
            if (Manager.FinalPreSelectList.Contains(unit.Data!.UserObjId))
                left++;
            else
                Manager.FinalPreSelectList.Add(unit.Data.UserObjId);
        }
    }

    protected override void SetBtnStatus()
    {
        Btn.Enabled = LockUnit != null && CanTalkTo(LockUnit);
        ChangeIcon();
    }

    /// <summary>Shows what it would do.</summary>
    protected virtual void ChangeIcon() => ShowAction(LockUnitAction, LockUnitAction switch
    {
        Com_Actions.NpcInteraction or Com_Actions.Npcaction => "ui://MainWnd/talk",
        Com_Actions.Backtolife or Com_Actions.Remoteresurrect => "ui://MainWnd/btn_resurrection",
        _ => "ui://MainWnd/btn_grab",
    });

    bool CanTalkTo(UnitBase unit) =>
        LockUnitAction != Com_Actions.Npcaction || !shyWalruses.Contains(unit.Data!.Prefab)
        || GameApp.Instance.GameData.PrestigeData.prestige.TryGetValue(CraneFriendship, out int love) && love < 0
        || Host.Data!.BagContainer.GetEquip(HatSlot)?.Prefab == "crane_hat";
}
