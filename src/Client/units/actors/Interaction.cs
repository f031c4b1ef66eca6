using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>An object that only exists in the client, and that players can interact with.</summary>
[ForScripts]
public class Interaction : Actor
{
    const int WithoutHealth = 2;

    /// <summary>The direction of the object's upper side.</summary>
    public Vector3 Normal { get; set; } = Vector3.UnitY;

    public override void OnInitial()
    {
        base.OnInitial();
        GameApp.Instance.AddOnePropChangeEventWithData(ValueType.PropNum, OnPropNumChanged, Data!.UserObjId);
    }

    public override void OnDestroy()
    {
        if (Data != null)
            GameApp.Instance.RemoveOnePropChangeEvent(ValueType.PropNum, OnPropNumChanged, Data.UserObjId);
        base.OnDestroy();
    }

    /// <summary>The main window shows the new count.</summary>
    public void OnPropNumChanged(GEvent e) => NotifyLockInfo(bShow: true, type: WithoutHealth);

    /// <summary>Opens or closes the container for the local player.</summary>
    public override void ON_Server_Action_Start_Target(Server_Action_Start message)
    {
        if (message.ActionObjId != GameApp.Instance.UnitManager.UserObjId)
            return;
        if (message.ActionType == game_action_type.GameActionOpen)
            GameEvents.LevelMsg_OnOpenContainer.Raise(message.ActionTargetId);
        else if (message.ActionType == game_action_type.GameActionClose)
            GameEvents.LevelMsg_OnCloseContainer.Raise(message.ActionTargetId);
    }
}
