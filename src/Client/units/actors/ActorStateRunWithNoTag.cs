namespace Game;

/// <summary>Running as long as the stick is held.</summary>
public class ActorStateRunWithNoTag : ActorStateBase
{
    public override void Enter()
    {
        base.Enter();
        Actor?.Skin?.DoAction("run_loop", true, "", "", 0, 1);
    }
}
