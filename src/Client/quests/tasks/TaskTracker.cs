using Tovrin;

namespace Game;

/// <summary>
/// The quest that the main window shows, and the target that the arrow on the screen points to. Scripts reach this class through
/// <see cref="TaskManager"/>.
/// </summary>
sealed class TaskTracker(TaskManager tasks)
{
    const int NoQuest = -1;

    /// <summary>The types of quests that can require crafting.</summary>
    static readonly int[] typesWithCrafting = [3, 5, 9, 17];

    int questId = NoQuest;

    /// <summary>The player's choice. A new quest replaces it only until that one ends.</summary>
    int chosenId = NoQuest;

    /// <summary>The tracked quest that ended last in this room.</summary>
    TaskItem? endedQuest;

    string target = "";

    /// <summary>The quest that the player has chosen, or the latest one.</summary>
    public TaskItem? Quest
    {
        get => questId == NoQuest ? FindLatest() : tasks.GetTaskItemData(questId);
        set
        {
            (questId, IsChangeTask, IsChange) = (value?.id ?? NoQuest, value != null, false);
            chosenId = value?.id ?? chosenId;
        }
    }

    /// <summary>Whether the player has chosen the quest. They then follow it in other rooms, too.</summary>
    public bool IsChangeTask { get; set; }

    /// <summary>Whether a script has chosen the target. It then stays until it is reached.</summary>
    public bool IsChange { get; set; }

    public bool IsTrack { get; set; } = true;

    public int TargetIndex { get; set; } = -1;

    public string ItemToCraft { get; set; } = "";

    public string Target
    {
        get => World == WorldType.WorldShadowBook ? target : target = FindTarget();
        set
        {
            if (value == target)
                return;
            (target, IsChange) = (value, true);
            GameEvents.TaskTrack.Raise();
        }
    }

    /// <summary>The first objective with the current target.</summary>
    public TaskTarget? Objective => Quest?.taskTargetList.Find(objective => objective.prefabTrack == target);

    public bool IsTargetReached => Quest?.taskTargetList.Exists(
        objective => objective.prefabTrack == target && objective.progress >= objective.para) == true;

    static WorldType World => GameApp.Instance.GameData.CurLevelData.CurPlayModel;

    /// <summary>Whether this dungeon's own quests are only listed, and never tracked automatically.</summary>
    static bool IgnoresDungeonQuests
    {
        get
        {
            const int withOwnQuests = 2;
            var data = GameApp.Instance.GameData;
            return World == WorldType.WorldDungeon
                && data.DugeonInfo.GetDugeonInfoByID(data.CurLevelData.CurDungeonID)?.StaticData.DugeonType == withOwnQuests;
        }
    }

    /// <summary>Tracks the latest quest after the next <see cref="Update"/>.</summary>
    public void ChooseAgain() => Quest = null;

    /// <summary>Tracks a new quest, unless it is older than the current one: then it has started without the player.</summary>
    public void OnNewQuest(TaskItem quest)
    {
        // The next part of the story that the player has followed has the same time.
        if (endedQuest != null && endedQuest.id == chosenId && endedQuest.taskTime == quest.taskTime)
            Quest = quest;
        else if (MayTrack(quest) && !(Quest?.taskTime > quest.taskTime))
            ChooseAgain();
    }

    public void OnEnded(TaskItem quest)
    {
        if (quest.id != questId)
            return;
        (endedQuest, target) = (quest, "");
        Quest = tasks.ActiveDict.GetValueOrDefault(chosenId);
    }

    /// <summary>The player changes rooms. The quests for the next room follow.</summary>
    public void OnQuestsCleared()
    {
        if (!IsChangeTask || !tasks.HadQuest(questId))
            questId = NoQuest;
        (endedQuest, target, IsChange, IsTrack) = (null, "", false, true);
    }

    /// <summary>Called after all changes of the player's quests.</summary>
    public void Update()
    {
        // The quest may have ended during a lost connection. But scripts can also track one that the player hasn't accepted yet.
        if (tasks.HadQuest(questId) && !tasks.ActiveDict.ContainsKey(questId))
            Quest = tasks.ActiveDict.GetValueOrDefault(chosenId);
        if (questId == NoQuest)
        {
            ChooseAgain();
            questId = FindLatest()?.id ?? NoQuest;
        }

        // After the end of a quest, the player can see it for a moment.
        bool isNext = endedQuest != null && endedQuest.id != questId
            && Quest?.taskTargetList.Exists(static objective => objective.progress > 0) != true;
        if (questId == NoQuest || isNext)
            NotifyLater(questId);
        else
            GameEvents.TaskWnd_OnTaskRefreshed.Raise(questId);
    }

    static void NotifyLater(int quest) => GCore.Instance!.Timer.CallLater(
        () =>
        {
            GameEvents.TaskWnd_OnTaskRefreshed.Raise(quest);
            if (quest == NoQuest)
                GameEvents.TaskTrack.Raise();
        }, delay: 1);

    static bool MayTrack(TaskItem quest) => quest.subType != TaskManager.DungeonQuest || !IgnoresDungeonQuests;

    /// <summary>The latest quest for this world or for all worlds.</summary>
    TaskItem? FindLatest()
    {
        var forThisWorld = tasks.GetTaskListToWorldType(World)?.Find(MayTrack);
        var forAllWorlds = tasks.GetTaskListToWorldType((WorldType)TaskManager.AnyWorld)?.Find(MayTrack);
        return forThisWorld == null || forAllWorlds?.taskTime > forThisWorld.taskTime ? forAllWorlds : forThisWorld;
    }

    /// <summary>The chosen target until it is reached, then that of the first unfinished objective.</summary>
    string FindTarget()
    {
        if (Quest is not { } quest || !IsTrack)
            return "";
        if (quest.state == TaskState.Complete)
        {
            TargetIndex = -1;
            return quest.taskNpc;
        }
        if (IsChange && !IsTargetReached)
            return target;
        TargetIndex = -1;
        for (int i = 0; i < quest.taskTargetList.Count; i++)
        {
            var objective = quest.taskTargetList[i];
            bool isUnfinished = objective.progress < objective.para;
            if (isUnfinished || objective.prefabTrack.Length == 0)
                TargetIndex = i;
            if (isUnfinished)
                ItemToCraft = typesWithCrafting.Contains(quest.type) ? objective.id ?? "" : "";
            if (isUnfinished && objective.prefabTrack.Length > 0)
                return objective.prefabTrack;
        }
        return "";
    }
}
