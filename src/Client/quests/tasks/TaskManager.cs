using System.Text.RegularExpressions;
using Engine;
using Tovrin;

namespace Game;

/// <summary>The player's quests. The server decides about accepting, progress and completion.</summary>
[ForScripts]
public partial class TaskManager : ILogout
{
    /// <summary>The world type of quests for all worlds.</summary>
    public const int AnyWorld = -1;

    const string CompleteSound = "/new_QZ/UI/ui_task_submit";
    const string FinishedSound = "/new_QZ/UI/ui_task_complete";

    // Texts of toasts.
    const int RewardToast = 50264;
    const int FailedToast = 50270;
    const int AcceptedToast = 50280;
    const int FinishedToast = 50281;

    // Types in the quest table: of quests, objectives, reasons for failing, and rewards.
    const int FavourTask = 2;
    const int TimeTarget = 15;
    const int TimeFailure = 1;
    const int ItemByName = 1;
    const int ItemById = 6;

    /// <summary>The last quest of the first world. The player can leave after it.</summary>
    const int LastQuestOfFirstWorld = 8049;

    readonly TaskBGM taskBGM = new();

    TaskEvent taskEvent = null!;

    /// <summary>Objectives whose completion has been shown.</summary>
    readonly HashSet<(int Task, int Description)> toastList = [];

    readonly Dictionary<int, List<TaskReward>> rewardDic = [];

    public static TaskManager Instance => Game.TaskManager;

