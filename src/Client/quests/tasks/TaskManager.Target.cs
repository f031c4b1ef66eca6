using Tovrin;

namespace Game;

// The target that the arrow on the screen points to.
public partial class TaskManager
{
    /// <summary>The types of quests that can require crafting.</summary>
    static readonly int[] typesWithCrafting = [3, 5, 9, 17];

    string currentTargetID = "";

    /// <summary>The target's position among the objectives; -1 for the NPC to whom the player reports the finished quest.</summary>
    public int CurrentTargetIndex { get; set; } = -1;

    /// <summary>The item to craft for the current objective.</summary>
    public string CurrentMakeID { get; set; } = "";

    /// <summary>Whether there is an arrow at all.</summary>
    public bool IsTrack { get; set; } = true;

    /// <summary>Whether a script has chosen the target. It then stays until it is reached.</summary>
    public bool IsChange { get; set; }

    /// <summary>Whether a script has chosen the quest.</summary>
    public bool IsChangeTask { get; set; }

    /// <summary>The target's prefab; empty if there is none.</summary>
    public string CurrentTargetID
    {
        get => World == WorldType.WorldShadowBook ? currentTargetID : currentTargetID = FindTarget();
        set
        {
            if (value == currentTargetID)
                return;
            (currentTargetID, IsChange) = (value, true);
            GameEvents.TaskTrack.Raise();
        }
    }

    public bool IsFinishedCurrentTarget => currentTaskItem?.taskTargetList.Exists(
        target => target.prefabTrack == currentTargetID && target.progress >= target.para) == true;

    /// <summary>Whether an unfinished objective of the tracked quest has this target, even if the arrow points to another one.</summary>
    public bool LeadsTo(string prefab)
    {
        if (currentTaskItem is not { } task)
            return false;
        if (task.state == TaskState.Complete)
            return prefab == task.taskNpc;
        foreach (var target in task.taskTargetList)
        {
            if (target.prefabTrack == prefab && target.progress < target.para)
                return true;
        }
        return false;
    }

    TaskTarget? TrackedTarget => currentTaskItem?.taskTargetList.Find(target => target.prefabTrack == currentTargetID);

    public string GetCurrentTargetStatus() => TrackedTarget?.status ?? "";

    /// <summary>The icon beside the arrow.</summary>
    public string GetTargetIcon(string prefab)
    {
        if (World == WorldType.WorldShadowBook)
            return DBManager.Getinstance().GetRespkc_clueList().GetConfigByPrefab(prefab)?.Icon ?? "";
        if (prefab.Length == 0 || CurrentTaskItem is not { } task)
            return "";
        if (task.state != TaskState.Complete)
            return task.taskTargetList.Find(target => target.prefabTrack == prefab)?.icon ?? "";
        return prefab == task.taskNpc ? task.taskNpcIcon : "";
    }

    /// <summary>The chosen target until it is reached, then that of the first unfinished objective.</summary>
    string FindTarget()
    {
        if (currentTaskItem is not { } task || !IsTrack)
            return "";
        if (task.state == TaskState.Complete)
        {
            CurrentTargetIndex = -1;
            return task.taskNpc;
        }
        if (IsChange && !IsFinishedCurrentTarget)
            return currentTargetID;
        CurrentTargetIndex = -1;
        for (int i = 0; i < task.taskTargetList.Count; i++)
        {
            var target = task.taskTargetList[i];
            bool isUnfinished = target.progress < target.para;
            if (isUnfinished || target.prefabTrack.Length == 0)
                CurrentTargetIndex = i;
            if (isUnfinished)
                CurrentMakeID = typesWithCrafting.Contains(task.type) ? target.id ?? "" : "";
            if (isUnfinished && target.prefabTrack.Length > 0)
                return target.prefabTrack;
        }
        return "";
    }
}
