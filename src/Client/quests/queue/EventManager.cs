/*
 * Runs queued events one after another in three levels: high, normal and low. DispatchQueueEvent
 * creates a node, checks it and puts it into the queue of its level; nothing starts until Update
 * takes it out. A started node stays in eventNow, eventHighLevelNow or eventLowLevelNow, and gets
 * updates there until DestoryEventNode releases the slot, which lets the next one start. Clear
 * empties the queues and slots together, when the world changes, the player is gone or the user
 * logs out.
 */
using Engine;
using Tovrin;

namespace Game;

/// <summary>
/// Queues everything that needs the player's attention: stories, videos and guides come first, then windows, then toasts.
/// </summary>
[ForScripts]
public sealed class EventManager : ILogout
{
    /// <summary>
    /// Maps each kind to a function that makes a fresh node, since a node holds the state of a
    /// single event. A kind without an entry here is rejected by DispatchQueueEvent.
    /// </summary>
    static readonly Dictionary<string, Func<EventNodeBase>> factories = new()
    {
        [EventQueueName.EventNodePlayCG] = static () => new EventNodePlayCG(),
        [EventQueueName.EventNodeStartStory] = static () => new EventNodeStartStory(),
        [EventQueueName.EventNodeBeginnerGuide] = static () => new EventNodeBeginnerGuide(),
        [EventQueueName.EventNodeHomeLeveUp] = static () => new EventNodeHomeLeveUp(),
        [EventQueueName.EventNodeUnlockModule] = static () => new EventNodeUnlockModule(),
        [EventQueueName.EventNodeFirstGetItem] = static () => new EventNodeFirstGetItem(),
        [EventQueueName.EventNodeGuideWnd] = static () => new EventNodeGuideWnd(),
        [EventQueueName.EventNodeOpenActivityWnd] = static () => new EventNodeWindow(UIWNDNAME.SignInActivityWnd),
        [EventQueueName.EventNodeNotificationWnd] = static () => new EventNodeNotificationWnd(),
        [EventQueueName.EventNodeGetItemTips] = static () => new EventNodeGetItemTips(),
        [EventQueueName.EventNodeShowToast] = static () => new EventNodeShowToast(),
        [EventQueueName.EventNodeChatToast] = static () => new EventNodeChatToast(),
    };

    /// <summary>While one of these windows is open, all events wait.</summary>
    static readonly string[] pausingWindows =
    [
        UIWNDNAME.LoadingWnd, UIWNDNAME.NPCDungeonLoadingWnd, UIWNDNAME.GachaWnd, UIWNDNAME.StartGachaWnd, UIWNDNAME.LuckyDrawWnd,
    ];

    readonly Queue<EventNodeBase> eventQueues = [];
    readonly Queue<EventNodeBase> eventHighLevelQueues = [];
    readonly Queue<EventNodeBase> eventLowLevelQueues = [];
    /// <summary>
    /// Unlike the other two levels, several of these can run at once, provided that their types
    /// differ.
    /// </summary>
    readonly List<EventNodeBase> eventLowLevelNow = [];
    EventNodeBase? eventNow;
    EventNodeBase? eventHighLevelNow;

    public static EventManager Instance => GameApp.Instance.EventManager;

    /// <summary>Whether the queue is cleared when the player leaves the world.</summary>
    public bool IsClearEventNodes { get; set; } = true;

    static bool IsPaused
    {
        get
        {
            // Without a window manager nothing could be displayed, so this counts as paused.
            if (GameApp.Instance.FairyManager.uiMgr is not { } windows)
                return true;
            foreach (string window in pausingWindows)
            {
                if (windows.IsWndShowing(window))
                    return true;
            }
            return false;
        }
    }

    bool IsIdle => eventNow == null && eventHighLevelNow == null
        && eventLowLevelNow.Count + eventQueues.Count + eventHighLevelQueues.Count + eventLowLevelQueues.Count == 0;

