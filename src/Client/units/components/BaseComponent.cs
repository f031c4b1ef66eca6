using System.Numerics;

namespace Game;

/// <summary>One behaviour that a unit can have. Others can listen to it.</summary>
[ForScripts]
[NotReplaceable]
public abstract class BaseComponent : Dispatcher, IObjectPoolItem, IPooledOnce
{
    bool mPoolDestroyed;
    bool mEnable;

    /// <summary>None in the pool.</summary>
    public UnitComponent? Parent { get; internal set; }

    public UnitBase? UnitBase => Parent?.Parent;

    bool IPooledOnce.InPool => mPoolDestroyed;

    /// <summary>Whether it runs each frame; at first it doesn't.</summary>
    public virtual bool Enable
    {
        get => mEnable;
        set
        {
            if (mEnable == value)
                return;
            mEnable = value;
            OnEnable();
        }
    }

    /// <summary>Where it moves the unit's picture to, from the unit's own place.</summary>
    public virtual Vector3 LocalPosition => Vector3.Zero;

    public virtual void poolInitial()
    {
        mPoolDestroyed = mEnable = false;
        ClearEvent();
    }

    public virtual void poolRecycle()
    {
        mPoolDestroyed = true;
        ClearEvent();
        Parent = null;
    }

    public virtual bool poolDestroyed() => mPoolDestroyed;

    /// <summary>Switched on or off.</summary>
    public virtual void OnEnable() { }

    public virtual void Initial() { }

    /// <summary>Each frame while switched on.</summary>
    public virtual void Update() { }

    public virtual void Destroy() { }

    /// <summary>The unit looks otherwise now.</summary>
    public virtual void DoData() { }

    /// <summary>Adds what it does to the words for what goes on.</summary>
    public virtual void CollectTag(TagKeyProp tag) { }
}
