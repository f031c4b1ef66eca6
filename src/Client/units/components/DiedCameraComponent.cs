using Engine;

namespace Game;

/// <summary>Moves the camera closer for a while when the player comes back to life.</summary>
public sealed class DiedCameraComponent : BaseComponent
{
    const float NearDis = 10;
    const float StayTimeStandard = 4;
    const float Nearest = 10;
    const float Farthest = 31;

    /// <summary>How many more seconds the camera stays close.</summary>
    float stayTime;

    static CameraMove? CurrentCameraMove => GameApp.Instance.LevelManager?.CameraCtrl?.CameraMove;

    public override void OnEnable()
    {
        base.OnEnable();
        if (!Enable)
            return;
        stayTime = StayTimeStandard;
        CurrentCameraMove?.MoveTowardsNearestPosition(NearDis, Nearest, Farthest);
    }

    public override void Update()
    {
        stayTime -= Clock.FrameTime;
        if (stayTime > 0)
            return;
        CurrentCameraMove?.MoveTowardsFarthestPosition(NearDis, Nearest, Farthest);
        Enable = false;
    }
}
