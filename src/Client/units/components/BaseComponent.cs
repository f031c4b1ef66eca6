using System.Numerics;

namespace Game;

/// <summary>One behaviour that a unit can have. Others can listen to it.</summary>
[ForScripts]
public abstract class BaseComponent : Dispatcher, IObjectPoolItem, IPooledOnce
{
    bool isInPool;
    bool enabled;

    /// <summary>None in the pool.</summary>
    public UnitComponent? Parent { get; internal set; }

    public UnitBase? UnitBase => Parent?.Parent;

    bool IPooledOnce.InPool => isInPool;

    /// <summary>Whether it runs each frame; at first it doesn't.</summary>
    public virtual bool Enable
    {
        get => enabled;
        set
        {
            if (enabled == value)
                return;
            enabled = value;
            OnEnable();
        }
    }

    /// <summary>Where it moves the unit's picture to, from the unit's own place.</summary>
    public virtual Vector3 LocalPosition => Vector3.Zero;

    public virtual void poolInitial()
    {
        isInPool = enabled = false;
        ClearEvent();
    }

    public virtual void poolRecycle()
    {
        isInPool = true;
        ClearEvent();
        Parent = null;
    }

    public virtual bool poolDestroyed() => isInPool;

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
