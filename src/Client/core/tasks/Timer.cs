using Engine;

namespace Game;

/// <summary>The host's delayed callbacks, on game time. An item that comes late is not made up for.</summary>
[NotReplaceable]
public class Timer : Dispatcher, IGCoreModule
{
    static float curTime;

    readonly List<TimerItem> items = [];
    int firing;

    /// <summary>Seconds of game time at the latest tick.</summary>
    public static float CurTime => curTime;

    /// <summary>Milliseconds of local time now, for measuring how long something takes.</summary>
    public static double CurTick => Clock.SteadyNow.Ticks / TimeSpan.TicksPerMillisecond;

    /// <param name="count">How often; 0 or less: for ever.</param>
    public void CallLater(Action cb, float delay, int count = 1) => items.Add(TimerItem.New(delay, cb, null, null, count));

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
        // Items scheduled by a callback wait for the next tick, and a callback may drop them all.
        firing = items.Count;
        for (int i = 0; i < firing; i++)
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
        firing = 0;
        foreach (var item in items)
            item.Destroy();
        items.Clear();
    }
}
