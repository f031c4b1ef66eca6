namespace Game;

/// <summary>
/// A state of a <see cref="GStateMachine"/>. Subclasses can declare overloads of Initial and Enter with other parameters: the machine
/// chooses them by the arguments.
/// </summary>
[NotReplaceable]
public abstract class GStateBase : Dispatcher, IObjectPoolItem, IPoolStatus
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

    bool IPoolStatus.InPool => isInPool;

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

    /// <summary>Whether to ignore a change from that state to this one.</summary>
    public virtual bool BSame(GStateBase? state) => false;

    public virtual void Destroy() => Parent = null;

    public virtual void Enter() { }

    public virtual void Exit() { }

    public virtual void Update() { }
}
