using System.Collections;

namespace Game;

public enum TaskStatus
{
    UNDEFINE,
    PENDING,
    RUNNING,
    FINISH,
}

/// <summary>A task in an <see cref="ITaskContainer"/>.</summary>
public interface ITask
{
    /// <summary>Different for each task, despite its name.</summary>
    uint BatchID { get; set; }

    int Priority { get; set; }

    /// <summary>When the task was created, in whole seconds since the program's start.</summary>
    int CreataTime { get; set; }

    TaskStatus Status { get; set; }

    IEnumerator ExecuteTask();

    string IdentifiedKey { get; set; }

    int RefCount { get; set; }

    void FinishTask<TARGET>(TARGET? obj) where TARGET : class;
}
