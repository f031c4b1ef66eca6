using Tovrin;

namespace Game;

/// <summary>What the player looks for now: the arrow points there.</summary>
public partial class TaskManager
{
    string currentTargetID = "";

    /// <summary>The place of that target in the task; -1 for whom the task is handed in to.</summary>
    public int CurrentTargetIndex { get; set; } = -1;

    /// <summary>What is to be made for it.</summary>
    public string CurrentMakeID { get; set; } = "";

    /// <summary>Off: nothing is looked for.</summary>
    public bool IsTrack { get; set; } = true;

    /// <summary>The target was chosen by somebody, and stays until it is reached.</summary>
    public bool IsChange { get; set; }

    /// <summary>So was the task.</summary>
    public bool IsChangeTask { get; set; }

    /// <summary>As what it is drawn; empty for nothing.</summary>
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

    /// <summary>Whether the followed task still needs it, though something else may come first.</summary>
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

    /// <summary>What the arrow shows for it.</summary>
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

    /// <summary>The one that was chosen until it is reached, then the first that isn't.</summary>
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
            bool isOpen = target.progress < target.para;
            if (isOpen || target.prefabTrack.Length == 0)
                CurrentTargetIndex = i;
            if (isOpen)
                CurrentMakeID = task.type is 3 or 5 or 9 or 17 ? target.id ?? "" : "";
            if (isOpen && target.prefabTrack.Length > 0)
                return target.prefabTrack;
        }
        return "";
    }
}
