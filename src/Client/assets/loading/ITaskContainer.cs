namespace Game;

/// <summary>A queue of tasks, for a driver that works on its head.</summary>
public interface ITaskContainer
{
    /// <summary>Tasks ever queued.</summary>
    int TotalTaskNum { get; set; }

    /// <summary>Tasks ever taken off.</summary>
    int FinishTaskNum { get; set; }

    bool IsTaskQueueOver { get; }

    List<ITask> TaskQueue { get; set; }

    /// <summary>Set when a task came that is as urgent as the most urgent one; it changes no order.</summary>
    bool ResortFlag { get; set; }

    /// <summary>In which second a key or a batch id was cancelled.</summary>
    Dictionary<object, int> CancelLoadingDic { get; set; }

    List<int> ResortInfo { get; set; }

    int CancelLoadingTime { get; set; }

    /// <summary>Takes the head off; with an empty queue, forgets what was cancelled.</summary>
    void WhenTaskOver();

    void CheckPriority(int priority);

    /// <summary>Whether the head was cancelled.</summary>
    bool CheckCancelTask();

    /// <returns>The batch id that the task got.</returns>
    uint EnTask(ITask task);

    /// <summary>Cancels the tasks of a key (a text) or a batch id (a uint) that were made until now.</summary>
    void DeTask(object identifiedKeyOrBatchID);

    /// <summary>Cancels all tasks that were made before this second.</summary>
    void DeTask(float time);

    ITask this[int index] { get; set; }
}
