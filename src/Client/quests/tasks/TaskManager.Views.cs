using Tovrin;

namespace Game;

// The quests as windows list them, and the tracked one.
public partial class TaskManager
{
    const int DungeonQuest = 6;
    const int OfferedQuests = 0;
    const int CurrentWorldPriority = 50;
    const int NoQuest = -1;

    /// <summary>By type: the prefix of the icons, the priority, and whether offered quests are listed, too.</summary>
    static readonly (string Icon, int Priority, bool Offered)[] types =
    [
        ("sub_line", 0, false), ("main_line", 10, false), ("sub_line", 8, true), ("daily_line", 7, false), ("main_line", 5, false),
        ("main_line", 4, false), ("daily_line", 6, false), ("main_line", 9, false), ("sub_line", 1, false), ("story_line", 3, true),
        ("main_line", 2, false), ("dungeon_line", 99, true),
    ];

    TaskItem? currentTaskItem;

    /// <summary>The previously tracked quest. It has ended, or the player has chosen another one.</summary>
    TaskItem? lastTaskItem;

    /// <summary>The tracked quest that ended last.</summary>
    TaskItem? preTaskItem;

    /// <summary>Whether the tracked quest must be chosen again, because the player has a new one.</summary>
    bool isFirst;

    /// <summary>The id of the quest that was tracked at the last update.</summary>
    int idAtLastUpdate = NoQuest;

    /// <summary>The player's quests by type, the most important type first. Type 0 has the offered quests.</summary>
    public Dictionary<int, List<TaskItem>> TaskTypeDict { get; private set; } = [];

    /// <summary>The quests that are in progress or can be handed in, in the order of the list.</summary>
    public Dictionary<int, TaskItem> ProgressDict { get; } = [];

    public List<TaskItem> SubTaskItemList { get; private set; } = [];

    /// <summary>The player's quests by world type.</summary>
    Dictionary<int, List<TaskItem>> taskWorldTypeDict = [];

    public int TaskCount => TaskTypeDict.Count;

    /// <summary>The tracked quest. Scripts let the player choose it.</summary>
    public TaskItem? CurrentTaskItem
    {
        get => currentTaskItem ??= SetCurrentTaskItem();
        set => (IsChange, IsChangeTask, lastTaskItem, currentTaskItem) = (false, true, currentTaskItem, value);
    }

    static WorldType World => Game.GameData.CurLevelData.CurPlayModel;

    /// <summary>Whether this dungeon's own quests are only listed, and never tracked automatically.</summary>
    static bool IgnoresDungeonQuests
    {
        get
        {
            const int withOwnQuests = 2;
            return World == WorldType.WorldDungeon
                && Game.GameData.DugeonInfo.GetDugeonInfoByID(Game.GameData.CurLevelData.CurDungeonID)?.StaticData.DugeonType == withOwnQuests;
        }
    }

    public List<int> GetTaskIdList() => [.. ProgressDict.Keys];

    /// <summary>The quests with a time limit.</summary>
    public List<int> GetTaskIdList2Time() => [.. ProgressDict.Values.Where(GetTaskTimeToType).Select(static task => task.id)];

    public List<TaskItem>? GetTaskListToWorldType(WorldType world) => taskWorldTypeDict.GetValueOrDefault((int)world);

    /// <summary>The quest of that world type with the highest id.</summary>
    public TaskItem? FindTask(WorldType world) =>
        TaskTypeDict.Values.SelectMany(static list => list).Where(task => task.worldType == (int)world).MaxBy(static task => task.id);

    /// <summary>The main quest type of a world.</summary>
    public int GetTaskType(WorldType world) => world switch
    {
        WorldType.WorldPersonal => 5,
        WorldType.WorldHome => 1,
        WorldType.WorldTest => 7,
        _ => 4,
    };

    /// <param name="isNew">Whether the player hasn't accepted the quest yet.</param>
    /// <param name="size">1 is the largest.</param>
    public string GetTaskIcon(int type, bool isNew, int size)
    {
        string prefix = type >= 0 && type < types.Length ? types[type].Icon : "main_line";
        return prefix + (size, isNew) switch
        {
            (1, true) => "3",
            (1, false) => "4",
            (2, true) => "1",
            (2, false) => "2",
            (_, true) => "5",
            (_, false) => "6",
        };
    }

    public string GetTaskIcon(TaskItem task, int size) => GetTaskIcon(task.type, !ActiveDict.ContainsKey(task.id), size);

    public string GetTaskIcon(int type) => GetTaskIcon(type, isNew: true, size: 2);

