using System.Collections;

namespace Game;

/// <summary>The map on which new players learn the game. What they live through there leads to stories.</summary>
[ForScripts]
public class BeginnerWorldMap : DefaultWorldMap
{
    const int RebornStory = 1;
    const int LastTask = 49;
    const int LastStory = 4901;

    /// <summary>The player has died and is not yet alive again.</summary>
    bool reborn;

    /// <summary>The last story was told; tasks are refreshed again and again.</summary>
    bool told;

    static GameApp Game => GameApp.Instance;

    public override IEnumerator Initial()
    {
        yield return base.Initial();
        GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.AddListener(OnPlayerDieReborn);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(OnTaskRefresh);
    }

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.RemoveListener(OnPlayerDieReborn);
        GameEvents.TaskWnd_OnTaskRefreshed.RemoveListener(OnTaskRefresh);
    }

    public void OnPlayerDieReborn(GEvent e)
    {
        bool alive = GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.DataOf(e);
        if (alive && reborn)
            Game.StoryManager.PushStoryEvent(RebornStory);
        reborn = !alive;
    }

    public void OnTaskRefresh(GEvent e)
    {
        if (told || !Game.TaskManager.IsTaskCompleted(LastTask))
            return;
        told = true;
        Game.StoryManager.PushStoryEvent(LastStory);
    }
}
