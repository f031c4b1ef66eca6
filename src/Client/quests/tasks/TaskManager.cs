using Engine;
using Tovrin;

namespace Game;

/// <summary>The player's quests. The server decides about accepting, progress and completion.</summary>
[ForScripts]
public partial class TaskManager : ILogout
{
    /// <summary>The world type of quests for all worlds.</summary>
    public const int AnyWorld = -1;

    /// <summary>The <see cref="TaskItem.subType"/> of a dungeon's own quests.</summary>
    public const int DungeonQuest = 6;

    const string CompleteSound = "/new_QZ/UI/ui_task_submit";
    const string FinishedSound = "/new_QZ/UI/ui_task_complete";

    // Types in the quest table: of quests, objectives, and reasons for failing.
    const int FavourTask = 2;
    const int TimeTarget = 15;
    const int TimeFailure = 1;

    /// <summary>The last quest of the first world. The player can leave after it.</summary>
    const int LastQuestOfFirstWorld = 8049;

    readonly TaskBGM taskBGM = new();
    TaskTracker tracker;

    TaskEvent taskEvent = null!;

    /// <summary>
    /// The progress of all quests since the login. They stay here while the player changes rooms, so that the server's list doesn't look
    /// like news.
    /// </summary>
    readonly Dictionary<int, TaskItem> records = [];

    readonly Dictionary<int, List<TaskReward>> rewardDic = [];

    public TaskManager() => tracker = new TaskTracker(this);

    public static TaskManager Instance => Game.TaskManager;

    /// <summary>All quests, without the player's progress. They are only loaded when needed, to save time at the start.</summary>
    public Dictionary<int, TaskItem> TotalDict { get => field ??= TaskData.LoadTaskDataFromExcel(); private set; }

    /// <summary>The quests that each NPC can offer, by type.</summary>
    public Dictionary<string, Dictionary<int, List<TaskItem>>> totalClassDict { get => field ??= ByNpc(TotalDict.Values); private set; }

    /// <summary>The player's current quests.</summary>
    public Dictionary<int, TaskItem> ActiveDict { get; } = [];

    /// <summary>The player's finished quests.</summary>
    public Dictionary<int, TaskItem> CompleteDict { get; } = [];

    static GameApp Game => GameApp.Instance;

