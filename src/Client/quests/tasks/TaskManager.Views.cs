using Tovrin;

namespace Game;

/// <summary>The tasks as windows list them, and the one that the player follows.</summary>
public partial class TaskManager
{
    const int DungeonTask = 6;
    const int FromOffers = 0;
    const int HereFirst = 50;

    /// <summary>By type: the family of its signs, its place among others, and whether its offers are listed too.</summary>
    static readonly (string Icon, int Priority, bool Offered)[] types =
    [
        ("sub_line", 0, false), ("main_line", 10, false), ("sub_line", 8, true), ("daily_line", 7, false), ("main_line", 5, false),
        ("main_line", 4, false), ("daily_line", 6, false), ("main_line", 9, false), ("sub_line", 1, false), ("story_line", 3, true),
        ("main_line", 2, false), ("dungeon_line", 99, true),
    ];

    TaskItem? currentTaskItem;
    TaskItem? lastTaskItem;
    TaskItem? preTaskItem;

    /// <summary>Which task the player follows is to be chosen anew.</summary>
    bool isFirst;

    int lastTaskId = -1;

    /// <summary>What the player has, by type; the most important first. 0 has what is offered.</summary>
    public Dictionary<int, List<TaskItem>> TaskTypeDict { get; private set; } = [];

    /// <summary>What is still to be done, as it is listed.</summary>
    public Dictionary<int, TaskItem> ProgressDict { get; } = [];

    public List<TaskItem> SubTaskItemList { get; private set; } = [];

    /// <summary>By the world to which they belong.</summary>
    Dictionary<int, List<TaskItem>> taskWorldTypeDict = [];

    public int TaskCount => TaskTypeDict.Count;

    /// <summary>The one that the player follows. Scripts let him choose.</summary>
    public TaskItem? CurrentTaskItem
    {
        get => currentTaskItem ??= SetCurrentTaskItem();
        set => (IsChange, IsChangeTask, lastTaskItem, currentTaskItem) = (false, true, currentTaskItem, value);
    }

    static WorldType World => Game.GameData.CurLevelData.CurPlayModel;

    /// <summary>In some dungeons the tasks within them are only listed.</summary>
    static bool FollowsDungeonItself
    {
        get
        {
            const int withOwnTasks = 2;
            return World == WorldType.WorldDungeon
                && Game.GameData.DugeonInfo.GetDugeonInfoByID(Game.GameData.CurLevelData.CurDungeonID)?.StaticData.DugeonType == withOwnTasks;
        }
    }

    public List<int> GetTaskIdList() => [.. ProgressDict.Keys];

    /// <summary>Those that must be done in time.</summary>
    public List<int> GetTaskIdList2Time() => [.. ProgressDict.Values.Where(GetTaskTimeToType).Select(static task => task.id)];

    public List<TaskItem>? GetTaskListToWorldType(WorldType world) => taskWorldTypeDict.GetValueOrDefault((int)world);

    /// <summary>The latest one of that world.</summary>
    public TaskItem? FindTask(WorldType world) =>
        TaskTypeDict.Values.SelectMany(static list => list).Where(task => task.worldType == (int)world).MaxBy(static task => task.id);

    /// <summary>The type of task that each world is about.</summary>
    public int GetTaskType(WorldType world) => world switch
    {
        WorldType.WorldPersonal => 5,
        WorldType.WorldHome => 1,
        WorldType.WorldTest => 7,
        _ => 4,
    };

