namespace Game;

/// <summary>A unit whose states decide what it plays.</summary>
[ForScripts]
public abstract class Actor : UnitBase
{
    /// <summary>It is inside a hole that it jumped into.</summary>
    public bool JumpHole { get; set; }

    /// <summary>0: its player can do what he wants.</summary>
    public int OperationLockStatus { get; set; }

    public bool OperationLock => OperationLockStatus != 0;

    /// <summary>Something moves it against its will.</summary>
    public bool InForcedMove { get; set; }

    public ActorStateMachine State { get; } = new();

    /// <summary>The client locks it, or lets it go. Whom the server holds meanwhile stays held.</summary>
    internal void LockOperation(bool locked) =>
        OperationLockStatus = Math.Max(locked ? 1 : 0, Data?.Prop[ValueType.PropLock] ?? 0);

    public virtual void JumpHoleStart() { }

    public virtual void JumpHoleComplete() { }

    public override void OnUpdate()
    {
        base.OnUpdate();
        State.Update();
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        State.Destroy();
    }
}
