using System.Numerics;

namespace Game;

/// <summary>
/// Directions. World angles are in degrees on the ground, from +x toward -z. Depending on the unit, its figure is drawn from
/// two to eight sides, as seen from the camera.
/// </summary>
public partial class UnitBase
{
    public static readonly Vector3 JoystickUP = Vector3.UnitZ;
    public static readonly Vector3 JoystickDown = -Vector3.UnitZ;
    public static readonly Vector3 JoystickLeft = -Vector3.UnitX;
    public static readonly Vector3 JoystickRight = Vector3.UnitX;

    /// <summary>A full turn in thousandths of a radian, in which angles are compared.</summary>
    public const int int2PI = 6283;

    /// <summary>Half a turn in thousandths of a radian.</summary>
    public const int intPI = 3141;

    const float RadiansPerDegree = 0.017453292f;


    /// <summary>The direction in which the unit looks, in whole degrees.</summary>
    public int SkinWorldDir_deg { get; set; }

    public float SkinWorldDir_rad { get; set; }

    /// <summary>Where the joystick points: x is to the right of the camera, z away from it.</summary>
    public Vector3 JoysticksMoveDir { get; set; } = JoystickUP;

    static CameraCtrl? CameraCtrl => GameApp.Instance.LevelManager?.CameraCtrl;

    /// <summary>The joystick's direction in the world. Null without a camera, or while the joystick is released.</summary>
    protected Vector3? JoystickDirection => JoysticksMoveDir != Vector3.Zero && CameraCtrl?.CameraTransf is { } camera
        ? Flat(camera.Forward) * JoysticksMoveDir.Z + Flat(camera.Right) * JoysticksMoveDir.X
        : null;

    public static float GetAngleToPoint(Vector3 from, Vector3 to) => MathF.Atan2(from.Z - to.Z, to.X - from.X) / RadiansPerDegree;

    /// <summary>Reduces an angle in radians to the range from -3.142 to 3.14.</summary>
    public static float reduceAngle(float angle)
    {
        int reduced = (int)(angle * 1000) % int2PI;
        if (reduced < -intPI)
            reduced += int2PI;
        if (reduced >= intPI)
            reduced -= int2PI;
        return reduced / 1000f;
    }

    public static float angleDiff(float a, float b) => reduceAngle(a - b);

    public float UpdateSkinWorldDir2Target(Vector3 target)
    {
        if (Skin == null)
            return 0;
        SkinWorldDir_deg = (int)GetAngleToPoint(Skin.Position, target);
        SkinWorldDir_rad = SkinWorldDir_deg * RadiansPerDegree;
        return SkinWorldDir_deg;
    }

    /// <summary>Turns the unit toward a position.</summary>
    public virtual float Face2TargetPos(Vector3 target)
    {
        float rotation = UpdateSkinWorldDir2Target(target);
        if (Skin != null)
            Skin.FaceDirection = SetRotation(rotation);
        return rotation;
    }

    public void FaceSkin2Camera()
    {
        if (Skin != null && CameraCtrl?.CameraTransf is { } camera)
            Face2TargetPos(Skin.Position - Flat(camera.Forward));
    }

    /// <summary>Turns the unit in the joystick's direction, but not its figure.</summary>
    public void SetMoveDir2JoystickDir()
    {
        if (Skin != null && JoystickDirection is { } direction)
            UpdateSkinWorldDir2Target(Skin.Position + direction);
    }

    /// <summary>The side of the figure that is visible when the unit looks in that direction. Doesn't turn the unit.</summary>
    public ActorFaceEnum SetRotation(float rot) =>
        FaceOf(rot, Data?.FACEING ?? FACEING_MODEL.FACING_MODEL_TWO, CameraCtrl?.CameraRotation ?? 0);

    /// <param name="cameraRotation">Around the vertical axis, in degrees.</param>
    public static ActorFaceEnum FaceOf(float rot, FACEING_MODEL model, float cameraRotation)
    {
        if (model == FACEING_MODEL.FACING_MODEL_NONE)
            return ActorFaceEnum.FACING_DOWN;
        float toCamera = (270 - cameraRotation) * RadiansPerDegree;
        float visibleAngle = reduceAngle(reduceAngle(rot * RadiansPerDegree) + toCamera);
        float down = Math.Abs(angleDiff(visibleAngle, 0));
        float up = Math.Abs(angleDiff(visibleAngle, MathF.PI));
        float left = Math.Abs(angleDiff(visibleAngle, MathF.PI / 2));
        float right = Math.Abs(angleDiff(visibleAngle, -MathF.PI / 2));
        return model switch
        {
            FACEING_MODEL.FACING_MODEL_EIGHT => ChooseFromEight(down, up, left, right),
            FACEING_MODEL.FACING_MODEL_SIX => ChooseFromSix(down, up, left, right),
            FACEING_MODEL.FACING_MODEL_FOUR => ChooseFromFour(down, up, left, right),
            FACEING_MODEL.FACING_MODEL_TWO when reduceAngle(visibleAngle - MathF.PI / 8) > 0 => ActorFaceEnum.FACING_LEFT,
            _ => ActorFaceEnum.FACING_RIGHT,
        };
    }

