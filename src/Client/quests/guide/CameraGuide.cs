using System.Numerics;

namespace Game;

/// <summary>Shows the player the nearest object that a lesson is about: the camera flies there, stays for a while, and flies back.</summary>
[ForScripts]
public sealed class CameraGuide
{
    const float SecondsOfFlight = 2;

    /// <summary>Blocks clicks during a lesson. It is closed while the camera is away, because it would cover the view.</summary>
    const string Lock = "LockWnd";

    BGuideStepCamera? current;

    static LevelData Level => GameApp.Instance.GameData.CurLevelData;

    static UnitBase? Player => GameApp.Instance.UnitManager.Self;

    static HomeAreaCamera? HomeCamera => GameApp.Instance.LevelManager?.CameraCtrl as HomeAreaCamera;

    internal void Initial()
    {
        GameEvents.BGuide_Msg_Camera_DoStepAction.Add(DoAction);
        GameEvents.LevelMsg_ExitSceneComplete.Add(Complete);
    }

    public void DoAction(BGuideStepCamera step)
    {
        if (GameApp.Instance.UnitManager.GetNearest(step.CameraMoveTo) is not { } unit || Player == null)
        {
            GameEvents.BGuide_Msg_CompeleteStepAction.Raise(step.Id);
            return;
        }
        Stop();
        current = step;
        GameApp.Instance.FairyManager.uiMgr?.CloseWindow(Lock, dispose: false, withAnim: true);
        FlyTo(unit);
        XTimerManager.Instance.AddTimer(this, () => FlyTo(Player), SecondsOfFlight + step.CameraStaytime);
        XTimerManager.Instance.AddTimer(this, End, 2 * SecondsOfFlight + step.CameraStaytime);
        XTimerManager.Instance.AddUpdate(this, EndWithoutPlayer);
    }

    static void FlyTo(UnitBase? unit)
    {
        if (unit is not { Alive: true })
            return;
        (Level.CameraNewTarget, Level.NewTargetPos) = (unit, unit.Skin.Position);

        // The camera at home moves at a constant speed.
        if (HomeCamera is { CameraMove: { } move } camera)
            camera.SetCameraMoveSpeed(Vector3.Distance(move.PlayerPosition, unit.Skin.Position) / SecondsOfFlight);
    }

    void Stop()
    {
        XTimerManager.Instance.Clear(this);
        XTimerManager.Instance.RemoveUpdate(this, EndWithoutPlayer);
    }

    void EndWithoutPlayer(object guide)
    {
        if (Player is not { Alive: true })
            End();
    }

    void End()
    {
        GameApp.Instance.FairyManager.uiMgr?.OpenWindow(Lock, withAnim: true);
        Complete();
    }

    void Complete()
    {
        Stop();
        if (current is not { } step)
            return;
        current = null;
        Level.CameraNewTarget = null;
        HomeCamera?.ResumeSetStayTime();
        GameEvents.BGuide_Msg_CompeleteStepAction.Raise(step.Id);
    }
}
