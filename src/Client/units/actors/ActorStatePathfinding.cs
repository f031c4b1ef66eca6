namespace Game;

/// <summary>On the way to somewhere. Only the local player's own kind finds ways.</summary>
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
