using System.Globalization;
using Engine;
using Tovrin;

namespace Game;

/// <summary>Runs the events of accepted and finished quests, one after the other.</summary>
[ForScripts]
public sealed class TaskEvent
{
    const float SecondsForTips = 2;
    const float ShakeStrength = 0.5f;

    readonly Queue<TaskReward> pendingEvents = [];
    bool isRunning;

    /// <summary>The event that the player is watching. The next one follows when it ends.</summary>
    EventNodeBase? currentEvent;

    public TaskEvent() => GameEvents.LevelMsg_LoadSceneComplete.Add(() =>
    {
        // If the player left the world during an event, the next one follows in the new world.
        if (currentEvent?.Dropped == true)
            PopTaskEvent();
    });

    /// <summary>
    /// The types of events, which the tables list among a quest's rewards. Rewards of all other types are items, which the server gives.
    /// For most events, the value "para" is a delay in seconds.
    /// </summary>
    enum Kind
    {
        Story = 101,
        AirWall,
        Window,
        Exit,
        BeginCombo,
        EndCombo,
        ItemTips,
        Shake,
        Guide,
        Chapter,
        AcceptTips,
        CompleteTips,
        Video,
        Unlock,
    }

    static GameApp Game => GameApp.Instance;

    public void PushTaskEvent(List<TaskReward> events)
    {
        events.ForEach(pendingEvents.Enqueue);
        if (!isRunning)
            PopTaskEvent();
    }

    public void OnLogoutClean() => pendingEvents.Clear();

    /// <summary>Runs events until one takes time.</summary>
    void PopTaskEvent()
    {
        (isRunning, currentEvent) = (true, null);
        while (pendingEvents.TryDequeue(out var next))
        {
            try
            {
                if (!Run(next))
                    return;
            }
            catch (Exception e)
            {
                Log.Error($"A quest event failed: {next}", e);
            }
        }
        isRunning = false;
    }

    /// <returns>Whether the next event can follow at once. If not, it follows automatically.</returns>
    bool Run(TaskReward taskEvent)
    {
        bool isNumber = int.TryParse(taskEvent.id, CultureInfo.InvariantCulture, out int id);
        switch ((Kind)taskEvent.type)
        {
            case Kind.Story when isNumber:
                return RunAfter(taskEvent.para, () => Enqueue(EventQueueName.EventNodeStartStory, id));
            case Kind.AirWall:
                RunLater(
                    taskEvent.extra, () => Game.LevelManager?.StaticLayoutManager?.SetAirWallState(taskEvent.id!, taskEvent.para != 0));
                return true;
            case Kind.Window:
                return RunAfter(taskEvent.para, () => Open(taskEvent.id!));
            case Kind.Exit:
                var (level, room) = (Game.LevelManager, Game.GameData.CurLevelData.CurRoomID);
                return RunAfter(taskEvent.para, () =>
                {
                    // The next room of a dungeon has another id, but the same level. After a reconnect, it is the other way round.
                    if (level == Game.LevelManager || room == Game.GameData.CurLevelData.CurRoomID)
                        ExitWorld();
                });
            case Kind.BeginCombo when isNumber:
                Game.StoryManager.StartComboStory(id, callback: null);
                return true;
            case Kind.EndCombo when isNumber:
                Game.StoryManager.EndComboStory(id);
                return true;
            case Kind.ItemTips:
                return Enqueue(EventQueueName.EventNodeGetItemTips, "reward", new Dictionary<int, int> { [id] = taskEvent.para });
            case Kind.Shake:
                return RunAfter(taskEvent.para, () => Game.LevelManager?.CameraCtrl?.ShakeCamera(id, ShakeStrength));
            case Kind.Guide:
                return Enqueue(EventQueueName.EventNodeBeginnerGuide, id);
            case Kind.Chapter:
                Open(UIWNDNAME.ChapterSettlementWnd);
                GameEvents.TaskEvent_ChapterSettlement.Raise(id);
                return true;
            case Kind.AcceptTips:
                GameEvents.TaskEvent_TaskAccept_Tips.Raise(taskEvent);
                return RunAfter(SecondsForTips, static () => { });
            case Kind.CompleteTips:
                GameEvents.TaskEvent_TaskComplete_Tips.Raise(taskEvent);
                return RunAfter(SecondsForTips, static () => { });
            case Kind.Video:
                return Enqueue(EventQueueName.EventNodePlayCG, taskEvent.id);
            case Kind.Unlock when isNumber:
                return RunAfter(taskEvent.para < 1 ? 0 : taskEvent.extra, () => Unlock(id));
            default:
                return true;
        }
    }

    /// <summary>Queues something for the player to watch.</summary>
    /// <returns>Whether it was rejected, so that there is nothing to wait for.</returns>
    bool Enqueue(string kind, params object?[] args) =>
        (currentEvent = Game.EventManager.DispatchQueueEvent(kind, [.. args, (Action)PopTaskEvent])) == null;

    bool Unlock(int module) => Game.SystemLockManager.GetUnLockState(module)
        || (currentEvent = Game.SystemLockManager.UnlockModel(module, PopTaskEvent)) == null;

    bool RunAfter(float seconds, Action action) => RunAfter(seconds, () =>
    {
        action();
        return true;
    });

    /// <param name="action">Returns whether the next event can follow at once.</param>
    /// <returns>Whether the next event can follow at once.</returns>
    bool RunAfter(float seconds, Func<bool> action)
    {
        if (seconds <= 0)
            return action();
        RunLater(seconds, () =>
        {
            bool isDone = true;
            try
            {
                isDone = action();
            }
            finally
            {
                if (isDone)
                    PopTaskEvent();
            }
        });
        return false;
    }

    /// <summary>Runs the action later. The next event doesn't wait for it.</summary>
    static void RunLater(float seconds, Action action)
    {
        if (seconds > 0)
            GCore.Instance!.Timer.CallLater(action, seconds);
        else
            action();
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
