using System.Numerics;

namespace Game;

/// <summary>The states of an actor. All requests go to the current state, which can ignore them.</summary>
[ForScripts]
public class ActorStateMachine : GStateMachine
{
    public ActorStateBase? CurActorState => CurState as ActorStateBase;

    /// <summary>Requests to stand still, without any other action.</summary>
    public void OnIdleWithNoTag() => CurActorState?.OnIdleWithNoTag();

    /// <summary>Requests to run, without any other action.</summary>
    public void OnRunWithNoTag() => CurActorState?.OnRunWithNoTag();

    /// <summary>Plays animations that the server requested.</summary>
    /// <param name="forceConvert">Interrupt the current animation.</param>
    public void OnStateEmpty(AnimationQueue queue, bool forceConvert) => CurActorState?.OnStateEmpty(queue, forceConvert);

    public virtual void OnHeroPathfinding(HeroPathfindingInfo info) => CurActorState?.OnPathfinding(info);

    // For scripts that send requests to build or improve something.
    public virtual void OnHeroBuilding(string buildName, Vector3 buildPos) => CurActorState?.OnBuilding(buildName, buildPos);

    public virtual void OnHeroBuilding(uint objid) => CurActorState?.OnBuilding(objid);
}
