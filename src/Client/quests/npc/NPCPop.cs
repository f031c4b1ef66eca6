namespace Game;

/// <summary>The icon above an NPC: whether they have a quest or a shop for the player.</summary>
[ForScripts]
public sealed class NPCPop
{
    /// <summary>
    /// The rank of each type of quest, for all NPCs: 1 is the most important. Types that aren't listed never replace another type, and
    /// are never replaced. Scripts may change the ranks.
    /// </summary>
    public static Dictionary<int, int> taskTypePriority { get; } = new()
    {
        [1] = 1, [2] = 5, [3] = 4, [4] = 1, [5] = 1, [6] = 4, [7] = 1, [8] = 5, [9] = 3, [10] = 1, [11] = 2,
    };

    /// <summary>If an NPC has several quests, the highest state is shown.</summary>
    [ForScripts]
    public enum TaskStateE
    {
        None,

        /// <summary>The player has the quest.</summary>
        Pending,

        Acceptable,

        /// <summary>The quest can be handed in here.</summary>
        Complete,
    }

    /// <summary>0 while the NPC is too far away to be seen.</summary>
    public uint npcObjId { get; set; }

    public bool withShop { get; set; }

    public bool withPopularShop { get; set; }

    public bool showHunger { get; set; }

    public bool isActivity { get; set; }

    public string shopIcon { get; set; } = "";

    /// <summary>The type of the quest; 0 if there is none.</summary>
    public int taskType { get; set; }

    public TaskStateE taskState { get; set; }

    public bool IsHighestPriority => PriorityOf(taskType) == 1;

    public void SetAllFalse() =>
        (taskType, taskState, withShop, withPopularShop, showHunger) = (0, TaskStateE.None, false, false, false);

    /// <summary>For scripts, which remember the icon that they show: copies everything except the NPC's id.</summary>
    public void CopyFrom(NPCPop other) => (taskType, taskState, withShop, withPopularShop, showHunger) =
        (other.taskType, other.taskState, other.withShop, other.withPopularShop, other.showHunger);

    /// <summary>Whether both show the same icon above the same NPC.</summary>
    public bool Equals(NPCPop other) => (npcObjId, taskType, taskState, withShop, withPopularShop, showHunger) ==
        (other.npcObjId, other.taskType, other.taskState, other.withShop, other.withPopularShop, other.showHunger);

    /// <summary>Shows the most important quest. If several are equally important, the last one is shown.</summary>
    public void SetTaskPop(int type, TaskStateE state)
    {
        int priority = PriorityOf(type);
        if (state >= taskState && (taskType == 0 || priority != 0 && priority <= PriorityOf(taskType)))
            (taskType, taskState) = (type, state);
    }

    /// <param name="size">1 for a visible NPC, 2 for an NPC on the map, 3 for their last known position.</param>
    /// <returns>Empty if there is no icon.</returns>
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

    static int PriorityOf(int type) => taskTypePriority.GetValueOrDefault(type);
}
