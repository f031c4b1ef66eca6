namespace Game;

/// <summary>The tasks that the player has.</summary>
public interface ITaskManager
{
    bool IsTaskCompleted(int taskId);
}
