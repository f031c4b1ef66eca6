namespace Game;

/// <summary>Walking along a path. Only the local player's unit really does this, in a derived state.</summary>
[ForScripts]
public class ActorStatePathfinding : ActorStateBase
{
    public virtual void Enter(HeroPathfindingInfo info) { }

    public virtual void DoRunAction() => Actor?.DoRunAction();

    public virtual void Reset() { }

    public override void Exit()
    {
        Reset();
        base.Exit();
    }
}
