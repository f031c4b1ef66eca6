using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Actions that windows request.</summary>
public partial class PlayerSelf
{
    /// <summary>The distance from the target at which the player stops.</summary>
    const float StopDistance = 0.15f;

    /// <summary>Walks to a unit. The window itself requests the action when the player has arrived.</summary>
    public void UIPathfindingAction(uint objId, int action)
    {
        if (!Alive || GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Alive: true } unit)
            return;
        GameApp.Instance.InteractionManager.Walk(new HeroPathfindingInfo(
            unit.Skin.Position, Data.PhysicsRange + unit.Data.PhysicsRange + StopDistance, unit));
    }

    /// <summary>Whether the action is possible without walking.</summary>
    public bool IsInAtOnceActionRange(PathfindingTargetInfo? info) =>
        info == null || Skin == null || info.targetUnit is { } target && target.SqrLengthWithHost < info.ArriveRd;

    /// <summary>Sends the action to the server, or to the window that handles it.</summary>
    public void SendCommonActionMsg(PathfindingTargetInfo? info)
    {
        if (info == null || info.IsTargetGone)
            return;
        if (info.actionTypes == Com_Actions.Sleepin)
        {
            if (info.targetUnit is { } bed)
                GameEvents.LevelMsg_OnSleepIn.Raise(bed);
        }
        else if (ResactionbuttonExtension.FromCatch((int)info.actionTypes).IsUIAction())
            GameEvents.UI_Custom_Action_Msg.Raise(info);
        else
            SendNetActionMsg(info);
    }

    /// <summary>Sends the action to the server without checking the distance.</summary>
    public void SendNetActionMsg(PathfindingTargetInfo info)
    {
        const int Pressed = 1;
        const int Released = 2;
        if (info.IsTargetGone)
            return;
        if (info.actionTypes == Com_Actions.Npcaction)
        {
            // Otherwise, pressing and releasing the button would start two conversations.
            if (info.buttonState == Pressed)
                return;
            if (info.buttonState == Released)
                info.buttonState = 0;
        }
        var request = new Client_Play_Action_Req
        {
            TargetObjId = (int)(info.targetUnit?.Data!.UserObjId ?? 0),
            CondItemObjId = info.itemObjId,
            ActionType = info.actionTypes,
            ActionState = info.buttonState,
        };

        // Items can only be dropped at whole coordinates.
        if (info.dropPosition != Vector3.Zero)
            request.Pos = DInteractionUtil.Hundredths(Vector3.Truncate(info.dropPosition));
        StandToAct();
        DInteractionUtil.Send(request);
    }

    // Scripts replace these empty methods.

    /// <summary>The server has ended the player's action.</summary>
    public void OnContinueAction(int action) { }

    public void OnAttackTouched(GEvent e) { }

    public void OnMainBtnTouched(GEvent e) { }

    public void OnSubBtnTouched(GEvent e) { }
}
