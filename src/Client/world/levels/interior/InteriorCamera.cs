using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Stands still where it sees the whole room; a wide room on a narrow screen widens its view.</summary>
public class InteriorCamera : CameraCtrl
{
    /// <summary>Degrees by which it looks down.</summary>
    const float Rotate = 40;

    /// <summary>Beyond the walls there is nothing to see.</summary>
    static readonly Color beyond = new(0.23f, 0.16f, 0.15f);

    public InteriorCamera(InteriorWorldMap worldMap, LevelData level, UnitManager units) : base(level, units) =>
        Initial(worldMap);

    /// <summary>It neither follows the player nor turns.</summary>
    public override void UpdatePos() { }

    void Initial(InteriorWorldMap room)
    {
        if (Camera is not { } camera)
            return;
        camera.Background = beyond;
        camera.Transform.EulerAngles = new Vector3(Rotate, 0, 0);
        float half = camera.FieldOfView / 2;
        float across = MathF.Atan(camera.Aspect * MathF.Sin(float.DegreesToRadians(half)));
        float far = Tan(90 - Rotate + half);
        float near = Tan(90 - Rotate - half);
        float y = (2 * room.Deepth + room.DeepthWall + room.Height * far) / (far - near);
        camera.Transform.Position = new Vector3(0, y, -(room.Deepth + near * y));

        float distance = Vector3.Distance(camera.Transform.Position, new Vector3(0, 0, -room.Deepth));
        float reach = distance * MathF.Tan(across) / camera.Aspect / Tan(half);
        float needed = float.RadiansToDegrees(MathF.Atan(room.Width / camera.Aspect / reach));
        if (needed > half)
            camera.FieldOfView = 2 * needed;
    }

    static float Tan(float degrees) => MathF.Tan(float.DegreesToRadians(degrees));
}
