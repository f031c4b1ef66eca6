using System.Numerics;

namespace Game;

/// <summary>
/// Walks a unit along a way, to a place or after somebody, and tells when the walk ends. The local player's unit finds ways around
/// others; all others go straight from point to point.
/// </summary>
[ForScripts]
public partial class PathfindingComponent : BaseComponent
{
    public const string Pathfinding_Complete = "Pathfinding_Complete";

    /// <summary>World units by which a search ends nearer than it has to.</summary>
    const float Closer = 0.15f;

    /// <summary>Who is higher up can't be reached.</summary>
    const float HighestTarget = 1.5f;

    readonly PathfindingResult foundResult = new();
    List<Vector3> pathPointList = [];
    int currPathIndex;
    Vector3 moveTargetPos;
    Vector3 destination;

    /// <summary>How near to the end is near enough; and how near the search leads.</summary>
    float arriveRdRaw;
    float arriveRd;

    UnitBase? followedUnit;
    bool followsTarget;

    /// <summary>It has moved meanwhile.</summary>
    bool targetChanged;

    Footsteps footsteps;

    /// <summary>The unit keeps looking where it looks.</summary>
    public bool DisableFace2Direction { get; set; }

    /// <summary>The local player's unit walks through everybody, too.</summary>
    public bool DisableCollider { get; set; }

    public bool DisableRunAnim { get; set; }

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    Role? Role => UnitBase as Role;

    Vector3 Place => Role?.Skin?.Position ?? Vector3.Zero;

    /// <summary>Walks along points. The list is its own from now on.</summary>
    public void Start(List<Vector3> points)
    {
        followsTarget = false;
        destination = points[^1];
        Begin(points);
    }

    public void Start(Vector3 start, Vector3 end) => Start([start, end]);

    /// <summary>Walks to a place.</summary>
    /// <returns>False when no way leads there.</returns>
    public bool Start(Vector3 stPos, Vector3 pos, float rd)
    {
        followsTarget = false;
        (arriveRdRaw, destination) = (rd, pos);
        arriveRd = SearchRadius(rd);
        if (Vector3.Distance(stPos, pos) <= rd)
        {
            StopMoving(true, 0);
            return true;
        }
        if (FindWay(stPos) is not { } points)
            return false;
        Start(points);
        return true;
    }

    /// <summary>Walks after somebody.</summary>
    /// <returns>False when no way leads there.</returns>
    public bool Start(UnitBase followTarget, float rd)
    {
        if (!followTarget.Alive)
        {
            StopMoving(false, PathfindingResult.TargetGone);
            return false;
        }
        (followedUnit, followsTarget, arriveRdRaw, destination) = (followTarget, true, rd, followTarget.Skin.Position);
        if (Vector3.Distance(destination, Place) <= rd)
        {
            StopMoving(true, 0);
            return true;
        }
        arriveRd = targetChanged ? 0 : SearchRadius(rd);
        if (FindWay(Place) is not { } points)
            return false;
        Begin(points);
        return true;
    }

    /// <summary>Ends the walk and tells of it.</summary>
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
        (nearest, sinceProgress) = (float.MaxValue, 0);

        // The first of several is where it stands.
        if (!DisableFace2Direction && (index > 0 || pathPointList.Count == 1))
            UnitBase?.Face2TargetPos(index == pathPointList.Count - 1 ? destination : moveTargetPos);
    }

    public void DoRunAction()
    {
        if (!DisableRunAnim)
            Role?.DoRunAction();
    }

    public override void OnEnable()
    {
        base.OnEnable();
        if (Enable)
            return;
        footsteps.Stop(UnitBase?.Skin);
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
        arriveRd = arriveRdRaw = madeRoom = 0;
        DisableFace2Direction = DisableCollider = DisableRunAnim = targetChanged = false;
        (foundResult.ReachTarget, foundResult.ErrorCode) = (false, 0);
    }

    public override void poolRecycle()
    {
        Reset();
        (followedUnit, followsTarget, footsteps) = (null, false, default);
        base.poolRecycle();
    }

    /// <summary>What is already near enough may be searched for exactly.</summary>
    static float SearchRadius(float rd) => rd == 0 ? 0 : Math.Max(rd - Closer, Closer);

    /// <returns>Null, and the walk has ended, when no way leads there.</returns>
    List<Vector3>? FindWay(Vector3 start)
    {
        bool found = false;
        var points = Map?.FindPathToArea(start, destination, arriveRd, out found);
        if (found && points is { Count: > 0 })
            return points;
        StopMoving(false, PathfindingResult.NoPath);
        return null;
    }

    void Begin(List<Vector3> points)
    {
        pathPointList = points;
        Enable = true;
        SetCurrentMoveIndex(0);
        DoRunAction();
    }

    /// <summary>The end of the way: whom it follows may be elsewhere by now.</summary>
    void CalculatorFollowTarget()
    {
        if (!followsTarget)
        {
            if (!MakeRoom())
                StopMoving(true, 0);
            return;
        }
        if (followedUnit is not { Alive: true } target)
            StopMoving(false, PathfindingResult.TargetGone);
        else if (target.Skin.Position.Y > HighestTarget)
            StopMoving(false, PathfindingResult.TargetTooHigh);
        else if (Vector3.DistanceSquared(target.Skin.Position, destination) >= Same)
        {
            targetChanged = true;
            Start(target, arriveRdRaw);
        }
        else if (!MakeRoom())
            StopMoving(true, 0);
    }
}