    /// <param name="isNew">The player doesn't have it yet.</param>
    /// <param name="size">1 is the largest.</param>
    public string GetTaskIcon(int type, bool isNew, int size)
    {
        string family = type >= 0 && type < types.Length ? types[type].Icon : "main_line";
        return family + (size, isNew) switch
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

    public string GetTaskIcon(int type) => GetTaskIcon(type, isNew: true, 2);

    /// <summary>Sorts anew what the player has.</summary>
    public void TaskClassification()
    {
        var level = Game.GameData.CurLevelData;
        int map = World switch
        {
            WorldType.WorldHome or WorldType.WorldCommon => 0,
            WorldType.WorldPersonal => level.ChapterID,
            _ => level.MapID,
        };
        var here = ActiveDict.Values.Where(task => task.worldType == AnyWorld || task.taskMap == 0 || task.taskMap == map).ToList();
        taskWorldTypeDict = here.GroupBy(static task => task.worldType).ToDictionary(
            static group => group.Key, static group => group.OrderByDescending(static task => task.taskTime).ThenBy(static task => task.id).ToList());
        TaskTypeDict = here.GroupBy(static task => task.type).OrderByDescending(group => PriorityOf(group.Key)).ToDictionary(
            static group => group.Key,
            static group => group.OrderByDescending(MayFailByTime).ThenBy(WeightOf).ThenBy(static task => task.id).ToList());
        RefreshTaskTypeDict();
        SubTaskItemList = GetTaskListToWorldType(WorldType.WorldDungeon)?.FindAll(static task => task.subType == DungeonTask) ?? [];
    }

    /// <summary>Lists what the people around offer.</summary>
    public void RefreshTaskTypeDict()
    {
        TaskTypeDict.Remove(FromOffers);
        var offers = PublishDict.Values.SelectMany(static types => types)
            .Where(static type => type.Key >= 0 && type.Key < types.Length && types[type.Key].Offered)
            .SelectMany(static type => type.Value).ToList();
        if (offers.Count > 0)
            TaskTypeDict[FromOffers] = offers;
    }

    /// <summary>Lists anew what is still to be done, and chooses what the player follows.</summary>
    public void RefreshProgressDict()
    {
        ProgressDict.Clear();
        if (currentTaskItem != null && currentTaskItem.id != lastTaskId)
            (lastTaskId, IsChange) = (currentTaskItem.id, false);
        IsChange &= !isFirst;
        foreach (var task in TaskTypeDict.Values.SelectMany(static list => list))
        {
            if (task.state is TaskState.Complete or TaskState.InProgress)
                ProgressDict[task.id] = task;
        }
        if ((currentTaskItem == null || isFirst) && SetCurrentTaskItem() is var next && !(next?.subType == DungeonTask && FollowsDungeonItself))
            currentTaskItem = next;
        if (currentTaskItem == null)
        {
            TellLater(-1);
            return;
        }
        int current = currentTaskItem.id;
        if (lastTaskItem?.id == current || currentTaskItem.taskTargetList.Exists(static target => target.progress > 0) || preTaskItem == null)
            GameEvents.TaskWnd_OnTaskRefreshed.Raise(current);
        else
            TellLater(current);
    }

    /// <summary>What was finished is looked at for a moment first.</summary>
    static void TellLater(int current) => GCore.Instance!.Timer.CallLater(
        () =>
        {
            GameEvents.TaskWnd_OnTaskRefreshed.Raise(current);
            if (current == -1)
                GameEvents.TaskTrack.Raise();
        }, 1);

    /// <summary>The latest of this world and of those that belong to none.</summary>
    TaskItem? SetCurrentTaskItem()
    {
        if (currentTaskItem is { state: TaskState.Complete or TaskState.InProgress } && !isFirst)
            return currentTaskItem;
        isFirst = false;
        var here = GetTaskListToWorldType(World)?.FirstOrDefault();
        var anywhere = taskWorldTypeDict.GetValueOrDefault(AnyWorld)?.FirstOrDefault();
        return here == null || anywhere?.taskTime > here.taskTime ? anywhere : here;
    }

    int PriorityOf(int type) =>
        type == GetTaskType(World) ? HereFirst : type >= 0 && type < types.Length ? types[type].Priority : int.MinValue;

    static int WeightOf(TaskItem task) => task.state switch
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
