namespace Game;

/// <summary>Plays a story.</summary>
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
