using System.Numerics;
using Engine;

namespace Game;

public partial class PathfindingComponent
{
    /// <summary>Squared distance below which two points count as the same.</summary>
    const float MinSquaredDistance = 1e-10f;

    /// <summary>The part of a step that a unit moves aside when it walks straight into an obstacle.</summary>
    const float SideStep = 0.1f;

    /// <summary>Players who walk to the same position keep this distance, so that nobody hides another.</summary>
    const float PlayerDistance = 0.9f;

    const float MaxSecondsMovingAside = 0.4f;

    /// <summary>Seconds without progress after which the path counts as blocked.</summary>
    const float MaxSecondsStuck = 1;

    float secondsMovingAside;

    /// <summary>How far the destination was when the path was found.</summary>
    float plannedDistance;

    /// <summary>The distance to the next waypoint when progress was last checked.</summary>
    float checkedDistance;
    float sinceCheck;

    float StepLength => Role!.Data!.Prop.Speed * Clock.FrameTime;

    Vector3 StepFrom(Vector3 position) => (moveTargetPos - position).Normalized() * StepLength;

    void WalkStraight(Role role)
    {
        var skin = role.Skin!;
        if (!PassWaypoint(role))
            skin.Position += StepFrom(skin.Position);
        if (Enable && role is Player)
            PlayerSound();
    }

    /// <summary>If the current waypoint is within a step, goes on to the next one.</summary>
    bool PassWaypoint(Role role)
    {
        float remainingLength = StepLength - Vector3.Distance(moveTargetPos, role.Skin!.Position);
        if (remainingLength < 0)
            return false;
        var reached = moveTargetPos;
        role.Skin.Position = reached;
        if (++currPathIndex >= pathPointList.Count)
        {
            CalculatorFollowTarget();
            return true;
        }
        SetCurrentMoveIndex(currPathIndex);

        // After a long frame, the rest of the step must not lead past the next waypoint.
        remainingLength = Math.Min(remainingLength, Vector3.Distance(reached, moveTargetPos));
        role.Skin.Position = reached + (moveTargetPos - reached).Normalized() * remainingLength;
        return true;
    }

    void WalkAround(PlayerSelf player)
    {
        if (Map is not { } map)
            return;
        if (followsTarget && followedUnit is not { Alive: true })
        {
            StopMoving(bReachEnd: false, PathfindingResult.TargetGone);
            return;
        }
        var position = player.Skin!.Position;
        if (followsTarget && Vector3.Distance(followedUnit!.Skin!.Position, position) <= arriveRdRaw)
        {
            if (!MoveAside())
                StopMoving(bReachEnd: true, errorCode: 0);
            return;
        }
        PlayerSound();
        if (PassWaypoint(player))
            return;
        if (IsStuck(position))
        {
            FindOtherWay();
            return;
        }
        var step = StepFrom(position);
        bool isLandAhead = map.IsLand(position + step);
        if (map.DetectedBlockTrigger(player, position + step) is { } area)
        {
            TurnAwayFrom(area, position);
            step = StepFrom(position);
        }

        // A player inside an obstacle may walk out of it.
        bool free = map.IsPassable(player, position, out _);
        var next = isLandAhead
            ? StepAroundObstacle(map, player, position, step, free)
            : StepAlongShore(map, player, position, step, free);
        if (next is not { } found || !TryStep(player, found))
            FindOtherWay();
    }

    /// <summary>Obstacles come into view during a long walk. Gives up if the player is no nearer than at the last search.</summary>
    void FindOtherWay()
    {
        if (Vector3.Distance(Place, destination) > plannedDistance - PlayerDistance)
            StopMoving(bReachEnd: false, PathfindingResult.Blocked);
        else if (followsTarget)
            Start(followedUnit!, arriveRdRaw);
        else
            Start(Place, destination, arriveRdRaw);
    }

    /// <summary>Whether the unit is still as far from the next waypoint as a while ago.</summary>
    bool IsStuck(Vector3 position)
    {
        if ((sinceCheck += Clock.FrameTime) <= MaxSecondsStuck)
            return false;
        float before = checkedDistance;
        (checkedDistance, sinceCheck) = (Vector3.Distance(moveTargetPos, position), 0);
        return Math.Abs(checkedDistance - before) < 0.1f;
    }

