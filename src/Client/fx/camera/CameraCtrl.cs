using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// Leads a level's main camera: it follows the player, turns and zooms with the keys, and shakes. The level makes it when its
/// scene is there and updates it each frame.
/// </summary>
[ForScripts]
public class CameraCtrl
{
    /// <summary>By this name scripts show newcomers where something is.</summary>
    const string Hint = "Pointer";

    const float Pitch = 40;
    const float ZoomStep = 6;
    const float TurnSpeed = 6;

    /// <summary>Degrees between two sides from which the player can look.</summary>
    const float TurnStep = 45;
    const float FollowSpeed = 5;

    /// <summary>Seconds between two times that all pictures are turned to a moving camera.</summary>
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

    /// <summary>The one on the object "Main Camera"; none until the scene has it.</summary>
    public Camera? Camera => camera is { Alive: true } ? camera : camera = Camera.Main;

    public Transform? CameraTransf => Camera?.Transform;

    public CameraMove? CameraMove => Camera?.Object.GetOrAdd<CameraMove>();

    /// <summary>What lies over its picture.</summary>
    public CameraEffect? CameraEffect => Camera?.Object.GetOrAdd<CameraEffect>();

    /// <summary>Where it turns to, in degrees.</summary>
    public float CameraRotation => targetRotation;

    /// <summary>Where it looks now.</summary>
    public float CurRotation
    {
        get => rotation;
        set => rotation = value;
    }

    /// <summary>Setting it tells everybody.</summary>
    public float CameraTargetRotation
    {
        get => targetRotation;
        set
        {
            targetRotation = value;
            GameEvents.LevelMsg_CameraTargetRotation.Raise(value);
        }
    }

    /// <summary>How far it is from a point, squared.</summary>
    public float GetSqrMagnitude(float x, float y, float z) =>
        CameraTransf is { } place ? Vector3.DistanceSquared(place.Position, new Vector3(x, y, z)) : 0;

    public void Update()
    {
        if (Camera != null)
            UpdatePos();
    }

    /// <summary>One frame of its movement.</summary>
    public virtual void UpdatePos()
    {
        if (units.PlayerPosition is not { } player || CameraMove is not { } move)
            return;
        move.PlayerPosition = level.CameraNewTarget == null
            ? player
            : Vector3.Lerp(move.PlayerPosition, level.NewTargetPos, Math.Min(1, Clock.FrameTime * FollowSpeed));
        UpdateView();
    }

    /// <summary>One frame of all that it does wherever it looks: it turns, zooms and shakes.</summary>
    protected void UpdateView()
    {
        var move = CameraMove!;
        bool turning = Turn();
        if (!HearZoomKeys())
            move.CurrentDistance = move.CurrentDistance;
        TurnUnits(turning);
        move.UpdateMove();
        TwinCamera();
    }

    /// <returns>Whether one of them is held.</returns>
    protected bool HearZoomKeys()
    {
        bool free = Stage.Instance.Focus == null;
        if (free && Keys.IsHeld(Key.Minus))
            CameraMove!.MoveTowardsNearestPosition(ZoomStep, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        else if (free && Keys.IsHeld(Key.Equals))
            CameraMove!.MoveTowardsFarthestPosition(ZoomStep, CameraMove.MIN_DISTANCE, CameraMove.MAX_DISTANCE);
        else
            return false;
        return true;
    }

    /// <summary>One frame without keys or shaking.</summary>
    protected void TurnAndPlace()
    {
        bool turning = Turn();
        CameraMove!.CurrentDistance = CameraMove.CurrentDistance;
        TurnUnits(turning);
    }

    /// <summary>One frame of shaking.</summary>
    public void TwinCamera()
    {
        if (shakeTime <= 0 || CameraTransf is not { } place)
            return;
        shakeTime -= Clock.FrameTime;
        var direction = Vector3.Normalize(Dice.InsideUnitSphere());
        place.LocalPosition += new Vector3(direction.X, direction.Y, 0) * shakeStrength;
    }

    /// <param name="time">Seconds; 0 ends it.</param>
    /// <param name="streng">Units of the world.</param>
    public void ShakeCamera(float time, float streng) => (shakeTime, shakeStrength) = (time, streng);

    public virtual void Destroy()
    {
        camera = null;
        rotation = targetRotation = 45;
    }

    /// <summary>To the next side, unless a window has the keys, or the player is shown something on the screen.</summary>
    void HearTurnKeys()
    {
        float step = (Keys.WentDown(Key.Q) ? TurnStep : 0) - (Keys.WentDown(Key.X) ? TurnStep : 0);
        if (step != 0 && Stage.Instance.Focus == null && GRoot.Instance is { ModalWaiting: false, ModalLayer.Parent: null } root
            && root.GetChild(Hint) is not { Visible: true })
            CameraTargetRotation += step;
    }

    /// <returns>Whether it isn't there yet.</returns>
    bool Turn()
    {
        HearTurnKeys();
        float left = targetRotation - rotation;
        if (Math.Abs(left) < 0.01f)
            rotation = targetRotation;
        else
            rotation += left * Math.Clamp(Clock.FrameTime * TurnSpeed, 0.01f, 1);
        CameraTransf!.EulerAngles = new Vector3(Pitch, rotation, 0);
        return left != 0;
    }

    void TurnUnits(bool turning)
    {
        sinceFacesTurned += Clock.FrameTime;
        var place = CameraTransf!.Position;
        if (!turning && (sinceFacesTurned < FaceTurnInterval || place == oldCameraPos))
            return;
        sinceFacesTurned = 0;
        oldCameraPos = place;
        units.Face2Camera();
    }
}
