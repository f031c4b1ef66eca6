namespace Game;

/// <summary>What stands over the head of one of the people: whether he has something to do for the player, or to sell.</summary>
[ForScripts]
public sealed class NPCPop
{
    /// <summary>The lowest comes first; a type that isn't here never gives way.</summary>
    static readonly Dictionary<int, int> taskTypePriority = new()
    {
        [1] = 1, [2] = 5, [3] = 4, [4] = 1, [5] = 1, [6] = 4, [7] = 1, [8] = 5, [9] = 3, [10] = 1, [11] = 2,
    };

    /// <summary>The highest counts.</summary>
    [ForScripts]
    public enum TaskStateE
    {
        None,

        /// <summary>The player is at it.</summary>
        Pending,

        Acceptable,

        /// <summary>It can be handed in here.</summary>
        Complete,
    }

    /// <summary>0 while he is too far away to be seen.</summary>
    public uint npcObjId { get; set; }

    public bool withShop { get; set; }

    public bool withPopularShop { get; set; }

    public bool showHunger { get; set; }

    public bool isActivity { get; set; }

    public string shopIcon { get; set; } = "";

    /// <summary>Of the task that it is about; 0: none.</summary>
    public int taskType { get; set; }

    public TaskStateE taskState { get; set; }

    public bool IsHighestPriority => Rank(taskType) == 1;

    public void SetAllFalse() =>
        (taskType, taskState, withShop, withPopularShop, showHunger) = (0, TaskStateE.None, false, false, false);

    /// <summary>For scripts, which keep what they show: he is the same, and only what stands over him changes.</summary>
    public void CopyFrom(NPCPop other) => (taskType, taskState, withShop, withPopularShop, showHunger) =
        (other.taskType, other.taskState, other.withShop, other.withPopularShop, other.showHunger);

    /// <summary>Whether it shows the same over the same.</summary>
    public bool Equals(NPCPop other) => (npcObjId, taskType, taskState, withShop, withPopularShop, showHunger) ==
        (other.npcObjId, other.taskType, other.taskState, other.withShop, other.withPopularShop, other.showHunger);

    /// <summary>The most important task is shown, and of equal ones the last.</summary>
    public void SetTaskPop(int type, TaskStateE state)
    {
        int rank = Rank(type);
        if (state >= taskState && (taskType == 0 || rank != 0 && rank <= Rank(taskType)))
            (taskType, taskState) = (type, state);
    }

    /// <param name="size">1 beside him, 2 where he stands, 3 where he stood.</param>
    /// <returns>Empty: nothing.</returns>
    public string GetIconName(int size)
    {
        if (isActivity && taskState == TaskStateE.Acceptable)
            return "quest5";
        if (taskType == 0 || taskState == TaskStateE.None)
            return "";
        if (taskState == TaskStateE.Pending)
            return size == 1 ? "quest4" : "quest2";
        return GameApp.Instance.TaskManager.GetTaskIcon(taskType, taskState == TaskStateE.Acceptable, size);
    }

    static int Rank(int type) => taskTypePriority.GetValueOrDefault(type);
}
