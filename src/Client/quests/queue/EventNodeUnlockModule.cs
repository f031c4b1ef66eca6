using System.Globalization;

namespace Game;

/// <summary>A new feature is introduced.</summary>
public sealed class EventNodeUnlockModule : EventNodeBase
{
    int moduleID;

    public override bool InitNode(object?[] args)
    {
        if (args is not ([_] or [_, _]))
            return false;
        moduleID = Integer(args[0]);
        CallBack = args.Length > 1 ? Function(args[1]) : null;
        key = moduleID.ToString(CultureInfo.InvariantCulture);
        return true;
    }

    public override void StartAction()
    {
        GameEvents.System_unLock_Module_Step_End.Add(Hear);
        GameApp.Instance.SystemLockManager.UnLockModuleGuideStart(moduleID);
    }

    public override void DestoryNode() => GameEvents.System_unLock_Module_Step_End.Remove(Hear);

    void Hear(int module) => End();
}
