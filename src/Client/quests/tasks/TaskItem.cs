namespace Game;

/// <summary>A quest, and the player's progress.</summary>
[ForScripts]
public sealed class TaskItem
{
    public int id { get; init; }

    /// <summary>The category: see <see cref="TaskManager.GetTaskIcon(int, bool, int)"/>.</summary>
    public int type { get; init; }

    /// <summary>A <see cref="Tovrin.WorldType"/>, or <see cref="TaskManager.AnyWorld"/>.</summary>
    public int worldType { get; init; }

    public int subType { get; init; }

    /// <summary>2 if the player must confirm handing in the quest.</summary>
    public int autosubmit { get; init; }

    public int title { get; init; }

    /// <summary>The NPC to whom the player hands in the quest.</summary>
    public string taskNpc { get; init; } = "";

    /// <summary>-3 if the player can repeat the quest.</summary>
    public int repeated { get; init; }

    /// <summary>The NPC who offers the quest; empty if nobody does.</summary>
    public string publishNpc { get; init; } = "";

    public string taskNpcIcon { get; init; } = "";

    public int description { get; init; }

    public int finishDesc { get; init; }

    public int finishTrackDesc { get; init; }

    /// <summary>0 for all maps.</summary>
    public int taskMap { get; init; }

    /// <summary>The reasons for failing, by their positions in the table.</summary>
    public Dictionary<int, TaskFailure> taskFailureDic { get; init; } = [];

    /// <summary>The conditions for offering the quest, by their positions in the table.</summary>
    public SortedDictionary<int, TaskLimit> taskLimitDic { get; init; } = [];

    public List<TaskReward> taskPreRewardList { get; init; } = [];

    public List<TaskReward> taskRewardList { get; init; } = [];

    public List<TaskTarget> taskTargetList { get; private set; } = [];

    public TaskToast toast { get; set; } = new(0, 0, 0, 0, 0);

    public TaskState state { get; set; } = TaskState.InProgress;

    /// <summary>The start time from the server.</summary>
    public int taskTime { get; set; }

    public List<int>? nextTaskIdList { get; set; }

    /// <summary>Creates the record of a player who has accepted the quest.</summary>
    public TaskItem Accepted()
    {
        var copy = (TaskItem)MemberwiseClone();
        copy.taskTargetList = [.. taskTargetList.Select(static target => target with { })];
        return copy;
    }

    /// <summary>Creates the record of a player who has finished the quest.</summary>
    public TaskItem Finished()
    {
        var copy = (TaskItem)MemberwiseClone();
        (copy.state, copy.taskTime) = (TaskState.Finished, 0);
        return copy;
    }
}

/// <summary>The values are the server's.</summary>
[ForScripts]
public enum TaskState
{
    /// <summary>The quest can be handed in.</summary>
    Complete,
    InProgress,
    Failed = 3,

    /// <summary>The quest has been handed in.</summary>
    Finished,
}

/// <summary>An objective of a quest.</summary>
/// <param name="para">The required number.</param>
/// <param name="prefabTrack">The unit to point at; empty if there is none.</param>
/// <param name="trackDec">A text id, as is <paramref name="description"/>.</param>
[ForScripts]
public sealed record TaskTarget(
    int type, string? id, int para, string? extraPara, string? extraPara2, string prefabTrack, string icon, int description,
    int trackDec, string status)
{
    public int progress { get; set; }
}

/// <summary>A reward: an item, or an event (see <see cref="TaskEvent"/>).</summary>
/// <param name="para">The number of items. For most events, the delay in seconds.</param>
/// <param name="showName">Only set for rewards from the server.</param>
[ForScripts]
public sealed record TaskReward(int type, string? id, int para, int extra, string showName = "");

/// <summary>A condition for offering a quest.</summary>
[ForScripts]
public sealed record TaskLimit(int type, string? id, List<string> paraList);

/// <summary>A reason for failing. The server checks it.</summary>
[ForScripts]
public sealed record TaskFailure(int id, List<string?> paraList);

/// <summary>Which toasts are shown: 0 shows a toast, all other values suppress it.</summary>
[ForScripts]
public sealed record TaskToast(int access, int finish, int reward, int failed, int progress);

/// <summary>A quest with a time limit.</summary>
[ForScripts]
public readonly record struct TaskTimer(int taskId, int leftTime);
