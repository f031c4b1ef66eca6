using Engine;

namespace Game;

/// <summary>A callback that <see cref="Timer"/> makes after a delay, once or again and again.</summary>
[NotReplaceable]
public sealed class TimerItem : ObjectPoolItem<TimerItem>
{
    float mDelay;
    float mEndTime;
    Action? mCb1;
    Action<object?>? mCb2;
    object? mData;
    int mCount = 1;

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
        (mDelay, mCb1, mCb2, mData, mCount) = (delay, cb1, cb2, data, count);
        mEndTime = Timer.CurTime + delay;
    }

    public void Destroy() => ObjectPool<TimerItem>.Delete(this);

    /// <summary>Makes the call if it is due, and tells whether it was the last one.</summary>
    public bool DoCmd(float curTime)
    {
        if (curTime < mEndTime)
            return false;
        try
        {
            mCb1?.Invoke();
            mCb2?.Invoke(mData);
        }
        catch (Exception e)
        {
            Log.Error("A delayed call failed", e);
        }
        mEndTime = curTime + mDelay;
        return mCount >= 0 && mCount-- == 1;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        CanBRemove = false;
        Initial(0, null, null, null, 1);
    }
}