    /// <summary>All quests. They are only loaded when needed, to save time at the start.</summary>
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
        GameEvents.GameDataConfigRefreshed.Add(ClearTaskInitData);
        GameEvents.NPC_On_NPC_Created.Add(RefreshPublishDictEvent);
        GameEvents.Trigger_Event_Enter.Add(TaskReqTrigger);
        GameEvents.Create_PlayerSelf_Unit.Add(taskBGM.Reset);
        taskEvent = new TaskEvent();
    }

    public virtual bool IsTaskCompleted(int taskId) => CompleteDict.ContainsKey(taskId);

    public List<int> GetCompleteTaskIDList() => [.. CompleteDict.Keys];

    public TaskItem? GetTaskItemData(int taskId) => TotalDict.GetValueOrDefault(taskId);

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
        return task != null && HasTimeLimit(task) ? new TaskTimer(task.id, countdown) : default;
    }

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
        if (Accept(entry, live) is { } accepted)
        {
            var timer = GetTaskTimeToType(accepted, entry.Countdown);
            if (timer.leftTime > 0)
                GameEvents.TaskModel_OnTaskAddTimer.Raise(timer);
            if (live)
                NotifyChange(accepted, TaskState.InProgress, accepted.taskPreRewardList);
        }
        if (!ActiveDict.TryGetValue(entry.TaskId, out var task))
            return;
        if (GetTaskTarget(task, entry.ObjectiveId, entry.Para, entry.Para2) is { } target)
        {
            if (task.toast.progress == 0 && target.progress != entry.CurCount && entry.CurCount > 0)
                ToastProgress(target, entry.CurCount);
            target.progress = entry.CurCount;
        }
        isFirst |= task.state == TaskState.Complete;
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
            if (task.toast.progress == 0 && toastList.Add((task.id, target.description)))
                ToastProgress(target, target.para);
            target.progress = target.para;
        }
    }

    void Fail(int taskId)
    {
        if (!ActiveDict.Remove(taskId, out var task))
            return;
        task.state = TaskState.Failed;
        if (task.toast.failed == 0)
            Toast(FailedToast, TitleOf(task));
        OnEnded(task);
    }

    void Finish(int taskId, bool live)
    {
        if (ActiveDict.Remove(taskId, out var task))
        {
            toastList.RemoveWhere(shown => shown.Task == taskId);
            PlayOnPlayer(FinishedSound);
            task.state = TaskState.InProgress; // The record is used again when the quest is repeated.
            if (live && task.toast.finish == 0)
                Toast(FinishedToast, TitleOf(task));
            if (task.toast.reward == 0 && rewardDic.TryGetValue(taskId, out var rewards))
                rewards.ForEach(ToastReward);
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

    /// <returns>The quest if it is new; otherwise null.</returns>
    TaskItem? Accept(Task_Entry entry, bool live)
    {
        if (ActiveDict.ContainsKey(entry.TaskId) || GetTaskItemData(entry.TaskId) is not { } task)
            return null;
        task.nextTaskIdList = [.. entry.NextTaskid];
        task.taskTime = entry.Begintime;
        ActiveDict[task.id] = task;
        isFirst = true;
        if (live && task.toast.access == 0)
            Toast(AcceptedToast, TitleOf(task));
        RemoveItemFromPublicDict(task);
        return task;
    }

    void OnEnded(TaskItem task)
    {
        if (currentTaskItem == task)
        {
            lastTaskItem = preTaskItem = task;
            (IsChange, IsChangeTask, currentTaskItem, currentTargetID) = (false, false, null, "");
        }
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
        toastList.Clear();
        taskEvent.OnLogoutClean();
        ClearTaskData();
    }

    void ClearTaskData()
    {
        ActiveDict.Clear();
        CompleteDict.Clear();
        ClearViews();
        GameEvents.MainWnd_OnTaskRefreshed.Raise();
        GameEvents.TaskModel_OnTaskRemoveTimer.Raise();
    }

    /// <summary>Reloads the quests after new tables were downloaded. The player's progress stays.</summary>
    void ClearTaskInitData()
    {
        TotalDict = TaskData.LoadTaskDataFromExcel();
        totalClassDict = ByNpc(TotalDict.Values);
        foreach (var (taskId, old) in ActiveDict)
        {
            if (GetTaskItemData(taskId) is not { } task)
                continue;
            (task.state, task.taskTime, task.nextTaskIdList) = (old.state, old.taskTime, old.nextTaskIdList);
            foreach (var target in task.taskTargetList)
                target.progress = GetTaskTarget(old, target.id, target.extraPara, target.extraPara2)?.progress ?? 0;
            ActiveDict[taskId] = task;
        }
        if (ActiveDict.Count == 0)
            return;

        // The lists for windows and the tracked quest must use the new records.
        if (currentTaskItem != null)
            currentTaskItem = ActiveDict.GetValueOrDefault(currentTaskItem.id);
        RefreshPublishDict();
        TaskClassification();
        RefreshProgressDict();
    }

    /// <summary>The objective with exactly these parameters.</summary>
    public TaskTarget? GetTaskTarget(TaskItem task, string? id, string? para, string? para2) =>
        task.taskTargetList.Find(target => target.id == id && target.extraPara == para && target.extraPara2 == para2);

    /// <summary>Shows a received item. Its name is in one of two tables.</summary>
    static void ToastReward(TaskReward reward)
    {
        var (items, tips) = (DBManager.Getinstance().GetResitem_globalList(), DBManager.Getinstance().GetResitem_tipsList());
        string prefab = reward.id ?? "";
        if (!int.TryParse(prefab, out int id) && reward.type == ItemById)
            Log.Error($"A quest gives the item \"{prefab}\", which isn't a number");
        var (item, tip) = reward.type switch
        {
            ItemByName => (items.GetConfigByPrefab(prefab), tips.GetTipsByPrefab(prefab)),
            ItemById => (items.GetConfigById(id), tips.GetTipsById(id)),
            _ => default,
        };
        var texts = LanguageManager.Instance;
        if (item != null)
            Toast(RewardToast, texts.GetText(item.NameId), reward.para);
        else if (tip != null)
            Toast(RewardToast, texts.GetText(tip.SucculentPicked), reward.para);
    }

    static void ToastProgress(TaskTarget target, int count) => GameEvents.GameMsg_ShowToast.Raise(
        $"{GetTargetText(LanguageManager.Instance.GetText(target.description))}{LanguageManager.Instance.Space}({count}/{target.para})");

    static void Toast(int text, params object[] values) =>
        GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(text, values));

    static string TitleOf(TaskItem task) => LanguageManager.Instance.GetText(task.title);

    /// <summary>Removes the link from the text.</summary>
    static string GetTargetText(string text) => LinkedText().Match(text) is { Success: true } match
        ? match.Groups["first"].Value + match.Groups["inner"].Value
        : text;

    [GeneratedRegex(@"(?<first>.*?)<a\s*?href\s*?=\s*?'.*'>\s*?\[color=.*?\]\s*?(?<inner>.*?)\[/color\]\s*?</a>")]
    private static partial Regex LinkedText();

    static void PlayOnPlayer(string sound) => SoundManager.Instance.PlaySound(sound, Game.UnitManager.Self?.Skin?.PrefabRootObj, volume: 1);
}
