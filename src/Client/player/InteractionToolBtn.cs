using Engine.Ui;
using PallixResource;

namespace Game;

/// <summary>Does the actions that need a tool, such as chopping. Also marks targets that need a different tool.</summary>
public sealed class InteractionToolBtn(int id, GComponent btn) : InteractionButtonBase(id, btn)
{
    protected override void OnUnitWithoutAction(UnitBase unit, HashSet<string> prefabs)
    {
        var toolActions = ResactionbuttonListImp.GetSubActions();
        foreach (var action in unit.Data!.actions)
        {
            if (!toolActions.Contains((int)action))
                continue;
            if (prefabs.Add(unit.Data.Prefab))
                Manager.GraySelectList.Add(unit.Data.UserObjId);
            return;
        }
    }

    protected override void SetBtnStatus()
    {
        Btn.Visible = LockUnit != null;
        if (LockUnit != null)
            ShowAction(LockUnitAction, "ui://MainWnd/btn_grab");
    }
}
