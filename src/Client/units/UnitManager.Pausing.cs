/*
 * Pausing halts the player's unit, CdManager and the path finding of living units. Resuming only
 * restarts CdManager and releases the player: other units aren't told to move on.
 */
namespace Game;

/// <summary>For scripts: stops all units while something else is shown.</summary>
public partial class UnitManager
{
    const float PauseLockSeconds = 0.3f;

    public void PauseGame()
    {
        PausePlayerSelf();
        GameApp.Instance.CdManager.Pause(true);
        foreach (var unit in UnitLst)
        {
            if (unit.Alive && unit.Component?.GetComponent<NetPathfindingCompoment>() is { Enable: true } moving)
                moving.StopMoving();
        }
    }

    public void ResumeGame()
    {
        GameEvents.LevelMsg_SkillChanged.Raise();
        GameApp.Instance.CdManager.Pause(false);
        ResumePlayerSelf();
    }

    public void PausePlayerSelf()
    {
        if (Self?.Skin is not { } skin)
            return;
        // This lock runs for 0.3 seconds. ResumePlayerSelf doesn't lift it, but only clears
        // InForcedMove, which stays set until then.
        Self.SetTimeOutOperationLock(PauseLockSeconds);
        Self.SendSyncPosition(skin.Position, beIdle: true);
        Self.SetMoveDir2JoystickDir();
        Self.InForcedMove = true; // Otherwise, the player could go on moving.
        Self.State.OnIdleWithNoTag();
    }

    public void ResumePlayerSelf()
    {
        if (Self != null)
            Self.InForcedMove = false;
    }
}
