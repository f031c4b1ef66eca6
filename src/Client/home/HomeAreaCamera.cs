using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Ui;

namespace Game;

/// <summary>
/// Glides after the player, as far as his land goes. While he builds it sees more, and he moves it himself: with the keys that
/// he walks with, and by pulling the land.
/// </summary>
[ForScripts]
public class HomeAreaCamera : CameraCtrl
{
    const float UsualMoveSpeed = 10;
    const float UsualStay = 1.5f;

    /// <summary>In build mode, as a part of the usual distance.</summary>
    const float BuildScale = 1.5f;

    /// <summary>In units of the world a second, while a key is held.</summary>
    const float KeySpeed = 14;

    const float MoveSpeed = 7;
    const float ScrollSpeed = 100;

    /// <summary>Nearer than that it has arrived.</summary>
    const float Near = 0.05f;

    /// <summary>Over so long a way it doesn't glide, but jumps.</summary>
    const float Far = 10;

    readonly LevelData level;
    readonly UnitManager units;
    bool buildModel;
    Vector3 stick;

    /// <summary>The player pulls the land.</summary>
    bool isPulling;

    float cameraMoveSpeed = UsualMoveSpeed;

    /// <summary>Seconds since it has arrived, and after how many that is told.</summary>
    float stayTime;
    float stayTimeInterval = UsualStay;

    /// <summary>That it has arrived is told once.</summary>
    bool isFirstFollowEnd = true;
    bool sendImmediatelyMsg;

    public HomeAreaCamera(HomeWorldMap map, LevelData level, UnitManager units) : base(level, units)
    {
        (HomeMap, this.level, this.units) = (map, level, units);
        GameEvents.LevelMsg_OnSceneTouchBegin.Add(TouchSceen);
        GameEvents.LevelMsg_OnResetSceneTouchBegin.Add(ResetTouchSceen);
        GameEvents.LevelMsg_LeftStick.Add(HoldStick);
    }

    public HomeWorldMap HomeMap { get; }

    /// <summary>The land over which it can be moved.</summary>
    public Rect CameraMoveRect => HomeMap.MapRect;

    public bool IsBuildModel
    {
        get => buildModel;
        set
        {
            buildModel = value;
            CameraMove?.ChangeDistanceScale(
                value ? BuildScale : 1,
                CameraMove.MIN_DISTANCE / CameraMove.DEFAULT_DISTANCE,
                CameraMove.MAX_DISTANCE / CameraMove.DEFAULT_DISTANCE);
        }
    }

    public void SetStayTime(float seconds) => stayTimeInterval = seconds;

    public void SetCameraMoveSpeed(float speed) => cameraMoveSpeed = speed;

    public void ResumeSetStayTime()
    {
        (cameraMoveSpeed, stayTimeInterval, stayTime) = (UsualMoveSpeed, UsualStay, 0);
        sendImmediatelyMsg = false;
    }

    /// <returns>The speed that leads it to where scripts want it in so many seconds.</returns>
    public float GetMoveTime(float time) => CameraMove is { } move
        ? Vector3.Distance(move.PlayerPosition, level.DirectTargetPos) / time
        : 0;

    public override void UpdatePos()
    {
        if (CameraMove is not { } move)
            return;
        if (!buildModel)
        {
            if (units.PlayerPosition == null)
                return;
            HandleLerpLookAtPosition(Target);
            UpdateView();
            foreach (var unit in units.UnitLst)
                unit.Skin?.Face2Player();
            return;
        }
        if (level.DirectTargetPos != Vector3.Zero)
            HandleLerpLookAtPosition(level.DirectTargetPos);
        if (stick != Vector3.Zero)
            MoveDir(-stick.X * KeySpeed * Clock.FrameTime, -stick.Z * KeySpeed * Clock.FrameTime);
        if (isPulling)
            UpdateBuildCamera();
        else
            TurnAndPlace();
        ApplyZoomKeys();
        move.UpdateMove();
    }

    /// <summary>Fingers pull the land, and two of them change the distance.</summary>
    public void UpdateBuildCamera()
    {
        var touches = Touches.Now;
        if (touches.Length == 0)
            isPulling = false;
        else if (touches.Length == 1 && touches[0].Phase == TouchPhase.Moved)
        {
            var way = touches[0].Delta * MoveSpeed * Clock.FrameTime * 0.1f;
            MoveDir(way.X, -way.Y);
        }
        else if (touches.Length > 1 && touches[0].Phase != TouchPhase.Ended && touches[1].Phase == TouchPhase.Moved)
            Pinch(touches[0].Phase == TouchPhase.Moved ? touches[0] : default, touches[1]);
    }

    /// <summary>Moves what it looks at over the ground, against the way that a finger goes.</summary>
    public void MoveDir(float dx, float dy)
    {
        if (CameraTransf is not { } camera || CameraMove is not { } move)
            return;
        var away = Vector3.Normalize(camera.Forward with { Y = 0 });
        move.SetTracePosition(HomeMap.GetNearestRectPosition(move.PlayerPosition - camera.Right * dx - away * dy), immediate: true);
        move.CurrentDistance = move.CurrentDistance;
    }

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.LevelMsg_OnSceneTouchBegin.Remove(TouchSceen);
        GameEvents.LevelMsg_OnResetSceneTouchBegin.Remove(ResetTouchSceen);
        GameEvents.LevelMsg_LeftStick.Remove(HoldStick);
    }

    Vector3 Target => level.CameraNewTarget != null ? level.NewTargetPos
        : level.DirectTargetPos != Vector3.Zero ? level.DirectTargetPos
        : HomeMap.LookAtPosition;

    void TouchSceen() => isPulling = true;

    void ResetTouchSceen() => isPulling = false;

    void HoldStick(Vector3 direction) => stick = direction;

    void Pinch(Touch first, Touch second)
    {
        float spread = (first.Position.X > second.Position.X ? first : second).Delta.X
            - (first.Position.Y < second.Position.Y ? first : second).Delta.Y;
        float change = Math.Abs(spread) * ScrollSpeed * Clock.FrameTime;
        if (spread > 0)
            CameraMove!.MoveTowardsNearestPosition(change, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        else if (spread < 0)
            CameraMove!.MoveTowardsFarthestPosition(change, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
    }

    /// <summary>Glides at an even speed, and tells when it has come there for the first time.</summary>
    void HandleLerpLookAtPosition(Vector3 target)
    {
        var move = CameraMove!;
        float distance = Vector3.Distance(target, move.PlayerPosition);
        bool free = !level.NeedCameraClamp && level.CameraNewTarget == null && level.NewTargetPos == Vector3.Zero;
        if (distance <= Near && move.PlayerPosition != Vector3.Zero)
            Settle();
        else if (move.PlayerPosition == Vector3.Zero || distance >= Far && free)
            move.PlayerPosition = target;
        else
            move.PlayerPosition += (target - move.PlayerPosition) * Math.Min(1, cameraMoveSpeed * Clock.FrameTime / distance);
    }

    void Settle()
    {
        if (!isFirstFollowEnd)
            return;
        if (!sendImmediatelyMsg)
        {
            sendImmediatelyMsg = true;
            GameEvents.CameraMsg_FlollowOver_Immediately.Raise();
        }
        else
            stayTime += Clock.FrameTime;
        if (stayTime < stayTimeInterval)
            return;
        isFirstFollowEnd = false;
        ResumeSetStayTime();
        level.DirectTargetPos = Vector3.Zero;
        GameEvents.CameraMsg_FlollowOver.Raise();
    }
}