    /// <summary>
    /// Moves aside at the end of a path if another player stands there. A unit that follows a target keeps its distance from it.
    /// </summary>
    /// <returns>False once there is nothing more to do.</returns>
    bool MoveAside()
    {
        if (secondsMovingAside > MaxSecondsMovingAside || UnitBase is not PlayerSelf player || Map is not { } map)
            return false;
        var position = player.Skin!.Position;
        if (GameApp.Instance.UnitManager.UnitLst.Find(unit => unit is { IsPlayer: true, Alive: true } && unit != player
            && Vector3.Distance(unit.Skin.Position, position) < PlayerDistance) is not { } other)
            return false;
        secondsMovingAside += Clock.FrameTime;
        var goal = followsTarget ? followedUnit!.Skin!.Position with { Y = position.Y } : position;
        var ahead = goal - position;
        var side = ahead.LengthSquared() < MinSquaredDistance
            ? GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf?.Right ?? Vector3.UnitX
            : new Vector3(ahead.Z, 0, -ahead.X);
        side = (side with { Y = 0 }).Normalized() * Math.Min(player.Data!.Prop.Speed * Clock.FrameTime, PlayerDistance);
        if (Vector3.Dot(position - other.Skin!.Position, side) < 0)
            side = -side;
        if (!CanStep(side) && !CanStep(-side))
            return false;
        moveTargetPos = player.Skin.Position;
        return true;

        bool CanStep(Vector3 step)
        {
            var next = position + step;
            if (goal != position)
                next = goal + (next - goal).Normalized() * ahead.Length();
            return map.IsLand(next) && map.IsPassable(player, next, out _) && TryStep(player, next);
        }
    }

    /// <returns>False if the player can't be moved now.</returns>
    static bool TryStep(PlayerSelf player, Vector3 position)
    {
        player.Skin!.Position = position;
        return Vector3.DistanceSquared(player.Skin.Position, position) < MinSquaredDistance;
    }

    /// <summary>Lets the path end outside an area that may not be entered.</summary>
    void TurnAwayFrom(IMapUnit area, Vector3 position)
    {
        var rectangle = new RectangleCollider(
            area.SkinPosition ?? position, area.GetProp(ValueType.PropTriggerLength) / 100f,
            area.GetProp(ValueType.PropTriggerWidth) / 100f, area.GetProp(ValueType.PropRotation));
        pathPointList[^1] = position + rectangle.NearestNormal(position);
        SetCurrentMoveIndex(pathPointList.Count - 1);
    }

    /// <summary>The next step along an obstacle; null if there is none.</summary>
    /// <param name="free">Whether the player isn't inside an obstacle.</param>
    static Vector3? StepAroundObstacle(IWorldMap map, PlayerSelf player, Vector3 position, Vector3 step, bool free)
    {
        var next = position + step;
        if (free && !map.IsPassable(player, next, out var blocker))
        {
            var toBlocker = ((blocker?.SkinPosition ?? next) - position) with { Y = 0 };
            var partIntoBlocker = toBlocker * (Vector3.Dot(step, toBlocker) / Math.Max(toBlocker.LengthSquared(), MinSquaredDistance));
            next = position + (Vector3.DistanceSquared(partIntoBlocker, step) < MinSquaredDistance
                ? new Vector3(-step.Z, 0, step.X) * SideStep
                : step - partIntoBlocker);
            if (!map.IsPassable(player, next, out _))
                return null;
        }
        return map.IsLand(next) ? next : null;
    }

    /// <summary>The next step along a shore. Where no direction stays on land, the step leads over a corner of the water.</summary>
    /// <param name="free">Whether the player isn't inside an obstacle.</param>
    static Vector3 StepAlongShore(IWorldMap map, PlayerSelf player, Vector3 position, Vector3 step, bool free)
    {
        var next = position + step;
        foreach (var part in (ReadOnlySpan<Vector3>)[new(0, 0, step.Z), new(step.X, 0, 0)])
        {
            if (map.IsLand(position + part) && (!free || map.IsPassable(player, position + part, out _)))
                next = position + part;
        }
        return next;
    }
}
