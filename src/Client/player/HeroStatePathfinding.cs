namespace Game;

/// <summary>The local player's unit walks to where it has something to do.</summary>
public sealed class HeroStatePathfinding : ActorStatePathfinding
{
    /// <summary>How one stands before some structures while using them.</summary>
    internal const int TowardCamera = 1;

    /// <summary>Some structures are used from a place of their own.</summary>
    internal const int FromItsPlace = 1;

    readonly Action<GEvent> onComplete;
    PathfindingComponent? component;
    HeroPathfindingInfo infoCache;

    public HeroStatePathfinding() => onComplete = OnPurePathfindingComplete;

    public override void Enter(HeroPathfindingInfo info)
    {
        if (Actor is not { Alive: true } actor)
            return;
        actor.Owner?.Component?.GetComponent<HomeInteractiveComponent>()?.OnRecvLeftStick(null);
        component = actor.Component!.GetOrAddComponent<PathfindingComponent>();
        component.AddEventListener(PathfindingComponent.Pathfinding_Complete, onComplete);
        component.DisableFace2Direction = false;
        infoCache = TransformEndPos(info);
        if (infoCache is { NeedTransform: false, TargetUnit: { Alive: true } target })
            component.Start(target, infoCache.ArriveRd);
        else
            component.Start(actor.Skin.Position, infoCache.EndPos, infoCache.ArriveRd);
    }

    /// <summary>Whoever waits finds out by himself whether the unit is near enough.</summary>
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

    /// <summary>The place from which a structure is used is given as the camera sees it.</summary>
    static HeroPathfindingInfo TransformEndPos(HeroPathfindingInfo info)
    {
        const float Near = 0.2f;
        if (DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(info.TransformPrefab)
                is not { Perfrom: FromItsPlace } row
            || GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf is not { } camera)
            return info;
        var place = info.EndPos + (camera.Forward with { Y = 0 }).Normalized() * row.Offset.Y
            + (camera.Right with { Y = 0 }).Normalized() * row.Offset.X;
        return info with { EndPos = place, ArriveRd = Near, NeedTransform = true, Orientation = row.Orientation };
    }
}
