using System.Numerics;
using Engine;

namespace Game;

/// <summary>Moves the local player's unit in the direction of the stick, along shores and around obstacles.</summary>
public sealed class TargetMoveComponent : BaseComponent
{
    /// <summary>Squared length below which a step counts as none.</summary>
    const float MinStep = 1e-10f;

    /// <summary>Longer frames are divided into steps of this length, because a single large step would stop far before an obstacle.</summary>
    const float MaxSeconds = 0.05f;

    Footsteps footsteps;

    /// <summary>An area that may not be entered blocks the unit.</summary>
    bool isBlocked;

    public Role? Role => UnitBase as Role;

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    public override void Update()
    {
        if (Role is not { Alive: true } role || role.State.CurActorState is { IsBusy: true })
            return;
        UpdateMove();
        if (footsteps.TouchesGround(role.Skin))
            PlayMoveSound();
    }

    public void UpdateMove()
    {
        if (Role is { Alive: true } role && Map is { } map)
            UpdateMoveDir(role.IsGhost || !map.IsPassable(role, role.Skin.Position, out _));
    }

    /// <param name="ignoresObstacles">Obstacles don't block the unit, because it is a ghost, or because it must get out of an obstacle.</param>
    public void UpdateMoveDir(bool ignoresObstacles)
    {
        int steps = Math.Max(1, (int)MathF.Ceiling(Clock.FrameTime / MaxSeconds));
        for (int i = 0; i < steps; i++)
            Step(Clock.FrameTime / steps, ignoresObstacles);
    }

    void Step(float seconds, bool ignoresObstacles)
    {
        if (Role is not { Alive: true } role || Map is not { } map || role.JoysticksMoveDir == Vector3.Zero)
            return;
        role.SetMoveDir2JoystickDir();
        var position = role.Skin.Position;
        float length = role.Data.Prop.Speed * seconds;
        var (sin, cos) = MathF.SinCos(role.SkinWorldDir_rad);
        var step = new Vector3(cos, 0, -sin) * length;
        IMapUnit? blocker = null;
        bool free = ignoresObstacles || map.IsPassable(role, position + step, out blocker);
        if (map.DetectedBlockTrigger(role, position + step) != null)
        {
            role.InForcedMove = isBlocked = true;
            return;
        }
        Unblock(role);
        bool ground = map.IsLand(position + step);
        if (free && ground)
        {
            role.Skin.Position = position + step;
            return;
        }
        var nextPosition = ground ? StepAroundObstacle(blocker, position, step) : StepAlongShore(map, role, position, step, ignoresObstacles);
        if (nextPosition is not { } detour || !IsFree(map, role, position + detour, ignoresObstacles))
            return;
        role.UpdateSkinWorldDir2Target(position + detour);
        role.Skin.Position = position + detour;
    }

    public void PlayMoveSound()
    {
        if (Role is { Alive: true, IsGhost: false } role)
            footsteps.Play(role.Skin);
    }

    public void StopMoveSound() => footsteps.Stop(Role?.Skin);

    /// <summary>Called when the component is enabled or disabled.</summary>
    public override void OnEnable()
    {
        base.OnEnable();
        if (Enable)
            return;
        StopMoveSound();
        if (Role != null)
            Unblock(Role);
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        (footsteps, isBlocked) = (default, false);
    }

    /// <summary>Called when the unit moves in another direction, or stops.</summary>
    void Unblock(Role role)
    {
        if (isBlocked)
            role.InForcedMove = isBlocked = false;
    }

    static bool IsFree(IWorldMap map, Role role, Vector3 position, bool ignoresObstacles) =>
        map.IsLand(position) && (ignoresObstacles || map.IsPassable(role, position, out _));

    /// <summary>The part of the step that leads along the obstacle.</summary>
    static Vector3? StepAroundObstacle(IMapUnit? blocker, Vector3 position, Vector3 step)
    {
        if (blocker?.SkinPosition is not { } other)
            return null;
        var toBlocker = other with { Y = 0 } - position;
        float square = toBlocker.LengthSquared();
        return square < MinStep ? step : step - toBlocker * (Vector3.Dot(step, toBlocker) / square);
    }

    /// <summary>The direction in which the step stays on land, with the same length.</summary>
    static Vector3? StepAlongShore(IWorldMap map, Role role, Vector3 position, Vector3 step, bool ignoresObstacles)
    {
        var direction = Vector3.Zero;
        foreach (var part in (ReadOnlySpan<Vector3>)[new(0, 0, step.Z), new(step.X, 0, 0)])
        {
            if (IsFree(map, role, position + part, ignoresObstacles))
                direction += part;
        }
        return direction.LengthSquared() < MinStep ? null : Vector3.Normalize(direction) * step.Length();
    }
}
