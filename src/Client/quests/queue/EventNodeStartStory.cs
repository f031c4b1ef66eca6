namespace Game;

/// <summary>A story that is told in the world.</summary>
public sealed class EventNodeStartStory : EventNodeBase
{
    int storyID;

    public override bool InitNode(object?[] args)
    {
        if (args is not ([_] or [_, _]))
            return false;
        storyID = Integer(args[0]);
        CallBack = args.Length > 1 ? Function(args[1]) : null;
        return true;
    }

    public override void StartAction()
    {
        if (!GameApp.Instance.StoryManager.StartStory(storyID, End))
            End();
    }
}
