using System.Numerics;
using Engine.Graphics;

namespace Game;

/// <summary>Shows the whole room and doesn't follow the player. In a narrow window, a wide room gets a wider view.</summary>
public class InteriorCamera : CameraCtrl
{
    const float PitchDegrees = 40;

    /// <summary>The background outside the walls.</summary>
    static readonly Color backgroundColor = new(0.23f, 0.16f, 0.15f);

    readonly InteriorWorldMap room;

    /// <summary>The field of view in a wide window, in degrees. Null until the camera exists.</summary>
    float? wideView;

    /// <summary>The proportions of the window to which the view was adjusted.</summary>
    float aspect;

    public InteriorCamera(InteriorWorldMap worldMap, LevelData level, UnitManager units) : base(level, units)
    {
        room = worldMap;
        UpdatePos();
    }

    /// <summary>Adjusts the view when the window has new proportions.</summary>
    public override void UpdatePos()
    {
        if (Camera is not { } camera || camera.Aspect == aspect)
            return;
        aspect = camera.Aspect;
        camera.Background = backgroundColor;
        camera.Transform.EulerAngles = new Vector3(PitchDegrees, 0, 0);
        camera.FieldOfView = wideView ??= camera.FieldOfView;
        float half = camera.FieldOfView / 2;

        // The lower edge of the view meets the front edge of the floor, and the upper edge meets the top of the back wall.
        // "near" and "far" are the horizontal distances that these two edges cover for each unit of height.
        float near = Tan(90 - PitchDegrees - half);
        float far = Tan(90 - PitchDegrees + half);
        float y = (2 * room.Deepth + room.DeepthWall + room.Height * far) / (far - near);
        camera.Transform.Position = new Vector3(0, y, -(room.Deepth + near * y));

        // The front edge of the floor must fit into the width of the screen.
        float distance = Vector3.Distance(camera.Transform.Position, new Vector3(0, 0, -room.Deepth));
        float depth = distance * MathF.Cos(float.DegreesToRadians(half));
        float needed = float.RadiansToDegrees(MathF.Atan(room.Width / aspect / depth));
        if (needed > half)
            camera.FieldOfView = 2 * needed;
    }

    static float Tan(float degrees) => MathF.Tan(float.DegreesToRadians(degrees));
}
