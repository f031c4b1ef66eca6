namespace Game;

/// <summary>The local player's unit runs in the direction of the stick.</summary>
public class HeroStateRunWithNoTag : ActorStateRunWithNoTag
{
    TargetMoveComponent? Movement => Actor?.Component?.GetOrAddComponent<TargetMoveComponent>();

    public override void Enter()
    {
        Movement?.Enable = true;
        Actor?.DoRunAction();
    }

    /// <summary>Called with true in every frame while the stick is held.</summary>
    public override void OnBInMove(bool bInMove)
    {
        if (!bInMove)
            base.OnBInMove(bInMove: false);
    }

    /// <summary>The unit also stops while the server pauses the game.</summary>
    public override void Update()
    {
        base.Update();
        if (GameApp.Instance.LevelManager is { isPause: true })
            OnIdleWithNoTag();
        else
            Actor?.faceToJoystick();
    }

    public override void Exit()
    {
        Movement?.Enable = false;
        base.Exit();
    }
}
