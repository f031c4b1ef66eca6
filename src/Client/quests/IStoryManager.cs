using Google.Protobuf;

namespace Game;

/// <summary>The stories that are told in the world.</summary>
public interface IStoryManager
{
    /// <summary>Tells a story when nothing else claims the player's attention. One that waits already isn't told twice.</summary>
    void QueueStory(int storyId);

    /// <summary>True when a unit plays a part in a story that runs: the story keeps the message for later.</summary>
    bool RoleInStory(uint objId, IMessage message);
}
