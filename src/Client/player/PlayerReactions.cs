/*
 * Forwards typed server messages straight to the interaction manager, the death manager or the
 * player's own unit; the handlers here keep no state and do no checks.
 */
using Tovrin;

namespace Game;

/// <summary>Messages about the player's own actions.</summary>
public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Play_Action_Rsp(Server_Play_Action_Rsp message) =>
        GameApp.Instance.InteractionManager.ON_Server_Play_Action_Rsp(message);

    /// <summary>
    /// Without an own unit, the `?.` drops the message silently. The enum is cast because the unit
    /// takes the action type as a plain int.
    /// </summary>
    protected override void ON_Server_Cancel_Action_Ntf(Server_Cancel_Action_Ntf message) =>
        GameApp.Instance.UnitManager.Self?.OnContinueAction((int)message.ActionType);

    protected override void ON_Server_Action_State(Server_Action_State message) =>
        GameApp.Instance.InteractionManager.OnServer_Action_State(message);

    protected override void ON_Server_ReverseHatreds_Rsp(Server_ReverseHatreds_Rsp message) =>
        GameApp.Instance.InteractionManager.OnServer_ReverseHatreds_Rsp(message);

    /// <summary>
    /// Only the portal position is passed on from this reply.
    /// </summary>
    protected override void ON_Server_Require_Dead_Reason_Rsp(Server_Require_Dead_Reason_Rsp message) =>
        GameApp.Instance.InteractionManager.SetServerPortalPos(message.MultiplayerPortalPos);

    protected override void ON_Server_BackToLife_Time(Server_BackToLife_Time message) =>
        GameApp.Instance.PlayerDeathManager.ON_Server_BackToLife_Time(message);
}
