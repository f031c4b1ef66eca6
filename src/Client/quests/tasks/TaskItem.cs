namespace Game;

/// <summary>A task as its designers wrote it, and how far the player is with it.</summary>
[ForScripts]
public sealed class TaskItem
{
    public int id { get; init; }

    /// <summary>Which line it belongs to: see <see cref="TaskManager.GetTaskIcon(int, bool, int)"/>.</summary>
    public int type { get; init; }

    /// <summary>A <see cref="Tovrin.WorldType"/>, or <see cref="TaskManager.AnyWorld"/>.</summary>
    public int worldType { get; init; }

    public int subType { get; init; }

    public int autosubmit { get; init; }

    public int title { get; init; }

    /// <summary>To whom it is handed in.</summary>
    public string taskNpc { get; init; } = "";

    public int repeated { get; init; }

    /// <summary>Who offers it; nobody when it is empty.</summary>
    public string publishNpc { get; init; } = "";

    public string taskNpcIcon { get; init; } = "";

    public int description { get; init; }

    public int finishDesc { get; init; }

    public int finishTrackDesc { get; init; }

    /// <summary>0: on every map.</summary>
    public int taskMap { get; init; }

    /// <summary>By their places among the conditions.</summary>
    public Dictionary<int, TaskFailure> taskFailureDic { get; init; } = [];

    /// <summary>What must be before somebody offers it, by place.</summary>
    public SortedDictionary<int, TaskLimit> taskLimitDic { get; init; } = [];

    public List<TaskReward> taskPreRewardList { get; init; } = [];

    public List<TaskReward> taskRewardList { get; init; } = [];

    public List<TaskTarget> taskTargetList { get; init; } = [];

    public TaskToast toast { get; set; } = new(0, 0, 0, 0, 0);

    public TaskState state { get; set; } = TaskState.InProgress;

    /// <summary>When it was begun, as the server counts.</summary>
    public int taskTime { get; set; }

    public List<int>? nextTaskIdList { get; set; }

    /// <summary>A record of what was finished, while the task itself may be done again.</summary>
    public TaskItem Finished()
    {
        var copy = (TaskItem)MemberwiseClone();
        (copy.state, copy.taskTime) = (TaskState.Finished, 0);
        return copy;
    }
}

/// <summary>As servers number it.</summary>
[ForScripts]
public enum TaskState
{
    /// <summary>Only the handing in is left.</summary>
    Complete,
    InProgress,
    Failed = 3,
    Finished,
}

/// <summary>One thing that a task asks for.</summary>
/// <param name="para">How often.</param>
/// <param name="prefabTrack">What leads there; empty for nothing.</param>
/// <param name="trackDec">A text id, as is <paramref name="description"/>.</param>
[ForScripts]
public sealed record TaskTarget(
    int type, string? id, int para, string? extraPara, string? extraPara2, string prefabTrack, string icon, int description,
    int trackDec, string status)
{
    public int progress { get; set; }
}

/// <summary>What a task brings: an item, or something that happens (see <see cref="TaskEvent"/>).</summary>
/// <param name="showName">Only of what the server has sent.</param>
[ForScripts]
public sealed record TaskReward(int type, string? id, int para, int extra, string showName = "");

/// <summary>What must be before a task is offered.</summary>
[ForScripts]
public sealed record TaskLimit(int type, string? id, List<string> paraList);

/// <summary>What ends a task badly. The server watches it.</summary>
[ForScripts]
public sealed record TaskFailure(int id, List<string?> paraList);

/// <summary>Of what the player is told; 0 tells him.</summary>
[ForScripts]
public sealed record TaskToast(int access, int finish, int reward, int failed, int progress);

/// <summary>A task that must be done in time.</summary>
[ForScripts]
public readonly record struct TaskTimer(int taskId, int leftTime);
