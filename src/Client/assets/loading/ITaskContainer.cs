namespace Game;

/// <summary>A queue of tasks.</summary>
public interface ITaskContainer
{
    /// <summary>The number of tasks ever added.</summary>
    int TotalTaskNum { get; set; }

    /// <summary>The number of tasks ever removed.</summary>
    int FinishTaskNum { get; set; }

    bool IsTaskQueueOver { get; }

    List<ITask> TaskQueue { get; set; }

    /// <summary>Set when a task with the highest priority so far is added. This doesn't change the order.</summary>
    bool ResortFlag { get; set; }

    /// <summary>The time of each cancellation in whole seconds, by key or batch id.</summary>
    Dictionary<object, int> CancelLoadingDic { get; set; }

    /// <summary>The priorities of the queued tasks.</summary>
    List<int> ResortInfo { get; set; }

    /// <summary>When all tasks were cancelled, in whole seconds; 0 if they weren't.</summary>
    int CancelLoadingTime { get; set; }

    /// <summary>Removes the first task. If the queue is empty, clears the cancellations.</summary>
    void WhenTaskOver();

    void CheckPriority(int priority);

    /// <summary>Whether the first task was cancelled.</summary>
    bool CheckCancelTask();

    /// <returns>The new batch id of the task.</returns>
    uint EnTask(ITask task);

    /// <summary>Cancels all tasks so far with a key (a string) or a batch id (a uint).</summary>
    void DeTask(object identifiedKeyOrBatchID);

    /// <summary>Cancels all tasks from before the current second, whatever the argument.</summary>
    void DeTask(float time);

    ITask this[int index] { get; set; }
}
