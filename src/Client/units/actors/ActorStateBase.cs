using System.Numerics;

namespace Game;

/// <summary>
/// A state of an actor, such as running. Methods like <see cref="OnRunWithNoTag"/> change to another state if the actor has it.
/// </summary>
[ForScripts]
public abstract class ActorStateBase : GStateBase
{
    /// <summary>Null in the pool.</summary>
    public Actor? Actor { get; private set; }

    /// <summary>The server's id of the animation that caused this state; 0 if there is none.</summary>
    public uint RespAnimationID { get; private set; }

    // For scripts. The client itself doesn't use these two.
    public uint stateMainTag { get; set; }

    public virtual bool IsRoleCanBreakAnime => false;

    /// <summary>Whether the unit can't move in this state.</summary>
    public virtual bool IsBusy => false;

    public void Initial(Actor actor) => Actor = actor;

    public virtual void Enter(uint serverAnimationId)
    {
        RespAnimationID = serverAnimationId;
        Enter();
    }

    public override void Exit()
    {
        RespAnimationID = 0;
        base.Exit();
    }

    /// <summary>Called when the player moves or releases the joystick.</summary>
    public virtual void OnBInMove(bool bInMove)
    {
        if (Parent?.CurState is ActorStatePathfinding)
            GameEvents.HeroRunBreakPathFinding.Raise();
        if (bInMove)
            Parent?.ChangeState<ActorStateRunWithNoTag>();
        else
            Parent?.ChangeState<ActorStateIdleWithNoTag>();
    }

    /// <summary>Changes to standing still, without any other action.</summary>
    public virtual void OnIdleWithNoTag() => Parent?.ChangeState<ActorStateIdleWithNoTag>();

    public virtual void OnRunWithNoTag() => Parent?.ChangeState<ActorStateRunWithNoTag>();

    public virtual void OnPathfinding(HeroPathfindingInfo info) => Parent?.ChangeState<ActorStatePathfinding>(info);

    public virtual void OnBuilding(string buildName, Vector3 buildPos) => Parent?.ChangeState<HeroStateBuild>(buildName, buildPos);

    public virtual void OnBuilding(uint objid) => Parent?.ChangeState<HeroStateBuild>(objid);

    public virtual void OnStateEmpty(AnimationQueue queue, bool forceConvert) =>
        Parent?.ChangeState<ActorStateEmpty>(queue, forceConvert);

    public override void poolRecycle()
    {
        base.poolRecycle();
        Actor = null;
        RespAnimationID = stateMainTag = 0;
    }
}
