using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>A thing that the client makes by itself, and that players do something with.</summary>
[ForScripts]
public class Interaction : Actor
{
    /// <summary>Where its upper side points.</summary>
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

    /// <summary>How many there are shows in the main window.</summary>
    public void OnPropNumChanged(GEvent e) => NotifyLockInfo(true, 2);

    /// <summary>The local player opens or closes it.</summary>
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
