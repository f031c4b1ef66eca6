namespace Game;

/// <summary>Running while the player holds the joystick.</summary>
public class ActorStateRunWithNoTag : ActorStateBase
{
    public override void Enter()
    {
        base.Enter();
        Actor?.Skin?.DoAction("run_loop", loop: true);
    }
}
