/*
 * Holds requests in a first-in, first-out list. EnTask appends a task, CheckCancelTask tests the
 * head, and WhenTaskOver removes it and returns it to its pool. Cancelling removes nothing: it
 * only notes the current second, which is later compared with the creation time of the head. A
 * request made in a later second is thus unaffected by an earlier cancellation of the same key.
 */
using Engine;

namespace Game;

/// <summary>Tasks in the order in which they were added, regardless of their priority.</summary>
public class DefaultTaskContainer : ITaskContainer, IReset
{
    public int TotalTaskNum { get; set; }

    public int FinishTaskNum { get; set; }

    /// <summary>
    /// Cancelled tasks count as finished too, since WhenTaskOver also removes those.
    /// </summary>
    public bool IsTaskQueueOver => TotalTaskNum == FinishTaskNum;

    public List<ITask> TaskQueue { get; set; } = [];

    public bool ResortFlag { get; set; }

    public Dictionary<object, int> CancelLoadingDic { get; set; } = [];

    /// <summary>The priorities of the queued tasks, after an initial 0.</summary>
    public List<int> ResortInfo { get; set; } = [0];

    public int CancelLoadingTime { get; set; }

    /// <summary>
    /// Whole seconds, the same unit as the creation time of tasks.
    /// </summary>
    static int Now => (int)Clock.RealTime;

    public ITask this[int index]
    {
        get => TaskQueue[index];
        set => TaskQueue[index] = value;
    }

    public virtual void WhenTaskOver()
    {
        if (TaskQueue.Count == 0)
        {
            CancelLoadingTime = 0;
            ResortFlag = false;
            CancelLoadingDic.Clear();
            return;
        }
        FinishTaskNum++;
        var head = TaskQueue[0];
        TaskQueue.RemoveAt(0);
        // Removes one entry of that value. After a task of priority 0, [0, 0] becomes [0], so the
        // initial 0 remains.
        ResortInfo.Remove(head.Priority);
        // The task may be reused from here on, so nothing should hold on to it.
        ObjectPool.Push(head as IObjectPoolItem);
    }

    /// <summary>
    /// Only records the priority, sets a flag and logs; the queue isn't sorted. With 3 as the
    /// highest, adding 3 sets the flag, and adding 5 also logs a message.
    /// </summary>
    public virtual void CheckPriority(int priority)
    {
        int highest = 0;
        foreach (int queued in ResortInfo)
            highest = Math.Max(highest, queued);
        if (highest != 0 && priority >= highest)
        {
            ResortFlag = true;
            if (priority > highest)
                Log.Info("有优先级更高的加载任务出现:" + TaskQueue[0].IdentifiedKey); // "A more important task was added"
        }
        ResortInfo.Add(priority);
    }

    public virtual bool CheckCancelTask()
    {
        var head = TaskQueue[0];
        // Cancelling everything spares tasks from the same second, while cancelling by key or
        // batch id includes them. A task created in second 12 survives a general cancellation in
        // second 12, but not one by its key. The queue must not be empty.
        return (CancelLoadingTime != 0 && head.CreataTime < CancelLoadingTime)
            || (CancelLoadingDic.Count > 0 && (IsCancelled(head, head.IdentifiedKey) || IsCancelled(head, head.BatchID)));
    }

    public virtual uint EnTask(ITask task)
    {
        task.BatchID = GCore.GenInstanceID();
        TaskQueue.Add(task);
        // The task must already be in the queue, because CheckPriority may read the first one for
        // its message.
        CheckPriority(task.Priority);
        TotalTaskNum++;
        return task.BatchID;
    }

    /// <inheritdoc/>
    /// <remarks>Scripts pass batch ids as long instead of uint.</remarks>
    public virtual void DeTask(object identifiedKeyOrBatchID) =>
        CancelLoadingDic[identifiedKeyOrBatchID is long batch ? (uint)batch : identifiedKeyOrBatchID] = Now;

    /// <inheritdoc/>
    /// <param name="time">Not used: the current time counts.</param>
    public virtual void DeTask(float time) => CancelLoadingTime = Now;

    public virtual void Reset()
    {
        TaskQueue.Clear();
        CancelLoadingDic.Clear();
        ResortInfo.Clear();
    }

    public int OrderByCreataTime(ITask task) => task.CreataTime;

    public int OrderByPriority(ITask task) => task.Priority;

    /// <summary>
    /// The mark is a key or a boxed batch id. A boxed uint equals only another uint, which is why
    /// DeTask converts long values.
    /// </summary>
    bool IsCancelled(ITask task, object mark) => CancelLoadingDic.TryGetValue(mark, out int second) && second >= task.CreataTime;
}
