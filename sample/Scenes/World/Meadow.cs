using System.Numerics;
using Engine.Scenes;

namespace Scenes;

/// <summary>Shared by the scenes of the world: the game's view from above, the ground, and figures on it.</summary>
static class Meadow
{
    /// <summary>The angle at which the camera looks down. Figures are tilted by the same angle, so that they face it.</summary>
    public const float Tilt = 35;

    public static Camera AddCamera(float distance = 12)
    {
        var camera = new SceneObject("Main Camera").Add<Camera>();

        // 35 degrees at 16:9, and more in narrower windows.
        camera.FieldOfView = 2 * float.RadiansToDegrees(MathF.Atan(MathF.Tan(MathF.PI * 17.5f / 180) * HeightFactor(camera)));
        camera.Background = Ink.Grass;
        camera.Transform.EulerAngles = new Vector3(Tilt, 0, 0);
        camera.Transform.Position = -camera.Transform.Forward * distance + Vector3.UnitY;
        return camera;
    }

    /// <summary>How much higher than at 16:9 the view must be to show its whole width.</summary>
    public static float HeightFactor(Camera camera) => Math.Max(1, 16f / 9 / camera.Aspect);

    /// <summary>Adds a sprite that faces the camera.</summary>
    public static SpriteRenderer Stand(Sprite sprite, float x, float z)
    {
        var sceneObject = new SceneObject(sprite.Name);
        sceneObject.Transform.Position = new Vector3(x, 0, z);
        sceneObject.Transform.EulerAngles = new Vector3(Tilt, 0, 0);
        var renderer = sceneObject.Add<SpriteRenderer>();
        renderer.Sprite = sprite;
        return renderer;
    }

    /// <summary>Adds tiles on the ground, below everything that stands.</summary>
    public static SpriteRenderer Lay(Sprite sprite, float x, float z, Vector2 size)
    {
        var renderer = Stand(sprite, x, z);
        renderer.Transform.EulerAngles = new Vector3(90, 0, 0);
        (renderer.SortingOrder, renderer.Tiled, renderer.Size) = (-100, true, size);
        return renderer;
    }

    /// <summary>Adds a thin line around the whole image, including transparent edges.</summary>
    public static void Frame(SpriteRenderer sprite)
    {
        var size = sprite.Size ?? sprite.Sprite!.Size;
        var line = new SceneObject("frame", sprite.Transform).Add<LineRenderer>();
        line.SortingOrder = sprite.SortingOrder;
        (line.InWorldSpace, line.StartWidth, line.EndWidth) = (false, 0.03f, 0.03f);
        (line.StartColor, line.EndColor) = (Ink.Pen, Ink.Pen);
        float side = size.X / 2;
        line.Points = [new(-side, 0, 0), new(-side, size.Y, 0), new(side, size.Y, 0), new(side, 0, 0), new(-side, 0, 0)];
    }
}
