using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>Moves a unit as the server requests, with running animations and footsteps for players.</summary>
public class NetPathfindingCompoment : BaseComponent
{
    internal const string PlayerModel = "halvek";

    /// <summary>Players report their position at least this often while they run, with some tolerance for delays.</summary>
    static readonly long maxTicksBetweenReports = TimeSpan.FromSeconds(2.5).Ticks;

    PosSyncPackage pack;

    Footsteps footsteps;

    public PosSyncPackage CurrentPack => pack;

    /// <summary>Whether the unit looks like a player. If so, the client itself chooses the animations for running and standing.</summary>
    public bool IsHalvekModel { get; private set; }

    /// <summary>Whether a player runs, in the animation that the client has chosen.</summary>
    internal bool IsRunning => pack.InitialFlag && IsPlayerOnFoot;

    bool IsPlayerOnFoot => IsHalvekModel && pack.CurrentMoveType == MOVE_TYPE.NOARMAL && UnitBase?.Data != null;

    /// <summary>
    /// Whether another player's client reports this movement at regular intervals. Units that the server itself moves walk until it stops
    /// them.
    /// </summary>
    bool IsReported => IsPlayerOnFoot && UnitBase!.Data is { UserId: not 0 } data && data.Prop[ValueType.PropLock] == 0;

    /// <param name="moveType">One of <see cref="MOVE_TYPE"/>.</param>
    /// <param name="point">The unit's position on the server. For the movement types SKILL and PARABOLA, the end of the movement.</param>
    /// <param name="direction">In degrees.</param>
    public void Go(int moveType, Vector3 point, float direction, float speed, float speedY)
    {
        if (UnitBase is not { Alive: true } unit)
            return;
        pack.InitialFlag = false;
        if (moveType == MOVE_TYPE.TELEPORTING)
        {
            ApplyPosition2Skin(point);
            StopMoving();
            return;
        }
        if (moveType != MOVE_TYPE.SKILL)
            unit.Data.Prop.SetPropUint(ValueType.PropRotation, (int)direction, bSendPropChangeMsg: true);
        if (moveType == MOVE_TYPE.STOP)
        {
            StopMoving();
            return;
        }
        pack = new PosSyncPackage
        {
            CurrentMoveType = moveType,
            Point = unit.Skin.Position,
            StopPoint = point,
            MoveDir_deg = direction,
            CurrentSpeed = speed,
            CurrentSpeedY = speedY,
            CurrentPackTime = Clock.SteadyUtcNow.Ticks,
        };
        if (!pack.Ends)
            (pack.ModifyOffset, pack.StopTime) = (point - pack.Point, long.MaxValue);
        else if (!SetCourse())
        {
            ApplyPosition2Skin(point);
            StopMoving();
            return;
        }
        Enable = true;
        DoRunAction();
        pack.InitialFlag = true;
    }

    public void StopMoving()
    {
        pack.InitialFlag = false;
        Enable = false;
        DoIdleAction();
        StopMoveSound();
    }

    public void DoRunAction()
    {
        if (IsPlayerOnFoot)
            UnitBase!.DoRunAction();
    }

    public void DoIdleAction()
    {
        if (IsPlayerOnFoot)
            UnitBase!.DoIdleAction();
    }

    public void ApplyPosition2Skin(Vector3 point)
    {
        if (UnitBase?.Skin is { } skin)
            skin.Position = point;
    }

    public virtual void PlayMoveSound()
    {
        if (UnitBase?.Skin is { } skin)
            footsteps.Play(skin);
    }

    public void StopMoveSound() => footsteps.Stop(UnitBase?.Skin);

    public override void OnEnable()
    {
        base.OnEnable();
        IsHalvekModel = UnitBase is { Data.Prefab: PlayerModel, IsGhost: false };
    }

    public override void Update()
    {
        if (!pack.InitialFlag)
            return;
        long now = Clock.SteadyUtcNow.Ticks;
        if (IsReported && now - pack.CurrentPackTime > maxTicksBetweenReports)
        {
            StopMoving();
            return;
        }
        if (IsReported && now < pack.StopTime && IsBlocked(pack.StopPoint + pack.StepAt(now)))
            pack.StopTime = now;
        var position = pack.PositionAt(now, out bool complete);
        if (IsPlayerOnFoot && UnitBase?.Skin is { } skin && footsteps.TouchesGround(skin))
            PlayMoveSound();
        ApplyPosition2Skin(position);
        if (complete)
            StopMoving();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        pack = default;
        footsteps = default;
    }

    /// <summary>
    /// Whether a player must have stopped or turned before this position, although the report is still on its way. Otherwise, players would
    /// run through obstacles and then jump back. What the local player has built, and can take apart, doesn't stop others.
    /// </summary>
    bool IsBlocked(Vector3 predicted)
    {
        return !IsFree(predicted) && IsFree(pack.StopPoint);

        bool IsFree(Vector3 position) => GameApp.Instance.LevelManager?.WorldMap is not { } map
            || map.IsLand(position)
            && (map.IsPassable(UnitBase!, position, out var obstacle) || obstacle?.HasAction(Com_Actions.Hammer) == true);
    }

    /// <returns>False if the unit is already there, or would never arrive.</returns>
    bool SetCourse()
    {
        var offset = pack.StopPoint - pack.Point;
        if (pack.CurrentMoveType == MOVE_TYPE.PARABOLA)
            offset.Y = 0;
        float length = offset.Length();
        if (length < 1e-4f || pack.CurrentSpeed <= 0)
            return false;
        float seconds = length / pack.CurrentSpeed;
        float rise = pack.StopPoint.Y - pack.Point.Y;
        pack.DirPoint = offset / length;
        pack.Current_g = 2 * (rise - seconds * pack.CurrentSpeedY) / (seconds * seconds);
        pack.StopTime = pack.CurrentPackTime + (long)(seconds * TimeSpan.TicksPerSecond);
        if (pack.CurrentMoveType == MOVE_TYPE.SKILL)
            pack.MoveDir_deg = Game.UnitBase.GetAngleToPoint(pack.Point, pack.StopPoint);
        return true;
    }
}
