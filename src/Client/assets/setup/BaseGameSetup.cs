/*
 * Fills a task queue when the component starts and works through it in one coroutine, one task at
 * a time. The container has to exist before SetWork adds to it. Subclasses change the work by
 * overriding SetWork.
 */
using System.Collections;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>Runs tasks before the game starts. By default, they copy packaged files.</summary>
public class BaseGameSetup : Component
{
    public ITaskContainer TaskContainer { get; protected set; } = null!;

    public virtual void SetTaskContainer() => TaskContainer = new DefaultTaskContainer();

    public virtual void SetWork()
    {
        // The check goes first because it may delete old copies and clear the completion flag,
        // which the second task reads to decide whether to copy.
        TaskContainer.EnTask(new PreDisposeResourceChecker { Callback = TaskContainerProgress });
        TaskContainer.EnTask(new SetupDisposeResourcesTask { Callback = TaskContainerProgress });
    }

    /// <param name="progress">In percent.</param>
    public virtual void TaskContainerProgress(int progress) => Log.Info("progressNow " + progress);

    protected override void OnStart()
    {
        SetTaskContainer();
        SetWork();
        StartRoutine(OnTaskLoading());
    }

    IEnumerator OnTaskLoading()
    {
        if (TaskContainer.TaskQueue.Count == 0)
            TaskContainerProgress(100);
        while (TaskContainer.TaskQueue.Count > 0)
        {
            yield return null;
            bool cancelled = TaskContainer.CheckCancelTask();
            if (!cancelled)
                yield return TaskContainer.TaskQueue[0].ExecuteTask();
            // Removing the first task moves the loop on, so cancelled tasks need it too.
            TaskContainer.WhenTaskOver();
            if (!cancelled)
                TaskContainerProgress(100);
        }
    }
}
