using System.Numerics;
using Engine.Display;
using Engine.Scenes;

namespace Game;

public sealed partial class WorldMapManager
{
    /// <summary>The point on the ground at a position on the screen.</summary>
    /// <param name="screenPos">In pixels from the bottom left.</param>
    public static Vector3 ScreenToWorldPos(Vector2 screenPos)
    {
        if (Camera.Main is not { } camera)
            return Vector3.Zero;
        var ray = camera.RayThrough(screenPos);
        var heading = (ray.Direction with { Y = 0 }).Normalized();
        float down = -ray.Direction.Y;

        // A horizontal line of sight never reaches the ground. A far point is good enough.
        if (down == 0)
            down = 0.01f;
        var start = ray.Origin;
        return start with { Y = 0 } + heading * (Vector3.Dot(heading, ray.Direction) * start.Y / down);
    }

    public static Vector2 WorldToScreenPos(Vector3 worldPos)
    {
        WorldToScreenPosNoGC(worldPos.X, worldPos.Y, worldPos.Z, out float x, out float y);
        return new Vector2(x, y);
    }

    /// <summary>Points behind the camera aren't mirrored: those on its left appear on the left of the screen.</summary>
    public static void WorldToScreenPosNoGC(float x, float y, float z, out float screenX, out float screenY)
    {
        (screenX, screenY) = (0, 0);
        if (Camera.Main is not { } camera)
            return;
        var point = camera.WorldToScreen(new Vector3(x, y, z));
        (screenX, screenY) = point.Z < 0 ? (Screen.Width - point.X, Screen.Height - point.Y) : (point.X, point.Y);
    }
}
