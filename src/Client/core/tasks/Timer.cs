using Engine;

namespace Game;

/// <summary>Calls functions after a delay in game time. Missed calls aren't made up for.</summary>
[NotReplaceable]
public class Timer : Dispatcher, IGCoreModule
{
    static float curTime;

    readonly List<TimerItem> items = [];
    int itemsToUpdate;

    /// <summary>The game time of the last update, in seconds.</summary>
    public static float CurTime => curTime;

    /// <summary>The current time in milliseconds, for measuring durations.</summary>
    public static double CurTick => Clock.SteadyNow.Ticks / TimeSpan.TicksPerMillisecond;

    /// <param name="count">The number of calls. Unlimited if 0 or less.</param>
    public void CallLater(Action cb, float delay, int count = 1) => items.Add(TimerItem.New(delay, cb, cb2: null, data: null, count));

    public virtual void Initial() => DropAll();

    public virtual void Destroy() => DropAll();

    public virtual void Update()
    {
        curTime = (float)Clock.GameTime;
        GCore.Instance?.DispatchEvent(this, GEvent.EVENT_TIMER_UPDATETICK);
        DispatchEvent(GEvent.EVENT_TIMER_UPDATETICK);
        UpdateTimerItem();
    }

    void UpdateTimerItem()
    {
        // Callbacks may add items, which start with the next update, or remove all.
        itemsToUpdate = items.Count;
        for (int i = 0; i < itemsToUpdate; i++)
            items[i].CanBRemove = items[i].DoCmd(curTime);
        int kept = 0;
        for (int i = 0; i < items.Count; i++)
        {
            if (items[i].CanBRemove)
                items[i].Destroy();
            else
                items[kept++] = items[i];
        }
        items.RemoveRange(kept, items.Count - kept);
    }

    void DropAll()
    {
        itemsToUpdate = 0;
        foreach (var item in items)
            item.Destroy();
        items.Clear();
    }
}
