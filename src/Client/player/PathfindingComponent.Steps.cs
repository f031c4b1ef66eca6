using System.Numerics;
using Engine;

namespace Game;

/// <summary>One frame of a walk.</summary>
public partial class PathfindingComponent
{
    /// <summary>Squared; points nearer to each other are the same.</summary>
    const float Same = 1e-10f;

    /// <summary>Who walks straight at somebody gets around him by such a part of a step to the side.</summary>
    const float SideStep = 0.1f;

    /// <summary>Friends who go to the same thing stand so far from each other: one on the other's place hides him.</summary>
    const float Elbow = 0.9f;

    /// <summary>Seconds in which it makes room at most.</summary>
    const float LongestSideStep = 0.4f;

    /// <summary>A waypoint closer than this counts as reached: rounding can leave a gap that no step closes.</summary>
    const float Touching = 1e-3f;

    /// <summary>Seconds without progress after which the path counts as blocked.</summary>
    const float MaxSecondsStuck = 1;

    float madeRoom;
    float nearest = float.MaxValue;
    float sinceProgress;

    Vector3 StepFrom(Vector3 place) => (moveTargetPos - place).Normalized() * Role!.Data!.Prop.Speed * Clock.FrameTime;

    void WalkStraight(Role role)
    {
        var step = StepFrom(role.Skin!.Position);
        if (!PassPoint(role, step))
            role.Skin.Position += step;
        if (Enable && role is Player && footsteps.Land(role.Skin))
            footsteps.Play(role.Skin);
    }

    /// <summary>Goes on to the next point when this one is within a step.</summary>
    bool PassPoint(Role role, Vector3 step)
    {
        float left = Vector3.Distance(moveTargetPos, role.Skin!.Position);
        if (left > Touching && step.Length() < left)
            return false;
        var reached = moveTargetPos;
        role.Skin.Position = reached;
        if (++currPathIndex >= pathPointList.Count)
        {
            CalculatorFollowTarget();
            return true;
        }
        SetCurrentMoveIndex(currPathIndex);

        // After a frame that took long it is not farther than the next point.
        float over = Math.Clamp(step.Length() - left, 0, Vector3.Distance(reached, moveTargetPos));
        role.Skin.Position = reached + (moveTargetPos - reached).Normalized() * over;
        return true;
    }

    void WalkAround(PlayerSelf player)
    {
        if (Map is not { } map)
            return;
        if (followsTarget && followedUnit is not { Alive: true })
        {
            StopMoving(false, PathfindingResult.TargetGone);
            return;
        }
        var place = player.Skin!.Position;
        if (followsTarget && Vector3.Distance(followedUnit!.Skin!.Position, place) <= arriveRdRaw)
        {
            if (!MakeRoom())
                StopMoving(true, 0);
            return;
        }
        if (footsteps.Land(player.Skin))
            footsteps.Play(player.Skin);
        var step = StepFrom(place);
        if (PassPoint(player, step))
            return;
        if (IsStuck(place))
        {
            StopMoving(false, PathfindingResult.Blocked);
            return;
        }
        bool ground = IsGround(map, place + step);
        if (map.DetectedBlockTrigger(player, place + step) is { } area)
        {
            TurnAwayFrom(area, place);
            step = StepFrom(place);
        }

        // Who stands in somebody walks out of him.
        bool free = map.IsPassable(player, place, out _);
        var next = ground ? Around(map, player, place, step, free) : Along(map, player, place, step, free);
        if (next is not { } found || !TryStep(player, found))
            StopMoving(false, PathfindingResult.Blocked);
    }

    /// <summary>Whether the unit has made no progress towards the next waypoint for a while.</summary>
    bool IsStuck(Vector3 place)
    {
        if ((sinceProgress += Clock.FrameTime) <= MaxSecondsStuck)
            return false;
        float before = nearest;
        (nearest, sinceProgress) = (Vector3.Distance(moveTargetPos, place), 0);
        return nearest > before - 0.1f && nearest < before + 0.1f;
    }

