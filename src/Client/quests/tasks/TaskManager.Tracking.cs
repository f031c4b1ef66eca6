using Tovrin;

namespace Game;

// The tracked quest and its target, for scripts and other managers. TaskTracker decides about them.
public partial class TaskManager
{
    /// <summary>The tracked quest. Scripts let the player choose it.</summary>
    public TaskItem? CurrentTaskItem { get => tracker.Quest; set => tracker.Quest = value; }

    /// <summary>Whether a script has chosen the quest.</summary>
    public bool IsChangeTask { get => tracker.IsChangeTask; set => tracker.IsChangeTask = value; }

    /// <summary>The target's prefab; empty if there is none.</summary>
    public string CurrentTargetID { get => tracker.Target; set => tracker.Target = value; }

    /// <summary>Whether a script has chosen the target. It then stays until it is reached.</summary>
    public bool IsChange { get => tracker.IsChange; set => tracker.IsChange = value; }

    /// <summary>The target's position among the objectives; -1 for the NPC to whom the player reports the finished quest.</summary>
    public int CurrentTargetIndex { get => tracker.TargetIndex; set => tracker.TargetIndex = value; }

    /// <summary>The item to craft for the current objective.</summary>
    public string CurrentMakeID { get => tracker.ItemToCraft; set => tracker.ItemToCraft = value; }

    /// <summary>Whether there is an arrow at all.</summary>
    public bool IsTrack { get => tracker.IsTrack; set => tracker.IsTrack = value; }

    public bool IsFinishedCurrentTarget => tracker.IsTargetReached;

    public string GetCurrentTargetStatus() => tracker.Objective?.status ?? "";

    /// <summary>The icon beside the arrow.</summary>
    public string GetTargetIcon(string prefab)
    {
        if (prefab.Length == 0)
            return "";
        if (World == WorldType.WorldShadowBook)
            return DBManager.Getinstance().GetRespkc_clueList().GetConfigByPrefab(prefab)?.Icon ?? "";
        if (CurrentTaskItem is not { } task)
            return "";
        if (task.state != TaskState.Complete)
            return task.taskTargetList.Find(target => target.prefabTrack == prefab)?.icon ?? "";
        return prefab == task.taskNpc ? task.taskNpcIcon : "";
    }
}
