using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// Controls the main camera of a level: follows the player, turns and zooms with keys, and shakes.
/// </summary>
[ForScripts]
public class CameraCtrl
{
    /// <summary>The UI object with which scripts point at something.</summary>
    const string Pointer = "Pointer";

    const float Pitch = 40;
    const float ZoomStep = 6;
    const float TurnSpeed = 6;

    /// <summary>Degrees that a key turns the camera.</summary>
    const float TurnStep = 45;
    const float FollowSpeed = 5;

    /// <summary>Seconds after which all units face a moving camera again.</summary>
    const float FaceTurnInterval = 0.5f;

    readonly LevelData level;
    readonly UnitManager units;
    Camera? camera;
    float rotation;
    float targetRotation;
    float sinceFacesTurned;
    Vector3 oldCameraPos;
    float shakeTime;
    float shakeStrength = 0.5f;

    public CameraCtrl(LevelData level, UnitManager units)
    {
        this.level = level;
        this.units = units;
        rotation = targetRotation = level.camera_rotation;
        if (CameraMove is { } move)
            move.startTime = Clock.RealTime;
    }

    /// <summary>The camera of the object "Main Camera"; null until the scene is loaded.</summary>
    public Camera? Camera => camera is { Alive: true } ? camera : camera = Camera.Main;

    public Transform? CameraTransf => Camera?.Transform;

    public CameraMove? CameraMove => Camera?.Object.GetOrAdd<CameraMove>();

    /// <summary>The effects over the picture of the world.</summary>
    public CameraEffect? CameraEffect => Camera?.Object.GetOrAdd<CameraEffect>();

    public CameraGuide CameraGuide => GameApp.Instance.CameraGuide;

    /// <summary>The direction to which the camera turns, in degrees.</summary>
    public float CameraRotation => targetRotation;

    /// <summary>The current direction, in degrees.</summary>
    public float CurRotation
    {
        get => rotation;
        set => rotation = value;
    }

    /// <summary>Raises an event when it is set.</summary>
    public float CameraTargetRotation
    {
        get => targetRotation;
        set
        {
            targetRotation = value;
            GameEvents.LevelMsg_CameraTargetRotation.Raise(value);
        }
    }

    /// <summary>The squared distance of the camera from a point.</summary>
    public float GetSqrMagnitude(float x, float y, float z) =>
        CameraTransf is { } transform ? Vector3.DistanceSquared(transform.Position, new Vector3(x, y, z)) : 0;

    public void Update()
    {
        if (Camera != null)
            UpdatePos();
    }

    /// <summary>Moves the camera in each frame.</summary>
    public virtual void UpdatePos()
    {
        if (units.PlayerPosition is not { } player || CameraMove is not { } move)
            return;
        move.PlayerPosition = level.CameraNewTarget == null
            ? player
            : Vector3.Lerp(move.PlayerPosition, level.NewTargetPos, Math.Min(1, Clock.FrameTime * FollowSpeed));
        UpdateView();
    }

    /// <summary>Turns, zooms and shakes the camera, whatever it follows.</summary>
    protected void UpdateView()
    {
        var move = CameraMove!;
        bool turning = Turn();

        // Setting the distance places the camera.
        if (!ApplyZoomKeys())
            move.CurrentDistance = move.CurrentDistance;
        TurnUnits(turning);
        move.UpdateMove();
        TwinCamera();
    }

    /// <returns>Whether a zoom key is held.</returns>
    protected bool ApplyZoomKeys()
    {
        bool hasNoFocus = Stage.Instance.Focus == null;
        if (hasNoFocus && IsPressed(Key.Minus))
            CameraMove!.MoveTowardsNearestPosition(ZoomStep, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        else if (hasNoFocus && IsPressed(Key.Equals))
            CameraMove!.MoveTowardsFarthestPosition(ZoomStep, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        else
            return false;
        return true;

        // A short press may start and end within a slow frame.
        static bool IsPressed(Key key) => Keys.IsHeld(key) || Keys.WentDown(key);
    }

    /// <summary>Like <see cref="UpdateView"/>, without zoom keys and shaking.</summary>
    protected void TurnAndPlace()
    {
        bool turning = Turn();
        // Setting the distance places the camera.
        CameraMove!.CurrentDistance = CameraMove.CurrentDistance;
        TurnUnits(turning);
    }

    /// <summary>Shakes the camera for a frame.</summary>
    public void TwinCamera()
    {
        if (shakeTime <= 0 || CameraTransf is not { } transform)
            return;
        shakeTime -= Clock.FrameTime;
        var direction = Vector3.Normalize(Dice.InsideUnitSphere());
        transform.LocalPosition += new Vector3(direction.X, direction.Y, 0) * shakeStrength;
    }

    /// <param name="time">In seconds; 0 stops the shaking.</param>
    /// <param name="streng">In world units.</param>
    public void ShakeCamera(float time, float streng) => (shakeTime, shakeStrength) = (time, streng);

    public virtual void Destroy()
    {
        camera = null;
        rotation = targetRotation = 45;
    }

    /// <summary>Keys turn the camera, unless a window has the focus or a script points at something.</summary>
    void ApplyTurnKeys()
    {
        float step = (Keys.WentDown(Key.Q) ? TurnStep : 0) - (Keys.WentDown(Key.X) ? TurnStep : 0);
        if (step != 0 && Stage.Instance.Focus == null && GRoot.Instance is { ModalWaiting: false, ModalLayer.Parent: null } root
            && root.GetChild(Pointer) is not { Visible: true })
            CameraTargetRotation += step;
    }

    /// <returns>Whether the camera is still turning.</returns>
    bool Turn()
    {
        ApplyTurnKeys();
        float remaining = targetRotation - rotation;
        if (Math.Abs(remaining) < 0.01f)
            rotation = targetRotation;
        else
            rotation += remaining * Math.Clamp(Clock.FrameTime * TurnSpeed, 0.01f, 1);
        CameraTransf!.EulerAngles = new Vector3(Pitch, rotation, 0);
        return remaining != 0;
    }

    void TurnUnits(bool turning)
    {
        sinceFacesTurned += Clock.FrameTime;
        var position = CameraTransf!.Position;
        if (!turning && (sinceFacesTurned < FaceTurnInterval || position == oldCameraPos))
            return;
        sinceFacesTurned = 0;
        oldCameraPos = position;
        units.Face2Camera();
    }
}
