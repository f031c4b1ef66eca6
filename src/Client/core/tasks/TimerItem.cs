using Engine;

namespace Game;

/// <summary>A callback that <see cref="Timer"/> makes after a delay, once or again and again.</summary>
[NotReplaceable]
public sealed class TimerItem : ObjectPoolItem<TimerItem>
{
    float seconds;
    float endTime;
    Action? action;
    Action<object?>? actionWithData;
    object? argument;
    int timesLeft = 1;

    /// <summary>It has made its last call.</summary>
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
        endTime = Timer.CurTime + delay;
    }

    public void Destroy() => ObjectPool<TimerItem>.Delete(this);

    /// <summary>Makes the call if it is due, and tells whether it was the last one.</summary>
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
            Log.Error("A delayed call failed", e);
        }
        endTime = curTime + seconds;
        return timesLeft >= 0 && timesLeft-- == 1;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        CanBRemove = false;
        Initial(0, null, null, null, 1);
    }
}
