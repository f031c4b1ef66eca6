/*
 * Starts the introduction of a module and waits for the step-end event, whose handler calls End.
 * End runs the callback, then EndAction, which removes the handler through DestoryNode.
 */
using System.Globalization;

namespace Game;

/// <summary>Introduces an unlocked feature.</summary>
public sealed class EventNodeUnlockModule : EventNodeBase
{
    int moduleID;

    public override bool InitNode(object?[] args)
    {
        bool isValid = ReadIdAndCallBack(args, out moduleID);
        key = moduleID.ToString(CultureInfo.InvariantCulture);
        return isValid;
    }

    public override void StartAction()
    {
        // Subscribed first, so an end raised during the start call isn't missed.
        GameEvents.System_unLock_Module_Step_End.Add(OnStepEnd);
        GameApp.Instance.SystemLockManager.UnLockModuleGuideStart(moduleID);
    }

    public override void DestoryNode() => GameEvents.System_unLock_Module_Step_End.Remove(OnStepEnd);

    void OnStepEnd(int module) => End();
}
