namespace Game;

/// <summary>The local player's unit walks to a position or unit, usually for an action there.</summary>
public sealed class HeroStatePathfinding : ActorStatePathfinding
{
    /// <summary>The player faces the camera while using structures with this orientation.</summary>
    internal const int TowardCamera = 1;

    /// <summary>Structures with this value of Perfrom are used from a position that the tables define.</summary>
    internal const int FromFixedPosition = 1;

    readonly Action<GEvent> onComplete;
    PathfindingComponent? component;
    HeroPathfindingInfo infoCache;

    public HeroStatePathfinding() => onComplete = OnPurePathfindingComplete;

    public override void Enter(HeroPathfindingInfo info)
    {
        if (Actor is not { Alive: true } actor)
            return;
        // Stand up first.
        actor.Owner?.Component?.GetComponent<HomeInteractiveComponent>()?.OnRecvLeftStick(null);
        component = actor.Component!.GetOrAddComponent<PathfindingComponent>();
        component.AddEventListener(PathfindingComponent.Pathfinding_Complete, onComplete);
        component.DisableFace2Direction = false;
        infoCache = TransformEndPos(info);
        FindPath();
    }

    /// <summary>Also called when the server has moved the player: obstacles may block the old path from there.</summary>
    internal void FindPath()
    {
        if (infoCache is { NeedTransform: false, TargetUnit: { Alive: true } target })
            component?.Start(target, infoCache.ArriveRd);
        else
            component?.Start(Actor!.Skin!.Position, infoCache.EndPos, infoCache.ArriveRd);
    }

    /// <summary>Also called when the walk has failed: the action itself checks whether the unit is close enough.</summary>
    public void OnPurePathfindingComplete(GEvent e)
    {
        GameApp.Instance.InteractionManager.IsPathfindingFinished = true;
        if (infoCache.Orientation == TowardCamera && Actor?.Skin is { } skin)
            skin.FaceDirection = ActorFaceEnum.FACING_DOWN;
        OnIdleWithNoTag();
    }

    public override void Reset()
    {
        if (component == null)
            return;
        component.RemoveEventListener(PathfindingComponent.Pathfinding_Complete, onComplete);
        component.Enable = false;
        component = null;
        infoCache = default;
    }

    /// <summary>Replaces the position of a structure by the position from which players use it. The tables define the offset relative to the camera.</summary>
    static HeroPathfindingInfo TransformEndPos(HeroPathfindingInfo info)
    {
        const float Near = 0.2f;
        if (DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(info.TransformPrefab)
                is not { Perfrom: FromFixedPosition } row
            || GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf is not { } camera)
            return info;
        var position = info.EndPos + (camera.Forward with { Y = 0 }).Normalized() * row.Offset.Y
            + (camera.Right with { Y = 0 }).Normalized() * row.Offset.X;
        return info with { EndPos = position, ArriveRd = Near, NeedTransform = true, Orientation = row.Orientation };
    }
}
