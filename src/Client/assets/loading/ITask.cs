using System.Collections;

namespace Game;

/// <summary>How far a task has come.</summary>
public enum TaskStatus
{
    UNDEFINE,
    PENDING,
    RUNNING,
    FINISH,
}

/// <summary>Something that waits in an <see cref="ITaskContainer"/>.</summary>
public interface ITask
{
    uint BatchID { get; set; }

    int Priority { get; set; }

    /// <summary>The whole second since the program's start in which it was made.</summary>
    int CreataTime { get; set; }

    TaskStatus Status { get; set; }

    IEnumerator ExecuteTask();

    string IdentifiedKey { get; set; }

    int RefCount { get; set; }

    void FinishTask<TARGET>(TARGET? obj) where TARGET : class;
}
