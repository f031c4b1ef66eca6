using Google.Protobuf;
using Tovrin;

namespace Game;

// Holds back server messages about a story's actors until the story has ended.
public partial class StoryManager
{
    /// <summary>The story that holds back no messages.</summary>
    const int StoryWithoutActors = 1;

    readonly Queue<IMessage> messages = [];

    /// <summary>Whether the unit is an actor of the current story. The message is then handled later.</summary>
    public bool RoleInStory(uint objId, IMessage message)
    {
        if (storyPlayingID is 0 or StoryWithoutActors)
            return false;
        foreach (var node in storyData)
        {
            if (node.GetState() == StoryStateE.Enable || node.RoleID != objId)
                continue;
            messages.Enqueue(message);
            return true;
        }
        return false;
    }

    void MessageAllPop()
    {
        while (messages.TryDequeue(out var message))
        {
            switch (message)
            {
                case Server_AnimState_Play play:
                    Game.UnitManager.OnServerAnimStatePlay(play);
                    break;
                case Server_AnimState_Update update:
                    Game.UnitManager.OnServerAnimStateUpdate(update);
                    break;
                case Server_Pos_Sync move:
                    move.Type = (int)MOVE_TYPE.TELEPORTING;
                    (Game.UnitManager.GetUnitByObjId(move.ObjId) as Role)?.netSyncPosition(move);
                    break;
            }
        }
    }
}
