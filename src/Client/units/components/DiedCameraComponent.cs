using Engine;

namespace Game;

/// <summary>Moves the camera closer for a while when the player comes back to life.</summary>
public sealed class DiedCameraComponent : BaseComponent
{
    /// <summary>How much closer the camera moves, in world units.</summary>
    const float Approach = 10;
    const float StayTimeStandard = 4;

    /// <summary>How many more seconds the camera stays close.</summary>
    float stayTime;

    static CameraMove? CurrentCameraMove => GameApp.Instance.LevelManager?.CameraCtrl?.CameraMove;

    public override void OnEnable()
    {
        base.OnEnable();
        if (!Enable)
            return;
        stayTime = StayTimeStandard;
        CurrentCameraMove?.MoveTowardsNearestPosition(Approach, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
    }

    public override void Update()
    {
        stayTime -= Clock.FrameTime;
        if (stayTime > 0)
            return;
        CurrentCameraMove?.MoveTowardsFarthestPosition(Approach, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        Enable = false;
    }
}
