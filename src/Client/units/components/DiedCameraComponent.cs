using Engine;

namespace Game;

/// <summary>Moves the camera closer for a while when the player comes back to life.</summary>
public sealed class DiedCameraComponent : BaseComponent
{
    const float MaxApproach = 10;
    const float StayTimeStandard = 4;

    /// <summary>How much closer the camera has moved, in world units.</summary>
    float approach;

    /// <summary>How many more seconds the camera stays close.</summary>
    float stayTime;

    static CameraMove? CurrentCameraMove => GameApp.Instance.LevelManager?.CameraCtrl?.CameraMove;

    public override void OnEnable()
    {
        base.OnEnable();
        if (!Enable)
            return;
        stayTime = StayTimeStandard;
        if (CurrentCameraMove is not { } camera)
            return;
        approach = Math.Min(MaxApproach, camera.CurrentDistance - CameraMove.MIN_DISTANCE);
        camera.MoveTowardsNearestPosition(approach, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
    }

    public override void Update()
    {
        stayTime -= Clock.FrameTime;
        if (stayTime > 0)
            return;
        CurrentCameraMove?.MoveTowardsFarthestPosition(approach, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        Enable = false;
    }
}
