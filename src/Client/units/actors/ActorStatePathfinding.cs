namespace Game;

/// <summary>Walking along a path. Only the local player's unit finds paths, see <see cref="HeroStatePathfinding"/>.</summary>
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
