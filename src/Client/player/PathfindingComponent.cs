using System.Numerics;

namespace Game;

/// <summary>
/// Moves a unit along a path, to a position, or to another unit, and reports the end of the walk. The local player's unit avoids
/// obstacles; all others go straight from waypoint to waypoint.
/// </summary>
[ForScripts]
public partial class PathfindingComponent : BaseComponent
{
    public const string Pathfinding_Complete = "Pathfinding_Complete";

    /// <summary>Paths lead this much closer than necessary, so that the unit surely arrives.</summary>
    const float ArrivalMargin = 0.15f;

    const float MaxTargetHeight = 1.5f;

    readonly PathfindingResult foundResult = new();
    List<Vector3> pathPointList = [];
    int currPathIndex;
    Vector3 moveTargetPos;
    Vector3 destination;

    /// <summary>The distance from the destination at which the unit has arrived.</summary>
    float arriveRdRaw;

    /// <summary>The distance from the destination at which the path ends.</summary>
    float arriveRd;

    UnitBase? followedUnit;
    bool followsTarget;

    /// <summary>The followed unit has moved since the first search.</summary>
    bool targetChanged;

    Footsteps footsteps;

    /// <summary>The unit doesn't turn to where it walks.</summary>
    public bool DisableFace2Direction { get; set; }

    /// <summary>The local player's unit ignores obstacles, as all other units do.</summary>
    public bool DisableCollider { get; set; }

    public bool DisableRunAnim { get; set; }

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    Role? Role => UnitBase as Role;

    Vector3 Place => Role?.Skin?.Position ?? Vector3.Zero;

    /// <summary>Walks along a path. The caller must not change the list afterwards.</summary>
    public void Start(List<Vector3> points)
    {
        followsTarget = false;
        destination = points[^1];
        Begin(points);
    }

    public void Start(Vector3 start, Vector3 end) => Start([start, end]);

    /// <summary>Walks to a position.</summary>
    /// <returns>False if there is no path.</returns>
    public bool Start(Vector3 stPos, Vector3 pos, float rd)
    {
        followsTarget = false;
        (arriveRdRaw, destination) = (rd, pos);
        arriveRd = SearchRadius(rd);
        return WalkFrom(stPos);
    }

    /// <summary>Walks to a unit, even if it moves.</summary>
    /// <returns>False if there is no path.</returns>
    public bool Start(UnitBase followTarget, float rd)
    {
        if (!followTarget.Alive)
        {
            StopMoving(bReachEnd: false, PathfindingResult.TargetGone);
            return false;
        }
        (followedUnit, followsTarget, arriveRdRaw, destination) = (followTarget, true, rd, followTarget.Skin.Position);

        // Once the target has moved, the path leads to its exact position. The local player's unit still stops at the distance "rd".
        arriveRd = targetChanged ? 0 : SearchRadius(rd);
        return WalkFrom(Place);
    }

    /// <summary>Ends the walk and reports it.</summary>
    public void StopMoving(bool bReachEnd, int errorCode)
    {
        var player = UnitBase as PlayerSelf;
        Enable = false;
        Reset();
        (foundResult.ReachTarget, foundResult.ErrorCode) = (bReachEnd, errorCode);
        if (player is { Alive: true })
            player.SendSyncPosition(player.Skin.Position, beIdle: true);
        DispatchEvent(Pathfinding_Complete, foundResult);
        GameEvents.Pathfinding_Complete.Raise(foundResult);
    }

    public void SetCurrentMoveIndex(int index)
    {
        if (index >= pathPointList.Count)
            return;
        (currPathIndex, moveTargetPos) = (index, pathPointList[index]);
        (checkedDistance, sinceCheck) = (float.MaxValue, 0);

        // The first waypoint of a path is where the unit stands.
        if (!DisableFace2Direction && (index > 0 || pathPointList.Count == 1))
            UnitBase?.Face2TargetPos(index == pathPointList.Count - 1 ? destination : moveTargetPos);
    }

    public void DoRunAction()
    {
        if (!DisableRunAnim)
            Role?.DoRunAction();
    }

    /// <summary>Plays a footstep whenever a foot touches the ground.</summary>
    public void PlayerSound()
    {
        if (Role?.Skin is { } skin && footsteps.TouchesGround(skin))
            PlayMoveSound();
    }

    public virtual void PlayMoveSound()
    {
        if (Role?.Skin is { } skin)
            footsteps.Play(skin);
    }

    public void StopMoveSound() => footsteps.Stop(UnitBase?.Skin);

    public override void OnEnable()
    {
        base.OnEnable();
        if (Enable)
            return;
        StopMoveSound();
        if (Role != null)
            Role.InForcedMove = false;
    }

    public override void Update()
    {
        if (Role is not { Alive: true } role)
            return;
        if (role is PlayerSelf player && !DisableCollider)
            WalkAround(player);
        else
            WalkStraight(role);
    }

    public void Reset()
    {
        pathPointList = [];
        currPathIndex = 0;
        moveTargetPos = destination = Vector3.Zero;
        arriveRd = arriveRdRaw = secondsMovingAside = 0;
        DisableFace2Direction = DisableCollider = DisableRunAnim = targetChanged = false;
        (foundResult.ReachTarget, foundResult.ErrorCode) = (false, 0);
    }

    public override void poolRecycle()
    {
        Reset();
        (followedUnit, followsTarget, footsteps) = (null, false, default);
        base.poolRecycle();
    }

    static float SearchRadius(float rd) => rd == 0 ? 0 : Math.Max(rd - ArrivalMargin, ArrivalMargin);

    /// <returns>False if there is no path. The walk has ended then.</returns>
    bool WalkFrom(Vector3 start)
    {
        if (Vector3.Distance(start, destination) <= arriveRdRaw)
        {
            StopMoving(bReachEnd: true, errorCode: 0);
            return true;
        }
        bool found = false;
        if (Map?.FindPathToArea(start, destination, arriveRd, out found) is not { Count: > 0 } points || !found)
        {
            StopMoving(bReachEnd: false, PathfindingResult.NoPath);
            return false;
        }
        if (!followsTarget)
            destination = points[^1];
        Begin(points);
        return true;
    }

    void Begin(List<Vector3> points)
    {
        (pathPointList, plannedDistance) = (points, Vector3.Distance(Place, destination));
        Enable = true;
        SetCurrentMoveIndex(0);
        DoRunAction();
    }

    /// <summary>At the end of the path: follows the target if it has moved.</summary>
    void CalculatorFollowTarget()
    {
        var target = followsTarget ? followedUnit : null;
        if (followsTarget && target is not { Alive: true })
            StopMoving(bReachEnd: false, PathfindingResult.TargetGone);
        else if (target?.Skin!.Position.Y > MaxTargetHeight)
            StopMoving(bReachEnd: false, PathfindingResult.TargetTooHigh);
        else if (target != null && Vector3.DistanceSquared(target.Skin!.Position, destination) >= MinSquaredDistance)
        {
            targetChanged = true;
            Start(target, arriveRdRaw);
        }
        else if (!MoveAside())
            StopMoving(bReachEnd: true, errorCode: 0);
    }
}
