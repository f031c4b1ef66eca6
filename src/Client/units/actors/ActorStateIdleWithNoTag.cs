namespace Game;

/// <summary>Standing still, without any other action.</summary>
public class ActorStateIdleWithNoTag : ActorStateBase
{
    public override void Enter()
    {
        base.Enter();
        Actor?.DoIdleAction();
    }

    public override void OnIdleWithNoTag() { } // already idle
}
