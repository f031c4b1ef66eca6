using System.Numerics;

namespace Game;

/// <summary>A behaviour that can be added to units.</summary>
[ForScripts]
public abstract class BaseComponent : Dispatcher, IObjectPoolItem, IPoolStatus
{
    bool isInPool;
    bool enabled;

    /// <summary>Null in the pool.</summary>
    public UnitComponent? Parent { get; internal set; }

    public UnitBase? UnitBase => Parent?.Parent;

    bool IPoolStatus.InPool => isInPool;

    /// <summary>Whether <see cref="Update"/> is called each frame. False at first.</summary>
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

    /// <summary>How far the unit's figure is shifted from the unit's own position.</summary>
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

    /// <summary>Called when <see cref="Enable"/> changes.</summary>
    public virtual void OnEnable() { }

    public virtual void Initial() { }

    /// <summary>Called each frame while the component is enabled.</summary>
    public virtual void Update() { }

    public virtual void Destroy() { }

    /// <summary>Called when the unit's appearance has changed.</summary>
    public virtual void DoData() { }

    /// <summary>Adds the component's tags to those that describe the situation.</summary>
    public virtual void CollectTag(TagKeyProp tag) { }
}
