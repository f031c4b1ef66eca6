/*
 * Steers the camera for the rows of a story. Some rows work through the level data's shared
 * CameraNewTarget and NewTargetPos, others call the camera directly. StoryNodeBase.Update polls
 * StartRequire while a row is pending, runs StartAction, then polls EndRequire each frame, and
 * ends the row after maxKeepingTime (5 seconds) even if that stays false. Destory runs at a
 * story's cleanup, also for rows that never started.
 */
using System.Numerics;
using PallixResource;

namespace Game;

/// <summary>The camera follows a unit. Parameter: the unit.</summary>
public sealed class StoryNodeCameraFollow(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    static LevelData Level => Game.GameData.CurLevelData;

    public override void Destory() => Level.CameraNewTarget = null;

    /// <summary>
    /// FindUnit stores a living unit, which StartAction then dereferences without a check.
    /// </summary>
    protected override bool StartRequire() => FindUnit();

    protected override void StartAction()
    {
        base.StartAction();
        (Level.CameraNewTarget, Level.NewTargetPos) = (unit, unit!.Skin!.Position);
    }

    /// <summary>Ends when another row moves the camera.</summary>
    protected override bool EndRequire()
    {
        if (unit is not { Alive: true })
            return true;
        // Refreshed each frame, because the unit may walk on after the start.
        Level.NewTargetPos = unit.Skin.Position;
        // If another row targets the same unit, the comparison still holds and this row runs on
        // until the time limit.
        return Level.CameraNewTarget != unit;
    }
}

/// <summary>The camera moves to a unit, or back to the player. Parameter: the unit.</summary>
public sealed class StoryNodeCameraMove(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    const float Near = 0.1f;

    static LevelData Level => Game.GameData.CurLevelData;

    public override void Destory() => Level.CameraNewTarget = null;

    protected override bool StartRequire() => FindUnit();

    /// <summary>
    /// For the player the target is null, but NewTargetPos still gets the player's position, which
    /// EndRequire needs.
    /// </summary>
    protected override void StartAction()
    {
        base.StartAction();
        (Level.CameraNewTarget, Level.NewTargetPos) = (Params[0] == playerName ? null : unit, unit!.Skin!.Position);
    }

    /// <summary>
    /// NewTargetPos isn't refreshed here, so the camera must reach the spot where the unit stood at
    /// the start.
    /// </summary>
    protected override bool EndRequire() =>
        Game.LevelManager?.CameraCtrl?.CameraMove is not { } camera || Vector3.Distance(Level.NewTargetPos, camera.PlayerPosition) < Near;
}

/// <summary>The camera zooms in or out. Parameter: how much closer the camera moves.</summary>
public sealed class StoryNodeCameraScale(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    float target;

    static CameraMove? Camera => Game.LevelManager?.CameraCtrl?.CameraMove;

    public override void Destory()
    {
        Camera?.StopCamera();
        Camera?.CurrentDistance = CameraMove.DEFAULT_DISTANCE;
    }

    protected override bool StartRequire() => Camera != null;

    protected override void StartAction()
    {
        base.StartAction();
        // From distance 12, a parameter of 3 gives 9 and -3 gives 15, each then clamped to the
        // limits. Text that isn't a number counts as 0.
        target = Math.Clamp(Camera!.CurrentDistance - Decimal(Params[0]), CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        Camera.ChangeDistance(target, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
    }

    /// <summary>
    /// The comparison is exact, without a tolerance.
    /// </summary>
    protected override bool EndRequire() => Camera == null || Camera.CurrentDistance == target;
}

/// <summary>The camera returns to the player and to the default distance.</summary>
public sealed class StoryNodeCameraReset(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    const float Near = 0.1f;

    static CameraMove? Camera => Game.LevelManager?.CameraCtrl?.CameraMove;

    public override void Destory()
    {
        if (Camera == null || Game.UnitManager.PlayerPosition is not { } player)
            return;
        Game.GameData.CurLevelData.CameraNewTarget = null;
        Camera.PlayerPosition = player;
        Camera.CurrentDistance = CameraMove.DEFAULT_DISTANCE;
    }

    protected override void StartAction()
    {
        base.StartAction();
        Game.GameData.CurLevelData.CameraNewTarget = null;
        Camera?.ChangeDistance(CameraMove.DEFAULT_DISTANCE, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
    }

    /// <summary>
    /// &amp;&amp; binds first: with a camera and a player, both the distance and the position must
    /// have arrived.
    /// </summary>
    protected override bool EndRequire() => Camera == null || Game.UnitManager.PlayerPosition is not { } player
        || Camera.CurrentDistance == CameraMove.DEFAULT_DISTANCE && Vector3.Distance(player, Camera.PlayerPosition) < Near;
}

/// <summary>The camera shakes. Parameters: the seconds, the strength.</summary>
public sealed class StoryNodeCameraShake(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    const float DefaultStrength = 0.5f;

    protected override void StartAction()
    {
        base.StartAction();
        // An empty, missing or unreadable strength parses to 0 and so becomes 0.5.
        float strength = Decimal(Params[1]);
        Game.LevelManager?.CameraCtrl?.ShakeCamera(Decimal(Params[0]), strength == 0 ? DefaultStrength : strength);
    }

    /// <summary>
    /// Zero seconds end the row at its next update; 8 are cut off by the 5-second limit.
    /// </summary>
    protected override bool EndRequire() => SecondsSinceStart >= Decimal(Params[0]);

    protected override void EndAction()
    {
        base.EndAction();
        Game.LevelManager?.CameraCtrl?.ShakeCamera(time: 0, DefaultStrength);
    }
}
