/*
 * Plays a story by id and holds the queue until StoryManager calls End, or ends at once if
 * refused.
 */
namespace Game;

public sealed class EventNodeStartStory : EventNodeBase
{
    int storyID;

    public override bool InitNode(object?[] args) => ReadIdAndCallBack(args, out storyID);

    public override void StartAction()
    {
        if (!GameApp.Instance.StoryManager.StartStory(storyID, End))
            End();
    }
}
