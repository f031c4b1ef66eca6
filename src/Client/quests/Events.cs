/*
 * Declares quest events as static fields of the partial class GameEvents, each tied to the
 * GameMessage of the same name. The type argument is what listeners receive; a plain GameEvent
 * carries nothing, so its listeners must look up the state themselves.
 */
namespace Game;

public static partial class GameEvents
{
    /// <summary>Carries the task that the player follows, or -1.</summary>
    public static readonly GameEvent<int> TaskWnd_OnTaskRefreshed = new(GameMessage.TaskWnd_OnTaskRefreshed);
    public static readonly GameEvent MainWnd_OnTaskRefreshed = new(GameMessage.MainWnd_OnTaskRefreshed);
    public static readonly GameEvent PublishTaskChangeMsg = new(GameMessage.PublishTaskChangeMsg);
    public static readonly GameEvent<TaskTimer> TaskModel_OnTaskAddTimer = new(GameMessage.TaskModel_OnTaskAddTimer);
    /// <summary>
    /// Names no timer, unlike the event for adding one, because all time limits go at once.
    /// </summary>
    public static readonly GameEvent TaskModel_OnTaskRemoveTimer = new(GameMessage.TaskModel_OnTaskRemoveTimer);
    public static readonly GameEvent<int> TaskModel_UpdateRedDotState = new(GameMessage.TaskModel_UpdateRedDotState);
    public static readonly GameEvent<int> GetTaskGuideID = new(GameMessage.GetTaskGuideID);
    /// <summary>
    /// Comes before the id, so a listener that needs both must keep this state until GetTaskGuideID
    /// follows.
    /// </summary>
    public static readonly GameEvent<int> GetTaskGuideIDStatus = new(GameMessage.GetTaskGuideIDStatus);
    public static readonly GameEvent UpdateExitBtn = new(GameMessage.UpdateExitBtn);
    public static readonly GameEvent<TaskItem> LevelMsg_NPCGracesTask = new(GameMessage.LevelMsg_NPCGracesTask);
    public static readonly GameEvent<TaskReward> TaskEvent_TaskAccept_Tips = new(GameMessage.TaskEvent_TaskAccept_Tips);
    public static readonly GameEvent<TaskReward> TaskEvent_TaskComplete_Tips = new(GameMessage.TaskEvent_TaskComplete_Tips);
    public static readonly GameEvent TaskEvent_QuitWorldByTaskEvent = new(GameMessage.TaskEvent_QuitWorldByTaskEvent);
}
