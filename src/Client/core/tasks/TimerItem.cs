/*
 * Holds one pending call and its repeat count. Timer runs DoCmd on each update, stores the result
 * in CanBRemove, and calls Destroy on finished items, which clears them for reuse through
 * poolRecycle.
 */
using Engine;

namespace Game;

/// <summary>A delayed call of <see cref="Timer"/>.</summary>
[NotReplaceable]
public sealed class TimerItem : ObjectPoolItem<TimerItem>
{
    float seconds;
    float endTime;
    Action? action;
    Action<object?>? actionWithData;
    object? argument;

    /// <summary>Unlimited if 0 or less.</summary>
    int timesLeft = 1;

    /// <summary>Whether its last call is done.</summary>
    public bool CanBRemove { get; set; }

    public static TimerItem New(float delay, Action? cb1, Action<object?>? cb2, object? data, int count)
    {
        var item = ObjectPool<TimerItem>.New();
        item.Initial(delay, cb1, cb2, data, count);
        return item;
    }

    public void Initial(float delay, Action? cb1, Action<object?>? cb2, object? data, int count)
    {
        (seconds, action, actionWithData, argument, timesLeft) = (delay, cb1, cb2, data, count);
        // The delay counts from the last timer update, not from the exact moment of the call.
        endTime = Timer.CurTime + delay;
    }

    public void Destroy() => ObjectPool<TimerItem>.Delete(this);

    /// <summary>Calls the function if it is due. Returns whether this was the last call.</summary>
    public bool DoCmd(float curTime)
    {
        if (curTime < endTime)
            return false;
        try
        {
            action?.Invoke();
            actionWithData?.Invoke(argument);
        }
        catch (Exception e)
        {
            // A failed call still counts as one, and the timer's other items go on.
            Log.Error("A delayed call failed", e);
        }
        // Counted from the actual call: with a delay of 1, a call due at 5 but made at 5.3 is next
        // due at 6.3.
        endTime = curTime + seconds;
        // A count of 2 returns false, then true. A count of 0 drops to -1 and stays there, so it
        // never returns true.
        return timesLeft >= 0 && timesLeft-- == 1;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        CanBRemove = false;
        // Drops the delegates and the argument, so that an idle pooled item doesn't keep their
        // objects alive.
        Initial(delay: 0, cb1: null, cb2: null, data: null, count: 1);
    }
}
