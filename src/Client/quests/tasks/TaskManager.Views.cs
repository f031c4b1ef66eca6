using Tovrin;

namespace Game;

// The quests as windows list them.
public partial class TaskManager
{
    const int OfferedQuests = 0;
    const int CurrentWorldPriority = 50;

    /// <summary>By type: the prefix of the icons, the priority, and whether offered quests are listed, too.</summary>
    static readonly (string Icon, int Priority, bool Offered)[] types =
    [
        ("sub_line", 0, false), ("main_line", 10, false), ("sub_line", 8, true), ("daily_line", 7, false), ("main_line", 5, false),
        ("main_line", 4, false), ("daily_line", 6, false), ("main_line", 9, false), ("sub_line", 1, false), ("story_line", 3, true),
        ("main_line", 2, false), ("dungeon_line", 99, true),
    ];

    /// <summary>The player's quests by type, the most important type first. Type 0 has the offered quests.</summary>
    public Dictionary<int, List<TaskItem>> TaskTypeDict { get; private set; } = [];

    /// <summary>The quests that are in progress or can be handed in, in the order of the list.</summary>
    public Dictionary<int, TaskItem> ProgressDict { get; } = [];

    public List<TaskItem> SubTaskItemList { get; private set; } = [];

    /// <summary>The player's quests by world type.</summary>
    Dictionary<int, List<TaskItem>> taskWorldTypeDict = [];

    public int TaskCount => TaskTypeDict.Count;

    static WorldType World => Game.GameData.CurLevelData.CurPlayModel;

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

    /// <summary>Updates the unfinished quests and the tracked one.</summary>
    public void RefreshProgressDict()
    {
        ProgressDict.Clear();
        foreach (var task in TaskTypeDict.Values.SelectMany(static list => list))
        {
            if (task.state is TaskState.Complete or TaskState.InProgress)
                ProgressDict[task.id] = task;
        }
        tracker.Update();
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
}
