namespace Game;

/// <summary>Flies with the camera to the nearest thing that a lesson is about, stays there for a while, and flies back.</summary>
public sealed class CameraGuide
{
    const float SecondsOfFlight = 2;

    /// <summary>Keeps the player from other things during a lesson, but not from seeing where the camera flies.</summary>
    const string Lock = "LockWnd";

    static LevelData Level => GameApp.Instance.GameData.CurLevelData;

    static UnitBase? Player => GameApp.Instance.UnitManager.Self;

    public void Initial()
    {
        GameEvents.BGuide_Msg_Camera_DoStepAction.Add(DoAction);
        GameEvents.LevelMsg_ExitSceneComplete.Add(() => XTimerManager.Instance.Clear(this));
    }

    void DoAction(BGuideStepCamera step)
    {
        XTimerManager.Instance.Clear(this);
        if (GameApp.Instance.UnitManager.GetNearest(step.CameraMoveTo) is not { } unit || Player == null)
        {
            GameEvents.BGuide_Msg_CompeleteStepAction.Raise(step.Id);
            return;
        }
        GameApp.Instance.FairyManager.uiMgr?.CloseWindow(Lock, dispose: false, withAnim: true);
        LookAt(unit);
        XTimerManager.Instance.AddTimer(this, () => LookAt(Player), SecondsOfFlight + step.CameraStaytime);
        XTimerManager.Instance.AddTimer(this, () => End(step), 2 * SecondsOfFlight + step.CameraStaytime);
    }

    static void LookAt(UnitBase? unit)
    {
        if (unit is { Alive: true })
            (Level.CameraNewTarget, Level.NewTargetPos) = (unit, unit.Skin.Position);
    }

    static void End(BGuideStepCamera step)
    {
        Level.CameraNewTarget = null;
        GameApp.Instance.FairyManager.uiMgr?.OpenWindow(Lock, withAnim: true);
        GameEvents.BGuide_Msg_CompeleteStepAction.Raise(step.Id);
    }
}
