namespace Game;

/// <summary>
/// A state of a <see cref="GStateMachine"/>. It may have an Initial and an Enter with parameters of its own: the machine
/// finds them by name and by what the caller passes.
/// </summary>
[NotReplaceable]
public abstract class GStateBase : Dispatcher, IObjectPoolItem, IPooledOnce
{
    bool isInPool;

    protected GStateBase() => MethodManager = new MethodManager(this);

    public enum StateE
    {
        initial,
        runing,
        sleep,
    }

    public MethodManager MethodManager { get; }

    public GStateMachine? Parent { get; internal set; }

    public StateE State { get; set; }

    bool IPooledOnce.InPool => isInPool;

    public virtual void poolInitial()
    {
        State = StateE.initial;
        isInPool = false;
    }

    public virtual void poolRecycle()
    {
        ClearEvent();
        Parent = null;
        isInPool = true;
    }

    public virtual void Initial() { }

    /// <summary>True when changing from that state to this one is no change.</summary>
    public virtual bool BSame(GStateBase? state) => false;

    public virtual void Destroy() => Parent = null;

    public virtual void Enter() { }

    public virtual void Exit() { }

    public virtual void Update() { }
}
