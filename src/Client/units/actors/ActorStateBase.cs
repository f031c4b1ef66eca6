using System.Numerics;

namespace Game;

/// <summary>
/// One thing that an actor can be busy with. Asked for another, it changes to the state of that kind, if its machine has one.
/// </summary>
[ForScripts]
public abstract class ActorStateBase : GStateBase
{
    /// <summary>None in the pool.</summary>
    public Actor? Actor { get; private set; }

    /// <summary>The server's animation for which it was entered; 0: none.</summary>
    public uint RespAnimationID { get; private set; }

    public uint stateMainTag { get; set; }

    public virtual bool IsRoleCanBreakAnime => false;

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

    /// <summary>The player moves the stick, or lets it go.</summary>
    public virtual void OnBInMove(bool bInMove)
    {
        if (Parent?.CurState is ActorStatePathfinding)
            GameEvents.HeroRunBreakPathFinding.Raise();
        if (bInMove)
            Parent?.ChangeState<ActorStateRunWithNoTag>();
        else
            Parent?.ChangeState<ActorStateIdleWithNoTag>();
    }

    public virtual void OnIdleWithNoTag() => Parent?.ChangeState<ActorStateIdleWithNoTag>();

    public virtual void OnRunWithNoTag() => Parent?.ChangeState<ActorStateRunWithNoTag>();

    public virtual void OnPathfinding(HeroPathfindingInfo info) => Parent?.ChangeState<ActorStatePathfinding>(info);

    public virtual void OnBuilding(string buildName, Vector3 buildPos) => Parent?.ChangeState<HeroStateBuild>(buildName, buildPos);

    public virtual void OnBuilding(uint objid) => Parent?.ChangeState<HeroStateBuild>(objid);

    public virtual void OnStateEmpty(List<AnimState_Play> queue, bool forceConvert) =>
        Parent?.ChangeState<ActorStateEmpty>(queue, forceConvert);

    public override void poolRecycle()
    {
        base.poolRecycle();
        Actor = null;
        RespAnimationID = stateMainTag = 0;
    }
}
