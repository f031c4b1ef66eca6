using System.Numerics;

namespace Game;

/// <summary>The local player's unit walks to where it has something to do.</summary>
public sealed class HeroStatePathfinding : ActorStatePathfinding
{
    readonly Action<GEvent> onComplete;
    PathfindingComponent? component;

    public HeroStatePathfinding() => onComplete = OnPurePathfindingComplete;

    public override void Enter(HeroPathfindingInfo info)
    {
        if (Actor is not { Alive: true } actor)
            return;
        component = actor.Component!.GetOrAddComponent<PathfindingComponent>();
        component.AddEventListener(PathfindingComponent.Pathfinding_Complete, onComplete);
        component.DisableFace2Direction = false;
        if (info.TargetUnit is { Alive: true } target)
            component.Start(target, info.ArriveRd);
        else
            component.Start(actor.Skin.Position, info.EndPos, info.ArriveRd);
    }

    /// <summary>Whoever waits finds out by himself whether the unit is near enough.</summary>
    public void OnPurePathfindingComplete(GEvent e)
    {
        GameApp.Instance.InteractionManager.IsPathfindingFinished = true;
        OnIdleWithNoTag();
    }

    public override void Reset()
    {
        if (component == null)
            return;
        component.RemoveEventListener(PathfindingComponent.Pathfinding_Complete, onComplete);
        component.Enable = false;
        component = null;
    }
}
