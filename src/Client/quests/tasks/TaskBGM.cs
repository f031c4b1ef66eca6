using Engine.Audio;

namespace Game;

/// <summary>Some tasks have a music of their own, which plays while the player has them.</summary>
public sealed class TaskBGM
{
    /// <summary>0: the world's.</summary>
    int taskBGMNow;

    /// <summary>The player's tasks have changed.</summary>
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
        Forget();
        SoundManager.Instance.StopBGM(music, StopMode.AllowFadeout); // Dungeons have no world music that would replace it.
        GTovrinProtocolImpl.PlayWorldBGM();
    }

    /// <summary>A world has begun, with its own music. What the player still has to do there plays its own again.</summary>
    public void Forget()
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
