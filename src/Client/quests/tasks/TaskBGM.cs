using Engine.Audio;

namespace Game;

/// <summary>Plays the music of quests that have their own.</summary>
public sealed class TaskBGM
{
    /// <summary>The quest whose music plays; 0 for the world's music.</summary>
    int taskBGMNow;

    /// <summary>Called when the player's quests have changed.</summary>
    public void PlayTaskBGM(TaskManager tasks)
    {
        if (tasks.ActiveDict.ContainsKey(taskBGMNow))
            return;
        foreach (int task in tasks.ActiveDict.Keys)
        {
            if (DBManager.Getinstance().GetRestaskBGM(task) is not { } row)
                continue;
            taskBGMNow = task;
            GameApp.Instance.GameData.WorkDangerShield = true;
            XTimerManager.Instance.Clear(this);
            XTimerManager.Instance.AddTimer(this, () => Play(row.BGM), row.Delay);
            return;
        }
        if (taskBGMNow == 0)
            return;
        string music = DBManager.Getinstance().GetRestaskBGM(taskBGMNow)?.BGM ?? "";
        Reset();
        SoundManager.Instance.StopBGM(music, StopMode.AllowFadeout); // Dungeons have no world music that would replace it.
        GTovrinProtocolImpl.PlayWorldBGM();
    }

    /// <summary>
    /// Called when the player enters a world. Its music plays until <see cref="PlayTaskBGM"/> starts the quest's music again.
    /// </summary>
    public void Reset()
    {
        taskBGMNow = 0;
        XTimerManager.Instance.Clear(this);
    }

    static void Play(string music)
    {
        SoundManager.Instance.StopAllBGM(StopMode.AllowFadeout);
        SoundManager.Instance.PlayBGM(music);
    }
}
