namespace Game;

public class ActorStateIdleWithNoTag : ActorStateBase
{
    public override void Enter()
    {
        base.Enter();
        Actor?.DoIdleAction();
    }

    public override void OnIdleWithNoTag() { }
}