    public void Init()
    {
        var net = GNetManager.Instance;
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerTaskScheduleNtf, e => Refresh((Server_TaskSchedule_Ntf)e.Data!));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerAllFinishTaskNtf, e => AddFinished(((Server_All_FinishTask_Ntf)e.Data!).List));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerTaskRewadNtf, e => UpdateReward((Server_TaskRewad_Ntf)e.Data!));
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerChangeWorld, e =>
        {
            // If the change has failed, the player stays and keeps the quests.
            if (((Server_Change_World)e.Data!).ErrCode == 0)
                ClearTaskData();
        });
        net.AddNetMsgReceiver((uint)ServerMessageID.ServerLeaveGame, _ => ClearTaskData());
        foreach (var change in new[] { ServerMessageID.ServerEnterRoomRsp, ServerMessageID.ServerDayChangeNtf, ServerMessageID.ServerPrestigeChangeNtf })
            net.AddNetMsgReceiver((uint)change, _ => RefreshPublishDictEvent());
        GameEvents.GameReconnectOnReturnLoginWnd.Add(ClearTaskData);
        GameEvents.GameServerReconnectSuccessMsg.Add(() =>
        {
            // The server sends the list again, without the quests that have ended in the meantime.
            ActiveDict.Clear();
            GameEvents.TaskModel_OnTaskRemoveTimer.Raise();
        });
        GameEvents.GameDataConfigRefreshed.Add(() => (TotalDict, totalClassDict) = (null!, null!));
        GameEvents.NPC_On_NPC_Created.Add(RefreshPublishDictEvent);
        GameEvents.Trigger_Event_Enter.Add(TaskReqTrigger);
        GameEvents.Create_PlayerSelf_Unit.Add(taskBGM.Reset);
        taskEvent = new TaskEvent();
    }

    public virtual bool IsTaskCompleted(int taskId) => CompleteDict.ContainsKey(taskId);

    public List<int> GetCompleteTaskIDList() => [.. CompleteDict.Keys];

    /// <summary>A quest with the player's progress, if there is any.</summary>
    public TaskItem? GetTaskItemData(int taskId) => records.GetValueOrDefault(taskId) ?? TotalDict.GetValueOrDefault(taskId);

    public TaskItem? GetTaskItemInTotalDict(int taskId) => GetTaskItemData(taskId);

    /// <summary>The rewards from the server. If it has sent none, those in the tables.</summary>
    public List<TaskReward> GetTaskReward(int taskId) =>
        rewardDic.GetValueOrDefault(taskId) ?? GetTaskItemData(taskId)?.taskRewardList ?? [];

    /// <summary>Whether a quest has a time limit.</summary>
    public bool GetTaskTimeToType(TaskItem? task) => task != null
        && (HasTimeLimit(task) || task.taskTargetList.Exists(static target => target.type == TimeTarget));

    /// <summary>The timer for a quest with a time limit. For other quests, the timer has no id.</summary>
    /// <param name="countdown">The remaining seconds from the server.</param>
    public TaskTimer GetTaskTimeToType(TaskItem? task, int countdown)
    {
        if (task?.taskTargetList.Find(static target => target.type == TimeTarget) is { } target)
        {
            if (int.TryParse(target.id, out int left))
                return new TaskTimer(task.id, left);
            Log.Error($"The time limit \"{target.id}\" of the quest {task.id} isn't a number");
        }
        return task != null ? GetTimeLimit(task, countdown) : default;
    }

    /// <summary>Whether the player had the quest according to the server's last message about it.</summary>
    internal bool HadQuest(int taskId) => records.GetValueOrDefault(taskId) is { state: not TaskState.Failed };

    static TaskTimer GetTimeLimit(TaskItem task, int countdown) => HasTimeLimit(task) ? new TaskTimer(task.id, countdown) : default;

    static bool HasTimeLimit(TaskItem task) => task.taskFailureDic.Values.Any(static failure => failure.id == TimeFailure);

    void Refresh(Server_TaskSchedule_Ntf notice)
    {
        // Other messages repeat earlier changes, for example after the login.
        const int happensNow = 1;
        bool live = notice.IsAccept == happensNow;
        foreach (var entry in notice.Tasks)
        {
            switch ((TaskState)entry.Status)
            {
                case TaskState.InProgress:
                    Progress(entry, live);
                    break;
                case TaskState.Complete:
                    Complete(entry, live);
                    break;
                case TaskState.Failed:
                    Fail(entry.TaskId);
                    break;
                case TaskState.Finished:
                    Finish(entry.TaskId, live);
                    break;
            }
        }
        RefreshPublishDict();
        TaskClassification();
        RefreshProgressDict();
        taskBGM.PlayTaskBGM(this);
    }

    /// <summary>The player is in an area where quests are accepted or handed in.</summary>
    public void TaskReqTrigger(List<TriggerEvent> events)
    {
        foreach (var triggerEvent in events.Where(static triggerEvent => Enum.IsDefined(triggerEvent.type)))
        {
            if (triggerEvent.Task != 0)
                GNetUtil.SendNetMessage(
                    new Client_TaskArea_Req { Number = triggerEvent.triggerID, Ret = (int)triggerEvent.type, Taskid = triggerEvent.Task }, GGameTcpConnect.Name);
            else
                Log.Error($"Trigger {triggerEvent.triggerID} has the quest \"{triggerEvent.value}\", which isn't a number");
        }
    }

    void Progress(Task_Entry entry, bool live)
    {
        if (Accept(entry, live) is { } accepted && live)
            NotifyChange(accepted, TaskState.InProgress, accepted.taskPreRewardList);
        if (!ActiveDict.TryGetValue(entry.TaskId, out var task))
            return;
        if (GetTaskTarget(task, entry.ObjectiveId, entry.Para, entry.Para2) is { } target)
        {
            if (target.progress != entry.CurCount && entry.CurCount > 0)
                TaskToasts.ShowProgress(task, target, entry.CurCount);
            target.progress = entry.CurCount;
        }
        if (task.state == TaskState.Complete)
            tracker.ChooseAgain();
        task.state = TaskState.InProgress;
        if (live && task.subType == FavourTask)
            GameEvents.LevelMsg_NPCGracesTask.Raise(task);
    }

    void Complete(Task_Entry entry, bool live)
    {
        Accept(entry, live);
        if (!ActiveDict.TryGetValue(entry.TaskId, out var task))
            return;
        if (task.state == TaskState.InProgress)
            PlayOnPlayer(CompleteSound);
        task.state = TaskState.Complete;
        foreach (var target in task.taskTargetList)
        {
            // The player has already seen that the other objectives were reached.
            if (target.progress != target.para)
                TaskToasts.ShowProgress(task, target, target.para);
            target.progress = target.para;
        }
    }

    void Fail(int taskId)
    {
        if (!ActiveDict.Remove(taskId, out var task))
            return;
        task.state = TaskState.Failed;
        TaskToasts.ShowFailed(task);
        OnEnded(task);
    }

    void Finish(int taskId, bool live)
    {
        if (ActiveDict.Remove(taskId, out var task))
        {
            records.Remove(taskId);
            PlayOnPlayer(FinishedSound);
            if (live)
                TaskToasts.ShowFinished(task);
            TaskToasts.ShowRewards(task, rewardDic.GetValueOrDefault(taskId) ?? []);
            OnEnded(task);
            if (live)
                NotifyChange(task, TaskState.Finished, task.taskRewardList);
            if (task.subType == FavourTask)
                GameEvents.LevelMsg_NPCGracesTask.Raise(task.Finished());
        }
        AddFinished([taskId]);
        if (taskId == LastQuestOfFirstWorld)
            GameEvents.UpdateExitBtn.Raise();
    }

    /// <returns>The quest if it wasn't active yet; otherwise null.</returns>
    TaskItem? Accept(Task_Entry entry, bool live)
    {
        if (ActiveDict.ContainsKey(entry.TaskId) || GetTaskItemData(entry.TaskId) is not { } task)
            return null;
        bool isNew = !records.ContainsKey(task.id) || task.state == TaskState.Failed;
        if (isNew)
            records[task.id] = task = TotalDict[task.id].Accepted();
        task.nextTaskIdList = [.. entry.NextTaskid];
        task.taskTime = entry.Begintime;
        if (isNew)
            tracker.OnNewQuest(task);
        ActiveDict[task.id] = task;
        if (live)
            TaskToasts.ShowAccepted(task);

        // Once the objectives are reached, only a time limit still counts: the player must also hand in the quest in time.
        bool isInProgress = (TaskState)entry.Status == TaskState.InProgress;
        var timer = isInProgress ? GetTaskTimeToType(task, entry.Countdown) : GetTimeLimit(task, entry.Countdown);
        if (timer.leftTime > 0)
            GameEvents.TaskModel_OnTaskAddTimer.Raise(timer);
        RemoveItemFromPublicDict(task);
        return task;
    }

    void OnEnded(TaskItem task)
    {
        tracker.OnEnded(task);
        RemoveItemFromPublicDict(task);
        GameEvents.TaskModel_UpdateRedDotState.Raise(task.id);
    }

    void NotifyChange(TaskItem task, TaskState state, List<TaskReward> events)
    {
        GameEvents.GetTaskGuideIDStatus.Raise((int)state);
        GameEvents.GetTaskGuideID.Raise(task.id);
        taskEvent.PushTaskEvent(events);
    }

    void AddFinished(IEnumerable<int> taskIds)
    {
        foreach (int taskId in taskIds)
        {
            if (GetTaskItemData(taskId) is { } task)
                CompleteDict.TryAdd(taskId, task.Finished());
        }
    }

    void UpdateReward(Server_TaskRewad_Ntf message) => rewardDic[message.TaskId] =
        [.. message.Rewards.Select(static reward => new TaskReward(reward.Type, reward.Id, reward.Count, extra: 0, reward.Name))];

    public void OnLogoutClean()
    {
        rewardDic.Clear();
        records.Clear();
        taskEvent.OnLogoutClean();
        tracker = new TaskTracker(this);
        ClearTaskData();
    }

    void ClearTaskData()
    {
        ActiveDict.Clear();
        CompleteDict.Clear();
        TaskTypeDict.Clear();
        taskWorldTypeDict.Clear();
        ProgressDict.Clear();
        PublishDict.Clear();
        tracker.OnQuestsCleared();
        GameEvents.MainWnd_OnTaskRefreshed.Raise();
        GameEvents.TaskModel_OnTaskRemoveTimer.Raise();
    }

    /// <summary>The objective with exactly these parameters.</summary>
    public TaskTarget? GetTaskTarget(TaskItem task, string? id, string? para, string? para2) =>
        task.taskTargetList.Find(target => target.id == id && target.extraPara == para && target.extraPara2 == para2);

    static void PlayOnPlayer(string sound) => SoundManager.Instance.PlaySound(sound, Game.UnitManager.Self?.Skin?.PrefabRootObj, volume: 1);
}
