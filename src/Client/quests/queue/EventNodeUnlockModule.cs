using System.Globalization;

namespace Game;

/// <summary>A new feature is introduced.</summary>
public sealed class EventNodeUnlockModule : EventNodeBase
{
    int moduleID;

    public override bool InitNode(object?[] args)
    {
        bool known = ReadNumber(args, out moduleID);
        key = moduleID.ToString(CultureInfo.InvariantCulture);
        return known;
    }

    public override void StartAction()
    {
        GameEvents.System_unLock_Module_Step_End.Add(Hear);
        GameApp.Instance.SystemLockManager.UnLockModuleGuideStart(moduleID);
    }

    public override void DestoryNode() => GameEvents.System_unLock_Module_Step_End.Remove(Hear);

    void Hear(int module) => End();
}