    public ActorFaceEnum ConvertDirectionServer2Client(float rot) => SetRotation(rot);

    /// <param name="angle">Of the joystick, in degrees: 0 is up, 90 is right.</param>
    public static ActorFaceEnum ConvertDiretionClientAngle2Face(float angle)
    {
        if (angle > 180)
            angle -= 360;
        if (angle < -180)
            angle += 360;
        return angle switch
        {
            >= -45 and <= 45 => ActorFaceEnum.FACING_UP,
            <= -135 or >= 135 => ActorFaceEnum.FACING_DOWN,
            < 0 => ActorFaceEnum.FACING_LEFT,
            _ => ActorFaceEnum.FACING_RIGHT,
        };
    }

    /// <summary>The world angle of a direction on the screen.</summary>
    public int ConvertDiretionClientFace2Server(ActorFaceEnum face)
    {
        if (Skin == null || Engine.Scenes.Camera.Main?.Transform is not { } camera)
            return 0;
        Vector3? direction = face switch
        {
            ActorFaceEnum.FACING_RIGHT => camera.Right,
            ActorFaceEnum.FACING_UP => camera.Forward,
            ActorFaceEnum.FACING_LEFT => -camera.Right,
            ActorFaceEnum.FACING_DOWN => -camera.Forward,
            _ => null,
        };
        return direction is { } found ? (int)GetAngleToPoint(Skin.Position, Skin.Position + found) : 0;
    }

    public static Vector3 ActorFaceEnum2JoystickerDir(ActorFaceEnum face) => face switch
    {
        ActorFaceEnum.FACING_RIGHT => JoystickRight,
        ActorFaceEnum.FACING_LEFT => JoystickLeft,
        ActorFaceEnum.FACING_DOWN => JoystickDown,
        _ => JoystickUP,
    };

    /// <summary>The four sides cover 60 degrees each, the diagonals the rest.</summary>
    static ActorFaceEnum ChooseFromEight(float down, float up, float left, float right)
    {
        const float Side = MathF.PI / 6;
        bool toLeft = left <= right;
        if (Math.Min(left, right) < Side && Math.Min(down, up) >= Side)
            return toLeft ? ActorFaceEnum.FACING_LEFT : ActorFaceEnum.FACING_RIGHT;
        if (down <= up)
            return down < Side ? ActorFaceEnum.FACING_DOWN
                : toLeft ? ActorFaceEnum.FACING_DOWNLEFT : ActorFaceEnum.FACING_DOWNRIGHT;
        return up < Side ? ActorFaceEnum.FACING_UP : toLeft ? ActorFaceEnum.FACING_UPLEFT : ActorFaceEnum.FACING_UPRIGHT;
    }

    static ActorFaceEnum ChooseFromSix(float down, float up, float left, float right)
    {
        if (down <= 2 * right && down <= 2 * left && down <= up)
            return left > right ? ActorFaceEnum.FACING_DOWNRIGHT : ActorFaceEnum.FACING_DOWNLEFT;
        if (up <= 2 * right && up <= down && up <= 2 * left)
            return left > right ? ActorFaceEnum.FACING_UPRIGHT : ActorFaceEnum.FACING_UPLEFT;
        return right <= left && 2 * right <= up && 2 * right <= down ? ActorFaceEnum.FACING_RIGHT : ActorFaceEnum.FACING_LEFT;
    }

    static ActorFaceEnum ChooseFromFour(float down, float up, float left, float right)
    {
        if (down <= right && down <= left && down <= up)
            return ActorFaceEnum.FACING_DOWN;
        if (up <= right && up <= left)
            return ActorFaceEnum.FACING_UP;
        return right <= left ? ActorFaceEnum.FACING_RIGHT : ActorFaceEnum.FACING_LEFT;
    }

    static Vector3 Flat(Vector3 direction) => Vector3.Normalize(direction with { Y = 0 });
}