    /// <summary>
    /// A successful change clears the events even if IsClearEventNodes is false, as that flag is
    /// read only in Update.
    /// </summary>
    public void Initial() => GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerChangeWorld, e =>
    {
        // If the change has failed, the player stays in the world, and sees the remaining events.
        if (((Server_Change_World)e.Data!).ErrCode == 0)
            Clear();
    });

    /// <param name="kind">One of <see cref="EventQueueName"/>.</param>
    /// <returns>The queued event; null if it was rejected.</returns>
    public EventNodeBase? DispatchQueueEvent(string kind, params object?[] args)
    {
        if (!factories.TryGetValue(kind, out var create))
        {
            Log.Error($"There is no event of the type \"{kind}\"");
            return null;
        }
        var node = create();
        if (!node.InitNode(args))
        {
            Log.Error($"{kind} can't start with: {string.Join(", ", args)}");
            return null;
        }
        // The level is fixed at this moment. An unlocked feature queued away from home stays in
        // the normal queue, even if the player is home when its turn comes.
        var queue = IsHighLevel(kind) ? eventHighLevelQueues : IsLowLevel(kind) ? eventLowLevelQueues : eventQueues;
        // An empty key exempts a node from this check. Other keys are compared with the running
        // normal event and with those waiting in the chosen queue.
        if (node.key.Length > 0 && (node.key == eventNow?.key || queue.Any(waiting => waiting.key == node.key)))
        {
            Log.Error($"该事件已经添加！key: {node.key}"); // "This event was already added"
            return null;
        }
        queue.Enqueue(node);
        return node;
    }

    /// <summary>At home, unlocked features also come first.</summary>
    public bool IsHighLevel(string kindName) => kindName switch
    {
        EventQueueName.EventNodePlayCG or EventQueueName.EventNodeStartStory or EventQueueName.EventNodeBeginnerGuide
            or EventQueueName.EventNodeHomeLeveUp => true,
        EventQueueName.EventNodeUnlockModule => GameApp.Instance.GameData.CurLevelData.CurPlayModel == WorldType.WorldHome,
        _ => false,
    };

    public bool IsLowLevel(string kindName) => kindName
        is EventQueueName.EventNodeGetItemTips or EventQueueName.EventNodeShowToast or EventQueueName.EventNodeChatToast;

    /// <summary>Called when an event has ended.</summary>
    public void DestoryEventNode(EventNodeBase node)
    {
        // Compares references, so a node that holds no slot, for instance after Clear, changes
        // nothing here.
        if (eventNow == node)
            eventNow = null;
        if (eventHighLevelNow == node)
            eventHighLevelNow = null;
        eventLowLevelNow.Remove(node);
    }

    /// <summary>Drops all events without calling their callbacks.</summary>
    public void Clear()
    {
        // Both arrays are copies made before the fields are emptied, because the nodes are still
        // needed afterwards. Waiting nodes are only marked as dropped; running ones must also be
        // destroyed.
        EventNodeBase?[] running = [eventNow, eventHighLevelNow, .. eventLowLevelNow];
        EventNodeBase?[] all = [.. running, .. eventQueues, .. eventHighLevelQueues, .. eventLowLevelQueues];
        (eventNow, eventHighLevelNow) = (null, null);
        eventLowLevelNow.Clear();
        eventQueues.Clear();
        eventHighLevelQueues.Clear();
        eventLowLevelQueues.Clear();
        // Every node is marked before the first one is destroyed, so code that runs during the
        // destruction already sees Dropped on all of them.
        foreach (var node in all)
            node?.Dropped = true;
        foreach (var node in running)
            node?.DestoryNode();
    }

    public void OnLogoutClean() => Clear();

    public void Update()
    {
        if (IsIdle)
            return;
        // Comes before the pause check, so events of a world that the player has left are dropped
        // even behind a loading window. Idleness is then tested again, as Clear may have left
        // nothing to do.
        if (IsClearEventNodes && (GameApp.Instance.LevelManager == null || !GameApp.Instance.UnitManager.HasPlayer))
            Clear();
        if (IsIdle || IsPaused)
            return;
        UpdateNode(eventNow);
        UpdateNode(eventHighLevelNow);
        // An index instead of foreach, because a node that ends during its update is removed from
        // this list, which would invalidate an enumerator.
        for (int i = 0; i < eventLowLevelNow.Count; i++)
            UpdateNode(eventLowLevelNow[i]);
        // A high-level event doesn't wait for a running normal one; both then run side by side. It
        // only keeps further normal and low-level events from starting.
        if (eventHighLevelNow == null && eventHighLevelQueues.TryDequeue(out eventHighLevelNow))
            StartNode(eventHighLevelNow);
        if (eventNow != null || eventHighLevelNow != null)
            return;
        if (eventQueues.TryDequeue(out eventNow))
            StartNode(eventNow);
        // eventNow can be null again here if the node ended while starting. Only the head of the
        // queue is considered, so order is kept: with two item tips and then a toast waiting, the
        // first tip starts, and the toast waits behind the second tip until the first has ended.
        if (eventNow == null && eventLowLevelQueues.TryPeek(out var next) && !IsSameTypeRunning(next))
        {
            // Added before it starts, so that DestoryEventNode finds it if it ends at once.
            eventLowLevelNow.Add(eventLowLevelQueues.Dequeue());
            StartNode(next);
        }
    }

    /// <summary>Only one event of each type runs at a time.</summary>
    bool IsSameTypeRunning(EventNodeBase next)
    {
        foreach (var running in eventLowLevelNow)
        {
            if (running.GetType() == next.GetType())
                return true;
        }
        return false;
    }

    static void StartNode(EventNodeBase node) => RunSafely(node, static node => node.StartAction());

    static void UpdateNode(EventNodeBase? node)
    {
        if (node != null)
            RunSafely(node, static node => node.Update());
    }

    /// <summary>Ends an event that fails, so that the next one can start.</summary>
    static void RunSafely(EventNodeBase node, Action<EventNodeBase> step)
    {
        // An exception that escaped would abort Update and come back on the next call, with the
        // failed node still holding its slot and blocking those behind it.
        try
        {
            step(node);
        }
        catch (Exception e)
        {
            Log.Error($"{node.GetType().Name} failed and was ended", e);
            node.End();
        }
    }
}
