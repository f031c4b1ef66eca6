namespace Game;

/// <summary>A lesson for beginners.</summary>
public sealed class EventNodeBeginnerGuide : EventNodeBase
{
    int guideID;

    public override bool InitNode(object?[] args)
    {
        if (args is not ([_] or [_, _]))
            return false;
        guideID = Integer(args[0]);
        CallBack = args.Length > 1 ? Function(args[1]) : null;
        return true;
    }

    public override void StartAction()
    {
        if (!GameApp.Instance.BeginnerGuideManager.ForceStartGuide(guideID, End))
            End();
    }
}
