using System.Numerics;

namespace Game;

/// <summary>Follows the player without turning, and stops before the view leaves the room.</summary>
[ForScripts]
public class RogueLikeCameraCtrl(LevelData level, UnitManager units) : CameraCtrl(level, units)
{
    const float ViewAngle = 35;
    const float Rotate = 40;
    const float Distance = 25;

    /// <summary>How much of the area behind the far wall is visible.</summary>
    const float ToShowUpWall = 17;

    /// <summary>How much farther the view goes at the near wall, so that no buttons cover its door.</summary>
    const float ToShowDownDoor = 2;

    readonly UnitManager units = units;

    /// <summary>Half the width of the view at the player's distance.</summary>
    public float LimitX { get; } = (float)(Tan(ViewAngle / 2) * Distance);

    /// <summary>The distance from the point below the camera to the far end of the view, without the area behind the wall.</summary>
    public float LimitUp { get; } = (float)(Height * Tan(90 - Rotate + ViewAngle / 2) - ToShowUpWall);

    /// <summary>The distance from that point to the near end of the view.</summary>
    public float LimitDown { get; } = (float)(Height * Tan(90 - Rotate - ViewAngle / 2) + 1);

    static double Height => Math.Cos(double.DegreesToRadians(90 - Rotate)) * Distance;

    public override void UpdatePos()
    {
        if (GameApp.Instance.StoryManager.GetStorying() || RoomToSee() is not { } room)
        {
            base.UpdatePos();
            return;
        }
        if (units.PlayerPosition is not { } player || Camera is not { } camera
            || GameApp.Instance.LevelManager?.WorldMap is RogueLikeWorldMap { Active: false })
            return;
        camera.Transform.EulerAngles = new Vector3(Rotate, 0, 0);
        camera.FieldOfView = ViewAngle;
        var position = ClampToRoom(player - camera.Transform.Forward * Distance, room.Width, room.Height, room.Middle);
        if (position != camera.Transform.Position)
        {
            camera.Transform.Position = position;
            units.Face2Camera();
        }
        TwinCamera();
    }

    static (float Width, float Height, Vector3 Middle)? RoomToSee() => GameApp.Instance.LevelManager?.WorldMap switch
    {
        RogueLikeWorldMap { CurRoom: var room } map => (room.Width, room.Height, map.RoomOffset),
        RogueLikeCampWorldMap camp => (camp.Width, camp.Height, camp.RoomOffset),
        _ => null,
    };

    /// <summary>If the room is smaller than the view, the camera stays in the middle.</summary>
    Vector3 ClampToRoom(Vector3 position, float width, float height, Vector3 middle)
    {
        position.X = LimitX < width / 2
            ? Math.Clamp(position.X, middle.X - width / 2 + LimitX, middle.X + width / 2 - LimitX)
            : middle.X;
        position.Z = LimitUp - LimitDown < height
            ? Math.Max(Math.Min(position.Z, middle.Z + height / 2 - LimitUp), middle.Z - height / 2 - LimitDown - ToShowDownDoor)
            : -(LimitUp + LimitDown) / 2;
        return position;
    }

    static double Tan(double degrees) => Math.Tan(double.DegreesToRadians(degrees));
}
