namespace Game;

/// <summary>A unit with a state machine that decides which animation it plays.</summary>
[ForScripts]
public abstract class Actor : UnitBase
{
    /// <summary>Whether the unit is inside a hole that it has jumped into.</summary>
    public bool JumpHole { get; set; }

    /// <summary>0 if the player can control the unit.</summary>
    public int OperationLockStatus { get; set; }

    public bool OperationLock => OperationLockStatus != 0;

    /// <summary>Whether something moves the unit without the player's control.</summary>
    public bool InForcedMove { get; set; }

    public ActorStateMachine State { get; } = new();

    /// <summary>Locks the player's control, or unlocks it unless the server keeps it locked.</summary>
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
