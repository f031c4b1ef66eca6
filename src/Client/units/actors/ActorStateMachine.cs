using System.Numerics;

namespace Game;

/// <summary>The states of an actor. The current state decides about all requests.</summary>
[ForScripts]
public class ActorStateMachine : GStateMachine
{
    public ActorStateBase? CurActorState => CurState as ActorStateBase;

    public void OnIdleWithNoTag() => CurActorState?.OnIdleWithNoTag();

    public void OnRunWithNoTag() => CurActorState?.OnRunWithNoTag();

    /// <summary>Plays animations that the server requested.</summary>
    /// <param name="forceConvert">Interrupt the current animation.</param>
    public void OnStateEmpty(List<AnimState_Play> queue, bool forceConvert) => CurActorState?.OnStateEmpty(queue, forceConvert);

    public virtual void OnHeroPathfinding(HeroPathfindingInfo info) => CurActorState?.OnPathfinding(info);

    // For scripts that send requests to build or improve something.
    public virtual void OnHeroBuilding(string buildName, Vector3 buildPos) => CurActorState?.OnBuilding(buildName, buildPos);

    public virtual void OnHeroBuilding(uint objid) => CurActorState?.OnBuilding(objid);
}
