using Engine;
using Tovrin;

namespace Game;

/// <summary>What happens when a task is taken or finished, one after the other.</summary>
[ForScripts]
public sealed class TaskEvent
{
    const float SecondsOfTips = 2;
    const float ShakeStrength = 0.5f;

    readonly Queue<TaskReward> rewardsPending = [];
    bool buzy;

    /// <summary>As designers number it. All others are items, which the server gives.</summary>
    enum Kind
    {
        Story = 101,
        AirWall,
        Window,
        Exit,
        Shake = 108,
        AcceptTips = 111,
        CompleteTips,
    }

    static GameApp Game => GameApp.Instance;

    public void PushTaskEvent(List<TaskReward> events)
    {
        events.ForEach(rewardsPending.Enqueue);
        if (!buzy)
            PopTaskEvent();
    }

    /// <summary>Goes on until something takes time.</summary>
    void PopTaskEvent()
    {
        buzy = true;
        while (rewardsPending.TryDequeue(out var next))
        {
            float seconds = 0;
            try
            {
                seconds = Run(next);
            }
            catch (Exception e)
            {
                Log.Error($"What a task brings: {next}", e);
            }
            if (seconds <= 0)
                continue;
            GCore.Instance!.Timer.CallLater(PopTaskEvent, seconds);
            return;
        }
        buzy = false;
    }

    /// <returns>The seconds until the next one may happen.</returns>
    static float Run(TaskReward what)
    {
        int.TryParse(what.id, out int id);
        switch ((Kind)what.type)
        {
            case Kind.Story:
                Later(what.para, () => Game.StoryManager?.QueueStory(id));
                return what.para;
            case Kind.AirWall:
                Later(what.extra, () => Game.LevelManager?.StaticLayoutManager?.SetAirWallState(what.id!, what.para != 0));
                return 0;
            case Kind.Window:
                Later(what.para, () => Open(what.id!));
                return what.para;
            case Kind.Exit:
                Later(what.para, ExitWorld);
                return what.para;
            case Kind.Shake:
                Later(what.para, () => Game.LevelManager?.CameraCtrl?.ShakeCamera(id, ShakeStrength));
                return what.para;
            case Kind.AcceptTips:
                GameEvents.TaskEvent_TaskAccept_Tips.Raise(what);
                return SecondsOfTips;
            case Kind.CompleteTips:
                GameEvents.TaskEvent_TaskComplete_Tips.Raise(what);
                return SecondsOfTips;
            default:
                return 0;
        }
    }

    static void Later(float seconds, Action act)
    {
        if (seconds > 0)
            GCore.Instance!.Timer.CallLater(act, seconds);
        else
            act();
    }

    static void Open(string window) => Game.FairyManager.uiMgr?.OpenWindow(window, withAnim: true);

    static void ExitWorld()
    {
        switch (Game.GameData.CurLevelData.CurPlayModel)
        {
            case WorldType.WorldRoguelikeServer:
                GNetUtil.SendNetMessage(new Client_Roguelike_Exit(), GGameTcpConnect.Name);
                break;
            case WorldType.WorldPersonal:
                GameEvents.TaskEvent_QuitWorldByTaskEvent.Raise();
                break;
            default:
                GNetUtil.SendNetMessage(new Client_Leave_Game(), GGameTcpConnect.Name);
                break;
        }
    }
}
