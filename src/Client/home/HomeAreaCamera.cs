using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Ui;

namespace Game;

/// <summary>
/// Follows the player smoothly within the unlocked land. In build mode, it is farther away, and the player moves it with the
/// walking keys or by dragging the ground.
/// </summary>
[ForScripts]
public class HomeAreaCamera : CameraCtrl
{
    const float DefaultMoveSpeed = 10;
    const float DefaultStayTime = 1.5f;

    /// <summary>The distance in build mode, relative to the normal one.</summary>
    const float BuildScale = 1.5f;

    /// <summary>In world units per second, while a key is pressed.</summary>
    const float KeySpeed = 14;

    const float MoveSpeed = 7;
    const float ScrollSpeed = 100;

    /// <summary>At this distance, the camera has arrived.</summary>
    const float ArrivalDistance = 0.05f;

    /// <summary>From this distance on, the camera jumps.</summary>
    const float JumpDistance = 10;

    readonly LevelData level;
    readonly UnitManager units;
    bool buildModel;
    Vector3 stickDirection;

    /// <summary>Whether the player is dragging the ground.</summary>
    bool isDragging;

    float cameraMoveSpeed = DefaultMoveSpeed;

    /// <summary>How many seconds the camera has been at its target.</summary>
    float stayTime;

    /// <summary>The end of the movement is reported after this many seconds at the target.</summary>
    float stayTimeInterval = DefaultStayTime;

    /// <summary>False after the end of the first movement. Later ones aren't reported.</summary>
    bool reportsMovement = true;

    /// <summary>Whether the arrival at the target was reported. The end of the movement is reported later.</summary>
    bool isArrivalReported;

    public HomeAreaCamera(HomeWorldMap map, LevelData level, UnitManager units) : base(level, units)
    {
        (HomeMap, this.level, this.units) = (map, level, units);
        GameEvents.LevelMsg_OnSceneTouchBegin.Add(TouchSceen);
        GameEvents.LevelMsg_OnResetSceneTouchBegin.Add(ResetTouchSceen);
        GameEvents.LevelMsg_LeftStick.Add(OnStickMoved);
    }

    public HomeWorldMap HomeMap { get; }

    /// <summary>The area in which the player can move the camera.</summary>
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
        (cameraMoveSpeed, stayTimeInterval, stayTime) = (DefaultMoveSpeed, DefaultStayTime, 0);
        isArrivalReported = false;
    }

    /// <returns>The speed at which the camera reaches the scripts' target in that time.</returns>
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
        if (stickDirection != Vector3.Zero)
            MoveDir(-stickDirection.X * KeySpeed * Clock.FrameTime, -stickDirection.Z * KeySpeed * Clock.FrameTime);
        if (isDragging)
            UpdateBuildCamera();
        else
            TurnAndPlace();

        // Players with a mouse can't zoom in any other way, because the wheel turns buildings.
        ApplyZoomKeys();
        move.UpdateMove();
    }

    /// <summary>One finger drags the ground, and two fingers zoom.</summary>
    public void UpdateBuildCamera()
    {
        var touches = Touches.Now;
        if (touches.Length == 0)
            isDragging = false;
        else if (touches.Length == 1 && touches[0].Phase == TouchPhase.Moved)
        {
            var drag = touches[0].Delta * MoveSpeed * Clock.FrameTime * 0.1f;
            MoveDir(drag.X, -drag.Y);
        }
        else if (touches.Length > 1 && touches[0].Phase != TouchPhase.Ended && touches[1].Phase == TouchPhase.Moved)
            Pinch(touches[0], touches[1]);
    }

    /// <summary>Moves the camera's target over the ground, in the opposite direction of the drag.</summary>
    public void MoveDir(float dx, float dy)
    {
        if (CameraTransf is not { } camera || CameraMove is not { } move)
            return;
        var away = Vector3.Normalize(camera.Forward with { Y = 0 });
        move.SetTracePosition(HomeMap.GetNearestRectPosition(move.PlayerPosition - camera.Right * dx - away * dy), immediate: true);

        // Setting the distance places the camera.
        move.CurrentDistance = move.CurrentDistance;
    }

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.LevelMsg_OnSceneTouchBegin.Remove(TouchSceen);
        GameEvents.LevelMsg_OnResetSceneTouchBegin.Remove(ResetTouchSceen);
        GameEvents.LevelMsg_LeftStick.Remove(OnStickMoved);
    }

    Vector3 Target => level.CameraNewTarget != null ? level.NewTargetPos
        : level.DirectTargetPos != Vector3.Zero ? level.DirectTargetPos
        : HomeMap.LookAtPosition;

    void TouchSceen() => isDragging = true;

    void ResetTouchSceen() => isDragging = false;

    void OnStickMoved(Vector3 direction) => stickDirection = direction;

    void Pinch(Touch first, Touch second)
    {
        bool firstMoves = first.Phase == TouchPhase.Moved;
        float spread = (firstMoves && first.Position.X > second.Position.X ? first : second).Delta.X
            - (firstMoves && first.Position.Y < second.Position.Y ? first : second).Delta.Y;
        float change = Math.Abs(spread) * ScrollSpeed * Clock.FrameTime;
        if (spread > 0)
            CameraMove!.MoveTowardsNearestPosition(change, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        else if (spread < 0)
            CameraMove!.MoveTowardsFarthestPosition(change, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
    }

    /// <summary>Moves the camera at a constant speed, and reports when it has arrived.</summary>
    void HandleLerpLookAtPosition(Vector3 target)
    {
        var move = CameraMove!;
        float distance = Vector3.Distance(target, move.PlayerPosition);
        bool canJump = !level.NeedCameraClamp && level.CameraNewTarget == null && level.NewTargetPos == Vector3.Zero;
        if (distance <= ArrivalDistance && move.PlayerPosition != Vector3.Zero)
            ReportArrival();
        else if (move.PlayerPosition == Vector3.Zero || distance >= JumpDistance && canJump)
            move.PlayerPosition = target;
        else
            move.PlayerPosition += (target - move.PlayerPosition) * Math.Min(1, cameraMoveSpeed * Clock.FrameTime / distance);
    }

    void ReportArrival()
    {
        if (!reportsMovement)
            return;
        if (!isArrivalReported)
        {
            isArrivalReported = true;
            GameEvents.CameraMsg_FlollowOver_Immediately.Raise();
        }
        else
            stayTime += Clock.FrameTime;
        if (stayTime < stayTimeInterval)
            return;
        reportsMovement = false;
        ResumeSetStayTime();
        level.DirectTargetPos = Vector3.Zero;
        GameEvents.CameraMsg_FlollowOver.Raise();
    }
}