    /// <summary>Who has come near enough goes on around the thing as long as he stands in a friend.</summary>
    bool MakeRoom()
    {
        if (madeRoom > LongestSideStep || UnitBase is not PlayerSelf player || Map is not { } map)
            return false;
        var place = player.Skin!.Position;
        if (FindCompany(player, place) is not { } friend)
            return false;
        madeRoom += Clock.FrameTime;
        var goal = followsTarget ? followedUnit!.Skin!.Position with { Y = place.Y } : place;
        var ahead = goal - place;
        var side = ahead.LengthSquared() < Same
            ? GameApp.Instance.LevelManager?.CameraCtrl?.CameraTransf?.Right ?? Vector3.UnitX
            : new Vector3(ahead.Z, 0, -ahead.X);
        side = (side with { Y = 0 }).Normalized() * Math.Min(player.Data!.Prop.Speed * Clock.FrameTime, Elbow);
        if (Vector3.Dot(place - friend.Skin!.Position, side) < 0)
            side = -side;
        if (!CanStep(side) && !CanStep(-side))
            return false;
        moveTargetPos = player.Skin.Position;
        return true;

        bool CanStep(Vector3 step)
        {
            var next = place + step;
            if (goal != place)
                next = goal + (next - goal).Normalized() * ahead.Length();
            return IsGround(map, next) && map.IsPassable(player, next, out _) && TryStep(player, next);
        }
    }

    static UnitBase? FindCompany(PlayerSelf player, Vector3 place)
    {
        foreach (var unit in GameApp.Instance.UnitManager.UnitLst)
        {
            if (unit is { IsPlayer: true, Alive: true } && unit != player && Vector3.Distance(unit.Skin.Position, place) < Elbow)
                return unit;
        }
        return null;
    }

    /// <summary>Something may hold it back.</summary>
    static bool TryStep(PlayerSelf player, Vector3 place)
    {
        player.Skin!.Position = place;
        return Vector3.DistanceSquared(player.Skin.Position, place) < Same;
    }

    /// <summary>The way ends before an area that nobody may enter.</summary>
    void TurnAwayFrom(IMapUnit area, Vector3 place)
    {
        var rectangle = new RectangleCollider(
            area.SkinPosition ?? place, area.GetProp(ValueType.PropTriggerLength) / 100f,
            area.GetProp(ValueType.PropTriggerWidth) / 100f, area.GetProp(ValueType.PropRotation));
        pathPointList[^1] = place + rectangle.NearestNormal(place);
        SetCurrentMoveIndex(pathPointList.Count - 1);
    }

    /// <returns>Null when nothing leads on.</returns>
    static Vector3? Around(IWorldMap map, PlayerSelf player, Vector3 place, Vector3 step, bool free)
    {
        var next = place + step;
        if (free && !map.IsPassable(player, next, out var blocker))
        {
            var toBlocker = ((blocker?.SkinPosition ?? next) - place) with { Y = 0 };
            var into = toBlocker * (Vector3.Dot(step, toBlocker) / Math.Max(toBlocker.LengthSquared(), Same));
            next = place + (Vector3.DistanceSquared(into, step) < Same
                ? new Vector3(-step.Z, 0, step.X) * SideStep
                : step - into);
            if (!map.IsPassable(player, next, out _))
                return null;
        }
        return IsGround(map, next) ? next : null;
    }

    /// <summary>At a shore only a part of the step stays on land. A corner of water doesn't end the way.</summary>
    static Vector3 Along(IWorldMap map, PlayerSelf player, Vector3 place, Vector3 step, bool free)
    {
        var next = place + step;
        foreach (var part in (ReadOnlySpan<Vector3>)[new(0, 0, step.Z), new(step.X, 0, 0)])
        {
            if (IsGround(map, place + part) && (!free || map.IsPassable(player, place + part, out _)))
                next = place + part;
        }
        return next;
    }

    static bool IsGround(IWorldMap map, Vector3 place) => WorldMapManager.GroundWalkable(map.GetGroundUnderFeet(place));
}
