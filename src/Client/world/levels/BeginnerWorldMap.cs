using System.Collections;

namespace Game;

/// <summary>The map of the tutorial. Its events start stories.</summary>
[ForScripts]
public class BeginnerWorldMap : DefaultWorldMap
{
    const int RebornStory = 1;
    const int LastTask = 49;
    const int LastStory = 4901;
    const string Lab = "researchlab";

    /// <summary>The tasks that explain the range of machines.</summary>
    static readonly int[] tasksWithRing = [44, 45, 48];

    /// <summary>Whether the player has died and isn't alive again yet.</summary>
    bool isDead;

    /// <summary>Whether the last story has started. Tasks are updated repeatedly, so it could start again.</summary>
    bool hasFinalStoryStarted;

    /// <summary>Whether machines show their range.</summary>
    public bool ShowRing
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            if (DBManager.Getinstance().GetResprefabradiusList().GetEntity(Lab) is { ShowRadius: not 0 } row)
                SwitchRings(value, row.Radius);
        }
    }

    static GameApp Game => GameApp.Instance;

    public override IEnumerator Initial()
    {
        yield return base.Initial();
        GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.AddListener(OnPlayerDieReborn);
        GameEvents.TaskWnd_OnTaskRefreshed.AddListener(OnTaskRefresh);
        Game.AddEventListener(GameMessage.Story_Msg_End_Rsp, OnStoryEnd);
    }

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.RemoveListener(OnPlayerDieReborn);
        GameEvents.TaskWnd_OnTaskRefreshed.RemoveListener(OnTaskRefresh);
        Game.RemoveEventListener(GameMessage.Story_Msg_End_Rsp, OnStoryEnd);
    }

    public void OnPlayerDieReborn(GEvent e)
    {
        bool alive = GameEvents.LevelMsg_ON_PLAYER_DIE_REBORN.DataOf(e);
        if (alive && isDead)
            Game.StoryManager.PushStoryEvent(RebornStory);
        isDead = !alive;
    }

    public void OnTaskRefresh(GEvent e)
    {
        ShowRing = Array.Exists(tasksWithRing, Game.TaskManager.ActiveDict.ContainsKey);
        if (hasFinalStoryStarted || !Game.TaskManager.IsTaskCompleted(LastTask))
            return;
        hasFinalStoryStarted = true;
        Game.StoryManager.PushStoryEvent(LastStory);
    }

    /// <summary>For scripts to replace. The event's data is the id of the story.</summary>
    public void OnStoryEnd(GEvent e) { }

    static void SwitchRings(bool show, float radius)
    {
        foreach (var unit in Game.UnitManager.UnitLst)
        {
            if (unit is not { Alive: true, Data.Prefab: Lab, Component: { } behaviours })
                continue;
            if (!show)
            {
                behaviours.RemoveComponent<RingEffectCompoment>();
                continue;
            }
            var ring = behaviours.GetOrAddComponent<RingEffectCompoment>();
            ring.SetSize(radius);
            ring.Enable = true;
        }
    }
}
