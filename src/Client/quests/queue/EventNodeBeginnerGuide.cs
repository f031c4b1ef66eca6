/*
 * Starts the guide with the given id; only the manager's call to End finishes the event, or a
 * refused start.
 */
namespace Game;

/// <summary>A lesson for beginners.</summary>
public sealed class EventNodeBeginnerGuide : EventNodeBase
{
    int guideID;

    public override bool InitNode(object?[] args) => ReadIdAndCallBack(args, out guideID);

    public override void StartAction()
    {
        if (!GameApp.Instance.BeginnerGuideManager.ForceStartGuide(guideID, End))
            End();
    }
}
