using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Windows let the player's unit act: they walk there first, if need be, and then have the server asked.</summary>
public partial class PlayerSelf
{
    /// <summary>Beside whom it goes to.</summary>
    const float Beside = 0.15f;

    /// <summary>Walks to a unit. What is done there the window says when the walk has ended.</summary>
    public void UIPathfindingAction(uint objId, int action)
    {
        if (!Alive || GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Alive: true } unit)
            return;
        GameApp.Instance.InteractionManager.ClearBufferInfo();
        State.OnHeroPathfinding(new HeroPathfindingInfo(
            unit.Skin.Position, Data.PhysicsRange + unit.Data.PhysicsRange + Beside, unit));
    }

    /// <summary>Whether it needs not walk for that.</summary>
    public bool IsInAtOnceActionRange(PathfindingTargetInfo? info) =>
        info == null || Skin == null || info.targetUnit is { } target && target.SqrLengthWithHost < info.ArriveRd;

    /// <summary>Leaves it to the window whose matter it is, or asks the server.</summary>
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

    /// <summary>Asks the server, wherever the unit stands. Who is talked to is asked once for each press.</summary>
    public void SendNetActionMsg(PathfindingTargetInfo info)
    {
        const int Pressed = 1;
        const int LetGo = 2;
        if (info.IsTargetGone)
            return;
        if (info.actionTypes == Com_Actions.Npcaction)
        {
            if (info.buttonState == Pressed)
                return;
            if (info.buttonState == LetGo)
                info.buttonState = 0;
        }
        var request = new Client_Play_Action_Req
        {
            TargetObjId = (int)(info.targetUnit?.Data!.UserObjId ?? 0),
            CondItemObjId = info.itemObjId,
            ActionType = info.actionTypes,
            ActionState = info.buttonState,
        };

        // Things lie on whole units then.
        if (info.dropPosition != Vector3.Zero)
            request.Pos = DInteractionUtil.Hundredths(Vector3.Truncate(info.dropPosition));
        StandToAct();
        DInteractionUtil.Send(request);
    }

    // Scripts put their own in the place of these.

    /// <summary>The server has ended what the player did.</summary>
    public void OnContinueAction(int action) { }

    public void OnAttackTouched(GEvent e) { }

    public void OnMainBtnTouched(GEvent e) { }

    public void OnSubBtnTouched(GEvent e) { }
}
