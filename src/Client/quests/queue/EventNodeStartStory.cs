namespace Game;

/// <summary>A story that is told in the world.</summary>
public sealed class EventNodeStartStory : EventNodeBase
{
    int storyID;

    public override bool InitNode(object?[] args) => ReadNumber(args, out storyID);

    public override void StartAction()
    {
        if (!GameApp.Instance.StoryManager.StartStory(storyID, End))
            End();
    }
}