    /// <summary>Groups the player's quests again.</summary>
    public void TaskClassification()
    {
        var level = Game.GameData.CurLevelData;
        int map = World switch
        {
            WorldType.WorldHome or WorldType.WorldCommon => 0,
            WorldType.WorldPersonal => level.ChapterID,
            _ => level.MapID,
        };
        var forThisWorld = ActiveDict.Values.Where(task => task.worldType == AnyWorld || task.taskMap == 0 || task.taskMap == map).ToList();
        taskWorldTypeDict = forThisWorld.GroupBy(static task => task.worldType).ToDictionary(
            static group => group.Key, static group => group.OrderByDescending(static task => task.taskTime).ThenBy(static task => task.id).ToList());
        TaskTypeDict = forThisWorld.GroupBy(static task => task.type).OrderByDescending(group => PriorityOf(group.Key)).ToDictionary(
            static group => group.Key,
            static group => group.OrderByDescending(HasTimeLimit).ThenBy(OrderOf).ThenBy(static task => task.id).ToList());
        RefreshTaskTypeDict();
        SubTaskItemList = GetTaskListToWorldType(WorldType.WorldDungeon)?.FindAll(static task => task.subType == DungeonQuest) ?? [];
    }

    /// <summary>Lists the quests that nearby NPCs offer.</summary>
    public void RefreshTaskTypeDict()
    {
        TaskTypeDict.Remove(OfferedQuests);
        var offers = PublishDict.Values.SelectMany(static byType => byType)
            .Where(static type => type.Key >= 0 && type.Key < types.Length && types[type.Key].Offered)
            .SelectMany(static type => type.Value).ToList();
        if (offers.Count > 0)
            TaskTypeDict[OfferedQuests] = offers;
    }

    /// <summary>Updates the unfinished quests, and chooses the tracked one if necessary.</summary>
    public void RefreshProgressDict()
    {
        ProgressDict.Clear();
        if (currentTaskItem != null && currentTaskItem.id != idAtLastUpdate)
            (idAtLastUpdate, IsChange) = (currentTaskItem.id, false);
        IsChange &= !isFirst;
        foreach (var task in TaskTypeDict.Values.SelectMany(static list => list))
        {
            if (task.state is TaskState.Complete or TaskState.InProgress)
                ProgressDict[task.id] = task;
        }
        if (currentTaskItem == null || isFirst)
        {
            var next = SetCurrentTaskItem();
            if (next?.subType != DungeonQuest || !IgnoresDungeonQuests)
                currentTaskItem = next;
        }
        if (currentTaskItem == null)
        {
            NotifyLater(NoQuest);
            return;
        }
        int current = currentTaskItem.id;
        if (lastTaskItem?.id == current || currentTaskItem.taskTargetList.Exists(static target => target.progress > 0) || preTaskItem == null)
            GameEvents.TaskWnd_OnTaskRefreshed.Raise(current);
        else
            NotifyLater(current);
    }

    /// <summary>Waits for a moment, so that the player can see the finished quest.</summary>
    static void NotifyLater(int current) => GCore.Instance!.Timer.CallLater(
        () =>
        {
            GameEvents.TaskWnd_OnTaskRefreshed.Raise(current);
            if (current == NoQuest)
                GameEvents.TaskTrack.Raise();
        }, delay: 1);

    /// <summary>The tracked quest while it is unfinished, then the latest one for this world or for all worlds.</summary>
    TaskItem? SetCurrentTaskItem()
    {
        if (currentTaskItem is { state: TaskState.Complete or TaskState.InProgress } && !isFirst)
            return currentTaskItem;
        isFirst = false;
        var forThisWorld = GetTaskListToWorldType(World)?.FirstOrDefault();
        var forAllWorlds = taskWorldTypeDict.GetValueOrDefault(AnyWorld)?.FirstOrDefault();
        return forThisWorld == null || forAllWorlds?.taskTime > forThisWorld.taskTime ? forAllWorlds : forThisWorld;
    }

    int PriorityOf(int type) =>
        type == GetTaskType(World) ? CurrentWorldPriority : type >= 0 && type < types.Length ? types[type].Priority : int.MinValue;

    static int OrderOf(TaskItem task) => task.state switch
    {
        TaskState.Complete => 4,
        TaskState.InProgress => 3,
        TaskState.Failed => 2,
        _ => 0,
    };

    void ClearViews()
    {
        TaskTypeDict.Clear();
        taskWorldTypeDict.Clear();
        ProgressDict.Clear();
        PublishDict.Clear();
        (currentTaskItem, preTaskItem, currentTargetID, IsTrack) = (null, null, "", true);
    }
}
