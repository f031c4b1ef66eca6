namespace Game;

/// <summary>The local player's unit runs where the stick points.</summary>
public class HeroStateRunWithNoTag : ActorStateRunWithNoTag
{
    TargetMoveComponent? Legs => Actor?.Component?.GetOrAddComponent<TargetMoveComponent>();

    public override void Enter()
    {
        if (Legs is { } legs)
            legs.Enable = true;
        Actor?.DoRunAction();
    }

    /// <summary>It is told in every frame that the stick is held.</summary>
    public override void OnBInMove(bool bInMove)
    {
        if (!bInMove)
            base.OnBInMove(false);
    }

    /// <summary>It ends when the server holds the game, even if the stick is held.</summary>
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
        if (Legs is { } legs)
            legs.Enable = false;
        base.Exit();
    }
}
