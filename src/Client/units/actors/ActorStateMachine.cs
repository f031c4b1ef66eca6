using System.Numerics;

namespace Game;

/// <summary>The states of an actor. What it is asked for, its current state decides.</summary>
[ForScripts]
public class ActorStateMachine : GStateMachine
{
    public ActorStateBase? CurActorState => CurState as ActorStateBase;

    public void OnIdleWithNoTag() => CurActorState?.OnIdleWithNoTag();

    public void OnRunWithNoTag() => CurActorState?.OnRunWithNoTag();

    /// <summary>Plays what the server ordered.</summary>
    /// <param name="forceConvert">At once, instead of after what plays now.</param>
    public void OnStateEmpty(List<AnimState_Play> queue, bool forceConvert) => CurActorState?.OnStateEmpty(queue, forceConvert);

    public virtual void OnHeroPathfinding(HeroPathfindingInfo info) => CurActorState?.OnPathfinding(info);

    // For scripts, when they ask the server for a building or a better one.
    public virtual void OnHeroBuilding(string buildName, Vector3 buildPos) => CurActorState?.OnBuilding(buildName, buildPos);

    public virtual void OnHeroBuilding(uint objid) => CurActorState?.OnBuilding(objid);
}
